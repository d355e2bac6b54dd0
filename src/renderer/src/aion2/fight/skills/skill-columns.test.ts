import { expect, test, vi } from 'vitest';
import { skillGroups } from '@/lib/aion2-combat/skill-breakdown';
import { partyFight } from '../../../../../../tests/support/party-fight';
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
