import { expect, test } from 'vitest';
import type { SkillAction } from '@/shared/aion2-combat/skill-actions';
import { skillRotation } from './rotation';

/** A skill with one cooldown, one with charges, and one that nobody knows. */
const SINGLE = 11_050_000;
const CHARGED = 11_110_000;
const UNKNOWN = 4711;

const cast = (atMs: number, remainingMs: number | null = null, skillCode = SINGLE) =>
  ({ atMs, skillCode, kind: 'cast', remainingMs }) satisfies SkillAction;
const cooldown = (atMs: number, remainingMs: number) =>
  ({ atMs, skillCode: SINGLE, kind: 'cooldown', remainingMs }) satisfies SkillAction;

const idle = (...spans: [number, number][]) =>
  spans.map(([startMs, endMs]) => ({ startMs, endMs }));

test.each([
  ['told by a cast', [cast(1000, 5000), cast(10_000, 5000)], idle([6000, 10_000]), 4000, true],
  [
    'told by an update',
    [cast(1000, 5000), cooldown(3000, 2500), cast(10_000, 5000)],
    idle([5500, 10_000]),
    4500,
    false,
  ],
  [
    'not changed by a cast that comes too early',
    [cast(1000, 5000), cast(3000), cast(10_000, 5000)],
    idle([6000, 10_000]),
    4000,
    true,
  ],
  [
    'lost with a cast of unknown cooldown',
    [cast(1000, 5000), cast(8000)],
    idle([6000, 8000]),
    null,
    true,
  ],
  [
    'one stretch up to the end',
    [cooldown(0, 0), cooldown(6000, 0)],
    idle([0, 12_000]),
    12_000,
    false,
  ],
  ['unknown without any cooldown', [cast(1000)], [], null, false],
])('unused time is %s', (_how, actions, unusedReady, unusedReadyMs, provisional) => {
  const [lane] = skillRotation(actions, 12_000);
  expect(lane).toMatchObject({ unusedReady, unusedReadyMs, provisional });
});

test('only single cooldowns with complete timing can lie idle', () => {
  const lanes = skillRotation([cast(0, 1000, CHARGED), cast(0, 1000, UNKNOWN)], 9000);
  const incomplete = skillRotation([cast(0, 1000)], 9000, true);
  for (const lane of [...lanes, ...incomplete]) {
    expect(lane).toMatchObject({ unusedReady: [], unusedReadyMs: null });
  }
  expect(lanes).toHaveLength(2);
});

test('casts before the fight are listed but not counted', () => {
  const [lane] = skillRotation([cast(4000, 800), cast(-2000), cast(10_001)], 10_000);
  expect(lane).toMatchObject({
    casts: [-2000, 4000],
    gaps: idle([-2000, 4000]),
    castsPerSecond: 0.1,
  });
  expect(skillRotation([cast(4000, 800), cast(-2000)], 10_000, false, true)[0]!.casts).toEqual([
    4000,
  ]);
  expect(skillRotation([cast(0)], 0)).toEqual([]);
});

test('variants share a lane, and the busiest lane comes first', () => {
  const lanes = skillRotation(
    [cast(0, null, UNKNOWN), cast(0), cast(1000, null, SINGLE + 21)],
    9000,
  );
  expect(lanes.map(({ skillCode, casts }) => [skillCode, casts.length])).toEqual([
    [SINGLE, 2],
    [UNKNOWN, 1],
  ]);
});
