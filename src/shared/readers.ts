import { isCount, isMoment, isOneLine, isRecord, isWholeBetween } from './value-rules';

/**
 * How the app reads whatever comes from outside: the game's files, the collector, pages, the backend
 * and what it has stored itself. A reader rebuilds a value from its known fields, so that its check, its
 * clean copy and its type come from one declaration. What isn't what it should be is refused by
 * throwing, which never gets past the next `list`, `or` or `maybe` around it: the entry is dropped, or
 * the field gets its default. The log tells where, once.
 */
export type Reader<Value> = (value: unknown, at?: Place) => Value;

/** What a reader makes of a value. */
export type Read<Of> = Of extends Reader<infer Value> ? Value : never;

/** Where a value lies: the name of its field or its number in a list, and what that lies in. */
interface Place {
  step: string | number;
  within: Place | undefined;
}

const REFUSED = new Error('This is not what was expected.');
let refusedAt: Place | undefined;
const told = new Set<string>();

function refuse(at: Place | undefined): never {
  refusedAt = at;
  throw REFUSED;
}

/** Says in the log what was refused last. The same field of another entry is no news. */
function tellRefused() {
  const steps: (string | number)[] = [];
  for (let at = refusedAt; at; at = at.within) steps.unshift(at.step);
  const field = steps.filter((step) => typeof step === 'string').join('.');
  if (!field || told.has(field)) return;
  told.add(field);
  console.warn(`[reading] ${steps.join('.')} is not what it should be`);
}

/** Gives what is read its name in the log: "settings" makes it "settings.games.2.name". */
export function named<Value>(name: string, read: Reader<Value>): Reader<Value> {
  return (value, within) => {
    try {
      return read(value, { step: name, within });
    } catch (cause) {
      tellRefused();
      throw cause;
    }
  };
}

/** Takes only what passes a test, such as `isMoment`. */
export function only<Value>(test: (value: unknown) => value is Value): Reader<Value> {
  return (value, at) => (test(value) ? value : refuse(at));
}

/** Takes what a function makes of a value; null is what that refuses. */
export function valid<Value>(make: (value: unknown) => Value | null): Reader<Value> {
  return (value, at) => make(value) ?? refuse(at);
}

/** A value whose parts are each right, and that must also fit together. */
export function where<Value>(read: Reader<Value>, fits: (value: Value) => boolean): Reader<Value> {
  return (value, at) => {
    const known = read(value, at);
    return fits(known) ? known : refuse(at);
  };
}

/** What a function, or another reader, makes of a value that is right. */
export function made<Value, Made>(
  read: Reader<Value>,
  make: (value: Value, at?: Place) => Made,
): Reader<Made> {
  return (value, at) => make(read(value, at), at);
}

/** Refuses with a sentence for whoever sent the value. */
export function orSay<Value>(read: Reader<Value>, sentence: string): Reader<Value> {
  return (value, at) => {
    try {
      return read(value, at);
    } catch {
      throw new Error(sentence);
    }
  };
}

export const text = only((value) => typeof value === 'string');

export const textUpTo = (most: number) =>
  only((value): value is string => typeof value === 'string' && value.length <= most);

/** Without control characters. */
export const lineUpTo = (most: number) => where(textUpTo(most), isOneLine);

export const matching = (pattern: RegExp) =>
  only((value): value is string => typeof value === 'string' && pattern.test(value));

/** Without the blanks around it; a text of nothing else is refused. */
export const words: Reader<string> = (value, at) => text(value, at).trim() || refuse(at);

export const number = only((value): value is number => Number.isFinite(value));

export const whole = (least: number, most: number) =>
  only((value): value is number => isWholeBetween(value, least, most));

export const count = only(isCount);

/** Epoch milliseconds that a `Date` can hold; those of the backend's own rows carry a fraction. */
export const moment = only(
  (value): value is number => typeof value === 'number' && value >= 0 && value <= 8.64e15,
);

/** Without a fraction, as the system's clock and the game tell them. */
export const wholeMoment = only(isMoment);

export const boolean = only((value) => typeof value === 'boolean');

export function oneOf<const Known extends readonly (string | number)[]>(...known: Known) {
  return only((value): value is Known[number] => known.includes(value as string));
}

// What comes from others is forgiven: something new or odd costs its own place, not the rest.

/** With a default for a value that is missing or malformed. */
export function or<Value>(read: Reader<Value>, otherwise: NoInfer<Value>): Reader<Value>;
export function or<Value, Default>(
  read: Reader<Value>,
  otherwise: Default,
): Reader<Value | Default>;
export function or(read: Reader<unknown>, otherwise: unknown): Reader<unknown> {
  return (value, at) => {
    if (value === undefined || value === null) return otherwise;
    try {
      return read(value, at);
    } catch {
      tellRefused();
      return otherwise;
    }
  };
}

/** Null when it is missing. */
export const maybe = <Value>(read: Reader<Value>) => or(read, null);

/** Null also when the text is blank, which is nothing wrong. */
export const maybeWords = maybe(made(text, (given) => given.trim() || null));

/** Left out of its record when it is missing. */
export const optional = <Value>(read: Reader<Value>) => or(read, undefined);

/** False unless it is true. */
export const flag = or(boolean, false);

/** One of two forms. */
export function either<One, Other>(read: Reader<One>, readOther: Reader<Other>) {
  return (value: unknown, at?: Place): One | Other => {
    try {
      return read(value, at);
    } catch {
      return readOther(value, at);
    }
  };
}

/** One of several forms, which their `kind` tells apart. */
export function byKind<Forms extends Record<string, Reader<object>>>(forms: Forms) {
  type Form = { [Kind in keyof Forms]: { kind: Kind } & Read<Forms[Kind]> }[keyof Forms];
  const readKind = record({ kind: oneOf(...Object.keys(forms)) });
  return (value: unknown, at?: Place) => {
    const { kind } = readKind(value, at);
    return { kind, ...forms[kind]!(value, at) } as Form;
  };
}

const parsed: Reader<unknown> = (value, at) => {
  const written = text(value, at);
  try {
    return JSON.parse(written);
  } catch {
    return refuse(at);
  }
};

/** What a text holds as JSON; one that holds none is as good as a missing one. */
export const json = <Value>(read: Reader<Value>) => made(or(parsed, null), read);

export const array = only((value): value is unknown[] => Array.isArray(value));

/** The well-formed entries, among the first `most`; none when it is no list. */
export function list<Entry>(read: Reader<Entry>, most?: number): Reader<Entry[]> {
  const readAll = or(array, []);
  return (value, within) => {
    const entries: Entry[] = [];
    const at: Place = { step: 0, within };
    for (const entry of readAll(value, within).slice(0, most)) {
      try {
        entries.push(read(entry, at));
      } catch {
        tellRefused();
      }
      at.step = Number(at.step) + 1;
    }
    return entries;
  };
}

/** A record whose names are data, without its malformed entries. */
export function dictionary<Entry>(read: Reader<Entry>): Reader<Record<string, Entry>> {
  const readAll = or(only(isRecord), {});
  const readEntry = optional(named('*', read));
  return (value, at) => {
    const known = Object.entries(readAll(value, at)).map(
      ([name, entry]) => [name, readEntry(entry, at)] as const,
    );
    return Object.fromEntries(
      known.filter((entry): entry is [string, Entry] => entry[1] !== undefined),
    );
  };
}

/** The same as a map, for names that others choose: `__proto__` is one. */
export function mapOf<Entry>(read: Reader<Entry>): Reader<Map<string, Entry>> {
  return made(dictionary(read), (entries) => new Map(Object.entries(entries)));
}

// What the app itself has written is right as a whole, or wrong as a whole.

export const nullOr =
  <Value>(read: Reader<Value>): Reader<Value | null> =>
  (value, at) =>
    value === null ? null : read(value, at);

/** May be left out of its record. */
export const undefinedOr =
  <Value>(read: Reader<Value>): Reader<Value | undefined> =>
  (value, at) =>
    value === undefined ? undefined : read(value, at);

/** With a default when it was left out. */
export function withDefault<Value>(read: Reader<Value>, otherwise: Value): Reader<Value> {
  return (value = otherwise, at) => read(value, at);
}

/** Null when it was null or left out. */
export const ifGiven = <Value>(read: Reader<Value>) => withDefault(nullOr(read), null);

/** A list of at most `most`; one entry out of order refuses all of it. */
export function every<Entry>(read: Reader<Entry>, most: number): Reader<Entry[]> {
  const readAll = where(array, ({ length }) => length <= most);
  return (value, within) =>
    // Unlike `map`, it doesn't pass over holes.
    Array.from(readAll(value, within), (entry, step) => read(entry, { step, within }));
}

/** The same of a list that must not be empty. */
export const some = <Entry>(read: Reader<Entry>, most: number) =>
  where(every(read, most), ({ length }) => length > 0);

/** A record whose names are data; one malformed entry refuses all of it. */
export function everyEntry<Entry>(read: Reader<Entry>): Reader<Record<string, Entry>> {
  const readAll = only(isRecord);
  return (value, within) => {
    const at: Place = { step: '*', within };
    const entries = Object.entries(readAll(value, within));
    return Object.fromEntries(entries.map(([name, entry]) => [name, read(entry, at)]));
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
  return (value, within) => {
    if (!isRecord(value)) return refuse(within);
    const result: Record<string, unknown> = {};
    const at: Place = { step: '', within };
    for (const [name, read] of readers) {
      at.step = name;
      const known = read(value[name], at);
      if (known !== undefined) result[name] = known;
    }
    return result as Rebuilt<Fields>;
  };
}

/** A record of which each field has a default: nothing at all, or something else, has them all. */
export function forgiving<Fields extends object>(
  fields: {
    [Name in keyof Fields]-?: Reader<Fields[Name]>;
  },
): Reader<Rebuilt<Fields>> {
  const readAll = or(only(isRecord), {});
  const readFields = record(fields);
  return (value, at) => readFields(readAll(value, at), at);
}

/** A part of a long list. */
export interface Page<Row> {
  rows: Row[];
  /** Where the next page begins; null after the last one. */
  next: string | null;
}

export function pageOf<Row>(read: Reader<Row>): Reader<Page<Row>> {
  const readPage = record({ page: list(read), isDone: flag, continueCursor: maybe(text) });
  return (value, at) => {
    const { page, isDone, continueCursor } = readPage(value, at);
    return { rows: page, next: isDone ? null : continueCursor };
  };
}
