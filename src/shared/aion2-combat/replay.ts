import { isCount, isRecord } from '@/shared/value-rules';

export const REPLAY_LIMITS = { positionSamples: 1200, healthSamples: 1200, aims: 1024 } as const;

const FARTHEST = 10_000_000;

/**
 * Milliseconds from the start of the fight, then map coordinates. There are thousands of samples in
 * a fight, and one of the right length has nothing to leave out: they are checked, but not copied.
 */
export type PositionSample = [atMs: number, x: number, y: number];

export interface PositionTrack {
  key: string;
  samples: PositionSample[];
}

export type HealthSample = [atMs: number, health: number];

export interface HealthTrack {
  key: string;
  max: number;
  samples: HealthSample[];
}

/** The target that turned to a player at a moment. */
export type Aim = [atMs: number, targetKey: string, actorKey: string];

export interface ReplayDetail {
  positions: PositionTrack[];
  health: HealthTrack[];
  aims: Aim[];
}

/** The keys of a detail's players or targets: a set, or a map by key. */
type Keys = Pick<ReadonlySet<string>, 'has' | 'size'>;

function isCoordinate(value: unknown): value is number {
  return typeof value === 'number' && value >= -FARTHEST && value <= FARTHEST;
}

export function track(value: unknown, known: (key: string) => boolean): PositionTrack | null {
  if (!isRecord(value)) return null;
  const { key, samples } = value;
  if (typeof key !== 'string' || !known(key)) return null;
  if (!Array.isArray(samples) || samples.length > REPLAY_LIMITS.positionSamples) return null;
  let previous = 0;
  for (const sample of samples) {
    if (!Array.isArray(sample) || sample.length !== 3) return null;
    const atMs = sample[0];
    const x = sample[1];
    const y = sample[2];
    if (!isCount(atMs) || atMs < previous || !isCoordinate(x) || !isCoordinate(y)) return null;
    previous = atMs;
  }
  return { key, samples: samples as PositionSample[] };
}

export function health(value: unknown, known: (key: string) => boolean): HealthTrack | null {
  if (!isRecord(value)) return null;
  const { key, max, samples } = value;
  if (typeof key !== 'string' || !known(key) || !isCount(max)) return null;
  if (!Array.isArray(samples) || samples.length > REPLAY_LIMITS.healthSamples) return null;
  const kept = readings(samples, max);
  return kept && { key, max, samples: kept };
}

/** Health over time, for players and targets alike: times never fall, health stays below `max`. */
export function readings(samples: unknown[], max: number): HealthSample[] | null {
  let previous = 0;
  for (const sample of samples) {
    if (!Array.isArray(sample) || sample.length !== 2) return null;
    const atMs = sample[0];
    const remaining = sample[1];
    if (!isCount(atMs) || atMs < previous || !isCount(remaining) || remaining > max) return null;
    previous = atMs;
  }
  return samples as HealthSample[];
}

/** The tracks of a list, or null when one is refused or a key comes twice. */
function distinctTracks<Track extends { key: string }>(
  values: unknown,
  most: number,
  read: (value: unknown, known: (key: string) => boolean) => Track | null,
  known: (key: string) => boolean,
): Track[] | null {
  if (!Array.isArray(values) || values.length > most) return null;
  const tracks: Track[] = [];
  const keys = new Set<string>();
  for (const value of values) {
    const next = read(value, known);
    if (!next || keys.has(next.key)) return null;
    keys.add(next.key);
    tracks.push(next);
  }
  return tracks;
}

export function replayDetail(value: unknown, actors: Keys, targets: Keys): ReplayDetail | null {
  if (!isRecord(value)) return null;
  const isActor = (key: string) => actors.has(key);
  const isAnyone = (key: string) => actors.has(key) || targets.has(key);
  const positions = distinctTracks(value.positions, actors.size + targets.size, track, isAnyone);
  const healths = positions && distinctTracks(value.health, actors.size, health, isActor);
  if (!healths || !Array.isArray(value.aims) || value.aims.length > REPLAY_LIMITS.aims) return null;
  let previous = 0;
  for (const aim of value.aims) {
    if (!Array.isArray(aim) || aim.length !== 3) return null;
    const atMs = aim[0];
    const target = aim[1];
    const actor = aim[2];
    if (!isCount(atMs) || atMs < previous || !targets.has(target) || !actors.has(actor))
      return null;
    previous = atMs;
  }
  return { positions, health: healths, aims: value.aims };
}
