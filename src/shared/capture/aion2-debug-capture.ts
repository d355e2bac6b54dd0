import { boolean, maybe, named, type Read, record, textUpTo, whole } from '../readers';

const MAX_NDJSON = 2_097_152;
const MAX_FRAMES = 4096;

/** The latest frames of the game's connection, for a bug report. */
const capture = record({
  ndjson: textUpTo(MAX_NDJSON),
  frames: whole(0, MAX_FRAMES),
  truncated: boolean,
});
export type DebugCapture = Read<typeof capture>;
export const debugCapture = maybe(named('debug capture', capture));
