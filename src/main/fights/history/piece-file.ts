import type { Stats } from 'node:fs';
import { open, stat } from 'node:fs/promises';
import { replaceFile } from '@/main/system/replace-file';
import { unlessMissing } from '@/main/system/unless-missing';
import { joinPieces, type Piece, type PieceForm, type Pieces, readPieces } from './json-pieces';

interface LoadedFile {
  bytes: Buffer;
  /** Another text under the same name has another one. */
  identity: string;
}

interface PieceFileOptions<Entry, Label> {
  path: string;
  form: PieceForm;
  /** A file with more entries counts as damaged. */
  most: number;
  take(entry: unknown): Entry | null;
  label(entry: Entry): Label;
}

function identify({ ino, size, mtimeMs }: Stats) {
  return `${ino} ${size} ${mtimeMs}`;
}

/**
 * A large file of many entries. The label of each entry is remembered for as long as the file stays
 * the same, so that adding one entry doesn't cost parsing all the others.
 */
export function pieceFile<Entry, Label>({
  path,
  form,
  most,
  take,
  label,
}: PieceFileOptions<Entry, Label>) {
  let known: { identity: string; entries: { label: Label; length: number }[] } | null = null;

  function learn(identity: string, pieces: readonly Piece<Label>[]) {
    const entries = pieces.map(({ value, text }) => ({ label: value, length: text.length }));
    known = { identity, entries };
  }

  async function read<Value>(
    { bytes, identity }: LoadedFile,
    takeValue: (entry: unknown) => Value | null,
    labelOf: (value: Value) => Label,
  ): Promise<Pieces<Value> | null> {
    const found = await readPieces(bytes, form, most, takeValue);
    if (found?.inPlace && found.refused === 0) {
      learn(
        identity,
        found.pieces.map(({ value, text }) => ({ value: labelOf(value), text })),
      );
    }
    return found;
  }

  /** Keeps none of the entries, which may be many megabytes. */
  function takeLabel(entry: unknown): Label | null {
    const taken = take(entry);
    return taken && label(taken);
  }

  return {
    /** Null when the file is damaged. */
    entries: (file: LoadedFile) => read(file, take, label),

    /** Null when there is no file. Any other failure is the caller's: it says nothing about the file. */
    async load(): Promise<LoadedFile | null> {
      const file = await open(path).catch(unlessMissing);
      if (!file) return null;
      try {
        const identity = identify(await file.stat());
        return { bytes: await file.readFile(), identity };
      } finally {
        await file.close();
      }
    },

    /** The labels with the texts behind them; null when the file is damaged. */
    async labels(file: LoadedFile): Promise<Pieces<Label> | null> {
      if (known?.identity === file.identity) {
        let start = 1;
        const pieces = known.entries.map(({ label: value, length }) => {
          const text = file.bytes.subarray(start, start + length);
          start += length + 1;
          return { value, text };
        });
        return { pieces, refused: 0, inPlace: true };
      }
      return read(file, takeLabel, (value) => value);
    },

    /** The labels without reading the file, while it is still the one that was read or written last. */
    async knownLabels(): Promise<Label[] | null> {
      const file = known && (await stat(path).catch(unlessMissing));
      if (!known || !file || identify(file) !== known.identity) return null;
      return known.entries.map((entry) => entry.label);
    },

    /**
     * The texts of the first wanted entries, until they come to so many bytes, without reading the
     * others; null unless the file is still the one that was read or written last.
     */
    async texts(wanted: (label: Label) => boolean, enough: number): Promise<Buffer[] | null> {
      const file = known && (await open(path).catch(unlessMissing));
      if (!file) return null;
      try {
        if (!known || identify(await file.stat()) !== known.identity) return null;
        const texts: Buffer[] = [];
        let start = 1;
        let size = 0;
        for (const { label, length } of known.entries) {
          if (size >= enough) break;
          if (wanted(label)) {
            const { buffer } = await file.read(Buffer.allocUnsafe(length), 0, length, start);
            texts.push(buffer);
            size += length;
          }
          start += length + 1;
        }
        return texts;
      } finally {
        await file.close();
      }
    },

    /** Replaces the file and answers its size. */
    async write(pieces: readonly Piece<Label>[]): Promise<number> {
      known = null;
      const texts = pieces.map(({ text }) => text);
      const contents = joinPieces(texts, form);
      await replaceFile(path, contents);
      const file = await stat(path).catch(() => null);
      if (file) learn(identify(file), pieces);
      return contents.reduce((size, { length }) => size + length, 0);
    },
  };
}
