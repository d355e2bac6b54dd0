import { CDN_ORIGIN } from '@/shared/build-settings';
import { ownEntry } from '../own-entry';

/** The grades of items in WoW Forever, lowest first. */
export const foreverGrades = [
  'poor',
  'common',
  'uncommon',
  'rare',
  'epic',
  'legendary',
  'artifact',
  'heirloom',
] as const;

/** The text colour of every grade word of the item database, whatever the game. */
export const itemGradeClasses: Readonly<Record<string, string>> = {
  poor: 'text-[#71717a]',
  legendary: 'text-[#fb923c]',
  heirloom: 'text-[#fde68a]',
  common: 'text-[#d4d4d8]',
  uncommon: 'text-[#4ade80]',
  heroic: 'text-[#fb923c]',
  artifact: 'text-[#fb7185]',
  rare: 'text-[#38bdf8]',
  epic: 'text-[#a78bfa]',
  legend: 'text-[#facc15]',
  mythic: 'text-[#fb923c]',
  unique: 'text-[#fb7185]',
  special: 'text-[#34d399]',
};

interface GradeTone {
  /** Null for an item without a grade. */
  label: string | null;
  text: string;
  /** Where the gradient of a header begins. */
  header: string;
  tile: string;
  /** The address of the picture behind the item. */
  art: string | null;
}

const GRADE_ART = `${CDN_ORIGIN}/Brevane/aion-2/armory/ui/grades`;

/** By the armory's own words, which aren't the ones that players read. */
export const gradeTones = {
  common: {
    label: 'Common',
    text: 'text-[#d4d4d8]',
    header: 'from-[#52525b]/15',
    tile: 'border-[#71717a]/50',
    art: `${GRADE_ART}/common.webp`,
  },
  rare: {
    label: 'Rare',
    text: 'text-[#34d399]',
    header: 'from-[#047857]/25',
    tile: 'border-[#10b981]/70 shadow-[0_0_10px_-4px_rgb(52_211_153/0.7)]',
    art: `${GRADE_ART}/rare.webp`,
  },
  legend: {
    label: 'Epic',
    text: 'text-[#38bdf8]',
    header: 'from-[#0369a1]/25',
    tile: 'border-[#0ea5e9]/70 shadow-[0_0_10px_-4px_rgb(56_189_248/0.7)]',
    art: `${GRADE_ART}/legend.webp`,
  },
  unique: {
    label: 'Unique',
    text: 'text-[#fcd34d]',
    header: 'from-[#d97706]/25',
    tile: 'border-[#fbbf24]/75 shadow-[0_0_10px_-4px_rgb(252_211_77/0.7)]',
    art: `${GRADE_ART}/unique.webp`,
  },
  epic: {
    label: 'Heroic',
    text: 'text-[#fb923c]',
    header: 'from-[#c2410c]/25',
    tile: 'border-[#f97316]/75 shadow-[0_0_10px_-4px_rgb(251_146_60/0.7)]',
    art: `${GRADE_ART}/epic.webp`,
  },
  special: {
    label: 'Special',
    text: 'text-[#5eead4]',
    header: 'from-[#0d9488]/25',
    tile: 'border-[#2dd4bf]/70 shadow-[0_0_10px_-4px_rgb(94_234_212/0.7)]',
    art: `${GRADE_ART}/special.webp`,
  },
  mythic: {
    label: 'Mythic',
    text: 'text-[#fb7185]',
    header: 'from-[#be123c]/25',
    tile: 'border-[#f43f5e]/70 shadow-[0_0_10px_-4px_rgb(251_113_133/0.7)]',
    art: `${GRADE_ART}/mythic.webp`,
  },
} as const satisfies Record<string, GradeTone>;

const ungraded: GradeTone = {
  label: null,
  text: 'text-foreground',
  header: '',
  tile: 'border-border bg-background/60',
  art: null,
};

/** From the item database's words to the armory's. */
const catalogGrades: Readonly<Record<string, keyof typeof gradeTones>> = {
  common: 'common',
  rare: 'rare',
  epic: 'legend',
  legend: 'unique',
  mythic: 'epic',
  special: 'special',
};

type Rarity = string | null | undefined;

export function aionRarityTone(rarity: Rarity): GradeTone {
  const grade = ownEntry(catalogGrades, rarity ?? '');
  return grade ? gradeTones[grade] : ungraded;
}

export function aionTone(rarity: Rarity, game: string | null | undefined): GradeTone | null {
  const tone = game === 'aion-2' ? aionRarityTone(rarity) : ungraded;
  return tone.label ? tone : null;
}

/** The text colour of an item's grade in its game. */
export function itemGradeClass(
  rarity: Rarity,
  game: string | null | undefined,
): string | undefined {
  return aionTone(rarity, game)?.text ?? ownEntry(itemGradeClasses, rarity ?? '');
}
