import { isRecord, isWholeBetween } from '../value-rules';

const MAX_NDJSON = 2_097_152;
const MAX_FRAMES = 4096;

/** The latest frames of the game's connection, for a bug report. */
export interface DebugCapture {
  ndjson: string;
  frames: number;
  truncated: boolean;
}

export function debugCapture(input: unknown): DebugCapture | null {
  if (!isRecord(input)) return null;
  const { ndjson, frames, truncated } = input;
  if (typeof ndjson !== 'string' || ndjson.length > MAX_NDJSON) return null;
  if (!isWholeBetween(frames, 0, MAX_FRAMES) || typeof truncated !== 'boolean') return null;
  return { ndjson, frames, truncated };
}
