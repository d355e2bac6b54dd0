import { playerAccount } from './accounts';
import type { GameSlug } from './games';
import { AION_CLASSES, type Role, WOW_CLASSES } from './names';
import { AION_PLAYERS, ROB_RUN_PLAYERS, WOW_PLAYERS } from './players';
import type { Random } from './random';
import { defineTable, type Entry } from './store';
import { DAY } from './time';

export interface Character extends Entry {
  /** Null for a character that is only known from the game's roster. */
  accountId: string | null;
  gameSlug: GameSlug;
  name: string;
  /** The number of its server in Aion 2, else null. */
  serverId: number | null;
  realm: string | null;
  classId: string;
  role: Role;
  /** Known of a character that was added by hand. */
  race?: string;
  level: number;
  itemLevel: number;
  combatPower: number | null;
  createdAt: number;
}

export const AION_SERVER = 1301;
export const WOW_REALM = 'Emberfall';

/** The last players of each list are in the game's guild but never signed in to Brevane. */
const WITHOUT_ACCOUNT = 2;

function owner(place: number, players: readonly string[]) {
  return place < players.length - WITHOUT_ACCOUNT ? playerAccount(place) : null;
}

function aionCharacter(name: string, place: number, now: number, random: Random): Character {
  const job = AION_CLASSES[place % AION_CLASSES.length]!;
  return {
    id: `aion${place}`,
    accountId: owner(place, AION_PLAYERS),
    gameSlug: 'aion-2',
    name,
    serverId: AION_SERVER,
    realm: null,
    classId: job.id,
    role: job.role,
    level: random.chance(0.8) ? 45 : random.int(28, 44),
    itemLevel: random.int(2100, 3400),
    combatPower: random.int(180_000, 420_000),
    createdAt: now - random.int(90, 300) * DAY,
  };
}

function wowCharacter(name: string, place: number, now: number, random: Random): Character {
  const job = WOW_CLASSES[(place + 6) % WOW_CLASSES.length]!;
  return {
    id: `wow${place}`,
    accountId: owner(place, WOW_PLAYERS),
    gameSlug: 'wow-forever',
    name,
    serverId: null,
    realm: WOW_REALM,
    classId: job.id,
    role: job.role,
    level: random.chance(0.8) ? 60 : random.int(22, 59),
    itemLevel: random.int(48, 74),
    combatPower: null,
    createdAt: now - random.int(90, 300) * DAY,
  };
}

function robRunCharacter(name: string, place: number, now: number): Character {
  const id = name.toLowerCase().replace(' ', '-');
  return {
    id: `rob-${id}`,
    accountId: ['Vesna', 'Orrin'].includes(name) ? id : playerAccount(20 + place),
    gameSlug: 'rob-run',
    name,
    serverId: null,
    realm: null,
    classId: 'runner',
    role: 'dps',
    level: 30 - place,
    itemLevel: 0,
    combatPower: null,
    createdAt: now - (40 + place) * DAY,
  };
}

export const characters = defineTable<Character>('characters', ({ now, random }) => [
  ...AION_PLAYERS.map((name, place) => aionCharacter(name, place, now, random)),
  ...WOW_PLAYERS.map((name, place) => wowCharacter(name, place, now, random)),
  {
    id: 'aionalt',
    accountId: 'mira',
    gameSlug: 'aion-2',
    name: 'Mirabelleduclairdelune',
    serverId: AION_SERVER,
    realm: null,
    classId: 'cleric',
    role: 'healer',
    level: 31,
    itemLevel: 940,
    combatPower: 61_200,
    createdAt: now - 20 * DAY,
  },
  ...ROB_RUN_PLAYERS.map((name, place) => robRunCharacter(name, place, now)),
]);
