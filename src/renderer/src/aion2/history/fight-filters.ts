import { getLocale } from '@/lib/locale';
import { type FightKind, fightKind, npcKind } from '@/shared/aion2-combat/fight-kind';
import type { CombatCatalog } from '@/shared/fights/aion2-combat-catalog';
import {
  type AccountFightFilters,
  type MeterFight,
  withinPartyFight,
} from '@/shared/fights/aion2-fight-entries';

export type FightSort = 'newest' | 'oldest' | 'dps';
export type FightPlace = 'any' | 'dungeon' | 'world' | 'practice';

/** What a list of fights shows, and in which order. */
export interface FightFilters {
  /** A template code in decimal, "any", or "unknown" for fights without a target. */
  target: string;
  classId: string;
  sort: FightSort;
  search?: string;
  quality?: 'any' | 'complete' | 'partial';
  place?: FightPlace;
  scope?: 'any' | 'own' | 'party';
  /** A local day, as date inputs write it. */
  dateFrom?: string;
  /** The last day that counts. */
  dateTo?: string;
  favoritesOnly?: boolean;
}

export const DEFAULT_FIGHT_FILTERS: Required<FightFilters> = {
  target: 'any',
  classId: 'any',
  sort: 'newest',
  search: '',
  quality: 'any',
  place: 'any',
  scope: 'any',
  dateFrom: '',
  dateTo: '',
  favoritesOnly: false,
};

type Catalog = CombatCatalog | null | undefined;

export function historyFightKind(
  { detail, inspection, targetCode }: Pick<MeterFight, 'detail' | 'inspection' | 'targetCode'>,
  catalog: Catalog,
): FightKind {
  const seen = detail ?? inspection;
  return seen ? fightKind(seen, catalog) : npcKind(targetCode, catalog);
}

/** The targets of a list, the most fought first; fights without one come last. */
export function fightTargetOptions(
  fights: readonly Pick<MeterFight, 'targetCode'>[],
): (number | null)[] {
  const counts = new Map<number | null, number>();
  for (const { targetCode } of fights) counts.set(targetCode, (counts.get(targetCode) ?? 0) + 1);
  return [...counts]
    .sort(([one, ofOne], [other, ofOther]) => {
      if (one === null || other === null) return Number(one === null) - Number(other === null);
      return ofOther - ofOne || one - other;
    })
    .map(([code]) => code);
}

export function fightClassOptions(fights: readonly Pick<MeterFight, 'members'>[]): string[] {
  const ids = fights.flatMap(({ members }) => members.flatMap(({ classId }) => classId || []));
  return [...new Set(ids)].sort();
}

/** The start of a local day, or of the day after it; null for what isn't a day. */
export function historyDate(text: string | undefined, nextDay = false): number | null {
  if (!text || !/^\d{4}-\d{2}-\d{2}$/.test(text)) return null;
  const midnight = new Date(`${text}T00:00:00`);
  if (nextDay) midnight.setDate(midnight.getDate() + 1);
  const time = midnight.getTime();
  return Number.isNaN(time) ? null : time;
}

export function matches(fight: MeterFight, filters: FightFilters, catalog: Catalog): boolean {
  const { startedAt, targetCode, members } = fight;
  const { target, classId, quality = 'any', scope = 'any' } = filters;
  const from = historyDate(filters.dateFrom);
  const until = historyDate(filters.dateTo, true);
  if (from !== null && (startedAt === null || startedAt < from)) return false;
  if (until !== null && (startedAt === null || startedAt >= until)) return false;
  if (quality !== 'any' && quality !== (fight.partial ? 'partial' : 'complete')) return false;
  if (scope !== 'any' && fight.scope !== scope) return false;
  if (filters.favoritesOnly && !fight.favorite) return false;
  if (target === 'unknown' ? targetCode !== null : target !== 'any' && target !== `${targetCode}`) {
    return false;
  }
  if (classId !== 'any' && !members.some((member) => member.classId === classId)) return false;

  const locale = getLocale();
  const wanted = filters.search?.trim().toLocaleLowerCase(locale);
  if (!wanted) return true;
  const texts = members.map(({ name }) => name);
  if (targetCode !== null) texts.push(`${targetCode}`, catalog?.npcs[targetCode]?.name ?? null);
  return texts.some((text) => text?.toLocaleLowerCase(locale).includes(wanted));
}

export const COMPARE: Record<FightSort, (one: MeterFight, other: MeterFight) => number> = {
  newest: (one, other) => (other.startedAt ?? -1) - (one.startedAt ?? -1),
  oldest(one, other) {
    if (one.startedAt === null || other.startedAt === null) {
      return Number(one.startedAt === null) - Number(other.startedAt === null);
    }
    return one.startedAt - other.startedAt;
  },
  dps: (one, other) => (other.dps ?? -1) - (one.dps ?? -1),
};

/** Whether a party's fight holds everything that the own reading of it tells. */
export function retells(party: MeterFight, own: MeterFight): boolean {
  if (own.scope !== 'own' || !withinPartyFight(party, own.startedAt)) return false;
  const name = own.members[0]?.name;
  return Boolean(name) && party.members.some((member) => member.name === name);
}

/** The fights that a party's fight in the same list tells as well. */
export function fightsWithinParty(fights: readonly MeterFight[]): Set<MeterFight> {
  const parties = fights.filter(({ scope }) => scope === 'party');
  return new Set(fights.filter((fight) => parties.some((party) => retells(party, fight))));
}

/** The running fight, whatever the filters, and then the others that pass them, each told once. */
export function visibleFights(
  fights: readonly MeterFight[],
  filters: FightFilters,
  catalog: Catalog = null,
): MeterFight[] {
  const passing = fights.filter((fight) => !fight.live && matches(fight, filters, catalog));
  const retold = filters.scope === 'own' ? null : fightsWithinParty(passing);
  const shown = passing.filter((fight) => !retold?.has(fight));
  return [...fights.filter(({ live }) => live), ...shown.sort(COMPARE[filters.sort])];
}

/** The listed fights that stand for the matching ones. */
export function keptFights(
  listed: readonly MeterFight[],
  matching: readonly MeterFight[],
): Set<MeterFight> {
  const known = new Set(listed);
  const kept = new Set<MeterFight>();
  for (const fight of matching) {
    const standsFor = known.has(fight) ? fight : listed.find((other) => retells(other, fight));
    if (standsFor) kept.add(standsFor);
  }
  return kept;
}

/** The filters as the account's list takes them. */
export function accountHistoryFilters(filters: FightFilters): AccountFightFilters {
  const { search = '', classId, target, quality = 'any', scope = 'any', sort } = filters;
  const dateFrom = historyDate(filters.dateFrom);
  const dateTo = historyDate(filters.dateTo, true);
  return {
    search,
    ...(classId !== 'any' && { classId }),
    ...(target !== 'any' && { targetTemplateId: target }),
    ...(quality !== 'any' && { status: quality }),
    ...(scope !== 'any' && { combatScope: scope }),
    ...(dateFrom !== null && { dateFrom }),
    ...(dateTo !== null && { dateTo }),
    favoritesOnly: filters.favoritesOnly ?? false,
    sort: sort === 'oldest' ? 'oldest' : 'newest',
  };
}
