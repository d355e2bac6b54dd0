import { captureAccess } from '@/shared/capture/meter-setup';
import type { MeterStatus } from '@/shared/fights/aion2-meter-status';
import type { Tone } from '../../ui/status-badge';

/** What the user has to set up first. */
type SetupStep = 'missing' | 'admin-only' | 'blocked';

export interface MeterReadiness {
  tone: Tone;
  title: string;
  detail: string;
  npcap: SetupStep | null;
}

export function readiness(
  tone: Tone,
  title: string,
  detail: string,
  npcap: SetupStep | null = null,
): MeterReadiness {
  return { tone, title, detail, npcap };
}

const WAITING = readiness(
  'neutral',
  'Waiting for AION 2',
  'Starts with the game. Open Brevane first.',
);

const BY_STATE: Record<string, MeterReadiness> = {
  preparing: readiness('info', 'Preparing', 'Almost ready.'),
  waiting: readiness('success', 'Ready', 'Waiting for combat.'),
  active: readiness('success', 'Tracking', 'In combat.'),
  finalized: readiness('success', 'Ready', 'Last fight recorded.'),
};

const HELPER_BLOCKED = readiness(
  'warning',
  'Capture blocked',
  'Set it up again under Setup, at the top of this page.',
  'blocked',
);

const BY_HELPER_REASON = new Map([
  [
    'npcap-not-running',
    readiness(
      'warning',
      'Permission needed',
      'Allow packet capture under Setup, at the top of this page.',
      'missing',
    ),
  ],
  ['npcap-admin-only', HELPER_BLOCKED],
  ['npcap-capture-blocked', HELPER_BLOCKED],
]);

function reconnecting(cause: string) {
  const advice = 'Retrying automatically. See Diagnostics or Account > Help > Report a bug.';
  return readiness('warning', 'Reconnecting', `${cause} ${advice}`);
}

const NOT_STARTED = reconnecting('The tracking worker could not start.');

const BY_REASON = new Map([
  [
    'npcap-not-running',
    readiness(
      'warning',
      'Npcap needed',
      'Install it under Setup, at the top of this page.',
      'missing',
    ),
  ],
  [
    'npcap-admin-only',
    readiness(
      'warning',
      'Needs administrator',
      'Npcap only allows administrators. See Setup, at the top.',
      'admin-only',
    ),
  ],
  [
    'npcap-capture-blocked',
    readiness(
      'warning',
      "Npcap can't capture",
      'Reinstall it under Setup, at the top of this page.',
      'blocked',
    ),
  ],
  [
    'collector-broken',
    readiness('destructive', 'Broken in this build', 'Update Brevane. If it stays, reinstall it.'),
  ],
  ['connection-unavailable', readiness('info', 'Waiting for your character', 'Enter the world.')],
  [
    'identity-unavailable',
    readiness(
      'info',
      'Finding your character',
      'Teleport or change zones. If it stays empty after restarting Brevane, return to character selection and enter the world again.',
    ),
  ],
  ['busy', readiness('info', 'Diagnostics running', 'Tracking resumes when diagnostics finish.')],
  ['startup-timeout', reconnecting('The tracking worker did not start in time.')],
  ['start-failed', NOT_STARTED],
  ['process-error', NOT_STARTED],
  ['collector-not-ready', NOT_STARTED],
  ['process-exit', reconnecting('The tracking worker stopped unexpectedly.')],
  ['capture-timeout', reconnecting('The tracking worker stopped responding.')],
  ['invalid-message', reconnecting('The tracking worker sent an invalid update.')],
  ['capture-failed', reconnecting('Damage capture failed.')],
]);

const INTERRUPTED = reconnecting('Tracking was interrupted.');

/** For windows over the game, which can't turn it on. Without it nothing of the game is read. */
export const TRACKING_OFF =
  'Damage tracking is off. Turn on Track AION 2 damage in the desktop app, under In-game overlay.';

export function damageMeterSupported(platform: string): boolean {
  return captureAccess(platform) !== null;
}

type ReadinessSource = Pick<MeterStatus, 'available'> & {
  encounter: { state: string; reason: string | null } | null;
};

/** Whether the damage meter works and, if not, what stands in its way. */
export function meterReadiness(meter: ReadinessSource, platform: string): MeterReadiness {
  const access = captureAccess(platform);
  if (!access) {
    return readiness('neutral', 'Windows and Linux only', 'Needs the Windows client.');
  }
  if (!meter.available) return readiness('neutral', 'Off', 'Turn on damage tracking above.');
  const { encounter } = meter;
  if (!encounter || encounter.reason === 'game-not-running') return WAITING;
  const reason = encounter.reason ?? '';
  return (
    BY_STATE[encounter.state] ??
    (access === 'helper' ? BY_HELPER_REASON.get(reason) : undefined) ??
    BY_REASON.get(reason) ??
    INTERRUPTED
  );
}
