import type {
  WowSheet,
  WowSheetItem,
  WowSheetStatistics,
} from '@/renderer/src/backend/functions/wow-sheet';
import type { Character } from './characters';
import { characters } from './characters';
import { classLabel } from './classes';
import { gameProfiles } from './game-profiles';
import { guilds, memberships } from './guilds';
import { itemPicture } from './item-pictures';
import type { Rarity } from './names';
import { createRandom, type Random } from './random';
import { defineTable, type Entry } from './store';
import { HOUR } from './time';

/** What Battle.net was asked about a character's sheet, by the character's id. */
export interface SheetRecord extends Entry {
  sheet: WowSheet | null;
  fetchedAt: number | null;
  refreshingSince: number | null;
  lastFailure: { at: number; outcome: 'failed' | 'not_found' } | null;
}

type Piece = [
  slot: string,
  name: string,
  quality: Rarity,
  inventoryType: string,
  subclass?: string,
];

/** Sample gear; what also drops in the guild's raids has the same name there. */
const GEAR: readonly Piece[] = [
  ['HEAD', 'Hood of the Long Winter', 'epic', 'Head', 'Cloth'],
  ['NECK', 'Pendant of Slow Rivers', 'rare', 'Neck'],
  ['SHOULDER', 'Mantle of the Ninth Bell', 'epic', 'Shoulder', 'Cloth'],
  ['BACK', 'Cloak of the Unlit Road', 'rare', 'Back', 'Cloth'],
  ['CHEST', 'Robe of the Long Winter', 'epic', 'Chest', 'Cloth'],
  ['SHIRT', 'Plain Traveller’s Shirt', 'common', 'Shirt'],
  ['TABARD', 'Tabard of the Long Way Home', 'common', 'Tabard'],
  ['WRIST', 'Cuffs of the Patient Scribe', 'uncommon', 'Wrist', 'Cloth'],
  ['HANDS', 'Gloves of the Long Winter', 'epic', 'Hands', 'Cloth'],
  ['WAIST', 'Cord of Borrowed Light', 'rare', 'Waist', 'Cloth'],
  ['LEGS', 'Leggings of Deep Snow', 'rare', 'Legs', 'Cloth'],
  ['FEET', 'Boots of the Patient Hunter', 'rare', 'Feet', 'Leather'],
  ['FINGER_1', 'Signet of the Sunken Court', 'epic', 'Finger'],
  ['FINGER_2', 'Ring of the Third Tide', 'uncommon', 'Finger'],
  ['TRINKET_1', 'Orb of Quiet Hours', 'rare', 'Trinket'],
  ['MAIN_HAND', 'Lanternkeeper Blade', 'epic', 'Main Hand', 'Sword'],
  ['OFF_HAND', 'Orb of the Drowned Lantern', 'rare', 'Held In Off-hand'],
  ['RANGED', 'Mooncrag Longbow', 'rare', 'Ranged', 'Bow'],
];

const SET = ['HEAD', 'SHOULDER', 'CHEST', 'HANDS'];
const SET_NAMES = GEAR.filter(([, name]) => name.endsWith('of the Long Winter')).map(
  ([, name]) => name,
);

const ENCHANTMENTS: Partial<Record<string, string>> = {
  HEAD: 'Enchanted: +8 Spell Power',
  BACK: 'Enchanted: +7 Resistances',
  CHEST: 'Enchanted: +4 All Stats',
  WRIST: 'Enchanted: +9 Stamina',
  HANDS: 'Enchanted: +15 Agility',
  FEET: 'Enchanted: Minor Speed Increase',
  MAIN_HAND: 'Enchanted: +30 Spell Power',
};

function item(piece: Piece, { level }: Character, itemLevel: number, random: Random): WowSheetItem {
  const [slot, name, quality, inventoryType, subclass] = piece;
  const enchantment = random.chance(0.75) && ENCHANTMENTS[slot];
  const plain = quality === 'common';
  const weapon = slot === 'MAIN_HAND' && {
    damage: '86 - 161 Damage',
    speed: 'Speed 2.60',
    dps: '(47.5 damage per second)',
  };
  return {
    slot,
    name,
    quality,
    icon: itemPicture({ name, rarity: quality }),
    ...(!plain && { itemLevel: itemLevel + random.int(-6, 6) }),
    binding: plain ? undefined : 'Soulbound',
    unique: slot.startsWith('TRINKET') ? 'Unique' : undefined,
    inventoryType,
    subclass,
    ...(weapon && { weapon }),
    ...(subclass === 'Cloth' && !plain && { armor: random.int(28, 110) }),
    stats: plain
      ? []
      : [
          { text: `+${random.int(6, 24)} Stamina`, bonus: false },
          { text: `+${random.int(6, 24)} Intellect`, bonus: false },
          ...(quality === 'epic' ? [{ text: '+1% Critical Strike', bonus: true }] : []),
        ],
    enchantments: enchantment ? [enchantment] : [],
    durability: subclass && !plain ? `Durability ${random.int(30, 55)} / 55` : undefined,
    ...(!plain && { requiredLevel: Math.max(1, level - 2) }),
    spells: slot === 'TRINKET_1' ? ['Use: Restores 900 mana over 10 sec. (3 min cooldown)'] : [],
    ...(SET.includes(slot) && {
      set: {
        name: 'Regalia of the Long Winter',
        items: [...SET_NAMES, 'Leggings of the Long Winter'].map((part) => ({
          name: part,
          equipped: SET_NAMES.includes(part),
        })),
        effects: [
          { text: '(2) Set: Increases your healing by up to 18.', active: true },
          { text: '(5) Set: Your spells sometimes cost nothing.', active: false },
        ],
      },
    }),
    description: slot === 'MAIN_HAND' ? 'It has never once gone out.' : undefined,
    sellPrice: plain ? 25 : random.int(1200, 98_000),
  };
}

const POWER: Partial<Record<string, string>> = {
  warrior: 'Rage',
  rogue: 'Energy',
};

function statistics({ classId, level }: Character, random: Random): WowSheetStatistics {
  const attribute = (most: number) => {
    const base = random.int(Math.round(most / 3), most);
    return { base, effective: base + random.int(0, 120) };
  };
  const powerType = POWER[classId] ?? 'Mana';
  return {
    health: 60 * level + random.int(0, 900),
    power: powerType === 'Mana' ? 70 * level + random.int(0, 1500) : 100,
    powerType,
    strength: attribute(90),
    agility: attribute(80),
    stamina: attribute(160),
    intellect: attribute(190),
    spirit: { base: 120, effective: 112 },
    armor: attribute(900),
    defense: { base: level * 5, effective: level * 5 },
    attackPower: random.int(80, 900),
    meleeCrit: random.int(300, 1900) / 100,
    meleeHit: random.int(0, 6),
    mainHandDamage: { min: 86.4, max: 160.7, speed: 2.6 },
    rangedDamage: { min: 54.2, max: 101.8 },
    spellPower: random.int(100, 480),
    spellHealing: random.int(100, 620),
    spellCrit: random.int(300, 1400) / 100,
    manaRegen: random.int(20, 90),
    dodge: random.int(300, 900) / 100,
    fireResistance: random.int(0, 40),
    frostResistance: 10,
  };
}

const RACES = ['Human', 'Dwarf', 'Night Elf', 'Gnome'];

/** A figure in a cloak, in place of the picture that the game would give. */
function figure(color: string, [left, top, width, height]: number[]) {
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="${left} ${top} ${width} ${height}" width="${width}" height="${height}"><defs><linearGradient id="c" x2="0" y2="1"><stop stop-color="${color}"/><stop offset="1" stop-color="#2a2e3a"/></linearGradient></defs><path d="M474 196v300" stroke="#6d5a46" stroke-width="6" stroke-linecap="round"/><circle cx="474" cy="194" r="11" fill="${color}"/><path d="M368 430h28l-4 68h-30zm36 0h28l6 68h-30z" fill="#1b1e27"/><path d="M400 180c20 0 31 17 31 37 0 13-5 23-11 30 27 5 43 17 47 38l17 62-22 10 4 78c-20 12-42 16-66 16s-46-4-66-16l4-78-22-10 17-62c4-21 20-33 47-38-6-7-11-17-11-30 0-20 11-37 31-37z" fill="url(#c)"/><path d="M400 198c12 0 17 10 17 22s-7 24-17 24-17-12-17-24 5-22 17-22z" fill="#0f1117"/><path d="M392 220h4m8 0h4" stroke="${color}" stroke-width="3.5" stroke-linecap="round"/><path d="M345 350h110M400 262v189" stroke="#0f1117" stroke-opacity=".35" stroke-width="5"/></svg>`;
  return `data:image/svg+xml,${encodeURIComponent(svg)}`;
}

const CLOAKS = ['#8fa7d8', '#c79bf2', '#7fd18b', '#e0a25a', '#d97f8f'];

interface Known {
  guildName: string;
  talents: { name: string; points: number }[];
}

/** What Battle.net answers, the same each time. */
export function battleNetSheet(character: Character, { guildName, talents }: Known): WowSheet {
  const random = createRandom(`sheet ${character.id}`);
  const { name, level, classId, itemLevel } = character;
  const cloak = random.pick(CLOAKS);
  return {
    name,
    guildName,
    level,
    race: character.race ?? random.pick(RACES),
    className: classLabel('wow-forever', classId),
    ...(itemLevel > 0 && { equippedItemLevel: itemLevel }),
    statistics: statistics(character, random),
    equipment: itemLevel > 0 ? GEAR.map((piece) => item(piece, character, itemLevel, random)) : [],
    avatar: figure(cloak, [340, 170, 120, 120]),
    render: figure(cloak, [0, 0, 800, 600]),
    talentGroups: [{ active: true, trees: talents }],
  };
}

export const sheetRecords = defineTable<SheetRecord>('sheetRecords', ({ now, rows }) =>
  rows(gameProfiles).map((profile) => {
    const character = rows(characters).find(({ id }) => id === profile.id)!;
    const membership = rows(memberships).find(({ characterId }) => characterId === profile.id);
    const guild = rows(guilds).find(({ id }) => id === membership?.guildId);
    const talents = profile.talents.map(({ name, points }) => ({ name, points }));
    return {
      id: profile.id,
      sheet: battleNetSheet(character, { guildName: guild?.name ?? '', talents }),
      fetchedAt: now - HOUR,
      refreshingSince: null,
      lastFailure: null,
    };
  }),
);
