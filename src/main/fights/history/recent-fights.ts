import { appendFile, readFile, rm, stat, truncate } from 'node:fs/promises';
import { whileHeld } from '@/main/system/replace-file';
import { unlessMissing } from '@/main/system/unless-missing';
import type { DiagnosticContext } from '@/shared/capture/aion2-diagnostics';
import {
  combatSummary,
  isSourceKey,
  type ListedCombat,
  listedCombat,
  type StoredCombat,
} from '@/shared/fights/aion2-combat-summary';
import { isRecord } from '@/shared/value-rules';
import { turns } from './json-pieces';
import { identify, type Piece, readPart } from './piece-file';

/** What a line of the file says. */
type Change =
  | { fight: ListedCombat }
  /** The source key of the fight that the support log knew something of. */
  | { context: string }
  | { removed: readonly string[] };

interface Line {
  change: Change;
  text: string;
}

const NEWLINE = 0x0a;

/** A fight stands here as in the history itself, which takes it over as it is. */
export const fightLine = (combat: StoredCombat): Line => ({
  change: { fight: listedCombat(combat) },
  text: JSON.stringify(combat),
});

export const contextLine = (sourceKey: string, context: DiagnosticContext): Line => ({
  change: { context: sourceKey },
  text: JSON.stringify({ [sourceKey]: context }),
});

export const removalLine = (removed: readonly string[]): Line => ({
  change: { removed },
  text: JSON.stringify(removed),
});

function changeOf(text: string): Change | null {
  try {
    const line: unknown = JSON.parse(text);
    if (Array.isArray(line)) return { removed: line.filter(isSourceKey) };
    const [key] = isRecord(line) ? Object.keys(line) : [];
    if (isSourceKey(key)) return { context: key };
    const fight = combatSummary(line);
    return fight && { fight: listedCombat(fight) };
  } catch {
    return null;
  }
}

/**
 * What has changed since a history was last written: a file that only grows, so that a new fight
 * costs no more than itself, however long the history is.
 */
export function recentFights(
  path: string,
  setAside: (bytes: Buffer, refused: number) => Promise<void>,
) {
  function unchanged() {
    return {
      identity: null as string | null,
      /** Behind the last whole line. What follows was broken off while it was written. */
      end: 0,
      lines: 0,
      fights: new Map<string, Piece<ListedCombat>>(),
      contexts: new Map<string, Piece<string>>(),
      /** Fights that the history still has, and nobody is to see. */
      removed: new Set<string>(),
    };
  }
  let known = unchanged();

  function take(change: Change, length: number) {
    const { end: start, fights, contexts, removed } = known;
    known.lines++;
    const text = (from: number, to: number) => () => readPart(path, start + from, to - from);
    if ('fight' in change) {
      const { fight } = change;
      fights.set(fight.sourceKey, { label: fight, length, text: text(0, length) });
    } else if ('context' in change) {
      const { context } = change;
      // Without its braces it is an entry of the file that holds the contexts.
      const entry = { label: context, length: length - 2, text: text(1, length - 1) };
      contexts.set(context, entry);
    } else {
      for (const key of change.removed) {
        fights.delete(key);
        contexts.delete(key);
        removed.add(key);
      }
    }
  }

  async function read() {
    const bytes = await readFile(path);
    const pause = turns();
    let refused = 0;
    let end = bytes.indexOf(NEWLINE);
    while (end !== -1) {
      const change = changeOf(bytes.toString('utf8', known.end, end));
      if (change) take(change, end - known.end);
      else refused++;
      known.end = end + 1;
      await pause();
      end = bytes.indexOf(NEWLINE, known.end);
    }
    if (refused === 0) return;
    await setAside(bytes, refused);
    // They go with the others when the history takes over, or they would be found at every start.
    known.lines += refused;
  }

  async function identity() {
    const file = await stat(path).catch(unlessMissing);
    return file && identify(file);
  }

  async function changes() {
    const now = await identity();
    if (known.identity !== now) {
      known = unchanged();
      if (now) await read();
      known.identity = now;
    }
    return known;
  }

  return {
    changes,

    /** On disk, or as if nothing had been tried. */
    async append(lines: readonly Line[]) {
      const { end } = await changes();
      const texts = lines.map(({ text }) => Buffer.from(`${text}\n`));
      try {
        await whileHeld(async () => {
          await truncate(path, end).catch(unlessMissing);
          await appendFile(path, Buffer.concat(texts), { flush: true });
        });
      } catch (error) {
        await truncate(path, end).catch(() => {});
        throw error;
      }
      for (const [i, { change }] of lines.entries()) {
        take(change, texts[i]!.length - 1);
        known.end += texts[i]!.length;
      }
      known.identity = await identity();
    },

    /** The history has everything now. */
    clear: () => rm(path, { force: true }),
  };
}
