import { primaryTarget } from '@/shared/aion2-combat/fight-subjects';
import { COMBAT_DETAIL_LIMITS } from '@/shared/aion2-combat/limits';
import type { CombatDetail, TargetDetail } from '@/shared/fights/aion2-combat-detail';
import { MOST_BUCKETS } from './comparison';
import { damageBetween, longestTimeline, partyTimeline } from './damage-sums';
import { type FightDeath, fightDeaths } from './fight-deaths';
import { type CombatInterval, combatInterval } from './intervals';

/** One point of a fight's chart. */
export interface TimelineSample {
  /** The last second that it stands for. */
  second: number;
  /** How many seconds it stands for. */
  seconds: number;
  damage: number;
  deaths: FightDeath[];
  /** The players who were down when it began. */
  down: string[];
  /** Damage per second, or summed from the chart's start, by player. */
  actors: Record<string, number>;
  /** The main target's health in percent. */
  hp: number | null;
  party: number;
}

export interface TimelineOptions {
  range?: CombatInterval | null;
  /** The seconds that one sample should stand for. */
  intervalSeconds?: number;
  mode?: 'rate' | 'cumulative';
}

const PEAK_SECONDS = 5;

function chartLength({ actors }: CombatDetail, fightMs: number) {
  const longest = longestTimeline(actors);
  if (longest === 0) return 0;
  return Math.min(
    Math.max(longest, Math.ceil(fightMs / 1000)),
    COMBAT_DETAIL_LIMITS.timelineBuckets,
  );
}

/** Reads a target's health forward in time: each reading holds until the next one. */
function healthReader(target: TargetDetail | null) {
  const { hp = [], hpMax = null } = target ?? {};
  let next = 0;
  let percent: number | null = null;
  return (untilMs: number) => {
    for (; next < hp.length && hp[next]![0] <= untilMs; next++) {
      percent = hpMax ? Math.min((hp[next]![1] * 100) / hpMax, 100) : null;
    }
    return percent;
  };
}

export function combatTimeline(
  detail: CombatDetail,
  fightMs: number,
  { range, intervalSeconds = 1, mode = 'rate' }: TimelineOptions = {},
): { samples: TimelineSample[]; intervalSeconds: number } {
  const length = chartLength(detail, fightMs);
  const { start, end } = range ? combatInterval(detail, range) : { start: 0, end: length };
  const width = Math.max(1, Math.floor(intervalSeconds), Math.ceil((end - start) / MOST_BUCKETS));
  const lastSecond = Math.max(0, length - 1);
  const deaths = fightDeaths(detail, fightMs).map((death) => ({
    death,
    second: Math.min(Math.floor(death.atMs / 1000), lastSecond),
  }));
  const health = healthReader(primaryTarget(detail));

  const samples: TimelineSample[] = [];
  for (let from = start; from < end; from += width) {
    const until = Math.min(from + width, end);
    const seconds = until - from;
    const values = detail.actors.map(({ key, timeline }): [string, number] => [
      key,
      mode === 'cumulative'
        ? damageBetween(timeline, start, until)
        : damageBetween(timeline, from, until) / seconds,
    ]);
    const down = deaths.filter(({ death: { reviveAtMs }, second }) => {
      return second < from && (reviveAtMs === null || reviveAtMs > from * 1000);
    });
    samples.push({
      second: until - 1,
      seconds,
      damage: damageBetween(partyTimeline(detail.actors), from, until),
      deaths: deaths
        .filter(({ second }) => second >= from && second < until)
        .map(({ death }) => death),
      down: [...new Set(down.map(({ death }) => death.key))],
      actors: Object.fromEntries(values),
      hp: health((until - 1) * 1000),
      party: values.reduce((sum, [, value]) => sum + value, 0),
    });
  }
  return { samples, intervalSeconds: width };
}

/** The best five seconds in a row, as damage per second. */
export function peakDps(damage: readonly number[], start = 0, end = damage.length) {
  const window = Math.min(PEAK_SECONDS, end - start);
  if (window <= 0) return 0;
  // There is nothing after the last damage, however long the fight is said to be.
  const last = Math.min(end - window, damage.length);
  let most = 0;
  for (let from = start; from <= last; from++) {
    most = Math.max(most, damageBetween(damage, from, from + window));
  }
  return most / window;
}

export function combatStatistics(detail: CombatDetail, interval?: CombatInterval | null) {
  const party = partyTimeline(detail.actors);
  const { start, end } = interval
    ? combatInterval(detail, interval)
    : { start: 0, end: party.length };
  const active = party.slice(start, end).filter((damage) => damage > 0);
  const damage = damageBetween(party, start, end);
  return {
    damage,
    peak: peakDps(party, start, end),
    lowestActive: active.length > 0 ? active.reduce((least, next) => Math.min(least, next)) : null,
    activeSeconds: active.length,
    activeDps: active.length > 0 ? damage / active.length : null,
  };
}
