import { expect, test } from 'vitest';
import { aion2Ping, freshPing, ownResources } from './aion2-own-readings';
import {
  cooldownGroups,
  cooldownTimers,
  countingDown,
  effectTimers,
  type OwnCooldown,
  type OwnEffect,
  ownTimers,
} from './aion2-own-timers';

const effect = (change: Partial<OwnEffect> = {}): OwnEffect => ({
  instance: 1,
  code: 500,
  endsAt: 5000,
  lengthMs: 9000,
  self: false,
  ...change,
});
const cooldown = (change: Partial<OwnCooldown> = {}): OwnCooldown => ({
  code: 19070000,
  readyAt: 5000,
  lengthMs: 9000,
  charges: null,
  updatedAt: 1,
  ...change,
});
const timers = (change: object) => ({
  classId: 'cleric',
  effects: [],
  cooldowns: [],
  updatedAt: 1,
  ...change,
});

test.each<[string, object, boolean]>([
  ['an effect without end', { effects: [effect({ endsAt: null, lengthMs: null })] }, true],
  ['an end without length', { effects: [effect({ lengthMs: null })] }, false],
  ['a length without end', { effects: [effect({ endsAt: null })] }, false],
  ['an hour of cooldown', { cooldowns: [cooldown({ lengthMs: 3_600_000 })] }, true],
  ['a millisecond more', { cooldowns: [cooldown({ lengthMs: 3_600_001 })] }, false],
  ['21 charges', { cooldowns: [cooldown({ charges: 21 })] }, false],
  ['257 effects', { effects: new Array(257).fill(effect()) }, false],
])('%s', (_, change, valid) => {
  expect(ownTimers(timers(change)) !== null).toBe(valid);
});

test('an odd class is left out', () => {
  expect(ownTimers(timers({ classId: 'Cleric' }))?.classId).toBeNull();
});

test('effects of one code are one timer with the latest end', () => {
  const endless = { endsAt: null, lengthMs: null };
  const effects = [
    effect(),
    effect({ ...endless, self: true }),
    effect({ endsAt: 9000 }),
    effect({ code: 600, endsAt: 7000 }),
    effect({ code: 600, endsAt: 8000, lengthMs: 1 }),
    effect({ code: 700, endsAt: 1000 }),
  ];
  expect(effectTimers(effects, 1000)).toEqual([
    { code: 600, endsAt: 8000, lengthMs: 1, self: false, stacks: 2 },
    { code: 500, ...endless, self: true, stacks: 3 },
  ]);
  expect(countingDown(timers({ effects: [effect(endless)] }), 0)).toBe(false);
  expect(countingDown(timers({ effects }), 8999)).toBe(true);
});

test('skills that share a cooldown are one timer under the skill that was cast', () => {
  const cast = cooldown({ code: 19080000 });
  const shared = cooldown({ readyAt: 8000, updatedAt: 2 });
  const group = { groupCode: 19070000, skillCode: 19080000, lengthMs: 9000, charges: null };
  expect(cooldownGroups([cast, shared])).toEqual([{ ...group, readyAt: 8000 }]);
  expect(cooldownGroups([shared, cast])).toMatchObject([{ skillCode: 19070000, readyAt: 8000 }]);
  expect(cooldownTimers([cast], 5000)).toEqual([]);
});

test('a ping counts for 15 seconds', () => {
  const ping = { pingMs: 3000, measuredAt: 20_000, source: 'game' };
  const read = aion2Ping(ping);
  expect([4999, 5000, 35_000, 35_001].map((now) => freshPing(read, now) !== null)).toEqual([
    false,
    true,
    true,
    false,
  ]);
  for (const change of [{ pingMs: 0 }, { pingMs: 3001 }, { source: 'icmp' }]) {
    expect(aion2Ping({ ...ping, ...change })).toBeNull();
  }
});

test.each([
  [{ shugoKeys: { count: 5, bonus: 0 } }, true],
  [{ odyle: null, shugoKeys: null }, false],
  [{ odyle: { base: 10_001, charged: 0 } }, false],
  [{ odyle: 5, shugoKeys: { count: 5, bonus: 0 } }, false],
])('resources %o are read: %s', (parts, valid) => {
  expect(ownResources({ ...parts, readAt: 5 }) !== null).toBe(valid);
});
