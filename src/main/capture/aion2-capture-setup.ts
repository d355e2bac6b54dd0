import { isDeepStrictEqual } from 'node:util';
import type { Account } from '@/main/account/account-session';
import type { Channels } from '@/main/system/handle';
import { steady } from '@/main/system/steady';
import { buildSettings } from '@/shared/build-settings';
import type { CaptureFailure } from '@/shared/capture/aion2-collector-protocol';
import {
  type CaptureAccess,
  type CaptureInstallState,
  type MeterSetup,
  type NpcapStatus,
  npcapSetupState,
  UNAVAILABLE_NPCAP,
  UNSUPPORTED_METER_SETUP,
} from '@/shared/capture/meter-setup';
import type { Pushes } from '@/shared/channels';
import { elapsed, stopwatch } from '@/shared/clock';
import type { EncounterReason, EncounterSnapshot } from '@/shared/fights/aion2-encounter';
import type { CaptureInstaller } from './capture-installer';

/** How long a running driver, and a capture that failed, are taken at their word. */
const TRUSTED_MS = 60_000;
/** The meter asks every two seconds, and each answer costs a process. */
const NOT_RUNNING_MS = 15_000;
/** A machine that is busy with the game may not get to answer. */
const FAILING_MS = 180_000;

type SetupPush = 'aion2:setup-status-changed' | 'aion2:npcap-install';

export interface CaptureSetupOptions {
  /** Null where there is no capture. */
  access: CaptureAccess | null;
  readStatus(): Promise<NpcapStatus>;
  /** Whether the player wants damage to be tracked. */
  tracking(): boolean;
  captureFailure(): CaptureFailure | null;
  /** The driver or helper has just become usable. */
  captureAllowed(): void;
  /** Tells the main window and the overlay's meter, toolbar and fights. */
  tellWindows<Channel extends SetupPush>(channel: Channel, ...payload: Pushes[Channel]): void;
  log(event: string, fields: object): void;
  recordFeatureUse(feature: 'damage_meter', action: string): void;
}

export type CaptureSetup = ReturnType<typeof installCaptureSetup>;

function blockReason({ reason }: CaptureFailure): EncounterReason {
  if (reason === 'npcap-dll-missing') return 'npcap-not-running';
  if (reason === 'npcap-load-failed' || reason === 'capture-failed') return 'collector-broken';
  return 'npcap-capture-blocked';
}

/** Knows whether this machine can capture, and tells the windows what the player has to do. */
export function installCaptureSetup(options: CaptureSetupOptions) {
  const { access, tracking, tellWindows, log } = options;
  let last: NpcapStatus | null = null;
  /** How long ago that was; null if it no longer counts. */
  let age: (() => number) | null = null;
  let reading: Promise<NpcapStatus> | null = null;
  let captureReason: EncounterReason | null = null;
  let published = '';

  const ask = steady(async () => {
    const status = await options.readStatus();
    return status.service === 'unavailable' ? null : status;
  }, FAILING_MS);

  function meterSetup(): MeterSetup {
    if (!access) return UNSUPPORTED_METER_SETUP;
    const npcap = last ? npcapSetupState(last, captureReason) : 'unknown';
    return { access, supported: true, tracking: tracking(), npcap };
  }

  function publishSetup() {
    if (!access) return;
    const setup = meterSetup();
    const text = JSON.stringify(setup);
    if (text === published) return;
    published = text;
    tellWindows('aion2:setup-status-changed', setup);
  }

  async function readStatus() {
    const before = last;
    const status = (await ask()) ?? UNAVAILABLE_NPCAP;
    last = status;
    age = stopwatch();
    if (!isDeepStrictEqual(status, before)) log('npcap-status', { ...status });
    publishSetup();
    const allowed = status.service === 'running' && before && before.service !== 'running';
    if (allowed) options.captureAllowed();
    return status;
  }

  function currentNpcapStatus(fresh = false): Promise<NpcapStatus> {
    const trustedMs = last?.service === 'running' ? TRUSTED_MS : NOT_RUNNING_MS;
    if (!fresh && last && age && age() < trustedMs) return Promise.resolve(last);
    reading ??= readStatus().finally(() => {
      reading = null;
    });
    return reading;
  }

  return {
    meterSetup,
    publishSetup,
    currentNpcapStatus,

    async npcapRunning(): Promise<boolean> {
      return (await currentNpcapStatus()).service === 'running';
    },

    /** Why a capture would fail right now; null when nothing speaks against it. */
    async captureBlocked(): Promise<EncounterReason | null> {
      const { adminOnly, elevated } = await currentNpcapStatus();
      if (adminOnly && elevated === false) return 'npcap-admin-only';
      const failure = options.captureFailure();
      return failure && elapsed(failure.at) < TRUSTED_MS ? blockReason(failure) : null;
    },

    /** Follows what the meter shows: a capture that failed says more than the driver's status. */
    followEncounter(encounter: EncounterSnapshot | null) {
      captureReason = encounter?.state === 'unavailable' ? encounter.reason : null;
      publishSetup();
    },

    publishInstall(state: CaptureInstallState) {
      const { phase } = state;
      if (phase === 'launched' || phase === 'failed') {
        options.recordFeatureUse('damage_meter', `npcap_install_${phase}`);
      }
      log('npcap-install', { phase });
      tellWindows('aion2:npcap-install', state);
      if (access === 'helper' && phase === 'launched') void currentNpcapStatus(true);
    },

    installStarted() {
      age = null;
      options.recordFeatureUse('damage_meter', 'npcap_install_started');
    },
  };
}

export interface CaptureSetupServices {
  account: Account;
  setup: CaptureSetup;
  installer: CaptureInstaller;
  readStatus(): Promise<NpcapStatus>;
  openAddress(address: string): Promise<void>;
}

export function registerCaptureSetupChannels(
  { handle }: Channels,
  services: CaptureSetupServices,
): void {
  const { account, setup, installer, readStatus, openAddress } = services;
  const { requireMeterAccess } = account;

  handle('aion2:npcap-status', () => {
    requireMeterAccess();
    return readStatus();
  });
  handle('aion2:setup-status', async () => {
    const { supported, npcap } = setup.meterSetup();
    if (supported) await setup.currentNpcapStatus(npcap !== 'running');
    return setup.meterSetup();
  });
  handle('aion2:npcap-install', () => {
    requireMeterAccess();
    setup.installStarted();
    return installer.start();
  });
  handle('aion2:npcap-install-status', () => installer.status());
  handle('aion2:open-npcap-download', () => openAddress(buildSettings.npcapDownloadPage));
}
