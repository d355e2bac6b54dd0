import { createHash } from 'node:crypto';
import { existsSync, readFileSync, renameSync } from 'node:fs';
import { join } from 'node:path';
import { writeFileAtomically } from '@/main/system/write-file-atomically';
import { isRecord } from '@/shared/value-rules';

/** The name of a file that belongs to one account; it doesn't give the account away. */
export function accountFile(kind: string, owner: string): string {
  return `${kind}-${createHash('sha256').update(owner).digest('hex')}.json`;
}

/** What couldn't be written, by path, with another try. */
const unsaved = new Map<string, { text: string; write(): void }>();

/** The app ends: what the disk had no room for, or held open, may fit now. */
export function saveUnsaved(): void {
  for (const { write } of unsaved.values()) {
    try {
      write();
    } catch {
      // That was told when it failed the first time.
    }
  }
}

/** A small JSON file. The memory of whoever uses it counts, so a failed write is only told. */
export function readingFile(path: string, saved: { tag: string; what?: string }) {
  let unread = false;

  function write(text: string) {
    // Locked for a moment or damaged, it still holds what the player has gathered.
    if (unread && existsSync(path)) renameSync(path, `${path}.unread-${Date.now()}`);
    unread = false;
    writeFileAtomically(path, text);
    unsaved.delete(path);
  }

  return {
    load(): unknown {
      try {
        return JSON.parse(unsaved.get(path)?.text ?? readFileSync(path, 'utf8'));
      } catch (error) {
        unread = (error as NodeJS.ErrnoException).code !== 'ENOENT';
        return null;
      }
    },
    save(value: unknown): boolean {
      try {
        const text = JSON.stringify(value);
        unsaved.set(path, { text, write: () => write(text) });
        write(text);
        return true;
      } catch (error) {
        console.warn(`[${saved.tag}] could not save${saved.what ? ` ${saved.what}` : ''}`, error);
        return false;
      }
    },
  };
}

const KEPT_RECORDS = 24;

export interface RecordStoreOptions<Entry> {
  directory: string;
  file: string;
  tag: string;
  /** Rebuilds a record of the file; null drops it. */
  clean(value: unknown, key: string): Entry | null;
}

/** Records by key in one file, of which the newest stay. The file is read when first needed. */
export function recordStore<Entry extends { readAt: number }>(options: RecordStoreOptions<Entry>) {
  const { directory, tag, clean } = options;
  const file = readingFile(join(directory, options.file), { tag });
  let held: Map<string, Entry> | null = null;

  function records() {
    if (held) return held;
    held = new Map();
    const stored = file.load();
    for (const [key, value] of Object.entries(isRecord(stored) ? stored : {})) {
      const entry = clean(value, key);
      if (entry) held.set(key, entry);
    }
    return held;
  }

  return {
    get: (key: string): Entry | null => records().get(key) ?? null,
    set(key: string, entry: Entry) {
      const newest = [...records().set(key, entry)]
        .sort(([, one], [, other]) => other.readAt - one.readAt)
        .slice(0, KEPT_RECORDS);
      held = new Map(newest);
      file.save(Object.fromEntries(newest));
    },
  };
}
