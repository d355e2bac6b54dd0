import { expect, test, vi } from 'vitest';
import { fieldBossReportWatch } from './field-boss-report-watch';
import type { SharedFieldBossReport } from './field-bosses';

const [KERNON, NEIKEL, ASMODIAN] = [2100050, 2100003, 2400017];
const kill = (bossCode: number, killedAt = 1) => ({ bossCode, killedAt });

/** A backend whose connection and answers the test decides. */
function playBackend() {
  let connection = { isWebSocketConnected: true, connectionCount: 1 };
  let answer: SharedFieldBossReport[] | undefined;
  let failing = false;
  const updates = new Set<() => void>();
  const connections = new Set<(state: never) => void>();
  const watchQuery = vi.fn((_query: unknown, _args: { bossCodes: number[] }) => ({
    localQueryResult() {
      if (failing) throw new Error('refused');
      return answer;
    },
    onUpdate(listener: () => void) {
      updates.add(listener);
      return () => updates.delete(listener);
    },
  }));
  const client = {
    watchQuery,
    connectionState: () => connection,
    subscribeToConnectionState(listener: (state: never) => void) {
      connections.add(listener);
      return () => connections.delete(listener);
    },
  };
  return {
    watch: fieldBossReportWatch(client as unknown as Parameters<typeof fieldBossReportWatch>[0]),
    watchQuery,
    listeners: () => updates.size + connections.size,
    answer(next: typeof answer | Error) {
      failing = next instanceof Error;
      if (!(next instanceof Error)) answer = next;
      for (const listener of updates) listener();
    },
    connect(isWebSocketConnected: boolean) {
      const { connectionCount } = connection;
      connection = {
        isWebSocketConnected,
        connectionCount: connectionCount + (isWebSocketConnected ? 1 : 0),
      };
      for (const listener of connections) listener(connection as never);
    },
  };
}

test('watches one server’s chosen bosses, anew only when they change', () => {
  const { watch, watchQuery, answer, listeners } = playBackend();
  expect(watch.reports(null, [KERNON])).toEqual([]);
  expect(watch.reports(1301, [ASMODIAN])).toEqual([]);
  expect(watchQuery).not.toHaveBeenCalled();

  watch.reports(1301, [KERNON, ASMODIAN]);
  answer([kill(KERNON)]);
  expect(watch.reports(1301, [KERNON])).toEqual([kill(KERNON)]);
  expect(watch.availableSince()).toEqual(expect.any(Number));
  expect(watchQuery).toHaveBeenCalledTimes(1);
  expect(watchQuery.mock.lastCall?.[1]).toEqual({ serverId: 1301, bossCodes: [KERNON] });

  watch.reports(1301, [KERNON, NEIKEL]);
  expect(watchQuery).toHaveBeenCalledTimes(2);
  expect(listeners()).toBe(2);
  watch.stop();
  expect(listeners()).toBe(0);
  expect(watch.availableSince()).toBeNull();
});

test('trusts nothing from before a lost connection or a failure', () => {
  const { watch, answer, connect } = playBackend();
  const reports = () => watch.reports(1301, [KERNON]);
  reports();
  answer([kill(KERNON)]);
  connect(false);
  expect(reports()).toEqual([]);
  connect(true);
  expect(reports()).toEqual([]);
  // Still the cached answer, for other bosses too.
  expect(watch.reports(1301, [KERNON, NEIKEL])).toEqual([]);
  expect(watch.availableSince()).toBeNull();

  answer([kill(KERNON, 2)]);
  expect(watch.reports(1301, [KERNON, NEIKEL])).toEqual([kill(KERNON, 2)]);
  answer(new Error('refused'));
  expect(watch.reports(1301, [KERNON, NEIKEL])).toEqual([]);
  expect(watch.availableSince()).toBeNull();
});
