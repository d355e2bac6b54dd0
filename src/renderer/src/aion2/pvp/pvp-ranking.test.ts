/*
 * Checks who each PvP measure ranks and with what shares and bars, when a health reading turns
 * stale, and what becomes of a stored measure that isn't valid.
 */
import { expect, test } from 'vitest';
import { pvpPlayer } from '../../../../../tests/support/pvp-player';
import type { PvpMeasure } from '../meter/header/meter-controls';
import { rankedPlayers, savedPvpMeasure } from './pvp-ranking';

/**
 * 'own' and 'twin' tie at 100 and must keep this order. 'bystander' has dealt nothing, so the
 * 'incoming' ranking leaves it out.
 */
const players = [
  pvpPlayer('own', { relation: 'own', sent: 100, restoration: 0 }),
  pvpPlayer('mate', { sent: 300 }),
  pvpPlayer('twin', { sent: 100 }),
  pvpPlayer('enemy', {
    relation: 'other',
    sent: 50,
    incomingToYou: 20,
    health: { remaining: 9, observedAt: 1000 },
  }),
  pvpPlayer('bystander', { relation: 'other' }),
];

test.each<[PvpMeasure, [string, number, number | null, number][]]>([
  [
    'sent',
    [
      ['mate', 300, 60, 100],
      ['own', 100, 20, 100 / 3],
      ['twin', 100, 20, 100 / 3],
    ],
  ],
  ['incoming', [['enemy', 50, 100, 100]]],
  [
    'restoration',
    [
      ['own', 0, null, 0],
      ['mate', 0, null, 0],
      ['twin', 0, null, 0],
    ],
  ],
])('who is ranked by "%s", and how', (measure, rows) => {
  // The party dealt 500: 300 gives a share of 60 and a full bar, 100 a share of 20 and a bar of
  // 100 / 3. Healing adds up to 0, so its share is null.
  const ranked = rankedPlayers(players, measure, 0);
  expect(ranked.map(({ key, damage, share, bar }) => [key, damage, share, bar])).toEqual(rows);
});

test('a health that was read more than ten seconds ago is stale', () => {
  // The health was seen at 1000, so 11,000 is exactly 10,000 ms later and still fresh.
  const stale = (now: number) => rankedPlayers(players, 'incoming', now)[0]?.health?.stale;
  expect([stale(11_000), stale(11_001)]).toEqual([false, true]);
});

test('a stored measure is one of the three', () => {
  expect(savedPvpMeasure('restoration')).toBe('restoration');
  for (const stored of [null, 'damage', '"incoming"']) expect(savedPvpMeasure(stored)).toBe('sent');
});
