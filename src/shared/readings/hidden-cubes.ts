import { isRecord } from '../value-rules';

const MAX_CUBE_KEY_LENGTH = 64;

/** A hidden cube that the game shows near the player, or that somebody opened. */
export type HiddenCubeSighting = { cubeKey: string; seenAt: number } & (
  | { kind: 'nearby'; createdAt: number | null; fresh: boolean }
  | { kind: 'opened'; opener: 'self' | 'other' | null }
);

function isTimestamp(value: unknown): value is number {
  return typeof value === 'number' && value > 0 && Number.isFinite(value);
}

export function hiddenCubeSighting(input: unknown): HiddenCubeSighting | null {
  if (!isRecord(input)) return null;
  const { kind, cubeKey, seenAt, createdAt, fresh, opener } = input;
  if (typeof cubeKey !== 'string' || cubeKey === '' || cubeKey.length > MAX_CUBE_KEY_LENGTH) {
    return null;
  }
  if (!isTimestamp(seenAt)) return null;
  if (kind === 'nearby') {
    if (typeof fresh !== 'boolean' || (createdAt !== null && !isTimestamp(createdAt))) return null;
    return { kind, cubeKey, seenAt, createdAt, fresh };
  }
  if (kind !== 'opened') return null;
  if (opener !== 'self' && opener !== 'other' && opener !== null) return null;
  return { kind, cubeKey, seenAt, opener };
}
