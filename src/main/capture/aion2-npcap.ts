import { type Powershell, powershell } from '@/main/system/powershell';
import { type NpcapStatus, UNAVAILABLE_NPCAP } from '@/shared/capture/meter-setup';
import { isRecord } from '@/shared/value-rules';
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

function parsedStatus(output: string): NpcapStatus {
  const value: unknown = JSON.parse(output);
  if (!isRecord(value)) return UNAVAILABLE_NPCAP;
  const { service } = value;
  if (service !== 'running' && service !== 'stopped' && service !== 'missing') {
    return UNAVAILABLE_NPCAP;
  }
  const flag = (name: string) => (typeof value[name] === 'boolean' ? value[name] : null);
  return {
    service,
    winPcapCompatible: flag('winPcapCompatible'),
    loopbackSupport: flag('loopbackSupport'),
    adminOnly: flag('adminOnly'),
    elevated: flag('elevated'),
  };
}

/** Whether this machine can capture the game's traffic. Never fails: what can't be told is unavailable. */
export async function aion2NpcapStatus(host = thisMachine): Promise<NpcapStatus> {
  try {
    if (host.platform === 'linux') return await host.linuxStatus();
    if (host.platform !== 'win32') return UNAVAILABLE_NPCAP;
    return parsedStatus(await host.powershell(STATUS_SCRIPT, LIMITS));
  } catch {
    return UNAVAILABLE_NPCAP;
  }
}
