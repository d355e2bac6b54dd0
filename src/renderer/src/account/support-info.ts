import type { UpdateChannel, UpdateState } from '@/shared/app-update';
import type { MeterStatus } from '@/shared/fights/aion2-meter-status';
import type { OverlaySettings } from '@/shared/overlay/overlay';
import { meterReadiness } from '../aion2/setup/meter-readiness';
import { appUpdateSummary } from './app-update-summary';

/** Null stands for what could not be found out. */
interface SupportFacts {
  version: string | null;
  platform: string;
  arch: string;
  channel: UpdateChannel | null;
  update: UpdateState | null;
  overlay: Pick<OverlaySettings, 'mode' | 'damageMeter'> | null;
  meter: MeterStatus | null;
  npcap: string | null;
}

const SYSTEMS = new Map([
  ['win32', 'Windows'],
  ['darwin', 'macOS'],
  ['linux', 'Linux'],
]);

const OVERLAY_MODES = { off: 'Off', playing: 'In game', always: 'Always' };

function onOff(on: boolean | undefined) {
  return on === undefined ? undefined : on ? 'on' : 'off';
}

/** What support asks for first. Nothing in it tells who the user is. */
export function supportInfo(facts: SupportFacts): string {
  const { platform, channel, update, overlay, meter } = facts;
  const lines = {
    Version: facts.version,
    System: `${SYSTEMS.get(platform) ?? platform} ${facts.arch}`,
    'Nightly access': channel && onOff(channel === 'beta'),
    Updates: update && appUpdateSummary(update),
    Overlay: overlay && OVERLAY_MODES[overlay.mode],
    'Track AION 2 damage': onOff(overlay?.damageMeter),
    'Damage meter': meter && meterReadiness(meter, platform).title,
    [platform === 'linux' ? 'Packet capture' : 'Npcap']: facts.npcap,
  };
  return [
    'Brevane desktop support info',
    ...Object.entries(lines).map(([name, value]) => `${name}: ${value ?? 'unknown'}`),
  ].join('\n');
}
