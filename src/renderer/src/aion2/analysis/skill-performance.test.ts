/*
 * Checks the order that sortedSkills gives its rows, descending and ascending, and where it puts
 * figures that aren't known. The rows are copies of one row from a sample fight's breakdown,
 * listed by falling damage, with the fields under test replaced.
 */
import { expect, test } from 'vitest';
import { partySkillBreakdown } from '@/lib/aion2-combat/party-skills';
import { partyFight } from '../../../../../tests/support/party-fight';
import { sortedSkills } from './skill-performance';

const { actors } = partyFight({ durationMs: 30_000 }).detail;
const [row] = partySkillBreakdown(actors[0]!, actors, 30_000, 'plotter').rows;

test.each([
  ['damage', true, [1, 2, 3, 4, 5]],
  ['critRate', true, [4, 2, 5, 1, 3]],
  ['critRate', false, [2, 5, 4, 1, 3]],
  ['backRate', true, [1, 2, 3, 4, 5]],
  ['name', false, [1, 2, 3, 4, 5]],
  ['name', true, [5, 4, 3, 2, 1]],
] as const)('by %s, descending: %s', (column, descending, order) => {
  // Skills 1 and 3 have no events, so their critRate of 0 counts as unknown and they come last
  // both ways. Skills 2 and 5 tie at 20, and 2 stays ahead in either direction.
  const rows = [
    { skillCode: 1, damage: 500, events: 0, critRate: 0 },
    { skillCode: 2, damage: 400, events: 9, critRate: 20 },
    { skillCode: 3, damage: 300, events: 0, critRate: 0 },
    { skillCode: 4, damage: 200, events: 9, critRate: 30 },
    { skillCode: 5, damage: 100, events: 9, critRate: 20 },
  ].map((fields) => ({ ...row!, ...fields, backRate: null }));
  const sorted = sortedSkills(rows, { column, descending }, (code) => `Skill ${code}`);
  expect(sorted.map(({ skillCode }) => skillCode)).toEqual(order);
});
