import { expect, test } from 'vitest';
import type { CombatCatalog } from '@/shared/fights/aion2-combat-catalog';
import { effectLabel, skillLabel, targetLabel } from './combat-labels';

const skill = (name: string) => ({ name, icon: null, type: null, damageType: null, grade: null });

function catalog(skills: Record<number, string>): CombatCatalog {
  return {
    skills: Object.fromEntries(Object.entries(skills).map(([code, name]) => [code, skill(name)])),
    npcs: {
      7: { name: 'Ludra', icon: 'ludra.png', level: 75, subType: null, named: false, boss: true },
    },
    effects: { 5: { name: 'Burning', icon: null, debuff: true, passive: false } },
  };
}

test('basic attacks have a name, though the catalogue lacks them', () => {
  const empty = catalog({});
  expect(skillLabel(empty, 11_000_001)).toMatchObject({ name: 'Basic attack', basicAttack: true });
  expect(skillLabel(empty, 11_000_000)).toMatchObject({ name: 'Skill #11000000', known: false });
  expect(skillLabel(null, 11_000_001).known).toBe(false);
  expect(skillLabel(empty, -1).name).toBe('Skill #-1');
});

test('a skill is found under the codes that its own may be made of, the closest first', () => {
  const order = [
    123456789, 123456780, 123456700, 12345678, 12345670, 12345600, 12340000, 1234567, 1234560,
    1234500,
  ];
  const skills = Object.fromEntries(order.map((code) => [code, `${code}`]));
  for (const code of order) {
    expect(skillLabel(catalog(skills), 123_456_789).name).toBe(`${code}`);
    delete skills[code];
  }
  expect(skillLabel(catalog({ 12345: 'Other' }), 123_456_789).known).toBe(false);
});

test('effects fall back to their skill, targets to their code', () => {
  const known = catalog({ 1234: 'Fireball' });
  expect(effectLabel(known, 5)).toMatchObject({ name: 'Burning', debuff: true });
  expect(effectLabel(known, 12_341)).toEqual({
    name: 'Fireball',
    icon: null,
    known: true,
    debuff: false,
    passive: false,
  });
  expect(effectLabel(known, 99).name).toBe('Effect #99');
  const names = [{ templateCode: 7 }, { templateCode: 8 }, { templateCode: null }, null].map(
    (target) => targetLabel(known, target).name,
  );
  expect(names).toEqual(['Ludra', '#8', 'Unknown target', 'Unknown target']);
});
