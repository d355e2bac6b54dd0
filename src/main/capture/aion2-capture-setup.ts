import { requireMeterAccess } from '@/main/account/account-session';
import { handle } from '@/main/system/handle';
import { buildSettings } from '@/shared/build-settings';
import type { CaptureFailure } from '@/shared/capture/aion2-collector-protocol';
import {
  type CaptureAccess,
  type CaptureInstallState,
  type MeterSetup,
  type NpcapStatus,
  npcapSetupState,
  UNSUPPORTED_METER_SETUP,
} from '@/shared/capture/meter-setup';
import type { Pushes } from '@/shared/channels';
import type { EncounterReason, EncounterSnapshot } from '@/shared/fights/aion2-encounter';
import type { CaptureInstaller } from './aion2-npcap-install';

/** How long a running driver, and a capture that failed, are taken at their word. */
const TRUSTED_MS = 60_000;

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
  now?(): number;
}

export type CaptureSetup = ReturnType<typeof installCaptureSetup>;

function blockReason({ reason }: CaptureFailure): EncounterReason {
  if (reason === 'npcap-dll-missing') return 'npcap-not-running';
  if (reason === 'npcap-load-failed' || reason === 'capture-failed') return 'collector-broken';
  return 'npcap-capture-blocked';
}

/** Knows whether this machine can capture, and tells the windows what the player has to do. */
export function installCaptureSetup(options: CaptureSetupOptions) {
  const { access, tracking, tellWindows, log, now = Date.now } = options;
  let last: NpcapStatus | null = null;
  let runningAt = Number.NEGATIVE_INFINITY;
  let reading: Promise<NpcapStatus> | null = null;
  let captureReason: EncounterReason | null = null;
  let published = '';

  /** A clock that is set back must not make a minute of hours. */
  const isRecent = (at: number) => Math.abs(now() - at) < TRUSTED_MS;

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
    const before = last?.service;
    const status = await options.readStatus();
    const running = status.service === 'running';
    last = status;
    runningAt = running ? now() : Number.NEGATIVE_INFINITY;
    log('npcap-status', { ...status });
    publishSetup();
    if (running && before && before !== 'running') options.captureAllowed();
    return status;
  }

  function currentNpcapStatus(fresh = false): Promise<NpcapStatus> {
    if (!fresh && last && isRecent(runningAt)) return Promise.resolve(last);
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
      return failure && isRecent(failure.at) ? blockReason(failure) : null;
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
      runningAt = Number.NEGATIVE_INFINITY;
      options.recordFeatureUse('damage_meter', 'npcap_install_started');
    },
  };
}

export interface CaptureSetupServices {
  setup: CaptureSetup;
  installer: CaptureInstaller;
  readStatus(): Promise<NpcapStatus>;
  openAddress(address: string): Promise<void>;
}

export function registerCaptureSetupChannels(services: CaptureSetupServices): void {
  const { setup, installer, readStatus, openAddress } = services;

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
