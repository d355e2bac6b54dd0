import { copyFileSync, readFileSync } from 'node:fs';
import { basename } from 'node:path';
import { stopwatch } from '@/shared/clock';
import { replaceFile } from './replace-file';
import { onShutdown } from './shutdown';
import { unlessMissing } from './unless-missing';
import { writeFileAtomically } from './write-file-atomically';

const RETRY_MS = 2000;

/** Makes the next value, or gives back the same one when there is nothing to change. */
type Change<Value> = (value: Value) => Value;

export interface KeptFile<Value> {
  /** What is kept, with everything that was changed since. */
  current(): Value;
  /** The same, but null for as long as the file can't be read. */
  known(): Value | null;
  /** Calls back once the file has been read, which mostly is at once. */
  whenKnown(act: (value: Value) => void): void;
  /** Holds from now on, and is on disk as soon as that can be; `atOnce` also leaves out the gap. */
  change(change: Change<Value>, atOnce?: boolean): void;
  /** Is on disk when this returns. When it throws, nothing has changed. */
  commit(change: Change<Value>): void;
}

interface KeptFileOptions<Value> {
  /** What the log says when the file can't be written. */
  failure?: string;
  /** What is written for a value. */
  text?(value: Value): string;
  /** What the text of a damaged file still tells. */
  salvage?(text: string): Value;
  /** Nobody will miss what a damaged file held: no copy of it is kept. */
  replaceable?: boolean;
  /** Changes that follow each other faster than this are written together. */
  gapMs?: number;
  /** So large that it is written in the background. */
  large?: boolean;
}

/** The files that are still to be read or written, by path. */
const unfinished = new Map<string, { finish(): void }>();

/** The app or the system ends: what was held open, or had no room on the disk, may be written now. */
export function saveKept(): void {
  for (const file of [...unfinished.values()]) file.finish();
}
// Asked last, when all others have changed what they had to.
onShutdown(saveKept);

/**
 * A JSON file that is read when first needed and replaced whole. Only a missing one is empty: a virus
 * scanner may hold it for a moment, and what changes meanwhile is applied to what it turns out to
 * hold. `parse` gives a value for whatever is stored, null included, and throws when it is damaged.
 */
export function keptFile<Value>(
  path: () => string,
  parse: (stored: unknown) => Value,
  options: KeptFileOptions<Value> = {},
): KeptFile<Value> {
  let file: OpenFile<Value> | undefined;
  function opened() {
    // Whoever kept it before, such as the same account's last session, may not be finished.
    file ??=
      (unfinished.get(path()) as OpenFile<Value> | undefined) ?? openFile(path(), parse, options);
    return file;
  }
  return {
    current: () => opened().current(),
    known: () => opened().known(),
    whenKnown: (act) => opened().whenKnown(act),
    change: (change, atOnce) => opened().change(change, atOnce),
    commit: (change) => opened().commit(change),
  };
}

type OpenFile<Value> = ReturnType<typeof openFile<Value>>;

function openFile<Value>(
  path: string,
  parse: (stored: unknown) => Value,
  options: KeptFileOptions<Value>,
) {
  const { text = JSON.stringify, gapMs = 0, large = false } = options;
  const name = basename(path);
  let value = parse(null);
  let saved = true;
  /** What changed before the file could be read; null from then on. */
  let early: Change<Value>[] | null = [];
  const waiting: ((value: Value) => void)[] = [];
  let sinceWrite = () => Number.POSITIVE_INFINITY;
  /** The write in the background that is under way. */
  let background: AbortController | null = null;
  let failing = false;
  let timer: NodeJS.Timeout | undefined;

  function stored(): Value {
    let contents: string;
    try {
      contents = readFileSync(path, 'utf8');
    } catch (error) {
      return parse(unlessMissing(error as NodeJS.ErrnoException));
    }
    try {
      return parse(JSON.parse(contents));
    } catch {
      if (!options.replaceable) copyFileSync(path, `${path}.corrupt-${Date.now()}`);
      console.warn(`[kept-file] ${name} was damaged`);
      saved = false;
      return options.salvage ? options.salvage(contents) : parse(null);
    }
  }

  function take(next: Value) {
    if (next !== value) saved = false;
    value = next;
  }

  function read(): boolean {
    if (!early) return true;
    saved = true;
    try {
      value = stored();
    } catch (error) {
      failed(`[kept-file] ${name} can't be read yet`, error);
      return false;
    }
    for (const change of early) take(change(value));
    early = null;
    if (saved) finished();
    else save();
    for (const act of waiting.splice(0)) act(value);
    return true;
  }

  function finished() {
    failing = false;
    clearTimeout(timer);
    timer = undefined;
    unfinished.delete(path);
  }

  function goOnIn(delay: number) {
    unfinished.set(path, file);
    timer ??= setTimeout(() => {
      timer = undefined;
      if (read()) save();
    }, delay).unref();
  }

  function failed(what: string, error: unknown) {
    if (!failing) console.warn(what, error);
    failing = true;
    goOnIn(RETRY_MS);
  }

  function notSaved(error: unknown) {
    failed(options.failure ?? `[kept-file] could not save ${name}`, error);
  }

  function written(what: Value) {
    sinceWrite = stopwatch();
    saved = what === value;
    if (saved) finished();
    else save();
  }

  function write(next: Value) {
    background?.abort();
    writeFileAtomically(path, text(next));
    value = next;
    written(next);
  }

  async function writeInBackground(next: Value) {
    background = new AbortController();
    const { signal } = background;
    unfinished.set(path, file);
    const failure = await replaceFile(path, text(next), signal).then(
      () => null,
      (error) => ({ error }),
    );
    background = null;
    if (!failure) written(next);
    else if (signal.aborted) save();
    else notSaved(failure.error);
  }

  function save() {
    if (saved || background) return;
    const rest = gapMs - sinceWrite();
    if (rest > 0) goOnIn(rest);
    else if (large) void writeInBackground(value);
    else file.finish();
  }

  const file = {
    current(): Value {
      read();
      return value;
    },
    known: () => (read() ? value : null),
    whenKnown(act: (value: Value) => void) {
      if (read()) act(value);
      else waiting.push(act);
    },
    change(change: Change<Value>, atOnce = false) {
      const isRead = read();
      take(change(value));
      if (!isRead) early?.push(change);
      else if (atOnce) file.finish();
      else save();
    },
    commit(change: Change<Value>) {
      if (!read()) throw new Error(`${name} can't be read right now.`);
      const next = change(value);
      if (next !== value || !saved) write(next);
    },
    /** Reads or writes what is left, at once. */
    finish() {
      if (!read() || saved) return;
      try {
        write(value);
      } catch (error) {
        notSaved(error);
      }
    },
  };
  return file;
}
