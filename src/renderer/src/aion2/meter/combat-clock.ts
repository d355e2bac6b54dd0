import type { EncounterFigures } from '@/shared/fights/aion2-encounter';

/** How long a clock runs on when its fight brings no news, in milliseconds. */
export const LIVE_CLOCK_QUIET_MS = 5000;

/** What a clock must know of the running fight. */
export type LiveSegment = Pick<
  EncounterFigures,
  'state' | 'firstHitAt' | 'elapsedMs' | 'timedParseMs'
>;

interface Memory {
  firstHitAt: number;
  segmentMs: number;
  totalMs: number;
  /** What this fight had run ahead when the totals started over. */
  totalStartMs: number;
  revision: number;
}

/**
 * The recorded time of a fight moves only with its events. A combat clock runs on smoothly between
 * them, never far ahead and never back.
 */
export function createCombatClock() {
  let memory: Memory | null = null;

  return (
    segment: LiveSegment | null | undefined,
    recordedMs: number,
    total: boolean,
    now: number,
    revision: number,
  ): number => {
    const running = segment?.state === 'active';
    if (segment?.firstHitAt == null || !(running || segment.state === 'finalized')) {
      memory = null;
      return recordedMs;
    }
    const { firstHitAt, elapsedMs, timedParseMs } = segment;
    const before = memory?.firstHitAt === firstHitAt ? memory : null;
    const sameTotals = before?.revision === revision;

    const limit = timedParseMs ?? elapsedMs + LIVE_CLOCK_QUIET_MS;
    const segmentMs = Math.max(
      elapsedMs,
      running ? Math.min(now - firstHitAt, limit) : 0,
      Math.min(before?.segmentMs ?? 0, limit),
    );
    const ahead = segmentMs - elapsedMs;
    let totalStartMs = 0;
    if (before) totalStartMs = sameTotals ? before.totalStartMs : ahead;
    let totalMs = before && sameTotals ? before.totalMs : 0;
    if (total) totalMs = Math.max(totalMs, recordedMs + ahead - totalStartMs);

    memory = { firstHitAt, segmentMs, totalMs, totalStartMs, revision };
    return total ? totalMs : segmentMs;
  };
}
