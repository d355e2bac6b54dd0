/*
 * Pins down what the raid alert helpers say about cooldowns, past failures, the audience and
 * confirmations. The current time is passed in as a fixed number, so the results don't hang on the
 * clock. Most cases start from one healthy status and change just the part under test.
 */
import { expect, test } from 'vitest';
import {
  lastRaidAlertNotice,
  type RaidAlertStatus,
  raidAlertAudienceClaim,
  raidAlertConfirmation,
  raidAlertCooldown,
  raidAlertMinutesLeft,
  raidAlertNobodyToReach,
  raidAlertSettingsChanged,
} from './raid-alerts';

const MINUTE = 60_000;
/**
 * Far enough from zero that an alert sent 900 minutes ago still has a positive time.
 */
const NOW = 1000 * MINUTE;

/**
 * By default the alert was sent, under the current version, with 15 minutes of cooldown left. The
 * second argument changes lastAlert alone; cases replace other fields by spreading the status.
 */
function status(
  minutesAgo: number,
  alert: Partial<NonNullable<RaidAlertStatus['lastAlert']>> = {},
): RaidAlertStatus {
  return {
    on: true,
    nextAllowedAt: NOW + 15 * MINUTE,
    version: '2',
    channelName: 'raids',
    roleNames: ['Raiders'],
    directMessages: true,
    lastAlert: {
      sentAt: NOW - minutesAgo * MINUTE,
      sentBy: 'mira',
      senderName: 'Mira',
      outcome: 'sent',
      version: '2',
      channel: { status: 'sent' },
      ...alert,
    },
  };
}

// Part of a minute counts as a whole one: 90 seconds give 2. A time that is reached or past gives
// 0, never less.
test.each([
  [null, 0],
  [NOW + 90_000, 2],
  [NOW + 60_000, 1],
  [NOW, 0],
  [NOW - MINUTE, 0],
])('until %s there are %s minutes left', (nextAllowedAt, minutes) => {
  expect(raidAlertMinutesLeft(nextAllowedAt, NOW)).toBe(minutes);
});

test('a cooldown tells who sent the last alert, and when', () => {
  // Half a minute ago is less than one full minute, so minutesAgo is null rather than 0.
  expect(raidAlertCooldown(status(0.5), NOW, 'mira')).toEqual({
    sentByViewer: true,
    senderName: 'Mira',
    minutesAgo: null,
    minutesLeft: 15,
  });
  expect(raidAlertCooldown(status(5), NOW, null)).toMatchObject({
    sentByViewer: false,
    minutesAgo: 5,
  });
  // Without a last alert, or once the waiting time is exactly up, there is no cooldown to tell of.
  expect(raidAlertCooldown({ ...status(5), lastAlert: null }, NOW, 'mira')).toBeNull();
  expect(raidAlertCooldown({ ...status(5), nextAllowedAt: NOW }, NOW, 'mira')).toBeNull();
});

const failed = { channel: { status: 'failed' } };

// A channel failure is told of for less than an hour, and only while the version is the same and
// the channel exists. Having reached nobody has no such time limit: it still shows after 900
// minutes.
test.each([
  ['failed lately', status(59, failed), 'failed'],
  ['failed an hour ago', status(60, failed), undefined],
  ['failed under former settings', status(5, { ...failed, version: '1' }), undefined],
  ['failed in a channel that is gone', { ...status(5, failed), channelName: null }, undefined],
  ['unconfirmed', status(5, { channel: { status: 'unconfirmed' } }), 'unconfirmed'],
  ['sent', status(5), undefined],
  ['reached nobody long ago', status(900, { outcome: 'nobody_reached' }), 'nobody_reached'],
])('an alert that %s: %s', (_, last, kind) => {
  expect(lastRaidAlertNotice(last, NOW)?.kind).toBe(kind);
});

// A count of 0 means nobody only when it is complete. If the count is incomplete or failed to
// load, the claim falls back to "eligible", while an incomplete 3 becomes "at least".
test.each([
  [undefined, true, { kind: 'eligible' }],
  [undefined, false, { kind: 'checking' }],
  [{ count: 0, complete: true }, false, { kind: 'nobody' }],
  [{ count: 0, complete: false }, false, { kind: 'eligible' }],
  [{ count: 3, complete: true }, false, { kind: 'exactly', count: 3 }],
  [{ count: 3, complete: false }, false, { kind: 'atLeast', count: 3 }],
])('an audience of %j (failed: %s) is claimed as %j', (data, isError, claim) => {
  expect(raidAlertAudienceClaim({ data, isError })).toEqual(claim);
});

test('a confirmation stays what it was when the settings change', () => {
  const before = status(5);
  const confirmation = raidAlertConfirmation(before);
  // Changes the very array the confirmation was made from, so the next check fails if the names
  // weren't copied.
  before.roleNames.push('Everybody');
  expect(confirmation).toMatchObject({ version: '2', roleNames: ['Raiders'] });
  // The version decides, not the names: the added role goes unnoticed while the version is still
  // "2".
  expect(raidAlertSettingsChanged(confirmation, before)).toBe(false);
  expect(raidAlertSettingsChanged(confirmation, { version: '3' })).toBe(true);
  // Two confirmations of the same status must differ in their request id.
  expect(raidAlertConfirmation(before).requestId).not.toBe(confirmation.requestId);
});

// An incomplete count of 0 doesn't prove that nobody can be reached, so it gives false.
test('without a channel, somebody has to get a message', () => {
  const nobody = { count: 0, complete: true };
  expect(raidAlertNobodyToReach({ channelName: null }, nobody)).toBe(true);
  expect(raidAlertNobodyToReach({ channelName: 'raids' }, nobody)).toBe(false);
  expect(raidAlertNobodyToReach({ channelName: null }, { ...nobody, complete: false })).toBe(false);
});
