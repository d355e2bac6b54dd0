import { expect, test } from 'vitest';
import { aion2EventWindows } from '@/shared/aion2-schedules/schedule';
import type { FieldBossReport } from '../../timers/field-bosses/field-bosses';
import {
  type TimerAlertPreferences,
  timerAlertPreferences,
} from '../../timers/timer-alert-preferences';
import { dueFieldBossAlerts, dueTimerAlerts } from './due-timer-alerts';

const MINUTE = 60_000;
const SERVER = 1001;
/** It comes back every half hour. */
const KERNON = 2_100_050;

const EVENT = 'watcher-kaira';
const [{ start }] = aion2EventWindows('eu', EVENT, Date.UTC(2026, 8, 1), 1) as [{ start: number }];

function preferences(choices: Partial<TimerAlertPreferences> = {}) {
  return timerAlertPreferences({ events: [EVENT], fieldBosses: [KERNON], ...choices });
}

test.each<[string, Partial<TimerAlertPreferences>, number, number, string[]]>([
  ['in the second of its lead', {}, -10, 1000, ['10:Spawns in 10 min']],
  ['not a second later', {}, -9.9, 1000, []],
  ['not after a sleep', {}, -9, 3 * MINUTE, []],
  [
    'at the start, if only that is chosen',
    { leadMinutes: [], atStart: true },
    0,
    1000,
    ['0:Has spawned'],
  ],
  ['never without a time', { leadMinutes: [] }, 0, 1000, []],
  ['not while alerts are off', { enabled: false }, -10, 1000, []],
  ['not during a snooze', { snoozedUntil: start }, -10, 1000, []],
  ['not for what fell into a snooze', { snoozedUntil: start - 10 * MINUTE + 1 }, -10, 1000, []],
])('an event is announced %s', (_when, choices, minutes, gap, expected) => {
  const now = start + minutes * MINUTE + 500;
  const due = dueTimerAlerts(preferences(choices), 'eu', now - gap, now);
  expect(due.map(({ leadMinutes, timing }) => `${leadMinutes}:${timing}`)).toEqual(expected);
  for (const { id, leadMinutes } of due)
    expect(id).toBe(`timer:eu:${EVENT}:${start}:${leadMinutes}`);
});

test('a respawn is announced once, however often its estimate changes', () => {
  const alerted = new Map<string, number>();
  const respawn = start;
  function due(report: FieldBossReport, now: number) {
    const options = preferences({ leadMinutes: [5] });
    return dueFieldBossAlerts(options, SERVER, [report], now - 1000, now, alerted).map(
      ({ id }) => id,
    );
  }
  const at = (respawnAt: number): FieldBossReport => ({ bossCode: KERNON, respawnAt });
  const id = (respawnAt: number) => `timer:field-boss:${SERVER}:${KERNON}:${respawnAt}:5`;
  expect(due(at(respawn), respawn - 5 * MINUTE)).toEqual([id(respawn)]);
  expect(due(at(respawn + 3 * MINUTE), respawn - 2 * MINUTE)).toEqual([]);
  const next = respawn + 35 * MINUTE;
  expect(due({ bossCode: KERNON, killedAt: next - 30 * MINUTE }, next - 5 * MINUTE)).toEqual([
    id(next),
  ]);
  expect(due({ bossCode: 1, respawnAt: next }, next - 5 * MINUTE)).toEqual([]);
});
