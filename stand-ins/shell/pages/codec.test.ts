/*
 * Sends values through encode and decode without hooks and compares what comes back. Between them
 * the cases use both text forms, the plain JSON one and the tagged one, and check contents, object
 * identity and the refusal of functions.
 */
import { expect, test } from 'vitest';
import { createCodec } from './codec';

const { encode, decode } = createCodec();

test.each([
  ['plain records', { a: [1, 'two', null, true], b: { c: -1.5 } }],
  [
    'what JSON drops',
    { gone: undefined, list: [undefined, Number.NaN, -0, Infinity], big: 2n ** 70n },
  ],
  ['dates, maps and sets', new Map<unknown, unknown>([[{ key: 1 }, new Set([new Date(7)])]])],
  ['binary data', [new Uint8Array([0, 255]), new Float64Array([0.5]), new Uint8Array([3]).buffer]],
  ['keys that mean something to objects', JSON.parse('{"__proto__": {"x": 1}, "toJSON": 2}')],
])('%s come back as they were', (_name, value) => {
  expect(decode(encode(value))).toEqual(value);
});

test('only the seen part of a shared buffer travels', () => {
  // The view shows 2 and 3 but its buffer holds four bytes, so encoding the whole buffer would
  // bring back 1 and 4 as well.
  const bytes = new Uint8Array([1, 2, 3, 4]).subarray(1, 3);
  expect(decode(encode(bytes))).toEqual(new Uint8Array([2, 3]));
});

test('one object in two places stays one, and a circle stays closed', () => {
  const shared = { when: new Date(1) };
  const value: Record<string, unknown> = { one: shared, two: shared };
  value.self = value;
  const back = decode(encode(value)) as typeof value;
  expect(back.one).toBe(back.two);
  expect(back.self).toBe(back);
});

test('functions are refused', () => {
  expect(() => encode({ call: () => 1 })).toThrow('An object could not be cloned.');
});
