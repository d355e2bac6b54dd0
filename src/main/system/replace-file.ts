import { open, rename, rm, writeFile } from 'node:fs/promises';
import { setTimeout as wait } from 'node:timers/promises';

/** Windows refuses to change a file that a virus scanner or an indexer has open for a moment. */
const HELD_OPEN = ['EPERM', 'EACCES', 'EBUSY'];
const RETRY_DELAYS_MS = [20, 100, 400];

/** Tries again for half a second while something else has the file. */
export async function whileHeld<Result>(change: () => Promise<Result>): Promise<Result> {
  for (const delay of RETRY_DELAYS_MS) {
    try {
      return await change();
    } catch (error) {
      if (!HELD_OPEN.includes((error as NodeJS.ErrnoException).code ?? '')) throw error;
    }
    await wait(delay);
  }
  return change();
}

/**
 * Replaces a large file whole without holding up the process. Like its synchronous sibling it
 * leaves the old contents or the new ones, also after a power cut. One write at a time: the
 * temporary file's name is the same for every process. The signal calls off a write that something
 * newer has overtaken.
 */
export async function replaceFile(
  path: string,
  contents: string | readonly Uint8Array[] | AsyncIterable<Uint8Array>,
  signal?: AbortSignal,
): Promise<void> {
  const temporary = `${path}.tmp`;
  try {
    // One from before a crash is in the way, and a link would lead to somebody else's file.
    await rm(temporary, { force: true });
    const file = await open(temporary, 'wx');
    try {
      await writeFile(file, contents);
      await file.sync();
    } finally {
      await file.close();
    }
    await whileHeld(async () => {
      signal?.throwIfAborted();
      await rename(temporary, path);
    });
  } catch (error) {
    await rm(temporary, { force: true }).catch(() => {});
    throw error;
  }
}
