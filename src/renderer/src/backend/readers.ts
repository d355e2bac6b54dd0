/**
 * Readers for what the backend answers. A reader rebuilds a value from its known fields. Whatever
 * isn't what it should be is refused by throwing, which never gets past the next `list`, `or` or
 * `maybe` around it: the entry is dropped, or the field gets its default.
 */
export type Reader<Value> = (value: unknown) => Value;

/** What a reader makes of an answer. */
export type Read<Of> = Of extends Reader<infer Value> ? Value : never;

const MALFORMED = new Error('The backend answered something unexpected.');

/** The last field that was read. When an entry is refused, it is mostly for that one. */
let field = '';
const blamed = new Set<string>();

/** The fields for which lists have left out entries since this was asked last. */
export function takeBlamed(): string[] {
  const fields = [...blamed];
  blamed.clear();
  return fields;
}

/** Takes only what passes a test, such as `isMoment`. */
export function only<Value>(test: (value: unknown) => value is Value): Reader<Value> {
  return (value) => {
    if (test(value)) return value;
    throw MALFORMED;
  };
}

/** Takes what one of the app's validators makes of a value; null is what they refuse. */
export function valid<Value>(validate: (value: unknown) => Value | null): Reader<Value> {
  return (value) => {
    const known = validate(value);
    if (known !== null) return known;
    throw MALFORMED;
  };
}

export const text = only((value) => typeof value === 'string');

/** Without the blanks around it; a text of nothing else is refused. */
export const words: Reader<string> = (value) => {
  const trimmed = text(value).trim();
  if (trimmed) return trimmed;
  throw MALFORMED;
};

export const number = only((value): value is number => Number.isFinite(value));

/** Epoch milliseconds that a `Date` can hold; those of the backend's own rows carry a fraction. */
export const moment = only(
  (value): value is number => typeof value === 'number' && value >= 0 && value <= 8.64e15,
);

/** False unless it is true. */
export const flag: Reader<boolean> = (value) => value === true;

export function oneOf<const Words extends readonly string[]>(...words: Words) {
  return only((value): value is Words[number] => words.includes(value as string));
}

/** With a default for a value that is missing or malformed. */
export function or<Value, Default>(read: Reader<Value>, otherwise: Default) {
  return (value: unknown): Value | Default => {
    if (value === undefined || value === null) return otherwise;
    try {
      return read(value);
    } catch {
      return otherwise;
    }
  };
}

/** Null when it is missing. */
export const maybe = <Value>(read: Reader<Value>) => or(read, null);

/** Left out of its record when it is missing. */
export const optional = <Value>(read: Reader<Value>) => or(read, undefined);

/** One of two forms. */
export function either<One, Other>(read: Reader<One>, readOther: Reader<Other>) {
  return (value: unknown): One | Other => {
    try {
      return read(value);
    } catch {
      return readOther(value);
    }
  };
}

/** The well-formed entries; none when it is no list. */
export function list<Entry>(read: Reader<Entry>): Reader<Entry[]> {
  return (value) => {
    const entries: Entry[] = [];
    if (!Array.isArray(value)) return entries;
    for (const entry of value) {
      try {
        entries.push(read(entry));
      } catch {
        blamed.add(field);
      }
    }
    return entries;
  };
}

/** What `optional` reads may be missing from its record. */
type Rebuilt<Fields> = {
  [Name in keyof Fields as undefined extends Fields[Name] ? never : Name]: Fields[Name];
} & { [Name in keyof Fields as undefined extends Fields[Name] ? Name : never]?: Fields[Name] };

/** A record with a line for each field. A field without a default refuses the whole record. */
export function record<Fields extends object>(
  fields: {
    [Name in keyof Fields]-?: Reader<Fields[Name]>;
  },
): Reader<Rebuilt<Fields>> {
  const readers = Object.entries<Reader<unknown>>(fields);
  return (value) => {
    if (typeof value !== 'object' || value === null) throw MALFORMED;
    const result: Record<string, unknown> = {};
    for (const [name, read] of readers) {
      field = name;
      const known = read((value as Record<string, unknown>)[name]);
      if (known !== undefined) result[name] = known;
    }
    return result as Rebuilt<Fields>;
  };
}

/** A record whose names are data, without its malformed entries. */
export function dictionary<Entry>(read: Reader<Entry>): Reader<Record<string, Entry>> {
  const readEntry = or(read, undefined);
  return (value) => {
    const entries = typeof value === 'object' && value ? Object.entries(value) : [];
    const known = entries.map(([name, entry]) => [name, readEntry(entry)] as const);
    return Object.fromEntries(
      known.filter((entry): entry is [string, Entry] => entry[1] !== undefined),
    );
  };
}

/** A part of a long list. */
export interface Page<Row> {
  rows: Row[];
  /** Where the next page begins; null after the last one. */
  next: string | null;
}

export function pageOf<Row>(read: Reader<Row>): Reader<Page<Row>> {
  const readPage = record({ page: list(read), isDone: flag, continueCursor: maybe(text) });
  return (value) => {
    const { page, isDone, continueCursor } = readPage(value);
    return { rows: page, next: isDone ? null : continueCursor };
  };
}
