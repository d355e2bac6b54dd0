import { expect, test } from 'vitest';
import { parseBrevaneDb, parseTable } from './lua-table';

test.each<[string, unknown]>([
  ['{\n"a", -- [1]\n"b", -- [2]\n}', ['a', 'b']],
  ['{ [1] = "a", [2] = "b" }', ['a', 'b']],
  ['{ [0] = "a", [1] = "b" }', ['a', 'b']],
  ['{ [2] = "b", [1] = "a" }', ['a', 'b']],
  ['{ [1] = "a", "b" }', ['b']],
  ['{ ["1"] = true }', [true]],
  ['{ [2] = "a", [3] = "b" }', { 2: 'a', 3: 'b' }],
  ['{ "a", [3] = "b" }', { 1: 'a', 3: 'b' }],
  ['{ "a", name = "b" }', { 1: 'a', name: 'b' }],
  ['{ ["a"] = 1, ["b"] = { 2 } }', { a: 1, b: [2] }],
  ['{ a = 1, b = 2, a = 3 }', { a: 3, b: 2 }],
  ['{}', {}],
  ['{ -1.5e3, 0x10, 007, nil, inf, 1e999, true }', [-1500, 16, 7, 'nil', 'inf', '1e999', true]],
  ['{ "a\\"b\\\\c\\\nd\\195\\n" }', ['a"b\\c\nd195n']],
  ['{ 5 -- five\n}', ['5 -- five']],
  ['{ ["a"] = 1, ["b"] = "cut o', { a: 1, b: 'cut o' }],
  ['{ ["a"] = 1, ["b', { a: 1 }],
  ['{ ["a"] = { b = }, c = 1 }', { a: {} }],
  ['{ ["dropped"], 1 }', {}],
  ['{ ["dropped"]"kept" }', ['kept']],
  [
    '{ ["__proto__"] = 1, ["constructor"] = 2 }',
    JSON.parse('{ "__proto__": 1, "constructor": 2 }'),
  ],
])('%s', (text, value) => {
  const parsed = parseTable(text, 0).value;
  expect(JSON.parse(JSON.stringify(parsed))).toEqual(value);
});

test('keeps the order of keys, whole numbers first', () => {
  const { value } = parseTable('{ zoe = 1, [12] = 1, ["3"] = 1, ada = 1, ["03"] = 1 }', 0);
  expect(Object.keys(value ?? {})).toEqual(['3', '12', 'zoe', 'ada', '03']);
});

test('tells where a table ends', () => {
  const text = 'x = { { 1 }, 2 } y';
  expect(parseTable(text, 4)).toEqual({ value: [[1], 2], end: text.indexOf(' y') });
});

test('finds the saved table, which has to be a record', () => {
  expect(parseBrevaneDb('Other = {}\nBrevaneDB = {\n["a"] = 1,\n}\n')).toEqual({ a: 1 });
  expect(parseBrevaneDb('BrevaneDB = { 1, 2 }')).toBeNull();
  expect(parseBrevaneDb('BrevaneDB = nil')).toBeNull();
});

test('gives up on tables that are nested without end', () => {
  expect(parseBrevaneDb(`BrevaneDB = ${'{ a = '.repeat(150)}1${'}'.repeat(150)}`)).not.toBeNull();
  expect(parseBrevaneDb(`BrevaneDB = ${'{ a = '.repeat(1_000_000)}`)).toBeNull();
});
