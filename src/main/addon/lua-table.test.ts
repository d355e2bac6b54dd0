import { readFileSync } from 'node:fs';
import { playGame } from 'stand-ins/addon/game';
import { expect, onTestFinished, test } from 'vitest';
import { savedList } from '@/shared/addon/saved-list';
import { gameComputer } from '../../../tests/support/game-computer';
import { parseBrevaneDb, parseTable, savedTable } from './lua-table';
import { luaString } from './lua-values';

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
  ['{ "two\\nlines\\r\\n" }', ['two\nlines\r\n']],
  ['{ ["[a] \\"b\\\\"] = 1, ["c"] = 2 }', { '[a] "b\\': 1, c: 2 }],
  ['{ -1.5e3, 0x10, 007, nil, inf, 1e999, true }', [-1500, 16, 7, 'nil', 'inf', '1e999', true]],
  ['{ "a\\"b\\\\c\\\nd\\195\\n" }', ['a"b\\c\nd195\n']],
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

const ODD_TEXTS = [
  '|cffffffff|Hitem:12360::::::::60:::::|h[Arcanite Bar]|h|r',
  '["fake"] = { -- [1]',
  '}, --[[ ]] ]]',
  'line\nbreak\r\nand\ttab',
  'C:\\new\\"folder"\\',
  '雪の女王 — Снежная 👩‍🚀',
  '\u0001\u001b[31m\u007f',
  '',
  ' ',
  '__proto__',
  'x'.repeat(100_000),
];

test('reads what the game saves just as the game had it', async () => {
  const place = gameComputer();
  onTestFinished(place.dispose);
  place.installAddon();
  const game = await playGame(place.client);
  game.run(`
    BrevaneDB.keys, BrevaneDB.texts = {}, { ${ODD_TEXTS.map(luaString).join(', ')} }
    for position, text in ipairs(BrevaneDB.texts) do BrevaneDB.keys[text] = { position, {}, {{}} } end
    BrevaneDB.numbers = { 0, -0.5, 1e15, 1.5e-05, 2^31, 1800000000.25, [1000] = 1, [-1] = 2 }
    BrevaneDB.gaps, BrevaneDB.callback = { "a", nil, "b" }, print
  `);
  const { keys, texts, numbers, gaps } = parseBrevaneDb(readFileSync(game.logOut(), 'utf8'))!;
  expect(texts).toEqual(ODD_TEXTS);
  expect(Object.entries(keys as object).sort(([, [a]], [, [b]]) => a - b)).toEqual(
    ODD_TEXTS.map((text, index) => [text, [index + 1, {}, [{}]]]),
  );
  expect(Object.values(numbers as object)).toEqual([
    0,
    -0.5,
    1e15,
    1.5e-5,
    2 ** 31,
    1800000000.25,
    1,
    2,
  ]);
  expect(savedList(gaps)).toEqual(['a', 'b']);
});

test('knows a table that the game is still writing', () => {
  const saved = '\r\nBrevaneDB = {\r\n\t["a"] = {\r\n\t\t12, -- [1]\r\n\t},\r\n\t["b"] = "}",\r\n}';
  for (let end = 0; end < saved.length; end += 1)
    expect(savedTable(saved.slice(0, end)).whole).toBe(false);
  expect(savedTable(saved)).toEqual({ table: { a: [12], b: '}' }, whole: true });
  expect(savedTable('\r\nBrevaneDB = nil\r\n')).toEqual({ table: null, whole: true });
});
