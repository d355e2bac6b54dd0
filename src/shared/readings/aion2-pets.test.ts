import { expect, test } from 'vitest';
import { type PetCollection, type PetEvent, petEvent, petsAfter } from './aion2-pets';

const SERVER = 1301;

function after(events: PetEvent[], before: PetCollection | null = null) {
  return events.reduce((pets, event, index) => petsAfter(pets, event, SERVER, index + 1), before)!;
}

const soul = (amount: number, petId = 5): PetEvent => ({ kind: 'soul', petId, amount });
const level = (value: number): PetEvent => ({ kind: 'level', petId: 5, level: value });

test.each<[string, PetEvent[], object]>([
  ['five souls end level 0', [soul(5)], { level: 1, points: 0, exact: false }],
  ['one event raises one level', [soul(300)], { level: 1, points: 0 }],
  ['a surplus is lost', [soul(5), soul(30)], { level: 2, points: 0 }],
  ['the last level needs no souls', [level(3), soul(9)], { level: 3, points: 0 }],
  ['a lower level changes nothing', [level(2), soul(9), level(1)], { level: 2, points: 9 }],
  ['a higher one starts over', [soul(4), level(1)], { level: 1, points: 0 }],
  [
    'a new pet of a full list is known',
    [{ kind: 'snapshot', pets: [] }, soul(1)],
    { level: 0, points: 1, exact: true },
  ],
])('%s', (_, events, pet) => {
  expect(after(events).pets).toEqual([expect.objectContaining({ petId: 5, ...pet })]);
});

test('a collection keeps 512 pets, sorted, and the last soul', () => {
  const pets = Array.from({ length: 511 }, (_, petId) => ({
    petId: petId + 10,
    level: 0,
    points: 0,
  }));
  const full = after([{ kind: 'snapshot', pets }, soul(2)]);
  expect(full.pets[0]?.petId).toBe(5);
  expect(full.lastSoul).toEqual({ petId: 5, amount: 2, at: 2 });
  expect(petsAfter(full, soul(1, 6), SERVER, 99)).toBe(full);
  expect(petsAfter(full, soul(1, 6), SERVER + 1, 99)).toMatchObject({
    serverId: SERVER + 1,
    complete: false,
    pets: [{ petId: 6 }],
  });
});

test.each([
  { kind: 'soul', petId: 5, amount: 0 },
  { kind: 'soul', petId: 0, amount: 1 },
  { kind: 'level', petId: 5, level: 4 },
  { kind: 'snapshot', pets: [soul(1), soul(1)] },
  { kind: 'gone', petId: 5 },
])('%o is no event', (input) => {
  expect(petEvent(input)).toBeNull();
});
