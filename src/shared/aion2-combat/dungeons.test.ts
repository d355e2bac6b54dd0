import { expect, test } from 'vitest';
import { aion2ArmoryGlobalServers, aion2ArmoryServer } from '../aion2-armory-servers';
import { aion2DungeonCatalog, bossDungeon, bossDungeonLabel, dungeonByBoss } from './dungeons';
import { skillCooldownIdentity } from './skill-cooldowns';

test('every boss belongs to one dungeon', () => {
  const bosses = [...aion2DungeonCatalog.values()].flatMap((dungeon) => dungeon.bosses);
  expect(aion2DungeonCatalog.size).toBe(26);
  expect(dungeonByBoss.size).toBe(bosses.length);
});

test.each([
  [2301014, 'Abyssal Forge: Ludra · Normal'],
  ['2301014', 'Abyssal Forge: Ludra · Normal'],
  [2320104, 'Krao Cave · Lv 70'],
  [1, null],
  [null, null],
])('the boss %s is met in %s', (code, label) => {
  const dungeon = bossDungeon(code);
  expect(dungeon && bossDungeonLabel(dungeon)).toBe(label);
});

test('the servers follow their numbering', () => {
  const ids = aion2ArmoryGlobalServers.map(({ serverId }) => serverId);
  expect(ids).toHaveLength(96);
  expect(ids.slice(0, 5)).toEqual([1201, 2201, 1202, 2202, 1203]);
  expect(ids.slice(-2)).toEqual([1508, 2508]);
  expect(aion2ArmoryServer(2321)).toEqual({
    serverId: 2321,
    name: 'Agnita',
    faction: 'asmodians',
    region: 'eu',
    cohort: 'launch',
  });
  const early = aion2ArmoryGlobalServers.filter(({ cohort }) => cohort === 'earlyAccess');
  expect(early).toHaveLength(2 * (2 + 3 + 9 + 2 + 3));
  expect([1322, 1509].map(aion2ArmoryServer)).toEqual([undefined, undefined]);
});

test.each([
  [19360071, 19360000, 19360000, false],
  [11060017, 11060000, 11050000, false],
  [19102101, 19100000, 19090000, true],
  [1910210, 1910210, 19090000, true],
  [11080037, 11080000, 47200, null],
  [11000101, 11000101, 11000100, null],
  [11110007, 11110000, 11110000, true],
  [12345, 12345, 12345, null],
])('cooldown %s is skill %s in group %s', (code, skillCode, groupCode, charged) => {
  expect(skillCooldownIdentity(code)).toEqual({ skillCode, groupCode, charged });
});
