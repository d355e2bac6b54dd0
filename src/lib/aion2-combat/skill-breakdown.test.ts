import { expect, test } from 'vitest';
import type { SkillTotals } from '@/shared/fights/aion2-combat-detail';
import { partySkillBreakdown } from './party-skills';
import { skillBreakdown, skillFamily, skillGroups } from './skill-breakdown';

function skill(skillCode: number, damage: number, fields: Partial<SkillTotals> = {}): SkillTotals {
  return {
    skillCode,
    dot: false,
    events: 10,
    hits: 10,
    damage,
    critEvents: 5,
    backEvents: 4,
    parryEvents: 3,
    perfectEvents: 2,
    doubleEvents: 1,
    endureEvents: 0,
    multiHitEvents: 0,
    multiHitDamage: 0,
    min: 1,
    max: damage,
    frontEvents: 6,
    perfectBlockEvents: 0,
    ...fields,
  };
}

const SECOND = 1000;

test('older fights name their marks otherwise, and lack some', () => {
  const skills = [skill(1, 100)];
  expect(skillBreakdown({ skills }, SECOND, 'legacy').totals).toMatchObject({
    perfectRate: 30,
    doubleRate: 20,
    blockRate: null,
    backRate: null,
    frontRate: null,
    perfectBlockRate: null,
  });
  expect(skillBreakdown({ skills }, SECOND, 'plotter').totals).toMatchObject({
    perfectRate: 20,
    doubleRate: 10,
    blockRate: 30,
    backRate: 40,
    frontRate: 60,
  });
});

test('totals add up, and one skill without a mark leaves its rate unknown', () => {
  const skills = [
    skill(2, 300, { min: 20, max: 90, hits: 14 }),
    skill(1, 300, { min: 10, max: 60, frontEvents: undefined }),
    skill(3, 0, { events: 0, hits: 0, min: 0, max: 0 }),
  ];
  const { rows, totals } = skillBreakdown({ skills }, 2000, 'plotter');
  expect(rows.map(({ skillCode, share }) => [skillCode, share])).toEqual([
    [1, 50],
    [2, 50],
    [3, 0],
  ]);
  expect(totals).toMatchObject({
    skillCode: 0,
    damage: 600,
    dps: 300,
    averageHit: 25,
    extraHitRate: 20,
    frontRate: null,
    min: 10,
    max: 90,
  });
  expect(rows[2]).toMatchObject({ averageHit: 0, critRate: 0 });
  expect(skillBreakdown({ skills }, 0, 'plotter').totals.dps).toBeNull();
});

test.each([
  [0, null],
  [13_051_234, 13_050_000],
  [130_512_341, 13_050_000],
  [1_305_123_412, 13_050_000],
  [20_051_234, 20_051_234],
  [200_512_345, 200_512_345],
  [4711, 4711],
])('the family of %s is %s', (code, family) => {
  expect(skillFamily(code)).toBe(family);
});

test('damage over time joins the strongest direct skill of its family', () => {
  const dot = { dot: true };
  const skills = [
    skill(1_305_123_412, 50, dot),
    skill(13_050_001, 100),
    skill(13_051_234, 300),
    skill(4711, 70, dot),
    skill(4712, 60),
    skill(0, 20, dot),
  ];
  const { rows, totals } = skillGroups({ skills }, SECOND, 'plotter');
  expect(rows.map((row) => [row.skillCode, row.damage, row.dot, row.parts.length])).toEqual([
    [13_051_234, 350, false, 2],
    [13_050_001, 100, false, 0],
    [4711, 70, true, 0],
    [4712, 60, false, 0],
    [0, 20, true, 0],
  ]);
  expect(rows[0]!.parts.map(({ damage }) => damage)).toEqual([300, 50]);
  expect(rows[0]!.share).toBeCloseTo((350 * 100) / totals.damage);
});

test('a player is measured against the whole party', () => {
  const own = { skills: [skill(1, 100, { critEvents: 10 })] };
  const party = [own, { skills: [skill(2, 300, { critEvents: 0 })] }];
  const { totals, party: whole } = partySkillBreakdown(own, party, SECOND, 'legacy');
  expect(whole).toMatchObject({ damage: 400, critRate: 50 });
  expect(totals).toMatchObject({ partyShare: 25, delta: { critRate: 50, backRate: null } });
  const idle = { skills: [] };
  expect(partySkillBreakdown(idle, [idle], SECOND, 'plotter').totals.delta.critRate).toBeNull();
});
