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

const STATUS_REUSE_MS = 60_000;
const CAPTURE_BLOCK_MS = 60_000;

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
  let reuseUntil = 0;
  let reading: Promise<NpcapStatus> | null = null;
  let captureReason: EncounterReason | null = null;
  let published = '';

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
    reuseUntil = running ? now() + STATUS_REUSE_MS : 0;
    log('npcap-status', { ...status });
    publishSetup();
    if (running && before && before !== 'running') options.captureAllowed();
    return status;
  }

  function currentNpcapStatus(fresh = false): Promise<NpcapStatus> {
    if (!fresh && last && now() < reuseUntil) return Promise.resolve(last);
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
      return failure && now() - failure.at < CAPTURE_BLOCK_MS ? blockReason(failure) : null;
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
      reuseUntil = 0;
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
