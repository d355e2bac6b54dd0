import { open } from 'node:fs/promises';
import { segmentSpan } from '@/shared/addon/raid-logs';
import { mapOf, named, type Read, type Reader } from '@/shared/readers';
import { type LuaRecord, savedTable } from './lua-table';

/** More than any addon keeps, and as much as can be read in a few seconds. */
const MAX_BYTES = 150_000_000;

/** A raid as the addon recorded it. */
const recordedRaid: Reader<{
  endedAt: number;
  /** The record as JSON. There can be thousands, and hardly anybody looks into one again. */
  text: string;
}> = (raw, at) => ({ endedAt: segmentSpan(raw, at).endedAt, text: JSON.stringify(raw) });

/** By the ids of their segments. */
export const recordedRaids = mapOf(recordedRaid);

export interface GameSave {
  /** What the addon saved besides the raids; null when the file holds nothing of it. */
  table: LuaRecord | null;
  raids: Read<typeof recordedRaids>;
  /** False while the game is still writing. */
  whole: boolean;
}

export const UNREADABLE: GameSave = { table: null, raids: new Map(), whole: false };

export async function readSave(path: string): Promise<GameSave> {
  const file = await open(path);
  try {
    const before = await file.stat();
    if (before.size > MAX_BYTES) return UNREADABLE;
    const contents = await file.readFile('utf8');
    const after = await file.stat();
    // The game began to write meanwhile: the end belongs to another save than the beginning.
    if (after.mtimeMs !== before.mtimeMs || after.size !== before.size) return UNREADABLE;
    const { table, whole } = savedTable(contents);
    const { raidLogs, ...rest } = table ?? {};
    return { table: table && rest, raids: named('recorded raids', recordedRaids)(raidLogs), whole };
  } finally {
    await file.close();
  }
}
