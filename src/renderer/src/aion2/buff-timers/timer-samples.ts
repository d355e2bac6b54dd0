import { skillBand } from '@/shared/aion2-combat/skill-cooldowns';
import type { CombatCatalog } from '@/shared/fights/aion2-combat-catalog';
import type { TimerGroup } from '@/shared/readings/aion2-own-timers';
import { type CombatLabel, effectLabel, skillLabel } from '../meter/combat-labels';
import type { SeenOwnTimers } from './own-timers-feed';
import { TIMER_GROUP_LABELS } from './shown-timers';

const SAMPLE_SLOTS = 3;
const SAMPLE_POOL = 6;
const SAMPLE_TURN_MS = 2000;
/** The game's developers name their own entries like this. */
const TEST_ENTRY = /test|_/i;

const codesOf = (entries: object) =>
  Object.keys(entries)
    .map(Number)
    .sort((one, other) => one - other);

function* cooldownLabels({ cooldowns }: SeenOwnTimers, catalog: CombatCatalog | null) {
  for (const { skillCode } of cooldowns) yield skillLabel(catalog, skillCode);
  const ownBand = cooldowns
    .map(({ skillCode }) => skillBand(skillCode))
    .find((band) => band !== null);
  for (const code of codesOf(catalog?.skills ?? {})) {
    const band = skillBand(code);
    if (band !== null && band === (ownBand ?? band)) yield skillLabel(catalog, code);
  }
}

function* effectLabels(debuffs: boolean, seen: SeenOwnTimers, catalog: CombatCatalog | null) {
  for (const codes of [seen.effects, codesOf(catalog?.effects ?? {})])
    for (const code of codes) {
      const label = effectLabel(catalog, code);
      if (label.debuff === debuffs && !label.passive) yield label;
    }
}

/** What fills a group while the player arranges it, however little has been seen of the game. */
export function sampleTimerLabels(
  group: TimerGroup,
  seen: SeenOwnTimers,
  catalog: CombatCatalog | null,
): CombatLabel[] {
  const labels =
    group === 'cooldowns'
      ? cooldownLabels(seen, catalog)
      : effectLabels(group === 'debuffs', seen, catalog);
  const pool = new Map<string, CombatLabel>();
  for (const label of labels) {
    if (label.icon && !TEST_ENTRY.test(label.name) && !pool.has(label.name))
      pool.set(label.name, label);
    if (pool.size === SAMPLE_POOL) break;
  }
  if (pool.size > 0) return [...pool.values()];
  const placeholder = { name: TIMER_GROUP_LABELS[group], icon: null, known: false };
  return Array.from({ length: SAMPLE_SLOTS }, () => placeholder);
}

/** Grows by one each time the samples move on. */
export function sampleTurn(now: number): number {
  return Math.floor(now / SAMPLE_TURN_MS);
}

export function sampleSlots(pool: readonly CombatLabel[], now: number): CombatLabel[] {
  const first = sampleTurn(now) % pool.length;
  return [...pool.slice(first), ...pool.slice(0, first)].slice(0, SAMPLE_SLOTS);
}
