import { expect, test } from 'vitest';
import {
  byKind,
  dictionary,
  everyEntry,
  flag,
  json,
  list,
  mapOf,
  maybe,
  number,
  oneOf,
  only,
  optional,
  or,
  pageOf,
  type Reader,
  record,
  text,
  withDefault,
} from './readers';

const member = record({
  id: text,
  name: or(text, 'Nobody'),
  level: maybe(number),
  note: optional(text),
  isLeader: flag,
  roles: list(oneOf('tank', 'dps')),
});
const MIRA = { id: 'm1', name: 'Mira', level: 45, note: 'x', isLeader: true, roles: ['tank'] };

const shape = byKind({ circle: record({ radius: number }), square: record({ width: number }) });

test.each<[string, Reader<unknown>, unknown, unknown]>([
  ['what is known of a record', member, { ...MIRA, extra: 1 }, MIRA],
  [
    'the defaults of what is missing',
    member,
    { id: 'm1' },
    { id: 'm1', name: 'Nobody', level: null, isLeader: false, roles: [] },
  ],
  [
    'the defaults of what is malformed',
    member,
    { ...MIRA, name: 7, level: Number.NaN, note: {}, isLeader: 1, roles: ['tank', 'bard', null] },
    { id: 'm1', name: 'Nobody', level: null, isLeader: false, roles: ['tank'] },
  ],
  ['a list without its malformed entries', list(member), [null, 'x', {}, MIRA, { id: 1 }], [MIRA]],
  ['no list at all', list(member), { 0: MIRA }, []],
  ['a dictionary', dictionary(number), { tank: 1, healer: 'two' }, { tank: 1 }],
  ['no dictionary', dictionary(number), null, {}],
  [
    'a map, whatever its names are',
    mapOf(number),
    JSON.parse('{ "__proto__": 1, "b": "two" }'),
    new Map([['__proto__', 1]]),
  ],
  ['one odd entry', maybe(everyEntry(number)), { tank: 1, healer: 'two' }, null],
  ['what was left out', record({ a: withDefault(number, 5) }), {}, { a: 5 }],
  ['what was left out, but is odd', maybe(withDefault(number, 5)), 'x', null],
  [
    'one of two forms',
    shape,
    { kind: 'circle', width: 2, radius: 3 },
    { kind: 'circle', radius: 3 },
  ],
  ['no known form', maybe(shape), { kind: 'constructor' }, null],
  ['a test', maybe(only(Array.isArray)), 'x', null],
  ['JSON', json(member), JSON.stringify(MIRA), MIRA],
  ['no JSON', json(list(text)), '["a"', []],
  [
    'a page',
    pageOf(text),
    { page: ['a', 1], isDone: false, continueCursor: 'c' },
    { rows: ['a'], next: 'c' },
  ],
  [
    'the last page',
    pageOf(text),
    { page: [], isDone: true, continueCursor: 'c' },
    { rows: [], next: null },
  ],
])('%s', (_what, read, value, expected) => {
  expect(read(value)).toStrictEqual(expected);
});

test.each([null, [], 'x', { id: null }])('%j is no member', (value) => {
  expect(() => member(value)).toThrow();
});
