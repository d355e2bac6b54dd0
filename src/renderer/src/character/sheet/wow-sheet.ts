export interface Attribute {
  base: number;
  effective: number;
}

type Figure =
  | 'health'
  | 'power'
  | 'attackPower'
  | 'rangedAttackPower'
  | 'spellPower'
  | 'spellHealing'
  | 'manaRegen'
  | 'fireResistance'
  | 'frostResistance'
  | 'shadowResistance'
  | 'natureResistance'
  | 'arcaneResistance';

type Percentage =
  'meleeCrit' | 'meleeHit' | 'rangedCrit' | 'spellCrit' | 'spellHit' | 'dodge' | 'parry' | 'block';

type AttributeName =
  'strength' | 'agility' | 'stamina' | 'intellect' | 'spirit' | 'armor' | 'defense';

export type WowSheetStatistics = Partial<Record<Figure | Percentage, number>> &
  Partial<Record<AttributeName, Attribute>> & {
    powerType?: string;
    /** With the seconds of a swing. */
    mainHandDamage?: { min: number; max: number; speed: number };
    rangedDamage?: { min: number; max: number };
  };

/** One worn item. Its texts are the game's own lines. */
export interface WowSheetItem {
  slot: string;
  name: string;
  quality: string;
  icon?: string;
  itemLevel?: number;
  binding?: string;
  unique?: string;
  inventoryType?: string;
  subclass?: string;
  weapon?: { damage: string; speed: string; dps?: string };
  armor?: number;
  stats: { text: string; bonus: boolean }[];
  enchantments: string[];
  durability?: string;
  requiredLevel?: number;
  requirements?: string[];
  spells: string[];
  set?: {
    name: string;
    items: { name: string; equipped: boolean }[];
    effects: { text: string; active: boolean }[];
  };
  description?: string;
  /** In copper. */
  sellPrice?: number;
}

export interface SheetTalentTree {
  name: string;
  points: number;
}

export interface SheetTalentGroup {
  active: boolean;
  trees: SheetTalentTree[];
}

/** A WoW Forever character as Battle.net tells of it. */
export interface WowSheet {
  name: string;
  guildName: string;
  level: number;
  race: string;
  className: string;
  equippedItemLevel?: number;
  statistics: WowSheetStatistics;
  equipment: WowSheetItem[];
  avatar?: string;
  /** All of the body, on a transparent ground. */
  render?: string;
  talentGroups?: SheetTalentGroup[];
  /** Of the only group, in sheets that know no groups. */
  talents?: SheetTalentTree[];
}

/** What the backend knows of a character's sheet, and how its last refresh went. */
export interface SheetLookup {
  sheet: WowSheet | null;
  region: string | null;
  fetchedAt: number | null;
  /** Null while none runs; when it is missing, one may. */
  refreshingSince?: number | null;
  lastFailure: { at: number; outcome: 'failed' | 'not_found' } | null;
}

export function isSheetLookup(value: unknown): value is SheetLookup {
  return typeof value === 'object' && value !== null && 'sheet' in value;
}

/** When Battle.net was last asked, with or without success; 0 for never. */
export function lastAsked(state: SheetLookup | null): number {
  return Math.max(state?.fetchedAt ?? 0, state?.lastFailure?.at ?? 0);
}
