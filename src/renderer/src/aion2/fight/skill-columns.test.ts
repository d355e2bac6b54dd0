import { expect, test, vi } from 'vitest';
import { skillGroups } from '@/lib/aion2-combat/skill-breakdown';
import type { SkillTotals } from '@/shared/aion2-combat-detail';
import { partyFight } from '../../../../../tests/support/party-fight';
import { openingCasts, parryRate, rotationLanes, skillCastCounts } from './skill-casts';
import { cell, HIT_COLUMNS, SKILL_TABLE, type SkillRow, sortedSkills } from './skill-columns';

vi.stubGlobal('navigator', { language: 'en' });

const [actor] = partyFight({ durationMs: 30_000 }).detail.actors;
const [figures] = skillGroups(actor!, 30_000, 'plotter').rows;
const columns = [...SKILL_TABLE, ...HIT_COLUMNS];
const rate = { span: { ms: 30_000, basis: 'adps', fallback: false }, numbers: 'full' } as const;

test.each<[string, Partial<SkillRow>, string, string?]>([
  ['critRate', { critRate: 9.5 }, '9.5%'],
  ['critRate', { critRate: 9.96 }, '10.0%'],
  ['critRate', { critRate: 10 }, '10%'],
  ['casts', { casts: null }, '—'],
  ['hits', { hits: 1234 }, '1,234'],
  ['averageHit', { averageHit: 1234.5678 }, '1.23k', '1,234.568'],
  ['damage', { damage: 12_000, dps: 400 }, '12k', '12,000 damage · 400/s aDPS'],
  ['blockRate', { blockRate: 50, perfectBlockRate: 12.34 }, '50%', '12.3% perfect-blocked'],
  ['blockRate', { blockRate: 50, perfectBlockRate: null }, '50%'],
])('%s of %o reads %s', (id, fields, text, hint) => {
  const column = columns.find((known) => known.id === id)!;
  expect(cell({ ...figures!, ...fields }, column, rate)).toEqual({ text, ...(hint && { hint }) });
});

test('rows without a figure come last in both directions', () => {
  const rows = [
    [1, 500, null],
    [2, 400, 20],
    [3, 300, null],
    [4, 200, 30],
    [5, 100, 20],
  ].map(
    ([skillCode, damage, frontRate]) => ({ ...figures!, skillCode, damage, frontRate }) as SkillRow,
  );
  const order = (column: string, descending: boolean) =>
    sortedSkills(rows, { column, descending }, (code) => `Skill #${code}`).map(
      ({ skillCode }) => skillCode,
    );
  expect(order('frontRate', true)).toEqual([4, 2, 5, 1, 3]);
  expect(order('frontRate', false)).toEqual([2, 5, 4, 1, 3]);
  expect(order('name', true)).toEqual([5, 4, 3, 2, 1]);
  expect(order('casts', true)).toEqual([1, 2, 3, 4, 5]);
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
