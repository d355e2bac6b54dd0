import { AION_SERVER } from 'stand-ins/backend/world/characters';
import {
  AION_CLASSES,
  AION_EFFECTS,
  AION_MONSTERS,
  AION_SKILLS,
  namedItem,
} from 'stand-ins/backend/world/names';
import { AION_PLAYERS } from 'stand-ins/backend/world/players';
import { createRandom } from 'stand-ins/backend/world/random';
import { allowanceCharacters } from 'stand-ins/backend/world/readings';
import { aion2FieldBosses } from '@/shared/aion2-combat/field-bosses';
import type { PartyEncounter } from '@/shared/fights/aion2-party-meter';
import { PVP_MAP } from './fight-scenes';

const MINUTE = 60_000;
const COUNTS_EVERY_S = 30;
const CLASS = AION_CLASSES[0].id;

export const OWN_IDENTITY = { name: AION_PLAYERS[0], serverId: AION_SERVER, classId: CLASS };

/** The allowances of the world's account, as if they had just been read. */
function allowancesNow(now: number) {
  const start = { now, random: createRandom('collector'), rows: () => [] };
  const text = JSON.stringify(allowanceCharacters.begin(start));
  const characters: ReturnType<typeof allowanceCharacters.begin> = JSON.parse(
    text,
    (name, value) => (name === 'readAt' ? now : value),
  );
  return characters.map(({ profile, readings }) => ({ profile, readings }));
}

/** What the game tells as the character enters the world. */
export function entryReadings(now: number) {
  const characters = allowancesNow(now);
  const bosses = [...aion2FieldBosses.values()].slice(0, 6);
  return [
    { kind: 'own-identity', identity: OWN_IDENTITY, source: 'entry' },
    { kind: 'own-connections', saved: { character: OWN_IDENTITY.name, seenAt: now } },
    { kind: 'own-allowances', allowances: characters[0] },
    { kind: 'own-roster', characters: characters.map(({ profile }) => profile) },
    {
      kind: 'own-resources',
      resources: {
        odyle: { base: 430, charged: 120 },
        shugoKeys: { count: 5, bonus: 2 },
        readAt: now,
      },
    },
    {
      kind: 'own-pets',
      reading: {
        serverId: AION_SERVER,
        event: {
          kind: 'snapshot',
          pets: [
            { petId: 1001, level: 3, points: 0 },
            { petId: 1002, level: 1, points: 18 },
            { petId: 1003, level: 0, points: 4 },
          ],
        },
      },
    },
    {
      kind: 'own-daevanion',
      event: {
        kind: 'boards',
        boards: [
          { boardId: 11, cells: [98, 113, 114, 128] },
          { boardId: 12, cells: [113] },
        ],
      },
    },
    {
      kind: 'field-boss-map',
      reading: {
        serverId: AION_SERVER,
        seenAt: now,
        bosses: bosses.map(({ worldMapId, respawnMinutes }, place) => {
          const up = place % 3 === 0;
          return { worldMapId, up, timeMs: up ? now : now + (respawnMinutes * MINUTE) / 2 };
        }),
      },
    },
    {
      kind: 'nearby-monsters',
      templateCodes: AION_MONSTERS.filter(({ boss }) => !boss)
        .slice(0, 12)
        .map(({ code }) => code),
    },
    {
      kind: 'hidden-cube',
      sighting: { kind: 'nearby', cubeKey: 'cube-1', seenAt: now, createdAt: now, fresh: true },
    },
    { kind: 'pvp-context', context: pvpContext(now, null) },
  ];
}

/** Where the character goes when it leaves the Abyss. */
const HOME_MAP = 1000;

function pvpContext(now: number, mapId: number | null) {
  const inAbyss = mapId === PVP_MAP;
  return {
    mapId,
    mapReadAt: mapId === null ? null : now,
    artifacts: inAbyss
      ? [1001, 1002, 1003, 2001, 2002, 2003].map((artifactId, place) => ({
          artifactId,
          ownerSide: place % 3,
        }))
      : [],
    occupations: inAbyss
      ? [{ zoneId: 1001, startedAt: now - 20 * MINUTE, endsAt: now + 40 * MINUTE }]
      : [],
    artifactsReadAt: inAbyss ? now : null,
    readAt: now,
  };
}

export const enterAbyss = (now: number) => ({
  kind: 'pvp-context',
  context: pvpContext(now, PVP_MAP),
});

export const leaveAbyss = (now: number) => ({
  kind: 'pvp-context',
  context: pvpContext(now, HOME_MAP),
});

function captureCounts(second: number) {
  const counts = { packets: second % 100_000, captureHandles: 2, trackedConnections: 1 };
  return { kind: 'party-diagnostic', counts };
}

/** What changes from second to second: the connection, and what runs on the character. */
export function runningReadings(now: number) {
  const skills = AION_SKILLS.filter(({ classId }) => classId === CLASS);
  const second = Math.floor(now / 1000);
  return [
    { kind: 'ping', ping: { pingMs: 34 + (second % 9), measuredAt: now, source: 'game' } },
    {
      kind: 'own-timers',
      timers: {
        classId: CLASS,
        effects: AION_EFFECTS.slice(0, 4).map(({ code, passive }, place) => ({
          instance: place + 1,
          code,
          endsAt: passive ? null : now + (place + 2) * 3000,
          lengthMs: passive ? null : 15_000,
          self: place % 2 === 0,
        })),
        cooldowns: skills.slice(0, 3).map(({ code }, place) => ({
          code,
          readyAt: now + (place + 1) * 2500,
          lengthMs: 12_000,
          charges: null,
          updatedAt: now,
        })),
        updatedAt: now,
      },
    },
    ...(second % COUNTS_EVERY_S === 0 ? [captureCounts(second)] : []),
  ];
}

/** What a finished fight leaves behind. */
export function spoils(now: number) {
  const gains = [
    { item: 'Kinah', amount: 12_400 },
    { item: 'Orichalcum Ore', amount: 3 },
    { item: "Traveller's Healing Draught", amount: 1 },
  ];
  return {
    kind: 'own-loot',
    gains: gains.map(({ item, amount }) => ({ itemId: namedItem(item).id, amount, gainedAt: now })),
  };
}

/** How much of what the party deals each of them takes, in percent. */
const ENEMIES = [
  { name: 'Varkesh', classId: 'templar', taken: 60 },
  { name: 'Ilmarra', classId: 'sorcerer', taken: 40 },
] as const;

const total = (amounts: number[]) => amounts.reduce((sum, amount) => sum + amount, 0);

/** What happened between players from one reading of a skirmish to the next. */
export function skirmishSince(before: PartyEncounter, after: PartyEncounter, now: number) {
  const sent = after.members.map(
    ({ damage }, place) => (damage ?? 0) - (before.members[place]?.damage ?? 0),
  );
  const dealt = total(sent);
  const enemies = ENEMIES.map(({ taken, ...enemy }, place) => {
    const incoming = Math.round((dealt * taken) / 100);
    // They hit back, everybody alike.
    const blow = Math.round(incoming / (2 * sent.length));
    return {
      key: `enemy-${place + 1}`,
      ...enemy,
      relation: 'other',
      sent: blow * sent.length,
      incoming,
      restoration: 0,
      incomingToYou: blow,
      deaths: 0,
      health: { remaining: 20_000 + ((now + place * 7000) % 30_000), observedAt: now },
    };
  });
  const hurt = total(enemies.map(({ incomingToYou }) => incomingToYou));
  const healed = Math.round(hurt / 3);
  const party = after.members.map(({ key, name, classId }, place) => ({
    key,
    name,
    classId,
    relation: place === 0 ? 'own' : 'party',
    sent: sent[place],
    incoming: hurt,
    restoration: healed,
    incomingToYou: 0,
    deaths: 0,
    health: null,
  }));
  return {
    kind: 'pvp-activity',
    activity: {
      at: now,
      sent: sent[0],
      incoming: hurt,
      healing: healed,
      deaths: 0,
      participants: dealt > 0 ? [...party, ...enemies] : party,
    },
  };
}
