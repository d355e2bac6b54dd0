import { expect, test } from 'vitest';
import {
  aion2AllowanceByKey,
  aion2AllowanceIconUrl,
  aion2AllowanceName,
  aion2Allowances,
  aion2TrackedShopIds,
  aion2TrackedTicketIds,
} from './catalog';

test('the catalogue is whole', () => {
  expect(aion2Allowances).toHaveLength(24);
  expect([...aion2TrackedTicketIds].sort((one, other) => one - other)).toEqual([
    1, 3, 4, 8, 9, 13, 101, 102, 103, 60000001, 60000002, 60000006, 60000007, 60000008, 70000001,
    80000001, 90000001, 90000003, 90000005,
  ]);
  expect([...aion2TrackedShopIds]).toEqual([100134]);
});

test.each([
  ['pt-PT', 'Caçada'],
  ['ru', 'Покорение'],
  ['fr-CA', 'Neutralisation'],
  ['de-DE', 'Subjugation'],
])('%s reads %s', (locale, name) => {
  const subjugation = aion2AllowanceByKey('subjugation')!;
  expect(aion2AllowanceName(subjugation, locale)).toBe(name);
  expect(aion2AllowanceIconUrl(subjugation)).toMatch(/ETC\/Icon_Add_Ticket_Dungeon_001\.webp$/);
});
