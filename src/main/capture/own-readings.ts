import {
  type CollectorMessage,
  type OwnIdentity,
  ownIdentity,
} from '@/shared/capture/aion2-collector-protocol';
import type { GamePing, OwnResources } from '@/shared/fights/aion2-meter-status';
import { isSameCharacter } from '@/shared/fights/aion2-party-meter';
import { maybe, named, nullOr, record, whole } from '@/shared/readers';
import { ownAllowances, ownRoster } from '@/shared/readings/aion2-allowances';
import {
  characterKey,
  type DaevanionBoards,
  daevanionAfter,
  daevanionEvent,
} from '@/shared/readings/aion2-daevanion';
import { fieldBossMapReading } from '@/shared/readings/aion2-field-boss-map';
import { aion2Ping, ownResources } from '@/shared/readings/aion2-own-readings';
import { type OwnTimers, ownTimers } from '@/shared/readings/aion2-own-timers';
import {
  nearbyMonsterIds,
  type PetCollection,
  petChange,
  petsAfter,
} from '@/shared/readings/aion2-pets';
import { type PvpContext, pvpActivity, pvpContext } from '@/shared/readings/aion2-pvp';
import { lootGains } from '@/shared/readings/farming';
import { hiddenCubeSighting } from '@/shared/readings/hidden-cubes';

/** What a validator answers for a reading that is in order. */
type Clean<Validator extends (value: unknown) => unknown> = NonNullable<ReturnType<Validator>>;

const petReading = maybe(
  named('own pets', record({ serverId: nullOr(whole(0, 65_535)), event: nullOr(petChange) })),
);

/** Keeps what the collector asks to have back at the next start; nobody else reads it. */
export interface ConnectionStore {
  load(): unknown;
  save(connections: unknown): void;
}

export interface BoardStore {
  load(character: Pick<OwnIdentity, 'name' | 'serverId'>): DaevanionBoards | null;
  save(boards: DaevanionBoards): void;
}

export interface PetStore {
  load(serverId: number): PetCollection | null;
  save(pets: PetCollection): void;
}

export interface ReadingEvents {
  onIdentity(identity: OwnIdentity, source: 'entry' | 'remembered'): void;
  /** The resources or the ping changed to or from a value. */
  onResources(): void;
}

/** Passes readings on to whoever asked for them last. */
function follower<Reading>() {
  let listener: (reading: Reading) => void = () => {};
  return {
    tell: (reading: Reading) => listener(reading),
    follow(next: (reading: Reading) => void) {
      listener = next;
    },
  };
}

/** What the collector reads about the player's own character besides its fights. */
export function createOwnReadings(events: ReadingEvents) {
  const allowances = follower<Clean<typeof ownAllowances>>();
  const roster = follower<Clean<typeof ownRoster>>();
  const loot = follower<Clean<typeof lootGains>>();
  const hiddenCubes = follower<Clean<typeof hiddenCubeSighting>>();
  const fieldBossMap = follower<Clean<typeof fieldBossMapReading>>();
  const pvp = follower<PvpContext | null>();
  const pvpActivities = follower<Clean<typeof pvpActivity>>();
  const timerReadings = follower<OwnTimers | null>();

  let identity: OwnIdentity | null = null;
  let resources: OwnResources | null = null;
  /** Whose resources they are. */
  let resourcesOwner: string | null = null;
  let ping: GamePing | null = null;
  let pets: PetCollection | null = null;
  let nearbyMonsters: number[] = [];
  let place: PvpContext | null = null;
  let timers: OwnTimers | null = null;
  let boards: DaevanionBoards | null = null;
  let connectionStore: ConnectionStore | null = null;
  let boardStore: BoardStore | null = null;
  let petStore: PetStore | null = null;

  function setResources(next: OwnResources | null) {
    const told = resources !== null || next !== null;
    resources = next;
    resourcesOwner = next && identity && characterKey(identity);
    if (told) events.onResources();
  }

  function setPing(next: GamePing | null) {
    const told = ping !== null || next !== null;
    ping = next;
    if (told) events.onResources();
  }

  function setPlace(next: PvpContext | null) {
    place = next;
    pvp.tell(next);
  }

  function setTimers(next: OwnTimers | null) {
    timers = next;
    timerReadings.tell(next);
  }

  function forgetPlaceAndTimers() {
    if (timers) setTimers(null);
    if (place) setPlace(null);
  }

  function loadBoards(character: OwnIdentity) {
    boards = boardStore?.load(character) ?? null;
  }

  /** What is known of the last character's boards, also from earlier sessions. */
  function knownBoards() {
    if (identity && !boards) loadBoards(identity);
    return boards;
  }

  function takeIdentity({ identity: value, source }: CollectorMessage) {
    const seen = ownIdentity(value);
    if (!seen) return;
    if (!boards || !isSameCharacter(boards, seen)) loadBoards(seen);
    const key = characterKey(seen);
    if (resources && resourcesOwner !== key) setResources(null);
    if (identity && characterKey(identity) !== key && place) setPlace(null);
    identity = seen;
    events.onIdentity(seen, source === 'entry' ? 'entry' : 'remembered');
  }

  function takePets({ reading: value }: CollectorMessage) {
    if (value === null) pets = null;
    const reading = petReading(value);
    if (!reading) return;
    const { event } = reading;
    // The game names the server with the whole list only.
    const isChange = event !== null && event.kind !== 'snapshot';
    const serverId = reading.serverId ?? (isChange ? (pets?.serverId ?? identity?.serverId) : null);
    if (serverId == null) return;
    const known = pets?.serverId === serverId ? pets : (petStore?.load(serverId) ?? null);
    if (event) {
      pets = petsAfter(known, event, serverId, Date.now());
      petStore?.save(pets);
    } else {
      pets = known;
    }
  }

  function takeBoards({ event: value }: CollectorMessage) {
    const event = daevanionEvent(value);
    if (!event) return;
    const character = { name: identity?.name ?? null, serverId: identity?.serverId ?? null };
    boards = daevanionAfter(knownBoards(), event, character, Date.now());
    boardStore?.save(boards);
  }

  /** Hands a field of a record on when it is in order. */
  function whenValid<Reading>(
    field: string,
    validate: (value: unknown) => Reading | null,
    take: (reading: Reading) => void,
  ) {
    return (record: CollectorMessage) => {
      const reading = validate(record[field]);
      if (reading !== null) take(reading);
    };
  }

  const takers = new Map<string, (record: CollectorMessage) => void>([
    ['own-identity', takeIdentity],
    ['own-pets', takePets],
    ['own-daevanion', takeBoards],
    ['own-resources', (record) => setResources(ownResources(record.resources))],
    ['ping', (record) => setPing(aion2Ping(record.ping))],
    ['own-timers', whenValid('timers', ownTimers, setTimers)],
    ['own-allowances', whenValid('allowances', ownAllowances, allowances.tell)],
    ['own-roster', whenValid('characters', ownRoster, roster.tell)],
    ['own-loot', whenValid('gains', lootGains, loot.tell)],
    ['field-boss-map', whenValid('reading', fieldBossMapReading, fieldBossMap.tell)],
    ['hidden-cube', whenValid('sighting', hiddenCubeSighting, hiddenCubes.tell)],
    ['pvp-activity', whenValid('activity', pvpActivity, pvpActivities.tell)],
    [
      'pvp-context',
      ({ context }) => {
        const next = pvpContext(context);
        if (next || context === null) setPlace(next);
      },
    ],
    [
      'nearby-monsters',
      whenValid('templateCodes', nearbyMonsterIds, (codes) => {
        nearbyMonsters = codes;
      }),
    ],
    [
      'own-connections',
      ({ saved }) => {
        if (typeof saved === 'object' && saved !== null) connectionStore?.save(saved);
      },
    ],
  ]);

  return {
    take: (record: CollectorMessage) => takers.get(record.kind)?.(record),
    ownConnections: () => connectionStore?.load() ?? null,
    remember(next: OwnIdentity | null) {
      identity = next;
    },

    /** The capture stopped as it was asked to: what holds only for a moment is over. */
    captureEnded() {
      if (ping) setPing(null);
      forgetPlaceAndTimers();
      nearbyMonsters = [];
    },

    /** The collector is gone, and with it everything that would have kept the readings up to date. */
    collectorGone() {
      if (resources) setResources(null);
      pets = null;
      nearbyMonsters = [];
      forgetPlaceAndTimers();
    },

    forgetPets() {
      pets = null;
    },

    forgetBoards() {
      boards = null;
    },

    operations: {
      knownIdentity: () => identity,
      ownResources: () => resources,
      ping: () => ping,
      ownTimers: () => timers,
      nearbyMonsters: () => nearbyMonsters,
      pvpContext: () => place,
      ownDaevanion: knownBoards,
      /** What is known of the pets on the character's server, also from earlier sessions. */
      ownPets: () =>
        pets ?? (identity?.serverId ? (petStore?.load(identity.serverId) ?? null) : null),

      keepOwnConnections(store: ConnectionStore | null) {
        connectionStore = store;
      },
      keepDaevanion(store: BoardStore | null) {
        boardStore = store;
      },
      keepPets(store: PetStore | null) {
        petStore = store;
        pets = null;
      },

      followAllowances: allowances.follow,
      followRoster: roster.follow,
      followLoot: loot.follow,
      followHiddenCubes: hiddenCubes.follow,
      followFieldBossMap: fieldBossMap.follow,
      followPvp: pvp.follow,
      followPvpActivity: pvpActivities.follow,
      followTimers: timerReadings.follow,
    },
  };
}
