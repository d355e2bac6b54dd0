import { open } from 'node:fs/promises';
import { isRecord } from '@/shared/value-rules';
import { type LuaRecord, savedTable } from './lua-table';
import { segmentEnd } from './raid-log-segments';

/** More than any addon keeps, and as much as can be read in a few seconds. */
const MAX_BYTES = 150_000_000;

/** A raid as the addon recorded it. */
export interface RecordedRaid {
  endedAt: number;
  /** The record as JSON. There can be thousands, and hardly anybody looks into one again. */
  text: string;
}

export interface GameSave {
  /** What the addon saved besides the raids; null when the file holds nothing of it. */
  table: LuaRecord | null;
  /** By the ids of their segments. */
  raids: Map<string, RecordedRaid>;
  /** False while the game is still writing. */
  whole: boolean;
}

export const UNREADABLE: GameSave = { table: null, raids: new Map(), whole: false };

/** Null for what is no record of a raid. */
function recordedRaid(raw: unknown): RecordedRaid | null {
  const endedAt = segmentEnd(raw);
  return endedAt === null ? null : { endedAt, text: JSON.stringify(raw) };
}

export function recordedRaids(value: unknown): Map<string, RecordedRaid> {
  const entries = Object.entries(isRecord(value) ? value : {});
  return new Map(
    entries.flatMap(([segmentId, raw]) => {
      const raid = recordedRaid(raw);
      return raid ? [[segmentId, raid]] : [];
    }),
  );
}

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
    return { table: table && rest, raids: recordedRaids(raidLogs), whole };
  } finally {
    await file.close();
  }
}
