import { setImmediate as nextTurn } from 'node:timers/promises';
import { isRecord } from '@/shared/value-rules';

/** Work may go on this long before everything else gets its turn. */
const TURN_MS = 4;

/** How the entries of a file can be told apart without parsing the whole of it. */
export interface PieceForm {
  /** A list of entries, or a record whose entries are read as pairs of name and value. */
  brackets: '[]' | '{}';
  /** Part of every entry as this app writes it, and of nothing else in such a file. */
  marker: string;
  /** How many bytes of the entry stand before the marker. */
  lead: number;
}

interface FoundPieces<Value> {
  /** What was taken of each entry, and the entry as it stands in the file. */
  pieces: { value: Value; text: Buffer }[];
  refused: number;
  /** The pieces are the file's own text, one behind the other. */
  inPlace: boolean;
}

type Take<Value> = (entry: unknown) => Value | null;

/** Called between steps of long work, it lets everything else have its turn. */
export function turns() {
  let began = performance.now();
  return async () => {
    if (performance.now() - began < TURN_MS) return;
    await nextTurn();
    began = performance.now();
  };
}

async function findStarts(
  bytes: Buffer,
  { brackets, marker, lead }: PieceForm,
): Promise<number[] | null> {
  const closed = bytes.at(0) === brackets.charCodeAt(0) && bytes.at(-1) === brackets.charCodeAt(1);
  if (!closed) return null;
  const pause = turns();
  const starts: number[] = [];
  const mark = Buffer.from(marker);
  let at = bytes.indexOf(mark);
  while (at !== -1) {
    starts.push(at - lead);
    await pause();
    at = bytes.indexOf(mark, at + mark.length);
  }
  return starts.length === 0 || starts[0] === 1 ? starts : null;
}

/** Entries that parse one by one between commas and brackets are the entries of the whole. */
async function takeEach<Value>(
  bytes: Buffer,
  starts: number[],
  inRecord: boolean,
  take: Take<Value>,
): Promise<FoundPieces<Value> | null> {
  const pause = turns();
  const found: FoundPieces<Value> = { pieces: [], refused: 0, inPlace: true };
  for (const [i, start] of starts.entries()) {
    const next = starts[i + 1];
    const text = bytes.subarray(start, next === undefined ? bytes.length - 1 : next - 1);
    if (next !== undefined && bytes[next - 1] !== 0x2c) return null;
    let entry: unknown;
    try {
      entry = inRecord ? Object.entries(JSON.parse(`{${text}}`)) : JSON.parse(text.toString());
    } catch {
      return null;
    }
    if (inRecord) {
      const [only, ...others] = entry as [string, unknown][];
      if (others.length > 0) return null;
      entry = only;
    }
    const value = take(entry);
    if (value === null) found.refused++;
    else found.pieces.push({ value, text });
    await pause();
  }
  return found;
}

function pieceText(entry: unknown, inRecord: boolean) {
  if (!inRecord) return Buffer.from(JSON.stringify(entry));
  const [name, value] = entry as [string, unknown];
  return Buffer.from(`${JSON.stringify(name)}:${JSON.stringify(value)}`);
}

/** For files that something else wrote or put in another order. */
async function takeWhole<Value>(
  bytes: Buffer,
  inRecord: boolean,
  most: number,
  take: Take<Value>,
): Promise<FoundPieces<Value> | null> {
  let whole: unknown;
  try {
    whole = JSON.parse(bytes.toString());
  } catch {
    return null;
  }
  if (inRecord ? !isRecord(whole) : !Array.isArray(whole)) return null;
  const entries: unknown[] = inRecord ? Object.entries(whole as object) : (whole as unknown[]);
  if (entries.length > most) return null;
  const pause = turns();
  const found: FoundPieces<Value> = { pieces: [], refused: 0, inPlace: false };
  for (const entry of entries) {
    const value = take(entry);
    if (value === null) found.refused++;
    else found.pieces.push({ value, text: pieceText(entry, inRecord) });
    await pause();
  }
  return found;
}

/**
 * Reads a file's entries one by one, so that even a history of many megabytes never holds up the
 * process. Null when the text isn't JSON of this form or has too many entries.
 */
export async function readPieces<Value>(
  bytes: Buffer,
  form: PieceForm,
  most: number,
  take: Take<Value>,
): Promise<FoundPieces<Value> | null> {
  const inRecord = form.brackets === '{}';
  const starts = await findStarts(bytes, form);
  if (starts?.length) {
    if (starts.length > most) return null;
    const found = await takeEach(bytes, starts, inRecord, take);
    if (found) return found;
  }
  return takeWhole(bytes, inRecord, most, take);
}

/** The contents of a file with these entries, of which no two are in memory at once. */
export async function* joinPieces(
  pieces: readonly { text(): Promise<Buffer> }[],
  { brackets }: PieceForm,
): AsyncGenerator<Buffer> {
  for (const [i, piece] of pieces.entries()) {
    yield Buffer.from(i === 0 ? brackets[0]! : ',');
    yield await piece.text();
  }
  yield Buffer.from(pieces.length > 0 ? brackets[1]! : brackets);
}
