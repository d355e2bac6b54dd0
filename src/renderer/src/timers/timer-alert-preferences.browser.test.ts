/*
 * Checks how stored alert preferences are read, changed and kept in step between windows. The
 * first tests give raw values straight to the reader; the others go through the module's store,
 * which writes to `localStorage` and listens for `storage` events. That store outlives a single
 * test, so it is reset before each one.
 */
import { beforeEach, expect, test } from 'vitest';
import {
  currentTimerAlertPreferences as current,
  DEFAULT_TIMER_ALERT_PREFERENCES as DEFAULTS,
  fieldBossAlertOptions,
  restoreFieldBossAlertPreferences,
  resumeTimerAlerts,
  snoozeTimerAlerts,
  timerAlertPreferences,
  timerAlertsSnoozed,
  toggleFieldBossAlert,
  toggleTimerAlertEvent,
  toggleTimerAlertLead,
  updateFieldBossAlertPreferences,
  updateTimerAlertPreferences,
} from './timer-alert-preferences';

const KEY = 'bv-overlay:timer-alerts';
const GARTUA = 2101074;

/**
 * Browsers send `storage` events to the other windows and not to the one that wrote, so the tests
 * dispatch them by hand.
 */
function tell(key: string | null) {
  window.dispatchEvent(new StorageEvent('storage', { key }));
}

beforeEach(() => {
  localStorage.clear();
  // A null key means that the whole storage was cleared, which makes the store drop what the
  // previous test left.
  tell(null);
});

test.each([
  ['nothing', null, {}],
  ['a list', [1, 2], {}],
  [
    'lists in any order, with what was never offered',
    {
      leadMinutes: [30, 10, 7, 10],
      events: ['weekly-reset', 'picnic', 'shugo-festival'],
      fieldBosses: [GARTUA, '2100050', 2100003, 1],
    },
    {
      leadMinutes: [10, 30],
      events: ['shugo-festival', 'weekly-reset'],
      fieldBosses: [2100003, GARTUA],
    },
  ],
  [
    'a boss with a sound of its own',
    {
      atStart: true,
      fieldBossOverrides: { [GARTUA]: { sound: 'pop' }, 1: { sound: 'pop' }, toString: {} },
    },
    {
      atStart: true,
      fieldBossOverrides: { [GARTUA]: { atStart: true, leadMinutes: [10], sound: 'pop' } },
    },
  ],
  [
    'values of the wrong kind',
    { enabled: 'no', sound: 'horn', snoozedUntil: '12', fieldBossOverrides: [] },
    {},
  ],
])('reads %s', (_case, stored, expected) => {
  // Each case lists just what differs from the defaults; `{}` means that nothing stored was
  // usable.
  expect(timerAlertPreferences(stored)).toEqual({ ...DEFAULTS, ...expected });
});

test('what is switched off and on again is back in its place', () => {
  // This boss leads the default list, so switching it off brings the next one to the front.
  toggleFieldBossAlert(2101120);
  expect(current().fieldBosses[0]).toBe(2101122);
  toggleFieldBossAlert(2101120);
  expect(current().fieldBosses).toEqual(DEFAULTS.fieldBosses);
  toggleTimerAlertEvent('watcher-kaira');
  toggleTimerAlertLead(10);
  toggleTimerAlertLead(1);
  expect(JSON.parse(localStorage.getItem(KEY) ?? '')).toEqual({
    ...DEFAULTS,
    events: DEFAULTS.events.slice(1),
    leadMinutes: [1],
  });
});

test('a boss follows the shared options until it has some of its own', () => {
  // No field boss has the code 1, so this override is dropped.
  updateFieldBossAlertPreferences(1, { sound: 'pop' });
  updateFieldBossAlertPreferences(GARTUA, { leadMinutes: [30, 5] });
  updateTimerAlertPreferences({ sound: 'bell' });
  // The sound was copied when the boss got its own options, so the later shared "bell" doesn't
  // reach it.
  const own = { atStart: false, leadMinutes: [5, 30], sound: 'default' };
  expect(current().fieldBossOverrides).toEqual({ [GARTUA]: own });
  expect(fieldBossAlertOptions(current(), 2101120).sound).toBe('bell');
  restoreFieldBossAlertPreferences(GARTUA);
  expect(fieldBossAlertOptions(current(), GARTUA).sound).toBe('bell');
});

test('a snooze ends by itself', () => {
  snoozeTimerAlerts(60_000);
  const now = Date.now();
  expect(timerAlertsSnoozed(current(), now)).toBe(true);
  expect(timerAlertsSnoozed(current(), now + 60_000)).toBe(false);
  resumeTimerAlerts();
  expect(current().snoozedUntil).toBeNull();
});

test('follows the other windows', () => {
  localStorage.setItem(KEY, '{"enabled":false}');
  tell('another-key');
  expect(current().enabled).toBe(true);
  tell(KEY);
  expect(current().enabled).toBe(false);
  // JSON that breaks off midway is read as the defaults.
  localStorage.setItem(KEY, '{"enabled"');
  tell(KEY);
  expect(current()).toEqual(DEFAULTS);
});
