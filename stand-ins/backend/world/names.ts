/*
 * Holds the sample catalogue of two games as plain lists: items, monsters, classes, skills,
 * effects and recipes. Some are written out, others are computed when the module loads: monsters
 * are joined from dungeon bosses, field bosses and wild monsters, and skill codes are built from
 * the class band and the place of the name. Other tables refer to items by name and get the id
 * through namedItem, so renaming an item means renaming it in the seeds for loot, wishes and the
 * trade board as well.
 */
import { aion2FieldBosses } from '@/shared/aion2-combat/field-bosses';
import { WILD_MONSTERS } from './wild-monsters';

/**
 * Sample names of items, monsters, skills, effects and recipes. Whatever the local world shows
 * takes them from here, so that one thing has one name in fights, loot, guides and catalogues.
 */

export type Rarity = 'common' | 'uncommon' | 'rare' | 'legendary' | 'unique' | 'epic';

/**
 * The name works as a key here: it has to be unique over both item lists, because namedItem stops
 * at the first match.
 */
export interface SampleItem {
  id: number;
  name: string;
  rarity: Rarity;
  kind: 'equipment' | 'material' | 'currency' | 'usable' | 'vehiclesoul';
}

/**
 * The declared return type widens the name to string, even in lists marked as const. A misspelt
 * name elsewhere therefore passes the type check and shows up only when namedItem runs.
 */
const item = (id: number, name: string, rarity: Rarity, kind: SampleItem['kind']): SampleItem => ({
  id,
  name,
  rarity,
  kind,
});

/**
 * namedItem searches this list before WOW_ITEMS, so a name in both would give the item from here.
 */
export const AION_ITEMS = [
  item(930100031, 'Kinah', 'common', 'currency'),
  item(110010411, 'Dawnbreaker Greatsword', 'unique', 'equipment'),
  item(110020412, "Stormwarden's Mace", 'unique', 'equipment'),
  item(110030413, 'Whisperfang Dagger', 'unique', 'equipment'),
  item(110040414, 'Longbow of the Ninth Watch', 'unique', 'equipment'),
  item(110050415, 'Spellbook of Drowned Stars', 'legendary', 'equipment'),
  item(110060416, "Tidecaller's Orb", 'legendary', 'equipment'),
  item(110070417, 'Staff of Quiet Mercy', 'legendary', 'equipment'),
  item(110080418, 'Chant Staff of the Broken Choir', 'legendary', 'equipment'),
  item(110090419, 'Emberknuckle Gauntlets', 'legendary', 'equipment'),
  item(120010501, 'Breastplate of the Last Ferryman', 'epic', 'equipment'),
  item(120020502, 'Ashen Veil Hood', 'unique', 'equipment'),
  item(120030503, 'Greaves of the Salt Road', 'legendary', 'equipment'),
  item(120040504, 'Ring of Borrowed Hours', 'epic', 'equipment'),
  item(120050505, 'Glassfeather Wings', 'epic', 'equipment'),
  item(610650012, 'Asvata Log', 'common', 'material'),
  item(610670041, 'Aria', 'common', 'material'),
  item(610660027, 'Ruby Gemstone', 'uncommon', 'material'),
  item(610620013, 'Orichalcum Ore', 'uncommon', 'material'),
  item(610610013, 'Odyle', 'common', 'material'),
  item(620010021, "Traveller's Healing Draught", 'common', 'usable'),
  item(620010022, 'Scroll of Swift Roads', 'uncommon', 'usable'),
  item(630010031, 'Soul of the Grey Strider', 'rare', 'vehiclesoul'),
] as const;

/**
 * Some of these ids are written out again in WOW_RECIPES and have to be changed there too.
 */
export const WOW_ITEMS = [
  item(14046, 'Runecloth Bag', 'common', 'usable'),
  item(910001, 'Lanternkeeper Blade', 'epic', 'equipment'),
  item(910002, "Oathbinder's Bulwark", 'epic', 'equipment'),
  item(910003, 'Hood of the Long Winter', 'epic', 'equipment'),
  item(910004, 'Mooncrag Longbow', 'rare', 'equipment'),
  item(910005, 'Signet of the Sunken Court', 'epic', 'equipment'),
  item(910006, 'Cinderglass Staff', 'rare', 'equipment'),
  item(910007, 'Boots of the Patient Hunter', 'rare', 'equipment'),
  item(910008, "Quartermaster's Satchel", 'uncommon', 'usable'),
  item(910009, 'Bolt of Emberweave', 'common', 'material'),
  item(910010, 'Frostpetal', 'common', 'material'),
  item(910011, 'Deepvein Bar', 'common', 'material'),
  item(910012, 'Draught of Clear Sight', 'common', 'usable'),
] as const;

/**
 * The place is known only for the bosses made by the helper below; field bosses and ordinary
 * monsters have null.
 */
export interface SampleMonster {
  code: number;
  name: string;
  level: number;
  place: string | null;
  boss: boolean;
  named: boolean;
}

/**
 * Gives all bosses of one place the same level, so a place with mixed levels needs several calls.
 * With 'Fire Temple' and 63, the pair 2300311 and 'Acolyte of Cinders' becomes a named level 63
 * boss in that temple.
 */
const bosses = (place: string, level: number, ...rows: [code: number, name: string][]) =>
  rows.map(
    ([code, name]): SampleMonster => ({ code, name, level, place, boss: true, named: true }),
  );

/**
 * Dungeon bosses come first, then field bosses, then the scarecrow and the wild monsters. Nothing
 * checks for a code that occurs twice, so a new one has to differ from those in the two imported
 * lists too.
 */
export const AION_MONSTERS: readonly SampleMonster[] = [
  ...bosses(
    'Krao Cave',
    45,
    [2300104, 'Toruk the Cave Warden'],
    [2300108, 'Brood Matron Ishka'],
    [2300171, 'Krao, Voice Below'],
  ),
  ...bosses(
    'Urugugu Canyon',
    54,
    [2300206, 'Canyon Drummer Ugo'],
    [2300207, 'Windcutter Saaya'],
    [2300218, 'Urugugu Elder'],
  ),
  ...bosses(
    'Fire Temple',
    63,
    [2300311, 'Acolyte of Cinders'],
    [2300312, 'Twin-Flame Orrin'],
    [2300371, 'Temple Lord Vashka'],
  ),
  ...bosses(
    'Deus Research Base',
    56,
    [2320601, 'Prototype Seven'],
    [2320615, 'Overseer Malchior'],
    [2320616, 'Deus Construct'],
  ),
  ...bosses('Abyssal Forge: Ludra', 75, [2301014, 'Ludra']),
  ...[...aion2FieldBosses].map(([code, { name, level }]) => ({
    code,
    name,
    level,
    place: null,
    boss: true,
    named: true,
  })),
  { code: 2000901, name: 'Training Scarecrow', level: 45, place: null, boss: false, named: false },
  ...WILD_MONSTERS.map(({ code, name, level }) => ({
    code,
    name,
    level,
    place: null,
    boss: false,
    named: false,
  })),
];

/** Class words with the first two digits of their skill codes and their usual role. */
export const AION_CLASSES = [
  { id: 'gladiator', band: 11, role: 'dps' },
  { id: 'templar', band: 12, role: 'tank' },
  { id: 'assassin', band: 13, role: 'dps' },
  { id: 'ranger', band: 14, role: 'dps' },
  { id: 'sorcerer', band: 15, role: 'dps' },
  { id: 'elementalist', band: 16, role: 'dps' },
  { id: 'cleric', band: 17, role: 'healer' },
  { id: 'chanter', band: 18, role: 'support' },
  { id: 'brawler', band: 19, role: 'dps' },
] as const;

/**
 * These have no band, as no skill codes are computed for them.
 */
export const WOW_CLASSES = [
  { id: 'warrior', role: 'tank' },
  { id: 'paladin', role: 'healer' },
  { id: 'hunter', role: 'dps' },
  { id: 'rogue', role: 'dps' },
  { id: 'priest', role: 'healer' },
  { id: 'shaman', role: 'healer' },
  { id: 'mage', role: 'dps' },
  { id: 'warlock', role: 'dps' },
  { id: 'druid', role: 'dps' },
] as const;

/**
 * Covers both games, though support occurs only among the Aion classes, for the chanter.
 */
export type Role = 'tank' | 'healer' | 'dps' | 'support';

/**
 * The key type demands an entry for each class in AION_CLASSES. The place of a name goes into its
 * skill code, so new names belong at the end: one put in between would shift the codes of those
 * after it.
 */
const SKILL_NAMES: Record<(typeof AION_CLASSES)[number]['id'], string[]> = {
  gladiator: ['Sundering Arc', 'Iron Tempest', 'Widening Cut', 'Groundbreaker', 'Last Stand'],
  templar: ['Shield Verdict', 'Anchor Strike', 'Oathbound Blow', 'Bastion Call', 'Judgement Fall'],
  assassin: ['Quiet Knife', 'Twin Fang', 'Vein Opener', 'Shadow Relay', 'Final Whisper'],
  ranger: ['Hawk Shot', 'Splitting Arrow', 'Rain of Reeds', 'Pinning Shot', 'Long Horizon'],
  sorcerer: ['Ember Lance', 'Falling Star', 'Frozen Clock', 'Searing Orbit', 'Ruinous Comet'],
  elementalist: ['Tide Spirit', 'Stone Spirit', 'Gale Fetter', 'Spirit Chorus', 'Worldroot'],
  cleric: ['Dawn Touch', 'Mending Light', 'Thunderous Rebuke', 'Lifewell', 'Merciful Storm'],
  chanter: ['Marching Verse', 'Staff Cadence', 'Echoing Blow', 'Hymn of Haste', 'Closing Canon'],
  brawler: ['Stone Fist', 'Rising Knee', 'Hundred Palms', 'Breath Break', 'Mountain Drop'],
};

export interface SampleSkill {
  code: number;
  name: string;
  classId: string;
}

/**
 * The band gives the millions and the place, counted from 5, the ten thousands. Mending Light is
 * second for the cleric with band 17: 17,000,000 + 6 * 10,000 = 17,060,000. A class has room for
 * 95 names before its codes run into the next band.
 */
export const AION_SKILLS: readonly SampleSkill[] = AION_CLASSES.flatMap(({ id, band }) =>
  SKILL_NAMES[id].map((name, index) => ({
    code: band * 1_000_000 + (index + 5) * 10_000,
    name,
    classId: id,
  })),
);

/** What the sample bosses hit with. */
export const BOSS_SKILL = { code: 2_104_010, name: 'Rending Tide' };

/**
 * All but the passive one share their name with a skill above, yet have a code of their own. Only
 * the name links the two, so both have to be renamed together.
 */
export const AION_EFFECTS = [
  { code: 510001, name: 'Hymn of Haste', debuff: false, passive: false },
  { code: 510002, name: 'Bastion Call', debuff: false, passive: false },
  { code: 510003, name: 'Lifewell', debuff: false, passive: false },
  { code: 510004, name: 'Vein Opener', debuff: true, passive: false },
  { code: 510005, name: 'Gale Fetter', debuff: true, passive: false },
  { code: 510006, name: 'Searing Orbit', debuff: true, passive: false },
  { code: 510007, name: "Traveller's Vigour", debuff: false, passive: true },
] as const;

/**
 * Name and id are both written by hand and have to agree with WOW_ITEMS, since nothing here
 * compares them.
 */
export const WOW_RECIPES = [
  { profession: 'Tailoring', name: 'Runecloth Bag', itemId: 14046 },
  { profession: 'Tailoring', name: 'Hood of the Long Winter', itemId: 910003 },
  { profession: 'Alchemy', name: 'Draught of Clear Sight', itemId: 910012 },
  { profession: 'Blacksmithing', name: 'Lanternkeeper Blade', itemId: 910001 },
  { profession: 'Leatherworking', name: 'Boots of the Patient Hunter', itemId: 910007 },
] as const;

/** The item with this name; a wrong name fails at once instead of showing an empty row. */
export function namedItem(name: string): SampleItem {
  const found = [...AION_ITEMS, ...WOW_ITEMS].find((known) => known.name === name);
  if (!found) throw new Error(`No sample item is named "${name}".`);
  return found;
}
