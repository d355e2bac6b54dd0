import { beforeEach, expect, test, vi } from 'vitest';
import type { CaptureFailure } from '@/shared/capture/aion2-collector-protocol';
import {
  type NpcapStatus,
  UNAVAILABLE_NPCAP,
  UNSUPPORTED_METER_SETUP,
} from '@/shared/capture/meter-setup';
import { unavailableEncounter } from '@/shared/fights/aion2-encounter';
import { sessionOf, testAccount } from '../../../tests/support/account';
import { testChannels } from '../../../tests/support/channel-tester';
import {
  type CaptureSetupOptions,
  installCaptureSetup,
  registerCaptureSetupChannels,
} from './aion2-capture-setup';

let status: NpcapStatus;
let failure: CaptureFailure | null;
const readStatus = vi.fn(async () => status);
const captureAllowed = vi.fn();
const tellWindows = vi.fn();
const recordFeatureUse = vi.fn();
const log = vi.fn();

function install(change: Partial<CaptureSetupOptions> = {}) {
  return installCaptureSetup({
    access: 'npcap',
    readStatus,
    tracking: () => true,
    captureFailure: () => failure,
    captureAllowed,
    tellWindows,
    log,
    recordFeatureUse,
    ...change,
  });
}

beforeEach(() => {
  vi.clearAllMocks();
  status = { ...UNAVAILABLE_NPCAP, service: 'missing' };
  failure = null;
  vi.useFakeTimers();
  return () => vi.useRealTimers();
});

test('a running driver is asked for once a minute, a missing one every 15 seconds', async () => {
  const setup = install();
  await Promise.all([setup.npcapRunning(), setup.captureBlocked()]);
  expect(readStatus).toHaveBeenCalledTimes(1);
  for (let asked = 0; asked < 30; asked++) {
    vi.advanceTimersByTime(2000);
    expect(await setup.npcapRunning()).toBe(false);
  }
  expect(readStatus).toHaveBeenCalledTimes(4);
  expect(captureAllowed).not.toHaveBeenCalled();

  status = { ...status, service: 'running' };
  await setup.currentNpcapStatus(true);
  expect(captureAllowed).toHaveBeenCalledTimes(1);
  readStatus.mockClear();
  vi.advanceTimersByTime(59_999);
  expect(await setup.npcapRunning()).toBe(true);
  expect(readStatus).not.toHaveBeenCalled();
  vi.advanceTimersByTime(1);
  await setup.npcapRunning();
  expect(readStatus).toHaveBeenCalledTimes(1);
  expect(captureAllowed).toHaveBeenCalledTimes(1);

  const states = tellWindows.mock.calls.map(([, { npcap }]) => npcap);
  expect(states).toEqual(['missing', 'running']);
  // The support log keeps few entries, and has others to keep.
  expect(log.mock.calls.map(([, { service }]) => service)).toEqual(['missing', 'running']);
});

test('a running driver stays one while nobody can tell', async () => {
  const setup = install();
  status = { ...status, service: 'running' };
  await setup.npcapRunning();
  status = UNAVAILABLE_NPCAP;
  vi.advanceTimersByTime(60_000);
  expect(await setup.npcapRunning()).toBe(true);
  status = { ...status, service: 'running' };
  await setup.currentNpcapStatus(true);
  expect(captureAllowed).not.toHaveBeenCalled();
  status = UNAVAILABLE_NPCAP;
  vi.advanceTimersByTime(180_000);
  expect(await setup.npcapRunning()).toBe(false);
  expect(setup.meterSetup().npcap).toBe('unknown');
});

test('what fails a capture blocks the next for a minute', async () => {
  const setup = install();
  status = { ...status, service: 'running', adminOnly: true, elevated: false };
  expect(await setup.captureBlocked()).toBe('npcap-admin-only');
  status = { ...status, elevated: true };
  vi.advanceTimersByTime(60_000);
  const reasons = {
    'no-devices': 'npcap-capture-blocked',
    'npcap-dll-missing': 'npcap-not-running',
    'npcap-load-failed': 'collector-broken',
  } as const;
  for (const [reason, blocked] of Object.entries(reasons)) {
    const devices = { devicesFound: 0, devicesOpened: 0, devicesFailed: 0 };
    failure = { at: Date.now() - 59_999, reason: reason as keyof typeof reasons, ...devices };
    expect(await setup.captureBlocked()).toBe(blocked);
    failure.at--;
    expect(await setup.captureBlocked()).toBeNull();
    // The clock has been set back since.
    failure.at = Date.now() + 3_600_000;
    expect(await setup.captureBlocked()).toBeNull();
  }
});

test('a capture that failed shows in the set-up', async () => {
  const setup = install();
  status = { ...status, service: 'running' };
  await setup.currentNpcapStatus();
  setup.followEncounter(unavailableEncounter('npcap-capture-blocked'));
  setup.followEncounter(unavailableEncounter('npcap-capture-blocked'));
  expect(setup.meterSetup()).toEqual({
    access: 'npcap',
    supported: true,
    tracking: true,
    npcap: 'blocked',
  });
  expect(tellWindows).toHaveBeenCalledTimes(2);
  setup.followEncounter(null);
  expect(setup.meterSetup().npcap).toBe('running');
});

test('pages read the set-up and start the installation', async () => {
  const pages = testChannels();
  const setup = install({ access: 'helper' });
  const launched = { phase: 'launched', version: '' } as const;
  const openAddress = vi.fn(async () => {});
  const start = async () => {
    setup.publishInstall(launched);
    return launched;
  };
  const account = testAccount();
  registerCaptureSetupChannels(pages, {
    account,
    setup,
    installer: { status: () => ({ phase: 'idle' }), start },
    readStatus,
    openAddress,
  });
  expect(await pages.request('main', 'aion2:setup-status')).toMatchObject({ npcap: 'missing' });
  await expect(pages.request('main', 'aion2:npcap-install')).rejects.toThrow('Sign in to Brevane');
  account.updateSession(sessionOf('mira'));
  status = { ...status, service: 'running' };
  expect(await pages.request('toolbar', 'aion2:npcap-install')).toEqual(launched);
  await vi.waitFor(() => expect(captureAllowed).toHaveBeenCalled());
  expect(recordFeatureUse.mock.calls.map(([, action]) => action)).toEqual([
    'npcap_install_started',
    'npcap_install_launched',
  ]);
  expect(tellWindows).toHaveBeenCalledWith('aion2:npcap-install', launched);
  await pages.request('main', 'aion2:open-npcap-download');
  expect(openAddress).toHaveBeenCalledWith('https://npcap.com/#download');
});

test('a system without capture needs no set-up', async () => {
  const setup = install({ access: null });
  setup.followEncounter(null);
  expect(setup.meterSetup()).toBe(UNSUPPORTED_METER_SETUP);
  expect(tellWindows).not.toHaveBeenCalled();
});
