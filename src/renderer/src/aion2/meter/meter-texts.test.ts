import { expect, test } from 'vitest';
import { combatTime, timeToKillLabel, timeToKillLeft } from './frames/combat-time';
import { FULL_HEADER, type HeaderFit, nextHeaderFit } from './header/header-room';
import { pingReading } from './header/ping-reading';
import { observationAge, sessionDuration } from './pvp-presentation';
import { rowPartsFit } from './ranking/row-room';

test('times read as players say them', () => {
  expect([59_999, 60_000, -1, 3_600_000].map(combatTime)).toEqual([
    '0:59',
    '1:00',
    '0:00',
    '60:00',
  ]);
  expect([sessionDuration(0, 61_900), sessionDuration(9, 0)]).toEqual(['1:01', '0:00']);
  expect([null, 61_000, 100, 0, -60_100].map((at) => observationAge(at, 60_000))).toEqual([
    'Not observed',
    '0s ago',
    '59s ago',
    '1m ago',
    '2m ago',
  ]);
});

test('the time to kill goes down with the fight', () => {
  const health = { last: 1, max: 2, percent: 50, atMs: 30_000, bossOrNamed: true };
  const left = (fightMs: number) => timeToKillLeft({ ...health, timeToKillMs: 20_000 }, fightMs);
  expect([29_000, 35_000, 50_000, 90_000].map(left)).toEqual([20_000, 15_000, 0, 0]);
  expect(timeToKillLeft({ ...health, timeToKillMs: null }, 0)).toBe(null);
  expect(timeToKillLabel(65_400)).toBe('~1:05');
});

test.each([
  [79, 'good'],
  [80, 'fair'],
  [150, 'fair'],
  [151, 'poor'],
])('a ping of %i ms is %s', (pingMs, quality) => {
  const ping = { pingMs, measuredAt: 20_000, source: 'game' } as const;
  expect(pingReading(ping, 35_000)?.quality).toBe(quality);
  expect(pingReading(ping, 35_001)).toBe(null);
});

test('a header turns narrow when it must, and full when it will stay so', () => {
  const fits: string[] = [];
  let fit: HeaderFit = FULL_HEADER;
  const measures = [
    [300, 300],
    [280, 300],
    [280, 150],
    [299, 150],
    [299, 170],
    [319, 170],
    // Squeezed, they take what they get, and want no more than before.
    [160, 160],
    [319, 170],
    [320, 170],
  ] as const;
  for (const [room, content] of measures) {
    fit = nextHeaderFit(fit, { room, content });
    fits.push(fit.fit);
  }
  expect(fits).toEqual(['full', ...Array(7).fill('narrow'), 'full']);
});

test('the total gives way to names first, then the scores', () => {
  const parts = (room: number, totalShown: boolean, scoreShown: boolean) =>
    rowPartsFit(
      [
        { room: 200, needed: 50 },
        { room, needed: 50 },
      ],
      { space: 40, shown: totalShown },
      { space: 30, shown: scoreShown },
    );
  expect(parts(49.5, true, true)).toEqual({ total: true, score: true });
  expect(parts(49, true, true)).toEqual({ total: false, score: true });
  expect(parts(9, true, true)).toEqual({ total: false, score: false });
  expect(parts(79, false, false)).toEqual({ total: false, score: false });
  expect(parts(80, false, false)).toEqual({ total: false, score: true });
  expect(parts(90, false, true)).toEqual({ total: true, score: true });
  expect(rowPartsFit([], { space: 0, shown: true }, { space: 0, shown: true }).total).toBe(true);
});
