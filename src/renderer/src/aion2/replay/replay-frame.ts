/*
 * Turns the recorded samples of a fight into what can be shown of it. For one moment, a frame is
 * put together from the last sample of each series up to then: places, health, aims and the damage
 * so far. Separately, the whole recording yields the square arena and a list of events in words.
 * These functions keep no state between calls, so moments can be asked for in any order, but
 * samples and aims must come sorted by time.
 */
import { damageBetween } from '@/lib/aion2-combat/damage-sums';
import type { CombatDetail, TargetDetail } from '@/shared/fights/aion2-combat-detail';

/**
 * A marker older than this is flagged as stale, yet stays in the frame.
 */
const STALE_MS = 10_000;
/**
 * Shorter than the time to staleness, so a marker loses its trail before it turns stale.
 */
const TRAIL_MS = 8000;
const AIM_MS = 6000;
/**
 * Keeps the arena from having no width, by which the map would otherwise divide.
 */
const MIN_SPAN = 1000;
const MARGIN = 1.2;
/**
 * In percent, falling, so that a single big drop is told from the highest mark down.
 */
const HEALTH_MARKS = [75, 50, 25];

/** Somebody's health, as it was last read. */
export interface ReplayHealth {
  value: number;
  max: number;
}

/** Somebody at the place where they were last seen. */
export interface ReplayMarker {
  key: string;
  kind: 'player' | 'target';
  /** In world units, of which one is about a centimetre; y points up. */
  x: number;
  y: number;
  ageMs: number;
  stale: boolean;
  /**
   * Oldest first, with the current place as its last point; empty once that place is more than 8
   * seconds old.
   */
  trail: [x: number, y: number][];
  health: ReplayHealth | null;
  /**
   * True just for a reading of exactly zero; unknown health doesn't count as down.
   */
  down: boolean;
}

/** What is known of a moment of the fight. */
export interface ReplayFrame {
  markers: ReplayMarker[];
  /** Whom each boss hit last. */
  aims: { from: string; to: string }[];
  /** Of the players. */
  health: { key: string; health: ReplayHealth | null }[];
  /** So far, in whole seconds. */
  damage: { key: string; damage: number }[];
}

export interface ArenaBounds {
  minX: number;
  maxX: number;
  minY: number;
  maxY: number;
}

export interface ReplayEvent {
  atMs: number;
  /**
   * A target's death is told as 'health'; 'death' and 'revive' are for the players.
   */
  kind: 'aim' | 'death' | 'revive' | 'health';
  text: string;
}

/** The last sample up to a moment. */
export function latest<Sample extends readonly [atMs: number, ...rest: unknown[]]>(
  samples: readonly Sample[],
  atMs: number,
): Sample | null {
  let from = 0;
  let until = samples.length;
  // A binary search: samples before `from` are at or before the moment, those from `until` on are
  // later. For the times 0, 5, 5, 9 and the moment 5, `from` goes to 3 and then meets `until`, so
  // index 2 is returned, the later of the equal ones.
  while (from < until) {
    const middle = (from + until) >> 1;
    if (samples[middle]![0] <= atMs) from = middle + 1;
    else until = middle;
  }
  // When even the first sample is too late, `from` is still 0 and the index -1 gives null.
  return samples[from - 1] ?? null;
}

function targetHealth({ hp, hpMax }: TargetDetail, atMs: number): ReplayHealth | null {
  const reading = latest(hp, atMs);
  // Without a known maximum there is no share to show, so the reading is dropped too.
  return reading && hpMax ? { value: reading[1], max: hpMax } : null;
}

const isDown = (health: ReplayHealth | null | undefined) => health?.value === 0;

export function replayFrame({ targets, actors, replay }: CombatDetail, atMs: number): ReplayFrame {
  const health = (replay?.health ?? []).map(({ key, max, samples }) => {
    const reading = latest(samples, atMs);
    return { key, health: reading && { value: reading[1], max } };
  });
  const playerHealth = new Map(health.map((player) => [player.key, player.health]));

  const markers = (replay?.positions ?? []).flatMap(({ key, samples }): ReplayMarker[] => {
    const place = latest(samples, atMs);
    // Somebody not seen yet gets no marker at all, rather than one at a made-up place.
    if (!place) return [];
    const [seenMs, x, y] = place;
    const target = targets.find((one) => one.key === key);
    const known = target ? targetHealth(target, atMs) : (playerHealth.get(key) ?? null);
    return [
      {
        key,
        kind: target ? 'target' : 'player',
        x,
        y,
        ageMs: atMs - seenMs,
        stale: atMs - seenMs > STALE_MS,
        trail: samples
          .filter(([ms]) => ms >= atMs - TRAIL_MS && ms <= atMs)
          .map(([, trailX, trailY]) => [trailX, trailY]),
        health: known,
        down: isDown(known),
      },
    ];
  });

  const aimed = new Map<string, { to: string; ageMs: number }>();
  for (const [aimMs, from, to] of replay?.aims ?? []) {
    // Stopping here relies on the aims being in order of time. Later ones overwrite earlier ones,
    // which leaves the last hit of each boss.
    if (aimMs > atMs) break;
    aimed.set(from, { to, ageMs: atMs - aimMs });
  }
  // An aim is left out when it is over 6 seconds old or its player is down. Damage counts
  // completed seconds: at 2999 ms it is the sum of the first two.
  return {
    markers,
    aims: [...aimed].flatMap(([from, { to, ageMs }]) =>
      ageMs > AIM_MS || isDown(playerHealth.get(to)) ? [] : [{ from, to }],
    ),
    health,
    damage: actors.map(({ key, timeline }) => ({
      key,
      damage: damageBetween(timeline, 0, Math.floor(atMs / 1000)),
    })),
  };
}

/** The square in which the whole fight took place; null when nobody's place is known. */
export function replayArena({ replay }: Pick<CombatDetail, 'replay'>): ArenaBounds | null {
  let minX = Number.POSITIVE_INFINITY;
  let maxX = Number.NEGATIVE_INFINITY;
  let minY = minX;
  let maxY = maxX;
  for (const { samples } of replay?.positions ?? []) {
    for (const [, x, y] of samples) {
      minX = Math.min(minX, x);
      maxX = Math.max(maxX, x);
      minY = Math.min(minY, y);
      maxY = Math.max(maxY, y);
    }
  }
  // With no samples the bounds are still at their infinities, the minimum above the maximum.
  if (minX > maxX) return null;
  // Half the side of the square. Both axes share it, so that one scale fits them both.
  const reach = (Math.max(MIN_SPAN, maxX - minX, maxY - minY) * MARGIN) / 2;
  const x = (minX + maxX) / 2;
  const y = (minY + maxY) / 2;
  return { minX: x - reach, maxX: x + reach, minY: y - reach, maxY: y + reach };
}

/** A target's way through the health marks and to its death. */
function healthEvents({ hpMax, hp }: TargetDetail, name: string): ReplayEvent[] {
  if (!hpMax) return [];
  // Starts at full health, so a first reading of 200 out of 1000 already tells of all three marks.
  let before = hpMax;
  return hp.flatMap(([atMs, health]) => {
    // Strictly above before and at or below now: resting on a mark doesn't repeat it, while
    // healing above it and falling again does.
    const passed = (line: number) => before > line && health <= line;
    const texts =
      health === 0
        ? [before > 0 && `${name} died`]
        : HEALTH_MARKS.map((mark) => passed((hpMax * mark) / 100) && `${name} at ${mark}%`);
    // Has to follow the texts, since `passed` compares with the previous reading.
    before = health;
    return texts.flatMap((text) => (text ? [{ atMs, kind: 'health', text }] : []));
  });
}

/** What happened in the fight, in the order of time. */
export function replayEvents(
  { replay, actors, targets }: CombatDetail,
  nameOf: (key: string) => string,
): ReplayEvent[] {
  const events: ReplayEvent[] = [];
  const aimed = new Map<string, string>();
  for (const [atMs, from, to] of replay?.aims ?? []) {
    // A row of hits on the same player is told once, until that boss turns to another.
    if (aimed.get(from) === to) continue;
    aimed.set(from, to);
    events.push({ atMs, kind: 'aim', text: `${nameOf(from)} hits ${nameOf(to)}` });
  }
  for (const { key, deaths = [] } of actors) {
    for (const { atMs, reviveAtMs } of deaths) {
      events.push({ atMs, kind: 'death', text: `${nameOf(key)} died` });
      // Null means no revival, so the death has no counterpart.
      if (reviveAtMs === null) continue;
      const back = key === 'own' ? 'are back' : 'is back';
      events.push({ atMs: reviveAtMs, kind: 'revive', text: `${nameOf(key)} ${back}` });
    }
  }
  // Health is told just for targets with an entry among the positions, even one without samples.
  // Without a replay the set is empty.
  const tracked = new Set(replay?.positions.map(({ key }) => key));
  for (const target of targets) {
    if (tracked.has(target.key)) events.push(...healthEvents(target, nameOf(target.key)));
  }
  // The sort is stable: events of the same time stay in the order aims, players, targets.
  return events.sort((one, other) => one.atMs - other.atMs);
}
