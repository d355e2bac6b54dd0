import { type Powershell, powershell } from '@/main/system/powershell';
import { type NpcapStatus, UNAVAILABLE_NPCAP } from '@/shared/capture/meter-setup';
import { boolean, maybe, named, oneOf, or, record } from '@/shared/readers';
import { linuxCaptureStatus } from './aion2-linux-capture';

const LIMITS = { timeout: 8000, maxBuffer: 16_384 };

const STATUS_SCRIPT = `
$service = Get-Service -Name npcap -ErrorAction SilentlyContinue
$parameters = Get-ItemProperty -Path 'HKLM:\\SYSTEM\\CurrentControlSet\\Services\\npcap\\Parameters' -ErrorAction SilentlyContinue
function Read-Flag($name) {
  if ($parameters -and $null -ne $parameters.$name) { [bool]$parameters.$name } else { $null }
}
$state = 'missing'
if ($service) { $state = if ($service.Status -eq 'Running') { 'running' } else { 'stopped' } }
$identity = [Security.Principal.WindowsPrincipal][Security.Principal.WindowsIdentity]::GetCurrent()
@{
  service = $state
  winPcapCompatible = Read-Flag 'WinPcapCompatible'
  loopbackSupport = Read-Flag 'LoopbackSupport'
  adminOnly = Read-Flag 'AdminOnly'
  elevated = $identity.IsInRole([Security.Principal.WindowsBuiltInRole]::Administrator)
} | ConvertTo-Json -Compress
`;

export interface NpcapHost {
  platform: NodeJS.Platform;
  powershell: Powershell;
  linuxStatus(): Promise<NpcapStatus>;
}

export const thisMachine: NpcapHost = {
  platform: process.platform,
  powershell,
  linuxStatus: () => linuxCaptureStatus(),
};

const flag = maybe(boolean);
const parsedStatus = or(
  named(
    'Npcap status',
    record({
      service: oneOf('running', 'stopped', 'missing'),
      winPcapCompatible: flag,
      loopbackSupport: flag,
      adminOnly: flag,
      elevated: flag,
    }),
  ),
  UNAVAILABLE_NPCAP,
);

/** Whether this machine can capture the game's traffic. Never fails: what can't be told is unavailable. */
export async function aion2NpcapStatus(host = thisMachine): Promise<NpcapStatus> {
  try {
    if (host.platform === 'linux') return await host.linuxStatus();
    if (host.platform !== 'win32') return UNAVAILABLE_NPCAP;
    return parsedStatus(JSON.parse(await host.powershell(STATUS_SCRIPT, LIMITS)));
  } catch {
    return UNAVAILABLE_NPCAP;
  }
}
