/*
 * Checks the row order of the player table for several sort columns, the order when names are
 * hidden, and the wording for the end of an artifact occupation. The sorting tests share the same
 * three players, so sorting must leave PARTY as it is.
 */
import { expect, test } from 'vitest';
import { pvpPlayer } from '../../../../../tests/support/pvp-player';
import { occupationText } from './pvp-artifacts';
import { sortedPlayers } from './pvp-player-figures';

const hp = (remaining: number) => ({ remaining, observedAt: 0 });
/**
 * Built for ties: Cara and Aron both have restoration 3, Aron and Bela both have 50 HP, and Cara
 * has no health. The amounts sent, 9, 7 and 5, then decide.
 */
const PARTY = [
  pvpPlayer('Cara', { sent: 5, restoration: 3, classId: 'cleric' }),
  pvpPlayer('Aron', { sent: 9, restoration: 3, health: hp(50) }),
  pvpPlayer('Bela', { relation: 'own', sent: 7, health: hp(50), classId: 'ranger' }),
];

test.each<[column: string, descending: boolean, order: string]>([
  ['sent', true, 'Aron Bela Cara'],
  ['sent', false, 'Cara Bela Aron'],
  ['restoration', true, 'Aron Cara Bela'],
  // Nobody in the party has this figure.
  ['incomingToYou', true, 'Aron Bela Cara'],
  ['incomingToYou', false, 'Aron Bela Cara'],
  ['health', true, 'Aron Bela Cara'],
  ['health', false, 'Aron Bela Cara'],
  ['name', false, 'Aron Bela Cara'],
  ['name', true, 'Cara Bela Aron'],
])('the party by %s, descending: %s', (column, descending, order) => {
  const sorted = sortedPlayers(PARTY, { column, descending }, {});
  expect(sorted.map(({ name }) => name).join(' ')).toBe(order);
});

test('hidden names are sorted by what is shown in their place', () => {
  const sort = { column: 'name', descending: false };
  const sorted = sortedPlayers(PARTY, sort, { hideOtherNames: true });
  // Bela, Cleric, Player
  expect(sorted.map(({ name }) => name)).toEqual(['Bela', 'Cara', 'Aron']);
});

test('an occupation is over at its end', () => {
  const text = (zoneId: number, endsAt: number) =>
    occupationText({ zoneId, startedAt: 0, endsAt }, 1000);
  // 751,000 - 1000 leaves 750,000 ms, which is 12:30. An end equal to now counts as ended, and an
  // end of 0 as not seen.
  expect(text(1001, 751_000)).toBe('Lower occupation ends in 12:30');
  expect(text(1001, 1000)).toBe('Lower occupation ended');
  expect(text(2001, 0)).toBe('Middle occupation end not seen');
});
