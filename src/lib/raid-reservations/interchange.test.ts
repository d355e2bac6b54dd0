import { expect, test } from 'vitest';
import { raidLogLocalName } from './character-name';
import { canonicalJson, interchangeFingerprint } from './interchange';

const nested = (depth: number): unknown => (depth === 0 ? 1 : [nested(depth - 1)]);

test('equal data has one text', () => {
  expect(canonicalJson({ b: [1.0, -0, null], a: 'é"\n\u0001\ud800', 9: true, 10: false })).toBe(
    '{"10":false,"9":true,"a":"é\\"\\n\\u0001\\ud800","b":[1,0,null]}',
  );
  expect(canonicalJson(nested(20))).toHaveLength(41);
  expect(() => canonicalJson(nested(21))).toThrow('Nested data exceeds the depth limit.');
});

test.each([Number.NaN, undefined, [undefined], new Array(1), () => 1])('refuses %s', (value) => {
  expect(() => canonicalJson(value)).toThrow('Expected an object.');
});

test('a fingerprint is of the text in UTF-8, up to 1 MiB', async () => {
  expect(await interchangeFingerprint('é')).toMatch(/^[0-9a-f]{64}$/);
  await expect(interchangeFingerprint('é'.repeat(600_000))).rejects.toThrow('exceeds 1 MiB');
});

test.each([
  ['Kestra-SilverVale', 'Kestra'],
  ['Kestra-Silver Vale', 'Kestra'],
  ['Kestra-Silver-Vale', 'Kestra'],
  ['Kestra-Northwind', 'Kestra-Northwind'],
  ['-SilverVale', '-SilverVale'],
])('%s is known at home as %s', (name, local) => {
  expect(raidLogLocalName(name, 'Silver Vale')).toBe(local);
  expect(raidLogLocalName(name, null)).toBe(name);
});
