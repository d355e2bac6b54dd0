import { join } from 'node:path';
import { keptFile } from '@/main/system/kept-file';
import { mapOf, named, type Reader } from '@/shared/readers';

const KEPT_RECORDS = 24;

export interface RecordStoreOptions<Entry> {
  directory: string;
  file: string;
  tag: string;
  read: Reader<Entry>;
  /** Whether a record of the file lies under its own key. */
  isKeyOf?(key: string, entry: Entry): boolean;
}

/** Records by key in one file, of which the newest stay. */
export function recordStore<Entry extends { readAt: number }>(options: RecordStoreOptions<Entry>) {
  const { directory, tag, isKeyOf = () => true } = options;
  const readAll = named(tag, mapOf(options.read));
  const records = keptFile(
    () => join(directory, options.file),
    (stored): ReadonlyMap<string, Entry> =>
      new Map([...readAll(stored)].filter(([key, entry]) => isKeyOf(key, entry))),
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
