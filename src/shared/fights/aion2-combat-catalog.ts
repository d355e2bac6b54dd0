import { encounterBoss, trainingDummy } from '@/shared/aion2-combat/fight-kind';
import { CDN_ORIGIN } from '../build-settings';
import { isRecord, isWholeBetween } from '../value-rules';

export const COMBAT_CATALOG_LIMITS = {
  skills: 20_000,
  npcs: 20_000,
  effects: 10_000,
  nameLength: 120,
  descriptorLength: 40,
} as const;

export const BOSS_TEMPLATE_LIMITS = { codes: 5000, highestCode: 99_999_999 } as const;

export interface CombatSkill {
  name: string;
  icon: string | null;
  type: string | null;
  damageType: string | null;
  grade: string | null;
}

export interface CombatNpc {
  name: string;
  icon: string | null;
  level: number | null;
  subType: string | null;
  named: boolean;
  boss: boolean;
}

export interface CombatEffect {
  name: string;
  icon: string | null;
  debuff: boolean;
  passive: boolean;
}

/** Names for what the game sends by number, each map keyed by the code's decimal text. */
export interface CombatCatalog {
  skills: Record<string, CombatSkill>;
  npcs: Record<string, CombatNpc>;
  effects: Record<string, CombatEffect>;
}

export type CatalogKind = keyof CombatCatalog;

export type CatalogError = 'unavailable' | 'offline' | 'not-found' | 'invalid';

export interface CombatCatalogStatus {
  catalog: CombatCatalog | null;
  /** When all three documents were last up to date, in epoch milliseconds. */
  fetchedAt: number | null;
  /** The worst failure of the last refresh. */
  error: CatalogError | null;
}

const CODE_KEY = /^\d{1,12}$/;
const PLACEHOLDER_NAME = /^\?+$/;
const CONTROL = /[\u0000-\u001f\u007f]/;
const WHITE_SPACE = /\p{White_Space}+/gu;
export const ICON_FOLDER = `${CDN_ORIGIN}/Brevane/aion-2/combat/icons/`;
const UNSAFE_IN_ICON = /[\p{White_Space}"'<>\\]/u;
const ICON_LENGTH = 400;

/** In the rules for an entry's fields, undefined refuses the entry. */
function cleanText(value: unknown, maxLength: number) {
  if (typeof value !== 'string') return undefined;
  const text = value.replace(WHITE_SPACE, ' ').trim();
  return text !== '' && text.length <= maxLength && !CONTROL.test(text) ? text : undefined;
}

function entryName(value: unknown) {
  const name = cleanText(value, COMBAT_CATALOG_LIMITS.nameLength);
  return name === undefined || PLACEHOLDER_NAME.test(name) ? undefined : name;
}

function descriptor(value: unknown) {
  return value == null ? null : cleanText(value, COMBAT_CATALOG_LIMITS.descriptorLength);
}

function gradeText(value: unknown) {
  return Number.isFinite(value) ? String(value) : descriptor(value);
}

function icon(value: unknown) {
  if (value == null) return null;
  if (typeof value !== 'string' || value.length > ICON_LENGTH) return undefined;
  return value.startsWith(ICON_FOLDER) && !UNSAFE_IN_ICON.test(value) ? value : undefined;
}

function flag(value: unknown) {
  if (value == null) return false;
  return typeof value === 'boolean' ? value : undefined;
}

function npcLevel(value: unknown) {
  if (value == null) return null;
  return isWholeBetween(value, 0, 1000) ? value : undefined;
}

/** An entry of which no field was refused. */
function whole<Entry extends object>(
  entry: {
    [Field in keyof Entry]: Entry[Field] | undefined;
  },
): Entry | null {
  return Object.values(entry).includes(undefined) ? null : (entry as Entry);
}

type EntryRules = {
  [Kind in CatalogKind]: (value: Record<string, unknown>) => CombatCatalog[Kind][string] | null;
};

const ENTRY_RULES: EntryRules = {
  skills: (value) =>
    whole<CombatSkill>({
      name: entryName(value.name),
      icon: icon(value.icon),
      type: descriptor(value.type),
      damageType: descriptor(value.damageType),
      grade: gradeText(value.grade),
    }),
  npcs: (value) =>
    whole<CombatNpc>({
      name: entryName(value.name),
      icon: icon(value.icon),
      level: npcLevel(value.level),
      subType: descriptor(value.subType),
      named: flag(value.named),
      boss: flag(value.boss),
    }),
  effects: (value) =>
    whole<CombatEffect>({
      name: entryName(value.name),
      icon: icon(value.icon),
      debuff: typeof value.debuff === 'boolean' ? value.debuff : undefined,
      passive: typeof value.passive === 'boolean' ? value.passive : undefined,
    }),
};

/** Keeps a map's good entries: a few bad ones must not cost the players all names. */
function entries<Kind extends CatalogKind>(value: unknown, kind: Kind): CombatCatalog[Kind] | null {
  if (!isRecord(value)) return null;
  const codes = Object.keys(value);
  if (codes.length > COMBAT_CATALOG_LIMITS[kind]) return null;
  const kept: Record<string, CombatCatalog[Kind][string]> = {};
  for (const code of codes) {
    const entry = value[code];
    const clean = CODE_KEY.test(code) && isRecord(entry) ? ENTRY_RULES[kind](entry) : null;
    if (clean) kept[code] = clean;
  }
  return kept as CombatCatalog[Kind];
}

function catalogDocument<Kind extends CatalogKind>(value: unknown, kind: Kind) {
  return isRecord(value) && value.version === 1 ? entries(value[kind], kind) : null;
}

export const skillCatalogDocument = (value: unknown) => catalogDocument(value, 'skills');
export const npcCatalogDocument = (value: unknown) => catalogDocument(value, 'npcs');
export const effectCatalogDocument = (value: unknown) => catalogDocument(value, 'effects');

export function combatCatalog(value: unknown): CombatCatalog | null {
  if (!isRecord(value)) return null;
  const skills = entries(value.skills, 'skills');
  const npcs = entries(value.npcs, 'npcs');
  const effects = entries(value.effects, 'effects');
  return skills && npcs && effects && { skills, npcs, effects };
}

/** The template codes of the NPCs that a test accepts, in ascending order. */
export function templateCodes(
  catalog: CombatCatalog | null,
  accepts: (npc: CombatNpc) => boolean,
): number[] {
  return Object.entries(catalog?.npcs ?? {})
    .filter(([, npc]) => accepts(npc))
    .map(([code]) => Number(code))
    .filter((code) => code >= 1 && code <= BOSS_TEMPLATE_LIMITS.highestCode)
    .sort((a, b) => a - b)
    .slice(0, BOSS_TEMPLATE_LIMITS.codes);
}

export function bossTemplateCodes(catalog: CombatCatalog | null) {
  return templateCodes(catalog, encounterBoss);
}

export function trainingDummyTemplateCodes(catalog: CombatCatalog | null) {
  return templateCodes(catalog, trainingDummy);
}
