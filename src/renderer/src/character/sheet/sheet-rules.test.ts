import { expect, test, vi } from 'vitest';
import { opaqueBounds, renderPlacement } from '@/lib/wow-forever/render-bounds';
import type { SheetLookup, WowSheet } from '../../backend/functions/wow-sheet';
import { statGroups, wowEnchantCoverage } from './stat-groups';
import { createFormatter } from './use-formatter';
import { leadTalentTree, spentTalents } from './use-lead-talent-tree';
import { refreshPolicy } from './use-wow-sheet-refresh';
import { wowCoins } from './wow-item-tooltip';

vi.stubGlobal('navigator', { language: 'en' });

const NOW = 1_800_000_000_000;
const MINUTE = 60_000;
const HOUR = 60 * MINUTE;

const lookup = (fields: Partial<SheetLookup>): SheetLookup => ({
  sheet: null,
  region: 'eu',
  fetchedAt: null,
  refreshingSince: null,
  lastFailure: null,
  ...fields,
});
const plain = {} as WowSheet;
const complete = { ...plain, talentGroups: [] };
const failed = (ago: number) => ({ at: NOW - ago, outcome: 'failed' as const });

test.each([
  ['never fetched', lookup({}), true, true],
  ['without a region', lookup({ region: null }), false, false],
  ['while it refreshes', lookup({ refreshingSince: NOW }), false, false],
  ['while it may refresh', lookup({ refreshingSince: undefined }), false, false],
  ['an old kind of sheet', lookup({ sheet: plain, fetchedAt: NOW - 11 * MINUTE }), true, true],
  ['a new one of that kind', lookup({ sheet: plain, fetchedAt: NOW - 9 * MINUTE }), false, false],
  ['a complete sheet', lookup({ sheet: complete, fetchedAt: NOW - 5 * HOUR }), false, true],
  ['an old complete sheet', lookup({ sheet: complete, fetchedAt: NOW - 6 * HOUR }), true, true],
  [
    'after a failure',
    lookup({ sheet: complete, fetchedAt: NOW - 7 * HOUR, lastFailure: failed(5 * MINUTE) }),
    false,
    false,
  ],
  ['no lookup', null, false, false],
])('%s: refreshes by itself %s, can be asked to %s', (_, state, stale, available) => {
  expect(refreshPolicy(state, NOW)).toMatchObject({ stale, available });
});

test.each([
  [90_000, 'in 2 minutes'],
  [-90_000, '1 minute ago'],
  [-400, 'now'],
  [0, 'now'],
  [400 * 24 * HOUR, 'next year'],
])('%d ms away reads "%s"', (distance, text) => {
  expect(createFormatter('en').relativeTime(NOW + distance, NOW)).toBe(text);
});

test('figures that a character lacks are left out, groups without any too', () => {
  const groups = statGroups({
    mainHandDamage: { min: 10.4, max: 20.6, speed: 2.6 },
    rangedDamage: { min: 0, max: 0 },
    meleeCrit: 5.234,
    attackPower: 0,
    defense: { base: 300, effective: 290 },
    fireResistance: 0,
  });
  expect(
    groups.map(({ label, rows }) => [
      label,
      ...rows.map((row) => `${row.label} ${row.value.text}`),
    ]),
  ).toEqual([
    ['Melee', 'Damage 10 – 21', 'Speed 2.60', 'Crit chance 5.23%'],
    ['Defense', 'Defense 290'],
  ]);
  expect(groups[1]!.rows[0]!.value.change).toBe('lowered');
});

test('a book in the second hand takes no enchantment, a shield does', () => {
  const worn = (slot: string, inventoryType: string, enchantments: string[] = []) => ({
    slot,
    inventoryType,
    enchantments,
  });
  const items = [worn('HEAD', 'Head', ['+1']), worn('NECK', 'Neck', ['+1'])];
  const held = worn('OFF_HAND', 'Held In Off-hand', ['+1']);
  expect(wowEnchantCoverage([...items, held])).toEqual({ enchanted: 1, enchantable: 1 });
  const shield = worn('OFF_HAND', 'Off Hand');
  expect(wowEnchantCoverage([...items, shield])).toEqual({ enchanted: 1, enchantable: 2 });
});

test.each([
  [12_345, '1 gold 23 silver 45 copper'],
  [10_000, '1 gold'],
  [205, '2 silver 5 copper'],
  [0, '0 copper'],
])('%d copper are %s', (copper, coins) => {
  expect(
    wowCoins(copper)
      .map(({ unit, value }) => `${value} ${unit}`)
      .join(' '),
  ).toBe(coins);
});

test.each([
  [{ top: 0.1, bottom: 0.9 }, 1.075, -0.0425],
  [null, 1.38, -0.2204],
  [{ top: -0.1, bottom: 0.9 }, 1.38, -0.2204],
  [{ top: 0.5, bottom: 0.5 }, 1.38, -0.2204],
])('a figure within %o stands in a picture %d high, at %d', (bounds, height, top) => {
  const placement = renderPlacement(bounds);
  expect(placement.height).toBeCloseTo(height, 6);
  expect(placement.top).toBeCloseTo(top, 6);
});

test('a shadow is no part of the figure, and a line is no figure', () => {
  const pixels = new Uint8ClampedArray(160 * 120 * 4);
  const paint = (row: number, alpha: number) => {
    pixels[(row * 160 + 7) * 4 + 3] = alpha;
  };
  paint(12, 41);
  expect(opaqueBounds(pixels)).toBeNull();
  paint(107, 255);
  paint(119, 40);
  expect(opaqueBounds(pixels)).toEqual({ top: 0.1, bottom: 0.9 });
});

const tree = (name: string, points: number) => ({ name, points });

test('the tree with the most points leads, in the order of the catalogue', () => {
  const trees = [tree('Fire', 20), tree('Frost magic', 31), tree('Arcane', 31)];
  expect(leadTalentTree(trees, undefined)).toEqual({ name: 'Frost magic', points: [20, 31, 31] });
  const known = (id: string, name: string) => ({
    id,
    name,
    icon: id,
    background: `${id}.jpg`,
    talents: [],
  });
  const catalog = {
    trees: [known('arcane', 'Arcane'), known('fire', 'Fire'), known('frost-magic', 'Frost')],
  };
  expect(leadTalentTree(trees, catalog)).toEqual({
    name: 'Frost',
    icon: 'frost-magic',
    background: 'frost-magic.jpg',
    points: [31, 20, 31],
  });
});

test('talents of the active group count, and none without a point', () => {
  const talents = [tree('Fire', 5)];
  const group = (active: boolean, points: number) => ({ active, trees: [tree('Fire', points)] });
  expect(spentTalents({ talentGroups: [group(false, 9), group(true, 3)] })?.[0]?.points).toBe(3);
  expect(spentTalents({ talentGroups: [group(true, 0)] })).toBeNull();
  expect(spentTalents({ talentGroups: [], talents })).toBeNull();
  expect(spentTalents({ talents })).toBe(talents);
});
