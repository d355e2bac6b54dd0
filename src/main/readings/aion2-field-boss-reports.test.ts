import { sampleFight } from 'stand-ins/collector/sample-fight';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { StoredCombat } from '@/shared/fights/aion2-combat-summary';
import { fieldBossKillReports, fieldBossReports } from './aion2-field-boss-reports';

beforeEach(() => vi.useFakeTimers({ now: Date.UTC(2027, 6, 2, 12) }));
afterEach(() => vi.useRealTimers());

const MINUTE = 60_000;
/** Comes back every 30 minutes. */
const KERNON = 2100050;

/** A fight that ended with the death of a field boss. */
function fight(killedAt = Date.now()): StoredCombat {
  const snapshot = sampleFight({ durationMs: 40_000, startedAt: killedAt - 40_000 }).party();
  const [target] = snapshot.detail!.targets;
  const boss = { ...target!, templateCode: KERNON, hpLast: 0, hp: [] };
  const detail = { ...snapshot.detail!, targets: [boss, boss] };
  return {
    version: 1,
    scope: 'party',
    sourceKey: 'a',
    adapterVersion: '1',
    snapshot: { ...snapshot, lastHitAt: killedAt, ownServerId: 1301, detail },
  } as StoredCombat;
}

function report() {
  const state = { sharing: true, current: true, online: true };
  const calls: { path: string; args: [Record<string, unknown>] }[] = [];
  const logged: [string, Record<string, unknown>][] = [];
  const reports = fieldBossReports({
    url: 'http://127.0.0.1:9',
    token: async () => 'token',
    current: () => state.current,
    sharing: () => state.sharing,
    log: (event, fields) => logged.push([event, { ...fields }]),
    async request(_address, init) {
      calls.push(JSON.parse(String(init?.body)));
      if (!state.online) throw new TypeError('offline');
      return Response.json({ status: 'success', value: { accepted: true }, logLines: [] });
    },
  });
  return { state, calls, logged, reports };
}
const minutes = (count: number) => vi.advanceTimersByTimeAsync(count * MINUTE);
const setClockBack = (hours: number) => vi.setSystemTime(Date.now() - hours * 60 * MINUTE);

test('a field boss that died in a fight is one kill', () => {
  const combat = fight();
  const killedAt = combat.snapshot.lastHitAt;
  expect(fieldBossKillReports(combat)).toEqual([{ serverId: 1301, bossCode: KERNON, killedAt }]);
  const elsewhere = { ...combat, snapshot: { ...combat.snapshot, ownServerId: null } };
  expect(fieldBossKillReports(elsewhere as StoredCombat)).toEqual([]);
});

test('kills of one boss count as one within ten minutes', async () => {
  const { calls, logged, reports } = report();
  for (const wait of [8, 4, 0]) {
    reports.report(fight());
    await minutes(wait);
  }
  expect(calls).toHaveLength(2);
  expect(calls[0]).toMatchObject({
    path: 'aion2FieldBosses/kills:reportKill',
    args: [{ serverId: 1301, bossCode: KERNON, killedAgoMs: 0 }],
  });
  expect(logged[0]).toEqual([
    'field-boss-kill-report',
    { serverId: 1301, bossCode: KERNON, killedAt: expect.any(Number), accepted: true },
  ]);
  // An hour later by the clock on the wall, the computer's says the same as at the last kill.
  await minutes(52);
  setClockBack(1);
  reports.report(fight());
  await minutes(0);
  expect(calls).toHaveLength(3);
});

test('an unchanged map is reported every five minutes', async () => {
  const { calls, reports } = report();
  const boss = { bossCode: KERNON, up: true, respawnAt: 5 };
  const see = (up: boolean) =>
    reports.reportMap({ serverId: 1301, seenAt: Date.now(), bosses: [{ ...boss, up }] });
  see(true);
  await minutes(4);
  see(true);
  await minutes(1);
  expect(calls).toHaveLength(1);
  see(true);
  see(false);
  await minutes(0);
  expect(calls).toHaveLength(3);
  setClockBack(3);
  await minutes(5);
  see(false);
  await minutes(0);
  expect(calls).toHaveLength(4);
});

test('a report that fails is tried three more times, with the time that passed', async () => {
  const { state, calls, logged, reports } = report();
  state.online = false;
  reports.report(fight());
  setClockBack(3);
  await minutes(60);
  expect(calls.map(({ args }) => Number(args[0].killedAgoMs) / MINUTE)).toEqual([0, 1, 6, 21]);
  expect(logged.map(([event, { attempt, error }]) => [event, attempt, error])).toEqual(
    [1, 2, 3, 4].map((attempt) => ['field-boss-kill-report-failed', attempt, 'offline']),
  );
});

test('a night asleep makes a kill older, and the next one another', async () => {
  const { state, calls, reports } = report();
  state.online = false;
  reports.report(fight());
  await minutes(0);
  vi.setSystemTime(Date.now() + 600 * MINUTE);
  await minutes(1);
  reports.report(fight());
  await minutes(0);
  expect(calls.map(({ args }) => Number(args[0].killedAgoMs) / MINUTE)).toEqual([0, 601, 0]);
});

test.each<[string, (reporter: ReturnType<typeof report>) => void]>([
  ['sharing is switched off', ({ state }) => Object.assign(state, { sharing: false })],
  ['the account changes', ({ state }) => Object.assign(state, { current: false })],
  ['the reporter is disposed', ({ reports }) => reports.dispose()],
])('nothing is sent again once %s', async (_, stop) => {
  const reporter = report();
  reporter.state.online = false;
  reporter.reports.report(fight());
  await minutes(0.5);
  stop(reporter);
  await minutes(60);
  reporter.reports.report(fight());
  await minutes(1);
  expect(reporter.calls).toHaveLength(1);
});
