import { characters } from 'stand-ins/backend/world/characters';
import { bossSightings } from 'stand-ins/backend/world/field-bosses';
import { expect, test } from 'vitest';
import { openPageBackend } from '../../../../../tests/support/page-backend';
import { fieldBossReportWatch } from './field-boss-report-watch';

const RESPAWNS = 'aion2FieldBosses/respawns:serverRespawns';
const [KERNON, NEIKEL, ASMODIAN] = [2100050, 2100003, 2400017];

function openWatch() {
  const backend = openPageBackend();
  const { serverId } = backend.table(characters).get('aion0')!;
  const watch = fieldBossReportWatch();
  const codes = (chosen: number[], server: number | null = serverId) =>
    watch.reports(server, chosen).map(({ bossCode }) => bossCode);
  return { backend, watch, codes };
}

test('follows the chosen bosses of one server', async () => {
  const { backend, watch, codes } = openWatch();
  expect(codes([KERNON], null)).toEqual([]);
  expect(codes([ASMODIAN])).toEqual([]);
  await expect.poll(() => codes([KERNON, ASMODIAN])).toEqual([KERNON]);
  const since = watch.availableSince();
  expect(since).toEqual(expect.any(Number));
  backend.table(bossSightings).update(`1301-${KERNON}`, { killedAt: 1 });
  await expect.poll(() => watch.reports(1301, [KERNON])).toMatchObject([{ killedAt: 1 }]);
  expect(watch.availableSince()).toBe(since);
  await expect.poll(() => codes([KERNON, NEIKEL]).length).toBe(2);
  watch.stop();
  expect(watch.availableSince()).toBeNull();
});

test('trusts nothing from before a lost connection or a failure', async () => {
  const { backend, watch, codes } = openWatch();
  await expect.poll(() => codes([KERNON])).toEqual([KERNON]);
  const connect = backend.disconnect();
  expect(codes([KERNON])).toEqual([]);
  const answer = backend.hold(RESPAWNS);
  connect();
  // The client still has the former answer.
  expect(codes([KERNON])).toEqual([]);
  expect(watch.availableSince()).toBeNull();
  answer();
  await expect.poll(() => codes([KERNON])).toEqual([KERNON]);

  const mend = backend.fail(RESPAWNS);
  expect(codes([KERNON])).toEqual([]);
  expect(watch.availableSince()).toBeNull();
  mend();
  expect(codes([KERNON])).toEqual([KERNON]);
});
