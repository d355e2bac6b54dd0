import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { AllowanceReadings } from '@/shared/readings/aion2-allowances';
import { installAllowanceRecording } from './aion2-allowances';

beforeEach(() => vi.useFakeTimers({ now: Date.UTC(2027, 6, 2, 12) }));
afterEach(() => vi.useRealTimers());

function record() {
  const player = { user: 'mira' as string | null, wanted: true, online: true };
  const sent: { at: number; name: string; args: unknown }[] = [];
  const logged: object[] = [];
  const begun = Date.now();
  const recording = installAllowanceRecording({
    user: () => player.user,
    enabled: () => player.wanted,
    log: (_event, fields) => logged.push(fields),
    async send(name, args) {
      sent.push({ at: (Date.now() - begun) / 1000, name, args: structuredClone(args) });
      if (!player.online) throw new TypeError('offline');
    },
  });
  recording.sessionChanged();
  const read = (name: string, readings: AllowanceReadings, profile = {}) =>
    recording.character({ profile: { serverId: 1301, name, ...profile }, readings });
  return { player, sent, logged, recording, read };
}

const kinah = (amount: number, ago = 0): AllowanceReadings => ({
  kinahToday: { amount, readAt: Date.now() - ago },
});
const seconds = (count: number) => vi.advanceTimersByTimeAsync(count * 1000);

test('a change is written after 5 seconds, the next one 30 seconds later', async () => {
  const { sent, logged, read } = record();
  read('a', kinah(1), { level: 45 });
  await seconds(4.9);
  expect(sent).toEqual([]);
  await seconds(0.1);
  read('a', kinah(2));
  await seconds(60);
  expect(sent.map(({ at }) => at)).toEqual([5, 35]);
  expect(sent[1]?.args).toMatchObject({
    profile: { name: 'a', level: 45 },
    readings: { kinahToday: { amount: 2 } },
  });
  read('a', kinah(2));
  await seconds(60);
  expect(sent).toHaveLength(2);
  await seconds(240);
  read('a', kinah(2));
  await seconds(60);
  expect([sent.length, logged]).toEqual([3, [{ written: 1 }, { written: 1 }, { written: 1 }]]);
});

test('what was read before the sign-in belongs to nobody', async () => {
  const { player, sent, recording, read } = record();
  read('a', kinah(1, 1000));
  await seconds(60);
  expect(sent).toEqual([]);
  read('a', kinah(1));
  player.user = 'other';
  recording.sessionChanged();
  await seconds(60);
  expect(sent).toEqual([]);
});

test.each([
  ['right after the sign-in', 0],
  ['later', 10_000],
])('a clock that is set back %s costs no reading', async (_when, after) => {
  const { sent, read } = record();
  await seconds(after);
  read('a', kinah(1));
  await seconds(5);
  vi.setSystemTime(Date.now() - 7_200_000);
  read('a', kinah(2));
  await seconds(30);
  expect(sent).toHaveLength(2);
  expect(sent[1]?.args).toMatchObject({ readings: { kinahToday: { amount: 2 } } });
});

test('a collector whose clock is a little ahead costs no reading', async () => {
  const { sent, read } = record();
  read('a', kinah(1, -5));
  read('a', { abyssPointsWeek: { points: 2, limit: 9, readAt: Date.now() } });
  await seconds(5);
  expect(sent[0]?.args).toMatchObject({
    readings: { kinahToday: { amount: 1 }, abyssPointsWeek: { points: 2 } },
  });
});

test('with the meter off nothing is held', async () => {
  const { player, sent, recording, read } = record();
  read('a', kinah(1));
  recording.roster([{ serverId: 1301, name: 'a' }]);
  player.wanted = false;
  read('a', kinah(2));
  player.wanted = true;
  recording.sessionChanged();
  await seconds(60);
  expect(sent).toEqual([]);
});

test('the eight characters read last and the roster are written', async () => {
  const { sent, recording, read } = record();
  for (let index = 0; index < 9; index++) read(`c${index}`, kinah(1));
  recording.roster([{ serverId: 1301, name: 'a' }]);
  await seconds(5);
  expect(sent.map(({ name }) => name)).toEqual([
    ...new Array(8).fill('recordCharacter'),
    'recordRoster',
  ]);
  expect(sent[0]?.args).toMatchObject({ profile: { name: 'c1' } });
  recording.roster([{ serverId: 1301, name: 'a' }]);
  await seconds(60);
  expect(sent).toHaveLength(9);
});

test('a failed write ends the pass and waits for the next reading', async () => {
  const warning = vi.spyOn(console, 'warn').mockImplementation(() => {});
  const { player, sent, logged, recording, read } = record();
  player.online = false;
  read('a', kinah(1));
  read('b', kinah(1));
  await seconds(300);
  expect([sent.length, logged]).toEqual([1, [{ written: 0, failed: true }]]);
  expect(warning).toHaveBeenCalledWith('[aion2-allowances] could not record', 'TypeError');
  player.online = true;
  recording.sessionChanged();
  await seconds(5);
  expect(sent).toHaveLength(3);
  warning.mockRestore();
});
