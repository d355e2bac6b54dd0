import { expect, test } from 'vitest';
import type { OwnFieldBossMap } from '@/shared/readings/aion2-field-boss-map';
import {
  fieldBossReportsWithOwnMap,
  fieldBossRespawns,
  ownFieldBossMapScope,
  serverFieldBosses,
} from './field-bosses';

const MINUTE = 60_000;
const NOW = 1_800_000_000_000;
const [KERNON, KOTAR, DARTAN, GARTUA] = [2100050, 2100040, 2101120, 2101074];

test('a server has the bosses of its faction, the strongest first', () => {
  const { length, 0: first, 1: second } = serverFieldBosses(1301);
  expect(length).toBe(24);
  expect([first?.boss.name, second?.boss.name]).toEqual(['Eternal Gartua', 'High Commander Lagta']);
  expect(serverFieldBosses(null)).toEqual([]);
  expect(serverFieldBosses(60_000)).toEqual([]);
});

test('the own map wins over shared reports while it is of this server, session and hour', () => {
  const own: OwnFieldBossMap = {
    serverId: 1301,
    playSessionId: 'now',
    bosses: [
      { bossCode: KERNON, up: false, respawnAt: NOW + MINUTE, seenAt: NOW - MINUTE },
      { bossCode: DARTAN, up: false, respawnAt: NOW + MINUTE, seenAt: NOW - 120 * MINUTE },
    ],
  };
  const shared = [
    { bossCode: KERNON, killedAt: NOW },
    { bossCode: DARTAN, killedAt: NOW },
    { bossCode: DARTAN, killedAt: 1 },
  ];
  const scope = { serverId: 1301, playSessionId: 'now' };
  expect(fieldBossReportsWithOwnMap(shared, own, scope, NOW)).toEqual([
    { bossCode: KERNON, respawnAt: NOW + MINUTE, seenAt: NOW - MINUTE },
    { bossCode: DARTAN, killedAt: NOW },
  ]);
  for (const other of [null, { ...scope, serverId: 1302 }, { ...scope, playSessionId: 'before' }]) {
    expect(fieldBossReportsWithOwnMap(shared, own, other, NOW)).toEqual(shared.slice(0, 2));
  }
  // It came back as the map had said, and was killed again.
  const again = { bossCode: KERNON, killedAt: NOW + 2 * MINUTE };
  const later = NOW + 3 * MINUTE;
  expect(fieldBossReportsWithOwnMap([again, ...shared], own, scope, later)[0]).toEqual(again);
  // The clock was set back since the map was seen.
  const earlier = NOW - 300 * MINUTE;
  expect(fieldBossReportsWithOwnMap(shared, own, scope, earlier)).toEqual(shared.slice(0, 2));
  expect(ownFieldBossMapScope(null)).toBeNull();
});

test('respawns: to come, then due, then never seen', () => {
  const codes = serverFieldBosses(1301).map(({ bossCode }) => bossCode);
  const respawns = fieldBossRespawns(
    [...codes, 1],
    [
      { bossCode: KERNON, killedAt: NOW - 40 * MINUTE },
      { bossCode: GARTUA, respawnAt: NOW - 20 * MINUTE },
      { bossCode: DARTAN, respawnAt: NOW + 30 * MINUTE },
      { bossCode: KOTAR, killedAt: NOW - 10 * MINUTE },
    ],
    NOW,
  );
  expect(respawns).toHaveLength(24);
  expect(
    respawns
      .slice(0, 5)
      .map(({ bossCode, respawnAt, killedAt }) => [
        bossCode,
        respawnAt && (respawnAt - NOW) / MINUTE,
        killedAt && (killedAt - NOW) / MINUTE,
      ]),
  ).toEqual([
    [KOTAR, 20, -10],
    [DARTAN, 30, null],
    [KERNON, -10, -40],
    [GARTUA, -20, null],
    [2101131, null, null],
  ]);
});
