import {
  flag,
  list,
  maybe,
  maybeWords,
  moment,
  nullOr,
  number,
  oneOf,
  optional,
  or,
  type Read,
  record,
  text,
  words,
} from '@/shared/readers';
import { action, question } from '../door';

/** A WoW Forever character as Battle.net tells of it. */

const attribute = record({ base: number, effective: number });
export type Attribute = Read<typeof attribute>;

const statistics = record({
  health: optional(number),
  power: optional(number),
  powerType: optional(words),
  strength: optional(attribute),
  agility: optional(attribute),
  stamina: optional(attribute),
  intellect: optional(attribute),
  spirit: optional(attribute),
  armor: optional(attribute),
  defense: optional(attribute),
  attackPower: optional(number),
  rangedAttackPower: optional(number),
  spellPower: optional(number),
  spellHealing: optional(number),
  manaRegen: optional(number),
  meleeCrit: optional(number),
  meleeHit: optional(number),
  rangedCrit: optional(number),
  spellCrit: optional(number),
  spellHit: optional(number),
  dodge: optional(number),
  parry: optional(number),
  block: optional(number),
  fireResistance: optional(number),
  frostResistance: optional(number),
  shadowResistance: optional(number),
  natureResistance: optional(number),
  arcaneResistance: optional(number),
  /** With the seconds of a swing. */
  mainHandDamage: optional(record({ min: number, max: number, speed: number })),
  rangedDamage: optional(record({ min: number, max: number })),
});
export type WowSheetStatistics = Read<typeof statistics>;

/** One worn item. Its texts are the game's own lines. */
const item = record({
  slot: text,
  name: text,
  quality: or(text, ''),
  icon: optional(words),
  itemLevel: optional(number),
  binding: optional(text),
  unique: optional(text),
  inventoryType: optional(text),
  subclass: optional(text),
  weapon: optional(record({ damage: text, speed: text, dps: optional(text) })),
  armor: optional(number),
  stats: list(record({ text, bonus: flag })),
  enchantments: list(text),
  durability: optional(text),
  requiredLevel: optional(number),
  requirements: optional(list(text)),
  spells: list(text),
  set: optional(
    record({
      name: text,
      items: list(record({ name: text, equipped: flag })),
      effects: list(record({ text, active: flag })),
    }),
  ),
  description: optional(words),
  /** In copper. */
  sellPrice: optional(number),
});
export type WowSheetItem = Read<typeof item>;

const talentTree = record({ name: text, points: or(number, 0) });
export type SheetTalentTree = Read<typeof talentTree>;

const talentGroup = record({ active: flag, trees: list(talentTree) });
export type SheetTalentGroup = Read<typeof talentGroup>;

const sheet = record({
  name: text,
  guildName: or(text, ''),
  level: or(number, 0),
  race: or(text, ''),
  className: or(text, ''),
  equippedItemLevel: optional(number),
  statistics: or(statistics, statistics({})),
  equipment: list(item),
  avatar: optional(words),
  /** All of the body, on a transparent ground. */
  render: optional(words),
  talentGroups: optional(list(talentGroup)),
  /** Of the only group, in sheets that know no groups. */
  talents: optional(list(talentTree)),
});
export type WowSheet = Read<typeof sheet>;

/** Null while no refresh runs; when it is missing, one may. */
const refreshingSince = nullOr(optional(number));

/** What the backend knows of a character's sheet, and how its last refresh went. */
const lookup = record({
  sheet: maybe(sheet),
  region: maybeWords,
  fetchedAt: maybe(moment),
  refreshingSince,
  lastFailure: maybe(record({ at: moment, outcome: oneOf('failed', 'not_found') })),
});
export type SheetLookup = Read<typeof lookup>;

export const wowSheet = {
  ofCharacter: question<{ characterId: string }>(
    'characters/battleNetSheet:characterSheet',
  ).answers(lookup),

  /** Its message is written for the player. */
  refresh: action<{ characterId: string }>(
    'characters/battleNetSheet:refreshCharacterSheet',
  ).answers(record({ kind: text, message: or(text, '') })),
};
