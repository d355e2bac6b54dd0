/*
 * Checks language tags, folding and matching against fixed cases. The folding cases name their
 * locale, while the matching cases go through the shared folder, which follows the browser's or
 * runtime's language.
 */
import { expect, test } from 'vitest';
import { localeOf, toLocale } from './locale';
import { createFolder, letterRanges, matchRanges, matchSegments } from './match';

// Empty tags return early; `not a tag` and `C` make `Intl` throw, which also reads as undefined.
test.each([
  ['en_US.UTF-8', 'en-US'],
  ['de@euro', 'de'],
  ['EN-us', 'en-US'],
  ['', undefined],
  [undefined, undefined],
  ['not a tag', undefined],
  ['C', undefined],
])('the language tag %j reads as %j', (tag, locale) => {
  expect(toLocale(tag)).toBe(locale);
});

test('a control without a language speaks American English', () => {
  expect(localeOf({ pageLocale: null })).toBe('en-US');
  expect(localeOf({ locale: 'sv', pageLocale: 'de' })).toBe('sv');
  expect(localeOf({ pageLocale: 'de' })).toBe('de');
});

test.each([
  ['en', 'Crème BRÛLÉE', 'creme brulee'],
  ['en', 'Øresund', 'oresund'],
  ['sv', 'Åkerö än é', 'åkerö än e'],
  ['tr', 'ISPARTA', 'ısparta'],
  ['tr-TR', 'İstanbul', 'istanbul'],
  ['en', 'İstanbul', 'istanbul'],
  ['ko', '아이온 ÉA', '아이온 ea'],
  ['en', '𝒜😀É', '𝒜😀e'],
])('in %s, %s folds to %s', (locale, text, folded) => {
  expect(createFolder(locale).fold(text)).toBe(folded);
});

// Samples every seventh code unit from U+0080 up to the surrogates, which are no characters alone.
// A fold that grew or shrank would shift the ranges found after it.
test('folding keeps the place of every letter', () => {
  const { fold } = createFolder('en');
  for (let code = 0x80; code < 0xd800; code += 7) {
    expect(fold(String.fromCharCode(code))).toHaveLength(1);
  }
});

// Fuzzy takes `tea` at the start of a word in `Steam tea`, but in `Steamed` no occurrence begins a
// word, so the first one, at 1, stands.
test.each([
  ['Green tea', '  ', 'contains', []],
  ['Green tea', '', 'fuzzy', []],
  ['Café crème', 'FE C', 'contains', [[2, 6]]],
  ['Steam tea', 'tea', 'contains', [[1, 4]]],
  ['Steam tea', 'tea', 'fuzzy', [[6, 9]]],
  ['Steamed', 'tea', 'fuzzy', [[1, 4]]],
  ['Green tea', 'gte', 'contains', []],
  ['Green tea', 'gte', 'fuzzy', [[0, 1], [6, 8]]], // biome-ignore format: one case, one line
  ['Green tea', 'gtz', 'fuzzy', []],
  ['  Green tea', 'green', 'startsWith', [[2, 7]]],
  ['Green tea', 'tea', 'startsWith', []],
] as const)('%j searched for %j (%s)', (text, query, mode, ranges) => {
  expect(matchRanges(text, query, mode)).toEqual(ranges.map(([start, end]) => ({ start, end })));
});

// The emoji covers units 1 to 3, and `b` extends that range to 4.
test('a letter of two units is marked whole', () => {
  expect(letterRanges('a😀b', '😀b')).toEqual([{ start: 1, end: 4 }]);
});

test('a text is cut at its matches', () => {
  expect(matchSegments('Green tea', matchRanges('Green tea', 'gte', 'fuzzy'))).toEqual([
    { text: 'G', match: true },
    { text: 'reen ', match: false },
    { text: 'te', match: true },
    { text: 'a', match: false },
  ]);
  expect(matchSegments('Green', [])).toEqual([{ text: 'Green', match: false }]);
});
