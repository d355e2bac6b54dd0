import type {
  CaptureAccess,
  CaptureInstallState,
  CaptureState,
  InstallFailure,
  MeterSetup,
} from './meter-setup';

type SetupAction = 'install' | 'restart-as-administrator';

interface LabelledAction {
  action: SetupAction;
  label: string;
}

interface SetupActions {
  primary: LabelledAction | null;
  secondary: LabelledAction | null;
}

interface SetupNotice {
  status: string;
  action: string;
}

export const CAPTURE_NAMES: Record<CaptureAccess, string> = {
  npcap: 'Npcap',
  helper: 'Packet capture',
};

export const CAPTURE_NOTES: Record<CaptureAccess, string> = {
  npcap:
    'A small Windows driver from the Nmap project that lets Brevane count your hits. Nothing is injected into the game.',
  helper:
    "Linux asks for your password once, so Brevane may read the game's network traffic and count your hits. Nothing is injected into the game.",
};

const STATE_LINES: Record<CaptureAccess, Record<CaptureState, string>> = {
  npcap: {
    running: 'Installed and running',
    missing: 'Not installed',
    'admin-only': 'Installed for administrators only',
    blocked: 'Installed but cannot capture',
    unknown: 'Could not check',
  },
  helper: {
    running: 'Allowed',
    missing: 'Not allowed yet',
    'admin-only': 'Allowed but cannot capture',
    blocked: 'Allowed but cannot capture',
    unknown: 'Could not check',
  },
};

const ACTION_LABELS: Record<CaptureAccess, Record<CaptureState, string | null>> = {
  npcap: {
    running: null,
    missing: 'Install Npcap',
    'admin-only': 'Reinstall Npcap',
    blocked: 'Reinstall Npcap',
    unknown: 'Install Npcap',
  },
  helper: {
    running: null,
    missing: 'Allow packet capture',
    'admin-only': 'Set up again',
    blocked: 'Set up again',
    unknown: 'Allow packet capture',
  },
};

const HOME_NOTICES: Record<CaptureAccess, Partial<Record<CaptureState, SetupNotice>>> = {
  npcap: {
    missing: { status: 'Damage tracking needs Npcap', action: 'Set up' },
    'admin-only': { status: 'Damage tracking needs administrator rights', action: 'Fix' },
    blocked: { status: "Npcap can't capture", action: 'Fix' },
  },
  helper: {
    missing: { status: 'Damage tracking needs your permission', action: 'Set up' },
    'admin-only': { status: 'Packet capture is blocked', action: 'Fix' },
    blocked: { status: 'Packet capture is blocked', action: 'Fix' },
  },
};

const METER_NOTICES: Record<CaptureAccess, Map<string, SetupNotice>> = {
  npcap: new Map([
    ['npcap-not-running', { status: 'Npcap needed', action: 'Set up' }],
    ['npcap-admin-only', { status: 'Needs administrator', action: 'Fix' }],
    ['npcap-capture-blocked', { status: "Npcap can't capture", action: 'Fix' }],
  ]),
  helper: new Map([
    ['npcap-not-running', { status: 'Permission needed', action: 'Set up' }],
    ['npcap-admin-only', { status: 'Capture blocked', action: 'Fix' }],
    ['npcap-capture-blocked', { status: 'Capture blocked', action: 'Fix' }],
  ]),
};

const INSTALL_FAILURES: Record<InstallFailure, string> = {
  'windows-only': 'Npcap installs on Windows only.',
  'download-failed': 'The download did not finish. Try again, or download it yourself.',
  'signature-check-failed': 'Windows could not check the installer. Download it yourself.',
  'signature-invalid':
    'The file was not signed by the Npcap project and was deleted. Download it yourself.',
  'launch-failed': 'The installer did not open. Download it yourself.',
  'permission-declined': 'The password prompt was cancelled, so nothing changed.',
  'permission-prompt-missing':
    'This system could not ask for your password. Install polkit (pkexec), then try again.',
  'permission-not-granted':
    'Linux did not grant packet capture. Some systems block it for programs outside the system folders.',
};

export function npcapStateLine(state: CaptureState, access: CaptureAccess = 'npcap'): string {
  return STATE_LINES[access][state];
}

export function setupNeedsAttention(setup: MeterSetup | null | undefined): setup is MeterSetup {
  if (!setup?.supported || !setup.tracking) return false;
  return setup.npcap !== 'running' && setup.npcap !== 'unknown';
}

export function npcapSetupActions(
  state: CaptureState,
  access: CaptureAccess = 'npcap',
): SetupActions {
  const label = ACTION_LABELS[access][state];
  const install = label === null ? null : ({ action: 'install', label } as const);
  if (access === 'helper' || state !== 'admin-only') return { primary: install, secondary: null };
  return {
    primary: { action: 'restart-as-administrator', label: 'Restart as administrator' },
    secondary: install,
  };
}

/** What the home page says while the damage meter waits for the player; null when it doesn't. */
export function homeSetupNotice(
  setup: MeterSetup | null | undefined,
  damageMeter: boolean,
): SetupNotice | null {
  if (!damageMeter || !setupNeedsAttention(setup)) return null;
  return HOME_NOTICES[setup.access ?? 'npcap'][setup.npcap] ?? null;
}

/** What a meter says in place of figures when a fight can't be followed for this reason. */
export function meterLineNotice(
  reason: string | null | undefined,
  access: CaptureAccess = 'npcap',
): SetupNotice | null {
  return METER_NOTICES[access].get(reason ?? '') ?? null;
}

export function npcapInstallBusy(install: CaptureInstallState | null | undefined): boolean {
  const phase = install?.phase;
  return phase === 'downloading' || phase === 'verifying' || phase === 'opening';
}

export function npcapInstallLine(
  install: CaptureInstallState | null | undefined,
  state: CaptureState,
  access: CaptureAccess = 'npcap',
): { tone: 'muted' | 'success' | 'warning'; text: string } | null {
  if (!install || install.phase === 'idle') return null;
  if (install.phase === 'failed') {
    // By now the player has installed it himself.
    if (state === 'running') return null;
    return { tone: 'warning', text: INSTALL_FAILURES[install.reason] };
  }
  const helper = access === 'helper';
  if (install.phase === 'launched' && state === 'running') {
    const done = helper ? 'Packet capture is allowed.' : 'Npcap is installed.';
    return { tone: 'success', text: `${done} Damage tracking starts on its own.` };
  }
  const muted = (text: string) => ({ tone: 'muted', text }) as const;
  if (helper)
    return muted(install.phase === 'launched' ? 'Checking…' : 'Waiting for your password…');
  switch (install.phase) {
    case 'downloading': {
      const { percent } = install;
      return muted(percent === null ? 'Downloading Npcap…' : `Downloading Npcap · ${percent}%`);
    }
    case 'verifying':
      return muted("Checking the installer's signature…");
    case 'opening':
      return muted('Opening the installer…');
    case 'launched':
      return muted('Waiting for you to finish the installer. Keep its default options.');
  }
}
