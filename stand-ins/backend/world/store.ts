import { createRandom, type Random } from './random';

export interface Entry {
  readonly id: string;
}

/** What a table finds when the world begins. */
export interface Beginning {
  /** The moment of the start. Everything in the world is placed relative to it. */
  now: number;
  random: Random;
  /** The start data of another table. */
  rows<Row extends Entry>(definition: TableDefinition<Row>): Row[];
}

export interface TableDefinition<Row extends Entry> {
  readonly name: string;
  readonly begin: (start: Beginning) => Row[];
}

const definitions = new Map<string, TableDefinition<Entry>>();

/**
 * Declares a table of the world, with the rows it begins with. Declare it in the file of its area
 * in this folder; importing that file is all it takes for the table to exist.
 */
export function defineTable<Row extends Entry>(
  name: string,
  begin: (start: Beginning) => Row[] = () => [],
): TableDefinition<Row> {
  if (definitions.has(name)) throw new Error(`Two tables of the world are named "${name}".`);
  const definition = { name, begin };
  definitions.set(name, definition as unknown as TableDefinition<Entry>);
  return definition;
}

/** Some fields that a row has to have, or a test. */
export type Match<Row> = Partial<Row> | ((row: Row) => boolean);

/** A table as queries see it. Rows are frozen: a change goes through `update`. */
export interface Rows<Row extends Entry> {
  get(id: string | null | undefined): Row | undefined;
  find(match: Match<Row>): Row | undefined;
  where(match: Match<Row>): Row[];
  all(): Row[];
}

export interface Table<Row extends Entry> extends Rows<Row> {
  /** Adds a row; without an `id` it gets one of lower-case letters and digits. */
  insert(row: Omit<Row, 'id'> & { id?: string }): Row;
  update(id: string, change: Partial<Row>): Row;
  remove(id: string): boolean;
}

interface Stored {
  rows: Map<string, Entry>;
  changedAt: number;
  created: number;
}

function test<Row extends Entry>(match: Match<Row>): (row: Row) => boolean {
  if (typeof match === 'function') return match;
  const fields = Object.entries(match) as [keyof Row, unknown][];
  return (row) => fields.every(([field, value]) => row[field] === value);
}

function frozen<Value>(value: Value): Value {
  if (typeof value !== 'object' || value === null || Object.isFrozen(value)) return value;
  if (ArrayBuffer.isView(value)) return value;
  for (const inner of Object.values(value)) frozen(inner);
  return Object.freeze(value);
}

export type Store = ReturnType<typeof createStore>;

/**
 * The tables of one world. Changes happen in transactions: all of one or nothing, and listeners
 * hear of it once, afterwards. Each table remembers the last transaction that changed it, so that
 * whoever read it can tell whether to read again.
 */
export function createStore(now: number) {
  const tables = new Map<string, Stored>();
  const listeners = new Set<() => void>();
  // Higher at every later start, so that clients that outlive a restart never see time run back.
  let version = now * 1000;
  let reads: Set<string> | null = null;
  let before: Map<Stored, Map<string, Entry>> | null = null;

  function stored<Row extends Entry>(definition: TableDefinition<Row>): Stored {
    const known = tables.get(definition.name);
    if (known) return known;
    const rows = definition.begin({
      now,
      random: createRandom(definition.name),
      rows: (other) => [...stored(other).rows.values()] as never,
    });
    const table = {
      rows: new Map(rows.map((row) => [row.id, frozen(row)])),
      changedAt: version,
      created: rows.length,
    };
    if (table.rows.size !== rows.length) {
      throw new Error(`The table "${definition.name}" begins with an id twice.`);
    }
    tables.set(definition.name, table);
    return table;
  }

  /** Runs the work as one transaction: an error undoes all of it. */
  function transact<Result>(work: () => Result): Result {
    if (before) return work();
    const changed = new Map<Stored, Map<string, Entry>>();
    before = changed;
    let result: Result;
    try {
      result = work();
      if (result instanceof Promise) {
        result.catch(() => {});
        throw new Error('A transaction has to end at once: wait before it or after it.');
      }
    } catch (error) {
      for (const [table, rows] of changed) table.rows = rows;
      throw error;
    } finally {
      before = null;
    }
    if (changed.size > 0) {
      version += 1;
      for (const table of changed.keys()) table.changedAt = version;
      for (const listener of listeners) listener();
    }
    return result;
  }

  function table<Row extends Entry>(definition: TableDefinition<Row>): Table<Row> {
    const self = stored(definition);
    const { name } = definition;

    function read() {
      reads?.add(name);
      return self.rows as Map<string, Row>;
    }
    function change<Result>(work: (rows: Map<string, Entry>) => Result) {
      return transact(() => {
        if (before && !before.has(self)) {
          before.set(self, self.rows);
          self.rows = new Map(self.rows);
        }
        return work(self.rows);
      });
    }

    return {
      get: (id) => (id == null ? undefined : read().get(id)),
      all: () => [...read().values()],
      where: (match) => [...read().values()].filter(test(match)),
      find(match) {
        const fits = test(match);
        for (const row of read().values()) if (fits(row)) return row;
        return undefined;
      },
      insert: (row) =>
        change((rows) => {
          self.created += 1;
          const id = row.id ?? `${name.toLowerCase()}${self.created.toString(36).padStart(4, '0')}`;
          if (rows.has(id)) throw new Error(`The table "${name}" already has a row "${id}".`);
          const entry = frozen({ ...row, id }) as unknown as Row;
          rows.set(id, entry);
          return entry;
        }),
      update: (id, fields) =>
        change((rows) => {
          const old = rows.get(id);
          if (!old) throw new Error(`The table "${name}" has no row "${id}".`);
          const entry = frozen({ ...old, ...fields }) as Row;
          rows.set(id, entry);
          return entry;
        }),
      remove: (id) => self.rows.has(id) && change((rows) => rows.delete(id)),
    };
  }

  for (const definition of definitions.values()) stored(definition);

  return {
    table,
    transact,
    /** Runs the work and tells which tables it read. */
    observe<Result>(work: () => Result): { result: Result; reads: ReadonlySet<string> } {
      const outer = reads;
      const seen = new Set<string>();
      reads = seen;
      try {
        return { result: work(), reads: seen };
      } finally {
        reads = outer;
      }
    },
    changedSince: (names: ReadonlySet<string>, since: number) =>
      [...names].some((name) => (tables.get(name)?.changedAt ?? 0) > since),
    version: () => version,
    onChange(listener: () => void) {
      listeners.add(listener);
      return () => {
        listeners.delete(listener);
      };
    },
    /** A table by its name, for tests in another process. */
    named(name: string) {
      const definition = definitions.get(name);
      return definition ? table(definition) : undefined;
    },
  };
}
