import type { CaptureAccess } from '@/shared/capture/meter-setup';
import { meterLineNotice } from '@/shared/capture/meter-setup-texts';
import type { EncounterSnapshot } from '@/shared/fights/aion2-encounter';
import type { OwnTotal } from '@/shared/fights/aion2-meter-status';
import { type IdleMeterClock, type MeterClock, parseFinished } from './combat-time';
import type { LiveCombatTime } from './use-live-combat-figures';

export type OwnFigures = EncounterSnapshot | OwnTotal;

const SETUP_DETAILS: Record<CaptureAccess, Partial<Record<string, string>>> = {
  npcap: {
    'npcap-not-running': 'Damage tracking needs the Npcap driver',
    'npcap-admin-only': 'Npcap is installed for administrators only on this PC',
    'npcap-capture-blocked': 'Npcap could not open your network adapter',
  },
  helper: {
    'npcap-not-running': 'Damage tracking needs your permission to capture',
    'npcap-admin-only': 'Linux would not open your network adapter',
    'npcap-capture-blocked': 'Linux would not open your network adapter',
  },
};

const HINTS: Partial<Record<string, { hint: string; detail?: string }>> = {
  'collector-broken': { hint: 'Damage tracking is broken in this build. Update Brevane.' },
  'game-not-running': { hint: 'Open AION 2 to track damage' },
  'connection-unavailable': { hint: 'Connect to a character to track damage' },
  'identity-unavailable': {
    hint: 'Identifying your character… a teleport or zone change helps',
    detail:
      'If it stays empty after restarting Brevane, return to character selection and enter the world again.',
  },
  busy: { hint: 'Paused while diagnostics run' },
};

/** Why no damage is tracked, and what the player can do about it. */
export function unavailableHint(
  reason: string | null | undefined,
  openSetup: (() => void) | undefined,
  access: CaptureAccess,
): IdleMeterClock {
  const notice = meterLineNotice(reason, access);
  if (notice) {
    return {
      phase: 'idle',
      hint: notice.status,
      detail: SETUP_DETAILS[access][reason ?? ''],
      ...(openSetup && {
        action: { label: notice.action, title: 'Open Setup', press: openSetup },
      }),
    };
  }
  const reconnecting = {
    hint: 'Reconnecting…',
    detail: `Reconnecting to damage tracking automatically (${reason ?? 'unknown'})`,
  };
  return { phase: 'idle', ...(HINTS[reason ?? ''] ?? reconnecting) };
}

export function ownCombatClock(
  figures: OwnFigures | null,
  total: boolean,
  elapsedMs: number,
  openSetup: (() => void) | undefined,
  access: CaptureAccess,
  live?: LiveCombatTime,
  timedParse?: number,
): MeterClock {
  if (!figures) {
    return { phase: 'idle', hint: 'Waiting for AION 2', detail: 'Open the game to begin' };
  }
  const { state, reason, damage } = figures;
  if (state === 'unavailable') return unavailableHint(reason, openSetup, access);
  if (state === 'active') return { phase: 'active', elapsedMs, live, timedParse };
  if (state === 'finalized' || (total && (figures.elapsedMs > 0 || damage > 0))) {
    const finished = !total && parseFinished(figures);
    const ended = { phase: 'ended', elapsedMs, recordedMs: figures.elapsedMs, live } as const;
    return { ...ended, ...(finished && { timedParse: 'finished' }) };
  }
  return { phase: 'idle', hint: 'Waiting for combat' };
}
