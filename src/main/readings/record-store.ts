import { join } from 'node:path';
import { keptFile } from '@/main/system/kept-file';
import { isRecord } from '@/shared/value-rules';

const KEPT_RECORDS = 24;

export interface RecordStoreOptions<Entry> {
  directory: string;
  file: string;
  tag: string;
  /** Rebuilds a record of the file; null drops it. */
  clean(value: unknown, key: string): Entry | null;
}

/** Records by key in one file, of which the newest stay. */
export function recordStore<Entry extends { readAt: number }>(options: RecordStoreOptions<Entry>) {
  const { directory, tag, clean } = options;
  const records = keptFile(
    () => join(directory, options.file),
    (stored): ReadonlyMap<string, Entry> => {
      const entries = Object.entries(isRecord(stored) ? stored : {});
      return new Map(
        entries.flatMap(([key, value]) => {
          const entry = clean(value, key);
          return entry ? [[key, entry]] : [];
        }),
      );
    },
    {
      failure: `[${tag}] could not save`,
      text: (entries) => JSON.stringify(Object.fromEntries(entries)),
    },
  );

  return {
    get: (key: string): Entry | null => records.current().get(key) ?? null,
    /** Makes a record of the one before, which may be kept as it is. */
    set(key: string, next: (known: Entry | null) => Entry) {
      records.change((entries) => {
        const known = entries.get(key) ?? null;
        const entry = next(known);
        if (entry === known) return entries;
        const newest = [...new Map(entries).set(key, entry)]
          .sort(([, one], [, other]) => other.readAt - one.readAt)
          .slice(0, KEPT_RECORDS);
        return new Map(newest);
      });
    },
  };
}
