import { expect, test } from 'vitest';
import { legibleGradeClass, qualityTextClass } from './grade-colors';
import { type OfferDraft, type OfferTerms, priceProblem, publishedOffer } from './offer-draft';

const draft: OfferDraft = {
  code: 'BVM1:1',
  requestId: 'request',
  item: {
    itemId: 12,
    itemLink: 'item:12',
    itemName: 'Axe',
    quantity: 5,
    characterName: 'Mira',
    realm: 'Emberfall',
  },
};
const terms = (fields: Partial<OfferTerms>): OfferTerms => ({
  kind: 'sale',
  gold: 1,
  silver: 50,
  quantity: 3,
  note: ' Hi\u0007 ',
  ...fields,
});

test.each([
  [{}, null],
  [{ gold: undefined, silver: undefined }, /^Enter a price/],
  [{ kind: 'gift', gold: undefined, silver: undefined }, null],
  [{ gold: 214_748, silver: 36, quantity: 1 }, null],
  [{ gold: 214_748, silver: 99, quantity: 1 }, /^That total is more gold/],
  [{ gold: 100_000, quantity: 3 }, /^That total is more gold/],
] as const)('the price of %o', (fields, problem) => {
  if (problem) expect(priceProblem(terms(fields))).toMatch(problem);
  else expect(priceProblem(terms(fields))).toBeNull();
});

test('an offer is published with the price of all, and without one unless it is for sale', () => {
  expect(publishedOffer(draft, terms({}))).toEqual({
    sourceCharacterName: 'Mira',
    kind: 'sale',
    priceCopper: 45_000,
    note: 'Hi',
    quantity: 3,
    requestId: 'request',
    itemId: 12,
    itemName: 'Axe',
    itemLink: 'item:12',
  });
  expect(publishedOffer(draft, terms({ kind: 'trade' })).priceCopper).toBe(0);
});

test.each([undefined, 0, 1.5, 6])('%s of 5 items can’t be offered', (quantity) => {
  expect(() => publishedOffer(draft, terms({ quantity }))).toThrow(
    'Choose a whole quantity between 1 and 5.',
  );
});

test('a grade has one colour, however it is told', () => {
  expect(qualityTextClass('epic')).toBe('text-[#c58bff]');
  expect(legibleGradeClass('text-[#a78bfa]')).toBe('text-[#c58bff]');
  expect(legibleGradeClass('text-[#facc15]')).toBeUndefined();
  expect(qualityTextClass('constructor')).toBeUndefined();
});
