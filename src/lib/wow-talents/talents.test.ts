import { sampleTalentCatalog } from 'stand-ins/catalogues/sample-talents';
import { expect, test, vi } from 'vitest';
import { battleNetTalents, catalogTreeNamed } from './battle-net-talents';
import { talentCatalog } from './catalog';

const REVISION = 'launch-2026-11-04';

vi.mock('data/wow-talents/catalog-revisions.json', async () => {
  const samples = await import('stand-ins/catalogues/sample-talents');
  const classes = samples.sampleTalents('launch-2026-11-04');
  return {
    default: {
      'wow-forever': { 'launch-2026-11-04': { ...classes, rogue: classes.mage } },
      'aion-2': { 'launch-2026-11-04': classes },
    },
  };
});

test('a class has one catalogue in each revision', async () => {
  const warrior = await talentCatalog('wow-forever', REVISION, 'warrior');
  expect(warrior.trees.map(({ id, talents }) => `${id} ${talents.length}`)).toEqual([
    'arms 17',
    'fury 18',
    'protection 19',
  ]);
  expect(await talentCatalog('wow-forever', REVISION, 'warrior')).toBe(warrior);
});

test.each([
  ['aion-2', REVISION, 'warrior', 'Unknown talent catalog'],
  ['wow-forever', 'demo', 'warrior', 'Unknown talent catalog'],
  ['wow-forever', 'constructor', 'name', 'Unknown talent catalog'],
  ['wow-forever', REVISION, '__proto__', 'Unknown talent catalog'],
  ['wow-forever', REVISION, 'Warrior', 'Unknown talent catalog'],
  ['wow-forever', REVISION, '', 'Unknown talent catalog'],
  ['wow-forever', REVISION, 'rogue', 'Talent catalog identity mismatch'],
])('%s %s %s: %s', async (game, revision, classSlug, message) => {
  await expect(talentCatalog(game, revision, classSlug)).rejects.toThrow(message);
});

const hunter = sampleTalentCatalog(REVISION, 'hunter');
const [beasts, marksmanship] = hunter.trees;
const talent = beasts!.talents.find(({ maxRank }) => maxRank === 3)!;
talent.name = "Predator's Edge";
marksmanship!.name = 'Aim';

test('picks find their talents however they are written', () => {
  const pick = { tree: ' beast  MASTERY ', name: 'Predator’s edge' };
  const picks = [
    { ...pick, rank: 2 },
    { ...pick, rank: 3 },
    { ...pick, rank: 0 },
    { ...pick, rank: 1.5 },
    { ...pick, rank: -1 },
    { ...pick, rank: 4 },
    { tree: 'Beast Mastery', name: 'constructor', rank: 1 },
    { tree: 'Alchemy', name: talent.name, rank: 1 },
  ];
  expect(battleNetTalents(hunter, picks, 60)).toMatchObject({
    matched: 1,
    unmatched: 5,
    allocation: { classSlug: 'hunter', ranks: { [talent.id]: 3 } },
  });
  expect(catalogTreeNamed(hunter, 'Marksmanship')).toBe(marksmanship);
});

test.each([
  [70, 60],
  [5, 60],
  [null, 60],
  [42, 42],
])('level %s counts as %s', (level, counted) => {
  expect(battleNetTalents(hunter, [], level).allocation.level).toBe(counted);
});
