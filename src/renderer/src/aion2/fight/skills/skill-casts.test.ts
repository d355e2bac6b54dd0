import { expect, test } from 'vitest';
import type { SkillTotals } from '@/shared/fights/aion2-combat-detail';
import {
  castTime,
  openingCasts,
  parryRate,
  rotationLanes,
  rotationScale,
  skillCastCounts,
} from './skill-casts';

test.each([
  [65_430, '1:05.4'],
  [59_960, '1:00.0'],
  [0, '0:00.0'],
  [-1200, '-0:01.2'],
  [-40, '-0:00.0'],
])('a cast at %i ms reads %s', (atMs, text) => {
  expect(castTime(atMs)).toBe(text);
});

test.each([
  { first: 0, fight: 90_000, start: 0, width: 1800, ticks: [0, 90_000, 19] },
  { first: -7000, fight: 12_000, start: -7000, width: 380, ticks: [-5000, 10_000, 4] },
  { first: 40, fight: 40, start: 0, width: 1, ticks: [0, 0, 1] },
  { first: 0, fight: 1e308, start: 0, width: 144_000, ticks: [0, 7_200_000, 1441] },
])('the scale of $fight ms from $first', ({ first, fight, start, width, ticks }) => {
  const scale = rotationScale([{ skillCode: 1, casts: [first] }], fight);
  expect(scale).toMatchObject({ startMs: start, width });
  expect([scale.ticks[0], scale.ticks.at(-1), scale.ticks.length]).toEqual(ticks);
});

const cast = (skillCode: number, atMs: number) =>
  ({ skillCode, atMs, kind: 'cast', remainingMs: null }) as const;

test('casts of a variant count for the first row of its skill', () => {
  const skillActions = [
    cast(11_050_000, 100),
    cast(11_050_340, 200),
    cast(11_050_340, 10_000),
    cast(11_050_340, 10_001),
    cast(12_010_000, 300),
    { ...cast(11_050_000, 400), kind: 'cooldown' as const, remainingMs: 5 },
  ];
  expect(skillCastCounts({ skillActions }, 10_000, [11_050_001, 11_050_000, 13_000_000])).toEqual(
    new Map([
      [11_050_001, 2],
      [11_050_000, 1],
      [13_000_000, 0],
    ]),
  );
  expect(skillCastCounts({}, 10_000, [1])).toBeNull();
});

test('lanes follow the table, and the opener goes through all of them', () => {
  const skillActions = [cast(50, 500), cast(60, -200), cast(60, 700), cast(70, 500), cast(80, 1)];
  const lanes = rotationLanes({ skillActions }, 10_000, [70, 50])!;
  expect(lanes.map(({ skillCode }) => skillCode)).toEqual([70, 50, 60, 80]);
  expect(openingCasts(lanes, 3)).toEqual([
    { skillCode: 60, atMs: -200 },
    { skillCode: 80, atMs: 1 },
    { skillCode: 50, atMs: 500 },
  ]);
});

test('parries are those of all parts of a row', () => {
  const skill = (skillCode: number, dot: boolean, events: number, parryEvents: number) =>
    ({ skillCode, dot, events, parryEvents }) as SkillTotals;
  const skills = [skill(1, false, 10, 4), skill(1, true, 30, 0), skill(2, false, 5, 5)];
  const row = { skillCode: 1, dot: false };
  expect(parryRate({ skills }, row, 'plotter')).toBe(40);
  expect(parryRate({ skills }, { ...row, parts: [row, { ...row, dot: true }] }, 'plotter')).toBe(
    10,
  );
  expect(parryRate({ skills }, row, 'legacy')).toBeNull();
});
