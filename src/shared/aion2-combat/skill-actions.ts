import { isRecord, isWholeBetween } from '@/shared/value-rules';
import { HOUR_MS, MINUTE_MS } from '../clock';
import { COMBAT_DETAIL_LIMITS } from './limits';

const EARLIEST = -2 * MINUTE_MS;
const LATEST = 2 * HOUR_MS;
const LONGEST_COOLDOWN = HOUR_MS;

export interface SkillAction {
  /** Milliseconds from the start of the fight; up to two minutes before it. */
  atMs: number;
  skillCode: number;
  kind: 'cast' | 'cooldown';
  /** The cooldown still to run. */
  remainingMs: number | null;
}

export function skillActions(value: unknown): SkillAction[] | null {
  if (!Array.isArray(value) || value.length > COMBAT_DETAIL_LIMITS.skillActionsPerActor)
    return null;
  const actions: SkillAction[] = [];
  for (const entry of value) {
    if (!isRecord(entry)) return null;
    const { atMs, skillCode, kind, remainingMs } = entry;
    if (!isWholeBetween(atMs, EARLIEST, LATEST)) return null;
    if (!isWholeBetween(skillCode, 1, Number.MAX_SAFE_INTEGER)) return null;
    if (kind !== 'cast' && kind !== 'cooldown') return null;
    if (remainingMs === null) {
      if (kind === 'cooldown') return null;
    } else if (!isWholeBetween(remainingMs, 0, LONGEST_COOLDOWN)) return null;
    actions.push({ atMs, skillCode, kind, remainingMs });
  }
  return actions;
}
