import type { Stats } from 'node:fs';
import { open, readFile, stat } from 'node:fs/promises';
import { replaceFile } from '@/main/system/replace-file';
import { unlessMissing } from '@/main/system/unless-missing';
import { isCount, isRecord } from '@/shared/value-rules';
import { joinPieces, type PieceForm, readPieces } from './json-pieces';

/** One entry of a file. Its text is read only when somebody needs it. */
export interface Piece<Label> {
  label: Label;
  length: number;
  text(): Promise<Buffer>;
}

interface PieceFileOptions<Label> {
  path: string;
  form: PieceForm;
  /** A file with more entries counts as damaged. */
  most: number;
  /** What is remembered of an entry; null for a damaged one. */
  label(entry: unknown): Label | null;
  /** Stands in the text of an entry with this label, and in no other. */
  key(label: Label): string;
  /** Keeps a copy of a file that is damaged, as a whole or in so many entries. */
  setAside?(bytes: Buffer, refused: number | 'all'): Promise<void>;
  /** Where the labels are kept for the next process. Those of another version count for nothing. */
  index?: { path: string; version: string };
}

type Entry<Label> = readonly [length: number, label: Label];

/** Another text under the same name has another identity. */
export function identify({ ino, size, mtimeMs }: Stats): string {
  return `${ino} ${size} ${mtimeMs}`;
}

export async function readPart(path: string, start: number, length: number): Promise<Buffer> {
  const file = await open(path);
  try {
    const { bytesRead, buffer } = await file.read(Buffer.allocUnsafe(length), 0, length, start);
    if (bytesRead < length) throw new Error('The file is shorter than it was.');
    return buffer;
  } finally {
    await file.close();
  }
}

/**
 * A large file of many entries. Their labels are remembered for as long as the file stays the same:
 * a look at the list doesn't read it, and a look at one entry reads that entry alone.
 */
export function pieceFile<Label>({
  path,
  form,
  most,
  label,
  key,
  setAside,
  index,
}: PieceFileOptions<Label>) {
  let known: { identity: string; pieces: Piece<Label>[] } | null = null;
  let indexUsable = true;

  /** Nothing but the file itself can tell any more what is in it. */
  function forget() {
    known = null;
    indexUsable = false;
  }

  function learn(identity: string, entries: readonly Entry<Label>[]) {
    let next = 1;
    const pieces = entries.map(([length, label]): Piece<Label> => {
      const start = next;
      next += length + 1;
      async function text() {
        const bytes = await readPart(path, start, length);
        if (bytes.includes(key(label))) return bytes;
        forget();
        throw new Error('The file was changed in its place.');
      }
      return { label, length, text };
    });
    known = { identity, pieces };
  }

  async function learnIndex(identity: string) {
    const text = index && indexUsable && (await readFile(index.path, 'utf8').catch(() => null));
    if (!text) return;
    try {
      const kept = JSON.parse(text);
      if (kept.version !== index.version || kept.identity !== identity) return;
      const valid = ([length, label]: unknown[]) => isCount(length) && isRecord(label);
      if (kept.entries.every(valid)) learn(identity, kept.entries);
    } catch {
      // The file itself says the same, and takes longer.
    }
  }

  async function remember(entries: readonly Entry<Label>[]) {
    const identity = identify(await stat(path));
    learn(identity, entries);
    if (!index) return;
    try {
      const { version } = index;
      await replaceFile(index.path, JSON.stringify({ version, identity, entries }));
      indexUsable = true;
    } catch (error) {
      console.warn('[piece-file] could not keep an index', error);
    }
  }

  /** Replaces the file. The pieces may come from itself. */
  async function write(pieces: readonly Piece<Label>[]) {
    await replaceFile(path, joinPieces(pieces, form));
    await remember(pieces.map(({ length, label }) => [length, label]));
  }

  async function readWhole() {
    const bytes = await readFile(path);
    const found = await readPieces(bytes, form, most, label);
    const refused = found ? found.refused : 'all';
    if (refused !== 0) await setAside?.(bytes, refused);
    if (!found) return;
    const pieces = found.pieces.map(({ value, text }) => ({
      label: value,
      length: text.length,
      text: async () => text,
    }));
    if (refused === 0 && found.inPlace) {
      await remember(pieces.map(({ length, label }) => [length, label]));
    } else {
      await write(pieces);
    }
  }

  return {
    /** None when there is no file, or a damaged one. Any other failure says nothing about it. */
    async pieces(): Promise<readonly Piece<Label>[]> {
      const file = await stat(path).catch(unlessMissing);
      if (!file) return [];
      const identity = identify(file);
      if (known?.identity !== identity) {
        known = null;
        await learnIndex(identity);
      }
      if (!known) await readWhole();
      return (known as { pieces: Piece<Label>[] } | null)?.pieces ?? [];
    },

    write,
    forget,
  };
}
