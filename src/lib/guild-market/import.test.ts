import { expect, test } from 'vitest';
import { copiedMarketCode, marketTerms, parseMarketImport } from './import';

const hex = (text: string) => Buffer.from(text).toString('hex');

const ITEM = {
  character: hex('Mirävel'),
  realm: hex('Long Way'),
  id: '2770',
  count: '20',
  link: hex('item:2770:0:-12::'),
  name: hex('Iron Ore'),
};

function code(changed: Partial<typeof ITEM> = {}) {
  return ['BVM1', ...Object.values({ ...ITEM, ...changed })].join(':');
}

const IMPORT = {
  itemId: 2770,
  quantity: 20,
  itemLink: 'item:2770:0:-12::',
  itemName: 'Iron Ore',
  characterName: 'Mirävel',
  realm: 'Long Way',
};

test.each([
  ['alone', code()],
  ['between other words', `Look: ${code()} and\nthen`],
  ['with capital digits', code({ name: hex('Iron Ore').toUpperCase() })],
  ['with control characters in a name', code({ character: hex('Mir\u0007ävel\n') })],
  ['after another one', `${code({ id: '1' })} ${code()}`],
  ['after another one, with nothing between', code({ id: '1' }) + code()],
  ['in a text of the greatest length', code().padStart(8192)],
])('reads a code %s', (_, text) => {
  expect(parseMarketImport(text)).toEqual(IMPORT);
});

const NO_CODE = 'Copy an item from Brevane in WoW first';

test.each([
  ['no code', 'Iron Ore', NO_CODE],
  ['a tag in small letters', code().replace('BVM1', 'bvm1'), NO_CODE],
  ['an empty field', code({ realm: '' }), NO_CODE],
  ['a field too many', `${code()}:00`, NO_CODE],
  ['a text that is too long', code().padStart(8193), 'Item code is too long'],
  ['an id with a letter', code({ id: '2a' }), 'Invalid item code'],
  ['half a byte', code({ name: 'abc' }), 'Invalid item code'],
  ['bytes that are no text', code({ name: 'ff' }), 'not valid'],
  ['no items', code({ count: '0' }), 'quantity'],
  ['more items than anybody has', code({ count: '10001' }), 'quantity'],
  ['the link of another item', code({ id: '2771' }), 'Item does not match its link'],
  ['formatting in a name', code({ character: hex('<b>') }), 'unsupported formatting'],
])('refuses %s', (_, text, message) => {
  expect(() => parseMarketImport(text)).toThrow(message);
});

test('tells whether a text holds a code', () => {
  expect(copiedMarketCode(`a ${code()}, b`)).toBe(code());
  expect(copiedMarketCode('BVM1: soon')).toBeNull();
});

test.each([
  ['sale', 1, true],
  ['sale', 0, false],
  ['trade', 0, true],
  ['gift', 1, false],
])('a %s for %d copper is allowed: %s', (kind, priceCopper, allowed) => {
  expect(marketTerms.safeParse({ kind, priceCopper, note: '' }).success).toBe(allowed);
});
