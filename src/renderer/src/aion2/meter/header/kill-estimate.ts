import { MINUTE_MS } from '@/shared/clock';

/** The health of a target at a moment of its fight. */
export interface KillReading {
  /** Names the target. */
  target: string;
  /** Milliseconds of fight. */
  atMs: number;
  hp: number;
  maxHp: number;
  /** What the meter's players have dealt to it. */
  damage: number;
}

const WINDOW_MS = 15_000;
/** There is no estimate before the readings span this much. */
const SETTLE_MS = 5000;
/** The target must have lost health since the newest reading of at least this age. */
const RECENT_MS = 3000;
const PAUSE_MS = 5000;
const SMOOTHING_MS = 5000;
const LIMIT_MS = 30 * MINUTE_MS;
const STEP_MS = 250;
/** A target that gains more than this part of its health has been healed or has started over. */
export const HEALED_PART = 0.05;

function interrupted(last: KillReading, next: KillReading) {
  const pause = next.atMs - last.atMs;
  return (
    next.target !== last.target ||
    pause < 0 ||
    pause > PAUSE_MS ||
    next.damage < last.damage ||
    next.hp - last.hp > next.maxHp * HEALED_PART
  );
}

const step = ({ atMs }: KillReading) => Math.floor(atMs / STEP_MS);

/** Estimates from its readings, in milliseconds, how long a target will live. */
export function createKillEstimate() {
  let readings: KillReading[] = [];
  /** Health lost each millisecond. */
  let rate: number | null = null;
  let ratedAt = 0;

  function startOver(first?: KillReading) {
    readings = first ? [first] : [];
    rate = null;
    return null;
  }

  return (reading: KillReading | null): number | null => {
    if (!reading || !(reading.maxHp > 0)) return startOver();
    const { atMs, hp, damage } = reading;
    const last = readings.at(-1);
    if (!last || interrupted(last, reading)) return startOver(reading);

    // The window begins with the last reading before the target first lost health.
    const untouched = readings.length === 1 && hp >= last.hp;
    if (untouched || step(reading) === step(last)) readings.pop();
    readings.push(reading);
    readings = readings.filter((kept) => atMs - kept.atMs <= WINDOW_MS);
    if (hp <= 0) return null;

    const recent = readings.findLast((kept) => atMs - kept.atMs >= RECENT_MS);
    if (recent && (damage <= recent.damage || hp >= recent.hp)) return startOver(reading);

    const first = readings[0]!;
    const span = atMs - first.atMs;
    if (span < SETTLE_MS) return null;
    const observed = (first.hp - hp) / span;
    const weight = 1 - Math.exp((ratedAt - atMs) / SMOOTHING_MS);
    rate = rate === null ? observed : rate + weight * (observed - rate);
    ratedAt = atMs;
    const left = rate > 0 ? hp / rate : Number.POSITIVE_INFINITY;
    return left > LIMIT_MS ? null : Math.round(left);
  };
}

export type KillEstimate = ReturnType<typeof createKillEstimate>;
