import type { EncounterFigures } from '@/shared/fights/aion2-encounter';
import type { LiveCombatTime } from './use-live-combat-figures';

export interface IdleMeterClock {
  phase: 'idle';
  /** Why nothing is measured, or what to do about it. */
  hint: string;
  detail?: string;
  heading?: { aside: string };
  action?: { label: string; title: string; press: () => void };
}

interface SessionClock {
  phase: 'session';
  elapsedMs: number;
  title: string;
}

interface ActiveClock {
  phase: 'active';
  elapsedMs: number;
  live?: LiveCombatTime;
  /** The length of the running timed parse, in milliseconds. */
  timedParse?: number;
}

interface EndedClock {
  phase: 'ended';
  elapsedMs: number;
  /** From the first hit to the last; the clock has run on a little. */
  recordedMs: number;
  live?: LiveCombatTime;
  timedParse?: 'finished';
}

/** What a live meter measures at this moment. */
export type MeterClock = IdleMeterClock | RunningMeterClock;

export type RunningMeterClock = SessionClock | ActiveClock | EndedClock;

/** The health of the current target, as it was last read. */
export interface LiveTargetHealth {
  last: number;
  max: number;
  /** Whole percent of `max`. */
  percent: number;
  /** The time of the fight at which it was read. */
  atMs: number;
  bossOrNamed: boolean;
  /** The time that was left then; null without an estimate. */
  timeToKillMs: number | null;
}

export function combatTime(ms: number) {
  const seconds = Math.max(Math.floor(ms / 1000), 0);
  return `${Math.floor(seconds / 60)}:${String(seconds % 60).padStart(2, '0')}`;
}

/** The same for whole seconds, in which charts and sliders count. */
export function secondText(second: number) {
  return combatTime(second * 1000);
}

export function clockParse(clock: RunningMeterClock) {
  return clock.phase === 'session' ? undefined : clock.timedParse;
}

export function parseFinished(segment: Pick<EncounterFigures, 'reason'>) {
  return segment.reason === 'timed-parse';
}

/** Counts down with the fight until health is read again. */
export function timeToKillLeft(health: LiveTargetHealth | null, fightMs: number) {
  if (!health || health.timeToKillMs === null) return null;
  return Math.max(health.timeToKillMs - Math.max(fightMs - health.atMs, 0), 0);
}

export function timeToKillLabel(ms: number) {
  return `~${combatTime(ms)}`;
}
