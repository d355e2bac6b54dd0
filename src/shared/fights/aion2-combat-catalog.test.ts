import { expect, test } from 'vitest';
import { CDN_ORIGIN } from '../build-settings';
import {
  bossTemplateCodes,
  type CombatNpc,
  combatCatalog,
  effectCatalogDocument,
  npcCatalogDocument,
  skillCatalogDocument,
  trainingDummyTemplateCodes,
} from './aion2-combat-catalog';

const icon = `${CDN_ORIGIN}/Brevane/aion-2/combat/icons/strike.webp`;
const skill = { name: 'Strike', icon, type: null, damageType: null, grade: null };
const npc: CombatNpc = {
  name: 'Ludra',
  icon: null,
  level: 48,
  subType: null,
  named: false,
  boss: false,
};

test('a document keeps its good entries, cleaned, and loses the bad ones', () => {
  const skills = {
    1: { name: '  Wide \n  Strike ', icon, grade: 2, price: 5 },
    2: { name: '???' },
    3: { name: 'Strike', icon: 'https://elsewhere.example/strike.webp' },
    4: { name: 'Strike', icon: `${icon}" onload="x` },
    5: { name: 'Strike', type: 'x'.repeat(41) },
    6: { name: 'Str\u0000ike' },
    7: 'Strike',
    '8a': { name: 'Strike' },
  };
  expect(skillCatalogDocument({ version: 1, skills })).toEqual({
    1: { ...skill, name: 'Wide Strike', grade: '2' },
  });
  const npcs = {
    1: { name: 'Ludra', level: 48 },
    2: { ...npc, level: 1001 },
    3: { ...npc, boss: 1 },
  };
  expect(npcCatalogDocument({ version: 1, npcs })).toEqual({ 1: npc });
  const effects = { 1: { name: 'Mark', debuff: true, passive: false }, 2: { name: 'Mark' } };
  expect(Object.keys(effectCatalogDocument({ version: 1, effects })!)).toEqual(['1']);
});

test('a document with a wrong frame or too many keys is refused whole', () => {
  const skills = Object.fromEntries(Array.from({ length: 20_001 }, (_, code) => [code, null]));
  expect(skillCatalogDocument({ version: 1, skills })).toBeNull();
  expect(skillCatalogDocument({ version: 2, skills: {} })).toBeNull();
  expect(skillCatalogDocument({ version: 1, skills: [] })).toBeNull();
  expect(combatCatalog({ skills: {}, npcs: {} })).toBeNull();
});

test('template codes are those that the game can send, the lowest first', () => {
  const boss = { ...npc, boss: true };
  const dummy = { ...boss, name: 'Punching Bag' };
  const npcs: Record<string, CombatNpc> = { 0: boss, 100000000: boss, 7: npc, 8: dummy };
  for (let code = 6000; code > 900; code--) npcs[`0${code}`] = boss;
  const catalog = { skills: {}, effects: {}, npcs };
  const bosses = bossTemplateCodes(catalog);
  expect([bosses.length, bosses[0], bosses.at(-1)]).toEqual([5000, 901, 5900]);
  expect(trainingDummyTemplateCodes(catalog)).toEqual([8]);
  expect(bossTemplateCodes(null)).toEqual([]);
});
