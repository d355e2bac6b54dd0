import { expect, test } from 'vitest';
import { meterReadiness } from './meter-readiness';

const meter = (state: string, reason: string | null = null) => ({
  available: true,
  encounter: { state, reason },
});

test.each([
  ['darwin', meter('active'), 'Windows and Linux only', null],
  ['win32', { ...meter('active'), available: false }, 'Off', null],
  ['win32', { available: true, encounter: null }, 'Waiting for AION 2', null],
  ['win32', meter('unavailable', 'game-not-running'), 'Waiting for AION 2', null],
  ['win32', meter('finalized', 'timed-parse'), 'Ready', null],
  ['win32', meter('unavailable', 'npcap-not-running'), 'Npcap needed', 'missing'],
  ['linux', meter('unavailable', 'npcap-not-running'), 'Permission needed', 'missing'],
  ['linux', meter('unavailable', 'npcap-admin-only'), 'Capture blocked', 'blocked'],
  ['win32', meter('unavailable', 'npcap-admin-only'), 'Needs administrator', 'admin-only'],
  ['linux', meter('unavailable', 'busy'), 'Diagnostics running', null],
  ['win32', meter('unavailable', 'stopped'), 'Reconnecting', null],
])('on %s, %j reads "%s"', (platform, status, title, step) => {
  expect(meterReadiness(status, platform)).toMatchObject({ title, npcap: step });
});
