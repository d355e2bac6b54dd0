import type { EncounterFigures } from '@/shared/fights/aion2-encounter';

/** How long a clock runs on when its fight brings no news, in milliseconds. */
export const LIVE_CLOCK_QUIET_MS = 5000;

/** What a clock must know of the running fight. */
export type LiveSegment = Pick<
  EncounterFigures,
  'state' | 'firstHitAt' | 'elapsedMs' | 'timedParseMs'
>;

interface Fight {
  firstHitAt: number;
  segmentMs: number;
  /** What it had run ahead when the totals started over. */
  startMs: number;
}

/**
 * The recorded time of a fight moves only with its events. A combat clock runs on smoothly between
 * them, never far ahead and never back.
 */
export function createCombatClock() {
  let fight: Fight | null = null;
  let totals = { revision: Number.NaN, ms: 0 };

  return (
    segment: LiveSegment | null | undefined,
    recordedMs: number,
    total: boolean,
    now: number,
    revision: number,
  ): number => {
    const sameTotals = revision === totals.revision;
    if (!sameTotals) totals = { revision, ms: 0 };
    /** What one fight has run ahead isn't taken back by the next one. */
    function totalOf(ms: number) {
      totals.ms = Math.max(totals.ms, ms);
      return totals.ms;
    }

    const running = segment?.state === 'active';
    if (segment?.firstHitAt == null || !(running || segment.state === 'finalized')) {
      fight = null;
      return total ? totalOf(recordedMs) : recordedMs;
    }
    const { firstHitAt, elapsedMs, timedParseMs } = segment;
    const before = fight?.firstHitAt === firstHitAt ? fight : null;

    const limit = timedParseMs ?? elapsedMs + LIVE_CLOCK_QUIET_MS;
    const segmentMs = Math.max(
      elapsedMs,
      running ? Math.min(now - firstHitAt, limit) : 0,
      Math.min(before?.segmentMs ?? 0, limit),
    );
    const ahead = segmentMs - elapsedMs;
    let startMs = 0;
    if (before) startMs = sameTotals ? before.startMs : ahead;

    fight = { firstHitAt, segmentMs, startMs };
    return total ? totalOf(recordedMs + ahead - startMs) : segmentMs;
  };
}
