import { encounterBoss, trainingDummy } from '@/shared/aion2-combat/fight-kind';
import { CDN_ORIGIN } from '../build-settings';
import {
  boolean,
  either,
  ifGiven,
  made,
  maybe,
  named,
  number,
  oneOf,
  only,
  optional,
  type Read,
  type Reader,
  record,
  text,
  textUpTo,
  where,
  whole,
} from '../readers';
import { isOneLine, isRecord } from '../value-rules';

export const COMBAT_CATALOG_LIMITS = {
  skills: 20_000,
  npcs: 20_000,
  effects: 10_000,
  nameLength: 120,
  descriptorLength: 40,
} as const;

export const BOSS_TEMPLATE_LIMITS = { codes: 5000, highestCode: 99_999_999 } as const;

const CODE_KEY = /^\d{1,12}$/;
const PLACEHOLDER_NAME = /^\?+$/;
const WHITE_SPACE = /\p{White_Space}+/gu;
export const ICON_FOLDER = `${CDN_ORIGIN}/Brevane/aion-2/combat/icons/`;
const UNSAFE_IN_ICON = /[\p{White_Space}"'<>\\]/u;
const ICON_LENGTH = 400;

const cleanText = (maxLength: number) =>
  where(
    made(text, (given) => given.replace(WHITE_SPACE, ' ').trim()),
    (clean) => clean !== '' && clean.length <= maxLength && isOneLine(clean),
  );

const name = cleanText(COMBAT_CATALOG_LIMITS.nameLength);
const descriptor = ifGiven(cleanText(COMBAT_CATALOG_LIMITS.descriptorLength));
const flag = made(ifGiven(boolean), Boolean);
const icon = ifGiven(
  where(textUpTo(ICON_LENGTH), (url) => url.startsWith(ICON_FOLDER) && !UNSAFE_IN_ICON.test(url)),
);

const skill = record({
  name,
  icon,
  type: descriptor,
  damageType: descriptor,
  grade: either(descriptor, made(number, String)),
});
export type CombatSkill = Read<typeof skill>;

const npc = record({
  name,
  icon,
  level: ifGiven(whole(0, 1000)),
  subType: descriptor,
  named: flag,
  boss: flag,
});
export type CombatNpc = Read<typeof npc>;

const effect = record({ name, icon, debuff: boolean, passive: boolean });
export type CombatEffect = Read<typeof effect>;

/** Keeps a map's good entries: a few bad ones must not cost the players all names. */
function entries<Entry extends { name: string }>(read: Reader<Entry>, most: number) {
  const readAll = where(only(isRecord), (all) => Object.keys(all).length <= most);
  const readEntry = optional(named('*', read));
  return made(readAll, (all, at) => {
    const kept: Record<string, Entry> = {};
    for (const code of Object.keys(all)) {
      const entry = CODE_KEY.test(code) ? readEntry(all[code], at) : undefined;
      if (entry && !PLACEHOLDER_NAME.test(entry.name)) kept[code] = entry;
    }
    return kept;
  });
}

const skills = entries(skill, COMBAT_CATALOG_LIMITS.skills);
const npcs = entries(npc, COMBAT_CATALOG_LIMITS.npcs);
const effects = entries(effect, COMBAT_CATALOG_LIMITS.effects);

/** Names for what the game sends by number, each map keyed by the code's decimal text. */
export const combatNames = record({ skills, npcs, effects });
export type CombatCatalog = Read<typeof combatNames>;
export const combatCatalog = maybe(named('combat catalog', combatNames));

export type CatalogKind = keyof CombatCatalog;

const version = oneOf(1);
const skillDocument = maybe(named('combat catalog', record({ version, skills })));
const npcDocument = maybe(named('combat catalog', record({ version, npcs })));
const effectDocument = maybe(named('combat catalog', record({ version, effects })));
export const skillCatalogDocument = (value: unknown) => skillDocument(value)?.skills ?? null;
export const npcCatalogDocument = (value: unknown) => npcDocument(value)?.npcs ?? null;
export const effectCatalogDocument = (value: unknown) => effectDocument(value)?.effects ?? null;

export type CatalogError = 'unavailable' | 'offline' | 'not-found' | 'invalid';

export interface CombatCatalogStatus {
  catalog: CombatCatalog | null;
  /** When all three documents were last up to date, in epoch milliseconds. */
  fetchedAt: number | null;
  /** The worst failure of the last refresh. */
  error: CatalogError | null;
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
