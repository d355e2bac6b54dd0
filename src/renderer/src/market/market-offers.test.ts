import { expect, test } from 'vitest';
import {
  importedItem,
  isOpenOffer,
  offerStatusText,
  offerTimeLeft,
  unitPrice,
} from './market-offers';

const MINUTE = 60_000;
const HOUR = 60 * MINUTE;

test.each([
  [30 * MINUTE, '1h left'],
  [23 * HOUR, '23h left'],
  [23 * HOUR + 10 * MINUTE, '1d left'],
  [47 * HOUR, '1d left'],
  [48 * HOUR, '2d left'],
  [7 * 24 * HOUR, '7d left'],
])('%i ms are %s', (expiresAt, text) => {
  expect(offerTimeLeft({ status: 'available', expiresAt }, 0)).toBe(text);
});

test.each([
  ['available', 1, 'Available', true],
  ['available', 0, 'Expired', false],
  ['delivered', 1, 'Delivered', false],
  ['withdrawn', 0, 'Withdrawn', false],
] as const)('%s until %i', (status, expiresAt, text, open) => {
  expect(offerStatusText({ status, expiresAt }, 0)).toBe(text);
  expect(isOpenOffer({ status, expiresAt }, 0)).toBe(open);
});

test.each([
  [10, 3, 3],
  [5, 2, 3],
  [7, 0, 7],
])('%i copper for %i are %i each', (total, quantity, each) => {
  expect(unitPrice(total, quantity)).toBe(each);
});

const hex = (text: string) => Buffer.from(text).toString('hex');
const codeOf = (character: string, count = 3) =>
  ['BVM1', hex(character), hex('Emberfall'), 12, count, hex('item:12::'), hex('Axe')].join(':');

test('the last code of a text counts, when the board’s own character copied it', () => {
  const text = `first ${codeOf('Éloïse', 1)} then ${codeOf('e\u0301LOI\u0308SE', 5)}`;
  expect(importedItem(text, 'Éloïse')).toMatchObject({ itemName: 'Axe', quantity: 5 });
});

test.each([
  ['hello', /^Your clipboard has no item code/],
  ['BVM1:12', /^That isn’t a Brevane item code/],
  [`${codeOf('Mira')}${' '.repeat(8192)}`, /^That isn’t a Brevane item code/],
  [codeOf('Tamsin'), /^Follow Mira in WoW or switch/],
])('%.12s… is refused in words', (text, refusal) => {
  expect(() => importedItem(text, 'Mira')).toThrow(refusal);
});
