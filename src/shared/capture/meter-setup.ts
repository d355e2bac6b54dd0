/** How this system captures the game's traffic: a driver on Windows, a helper program on Linux. */
export type CaptureAccess = 'npcap' | 'helper';

export type CaptureState = 'running' | 'missing' | 'admin-only' | 'blocked' | 'unknown';

/** The capture driver as the system reports it; on Linux only `service` is known. */
export interface NpcapStatus {
  service: 'running' | 'stopped' | 'missing' | 'unavailable';
  winPcapCompatible: boolean | null;
  loopbackSupport: boolean | null;
  /** Only administrators may capture. */
  adminOnly: boolean | null;
  /** The app runs with administrator rights. */
  elevated: boolean | null;
}

export interface MeterSetup {
  /** Missing where there is no capture. */
  access?: CaptureAccess;
  supported: boolean;
  /** The player wants damage to be tracked. */
  tracking: boolean;
  /** Also the state of the helper on Linux. */
  npcap: CaptureState;
}

export type InstallFailure =
  | 'download-failed'
  | 'signature-invalid'
  | 'signature-check-failed'
  | 'launch-failed'
  | 'windows-only'
  | 'permission-declined'
  | 'permission-prompt-missing'
  | 'permission-not-granted';

/** Where the set-up of the capture stands, started by the player from the app. */
export type CaptureInstallState =
  | { phase: 'idle' }
  | { phase: 'downloading'; percent: number | null; version: string | null }
  | { phase: 'verifying' | 'opening' | 'launched'; version: string }
  | { phase: 'failed'; reason: InstallFailure };

export const UNSUPPORTED_METER_SETUP: MeterSetup = {
  npcap: 'unknown',
  supported: false,
  tracking: false,
};

export const UNAVAILABLE_NPCAP: NpcapStatus = {
  service: 'unavailable',
  winPcapCompatible: null,
  loopbackSupport: null,
  adminOnly: null,
  elevated: null,
};

export function captureAccess(platform: string): CaptureAccess | null {
  if (platform === 'win32') return 'npcap';
  return platform === 'linux' ? 'helper' : null;
}

/** What the driver's status and the reason of a capture that failed say together. */
export function npcapSetupState(status: NpcapStatus, captureReason: string | null): CaptureState {
  const { service, adminOnly, elevated } = status;
  if (service === 'missing') return 'missing';
  if (service === 'unavailable') return 'unknown';
  if (service === 'stopped') return 'blocked';
  if ((adminOnly && elevated === false) || captureReason === 'npcap-admin-only') {
    return 'admin-only';
  }
  const blocked =
    captureReason === 'npcap-capture-blocked' || captureReason === 'npcap-not-running';
  return blocked ? 'blocked' : 'running';
}
