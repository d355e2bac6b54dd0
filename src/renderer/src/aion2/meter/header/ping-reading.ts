import type { GamePing } from '@/shared/fights/aion2-meter-status';
import { freshPing } from '@/shared/readings/aion2-own-readings';

const GOOD_BELOW_MS = 80;
const FAIR_UP_TO_MS = 150;

export interface PingReading {
  ms: number;
  quality: 'good' | 'fair' | 'poor';
  /** How many of the signal's bars are lit. */
  bars: number;
}

/** Null when there is no measurement, or none of this moment. */
export function pingReading(ping: GamePing | null | undefined, now: number): PingReading | null {
  const ms = freshPing(ping ?? null, now)?.pingMs;
  if (ms === undefined) return null;
  if (ms < GOOD_BELOW_MS) return { ms, quality: 'good', bars: 4 };
  return ms <= FAIR_UP_TO_MS ? { ms, quality: 'fair', bars: 2 } : { ms, quality: 'poor', bars: 1 };
}
