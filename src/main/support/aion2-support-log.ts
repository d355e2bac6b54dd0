import { randomUUID } from 'node:crypto';
import {
  appendFileSync,
  existsSync,
  readFileSync,
  renameSync,
  rmSync,
  statSync,
  writeFileSync,
} from 'node:fs';
import { release } from 'node:os';
import { join } from 'node:path';
import { sha256 } from '@/main/system/sha256';
import {
  CONTEXT_MAX_BYTES,
  CONTEXT_MOST_ENTRIES,
  type DiagnosticContext,
  type DiagnosticEntry,
  diagnosticEntry,
  diagnosticFields,
} from '@/shared/capture/aion2-diagnostics';
import { isRecord } from '@/shared/value-rules';
import { lastLines } from './debug-log-tail';
import { discardDiagnosticEntry, mostTelling, SUPPORT_EVENTS } from './diagnostic-entries';

export const LOG_MAX_BYTES = 2_097_152;
/** What led up to a fight belongs to it. */
const LEAD_MS = 30_000;

const LOG_FILE = 'aion2-debug.log';
const FORMER_LOG_FILE = 'aion2-tracking.log';
/** The former log's own file moves last: as long as it is there, the move can be taken up again. */
const SUFFIXES = ['.owner', '.1', ''];

const LINE = /^(\S+) ([a-z-]+) (.*)$/;

type Run = Pick<DiagnosticContext['metadata'], 'vantorVersion' | 'platform' | 'arch'>;

/** From the first entry until now. Entries are in another order if the clock was set back. */
function period(entries: DiagnosticEntry[], now: number) {
  const times = entries.map(({ at }) => at);
  return { fromAt: times.length > 0 ? Math.min(...times) : now, toAt: Math.max(now, ...times) };
}

function sizeOf(path: string) {
  return statSync(path, { throwIfNoEntry: false })?.size ?? 0;
}

/**
 * What the app can tell support: a file of all events, and in memory the recent ones that matter
 * for the damage meter. Nothing that a log does or fails to do may disturb the app.
 */
export class Aion2SupportLog {
  readonly path: string;
  readonly metadata: DiagnosticContext['metadata'];
  /** The oldest first. */
  entries: DiagnosticEntry[] = [];
  latest: Record<string, DiagnosticEntry> = {};
  /** Something was lost that a reader might look for. */
  truncated = false;
  size = 0;

  constructor(path: string, run: Run) {
    this.path = path;
    this.metadata = {
      ...run,
      osRelease: release(),
      sessionId: randomUUID(),
      collectorProtocol: 1,
    };
    this.readBack([`${path}.1`, path].flatMap((file) => this.storedEntries(file)));
    try {
      this.size = sizeOf(path);
    } catch {}
  }

  recordDiagnosticEvent(event: string, fields: object = {}): void {
    const { vantorVersion, sessionId } = this.metadata;
    const entry = {
      at: Date.now(),
      event,
      fields: diagnosticFields({ ...fields, vantorVersion, sessionId }),
    };
    this.retainDiagnosticEntry(entry);
    const values = JSON.stringify({ ...entry.fields, ...this.metadata });
    const line = `${new Date(entry.at).toISOString()} ${event} ${values}\n`;
    const bytes = Buffer.byteLength(line);
    try {
      if (this.size > 0 && this.size + bytes > LOG_MAX_BYTES) {
        renameSync(this.path, `${this.path}.1`);
        this.size = 0;
      }
      appendFileSync(this.path, line);
      this.size += bytes;
    } catch {}
  }

  retainDiagnosticEntry(entry: DiagnosticEntry): void {
    if (!SUPPORT_EVENTS.includes(entry.event)) return;
    this.latest[entry.event] = entry;
    this.entries.push(entry);
    if (this.entries.length <= CONTEXT_MOST_ENTRIES) return;
    discardDiagnosticEntry(this.entries);
    this.truncated = true;
  }

  /** Answers whether nothing is left of the log, on disk either. */
  clearSupportLog(): boolean {
    this.entries = [];
    this.latest = {};
    this.truncated = false;
    try {
      writeFileSync(this.path, '');
      this.size = 0;
      rmSync(`${this.path}.1`, { force: true });
      return true;
    } catch {
      return false;
    }
  }

  /** Keeps the log only for the account that it was written under. */
  switchDiagnosticAccount(userId: string | null): void {
    const owner = userId === null ? 'signed-out' : sha256(userId);
    const ownerFile = `${this.path}.owner`;
    let previous: string | null = null;
    try {
      previous = readFileSync(ownerFile, 'utf8');
    } catch {}
    // A log that could not be emptied stays with its owner, so that the next switch tries again.
    if (previous !== owner && !this.clearSupportLog()) return;
    try {
      writeFileSync(ownerFile, owner);
    } catch {}
  }

  /** What is known about the recent time, or about the time of a fight. */
  supportDiagnostics(firstHitAt: number | null = null): DiagnosticContext {
    const from = firstHitAt === null ? Number.NEGATIVE_INFINITY : firstHitAt - LEAD_MS;
    const entries = this.entries.filter(({ at }) => at >= from);
    const now = Date.now();
    const context: DiagnosticContext = {
      version: 1,
      metadata: { ...this.metadata },
      ...period(entries, now),
      truncated: this.truncated,
      entries,
      latest: { ...this.latest },
    };
    let excess = Buffer.byteLength(JSON.stringify(context)) - CONTEXT_MAX_BYTES;
    while (excess > 0 && entries.length > 0) {
      const discarded = discardDiagnosticEntry(entries);
      // The comma behind it goes as well, and "true" is a letter shorter than "false".
      excess -= Buffer.byteLength(JSON.stringify(discarded)) + (context.truncated ? 1 : 2);
      context.truncated = true;
    }
    return Object.assign(context, period(entries, now));
  }

  private storedEntries(file: string): DiagnosticEntry[] {
    try {
      const { lines, cut } = lastLines(file, LOG_MAX_BYTES);
      if (cut) this.truncated = true;
      return lines.map((line) => this.storedEntry(line)).filter((entry) => entry !== null);
    } catch {
      return [];
    }
  }

  private storedEntry(line: string): DiagnosticEntry | null {
    const [, time = '', event = '', values = ''] = LINE.exec(line) ?? [];
    const at = Date.parse(time);
    if (Number.isNaN(at) || !SUPPORT_EVENTS.includes(event)) return null;
    try {
      const fields: unknown = JSON.parse(values);
      return isRecord(fields) ? { at, event, fields } : null;
    } catch {
      this.truncated = true;
      return null;
    }
  }

  /** A full log has thousands of entries, so that only those are checked which stay. */
  private readBack(stored: DiagnosticEntry[]) {
    this.entries = mostTelling(stored, CONTEXT_MOST_ENTRIES).flatMap(
      (entry) => diagnosticEntry(entry) ?? [],
    );
    if (stored.length > CONTEXT_MOST_ENTRIES) this.truncated = true;
    const newest = new Map(stored.map((entry) => [entry.event, entry]));
    for (const [event, last] of newest) {
      const entry = diagnosticEntry(last);
      if (entry) this.latest[event] = entry;
    }
  }
}

/** Takes over the log under the name that it had before. */
function moveFormerLog(directory: string) {
  const [path, former] = [join(directory, LOG_FILE), join(directory, FORMER_LOG_FILE)];
  if (existsSync(path) || !existsSync(former)) return;
  try {
    for (const suffix of SUFFIXES) {
      const [from, to] = [former + suffix, path + suffix];
      if (existsSync(from) && !existsSync(to)) renameSync(from, to);
    }
  } catch {
    console.warn('[debug] Could not move the previous debug log.');
  }
}

let opened: Aion2SupportLog | null = null;

/** Opens the log that `debugLog` writes to for as long as the process lives. */
export function openSupportLog(directory: string, run: Run): Aion2SupportLog {
  moveFormerLog(directory);
  const log = new Aion2SupportLog(join(directory, LOG_FILE), run);
  opened = log;
  console.info('[aion2-debug] writing', log.path);
  log.recordDiagnosticEvent('debug-log-started', { ...run, revision: 'unknown', localTest: false });
  return log;
}

/** Notes what happened. Of the fields only those get in that a player may show around. */
export function debugLog(event: string, fields?: object): void {
  opened?.recordDiagnosticEvent(event, fields);
}
