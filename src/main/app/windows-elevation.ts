import { setTimeout as wait } from 'node:timers/promises';
import { processRunning } from '@/main/games/process-list';
import { windowsUser32 } from '@/main/overlay/input/user32';
import type { Channels } from '@/main/system/handle';
import { type Powershell, powershell } from '@/main/system/powershell';
import type { RestartOutcome } from '@/shared/channels/app';
import { guideDesktopLink } from '@/shared/guide-handoff';
import { forgiving, json, oneOf, or } from '@/shared/readers';
import { TRAY_LOGIN_SWITCH } from './windows-startup';

/** Marks a process that takes over from the one named by the id behind it. */
export const RESTARTED_FROM = '--bv-restarted-from=';

const RESTART_TIMEOUT_MS = 150_000;
const PREVIOUS_INSTANCE_WAIT_MS = 20_000;
const PREVIOUS_INSTANCE_POLL_MS = 200;

/**
 * Executable and arguments travel in the environment, never in the script's text, so nothing in
 * them can be read as a command. 1223 is what Windows reports when the user refuses the prompt.
 */
const ELEVATION_SCRIPT = `
$outcome = 'failed'
try {
  $process = Start-Process -FilePath $env:BV_RESTART_EXECUTABLE -ArgumentList $env:BV_RESTART_ARGUMENTS -Verb RunAs -PassThru -ErrorAction Stop
  if ($process) { $outcome = 'started' }
} catch {
  $cause = $_.Exception
  while ($cause.InnerException) { $cause = $cause.InnerException }
  if ($cause -is [System.ComponentModel.Win32Exception] -and $cause.NativeErrorCode -eq 1223) { $outcome = 'declined' }
}
@{ outcome = $outcome } | ConvertTo-Json -Compress
`;

const ADMINISTRATOR_SCRIPT =
  '([Security.Principal.WindowsPrincipal][Security.Principal.WindowsIdentity]::GetCurrent())' +
  '.IsInRole([Security.Principal.WindowsBuiltInRole]::Administrator)';

/** What these functions need of the machine; tests hand in their own. */
interface ElevationHost {
  platform: NodeJS.Platform;
  powershell: Powershell;
}

const thisMachine: ElevationHost = { platform: process.platform, powershell };

/** Quotes one argument so that a Windows program reads it back unchanged. */
export function quotedArgument(argument: string): string {
  if (argument && !/[\s"]/.test(argument)) return argument;
  const escaped = argument.replace(/(\\*)("|$)/g, (_, slashes: string, end: string) =>
    end ? `${slashes}${slashes}\\"` : slashes + slashes,
  );
  return `"${escaped}"`;
}

/** What asked for this start alone: to wait in the tray, or to open a guide. */
function isForOneStart(argument: string) {
  return argument === TRAY_LOGIN_SWITCH || guideDesktopLink(argument);
}

export function elevatedArguments(ownArguments: readonly string[], processId: number): string {
  return [
    ...ownArguments.filter((argument) => !argument.startsWith(RESTARTED_FROM)),
    `${RESTARTED_FROM}${processId}`,
  ]
    .map(quotedArgument)
    .join(' ');
}

/** The process that this one takes over from, if it was started to do so. */
export function restartingInstance(argv: readonly string[]): number | null {
  const marker = argv.find((argument) => argument.startsWith(RESTARTED_FROM));
  const digits = marker?.slice(RESTARTED_FROM.length) ?? '';
  const processId = /^\d+$/.test(digits) ? Number(digits) : 0;
  return processId > 0 && Number.isSafeInteger(processId) ? processId : null;
}

export async function previousInstanceExit(processId: number): Promise<void> {
  const deadline = performance.now() + PREVIOUS_INSTANCE_WAIT_MS;
  while (processRunning(processId) && performance.now() < deadline)
    await wait(PREVIOUS_INSTANCE_POLL_MS);
}

const restart = json(forgiving({ outcome: or(oneOf('started', 'declined', 'failed'), 'failed') }));

export function administratorRestartOutcome(output: string): RestartOutcome {
  return restart(output).outcome;
}

export async function relaunchAsAdministrator(host = thisMachine): Promise<RestartOutcome> {
  if (host.platform !== 'win32') return 'unsupported';
  const lasting = process.argv.slice(1).filter((argument) => !isForOneStart(argument));
  const env = {
    ...process.env,
    BV_RESTART_EXECUTABLE: process.execPath,
    BV_RESTART_ARGUMENTS: elevatedArguments(lasting, process.pid),
  };
  try {
    const limits = { timeout: RESTART_TIMEOUT_MS, maxBuffer: 16_384, env };
    return administratorRestartOutcome(await host.powershell(ELEVATION_SCRIPT, limits));
  } catch {
    return 'failed';
  }
}

export async function runningAsAdministrator(host = thisMachine): Promise<boolean> {
  if (host.platform !== 'win32') return false;
  try {
    const limits = { timeout: 8000, maxBuffer: 1024 };
    return (await host.powershell(ADMINISTRATOR_SCRIPT, limits)).trim() === 'True';
  } catch {
    return false;
  }
}

const WM_COPYDATA = 0x4a;
const MSGFLT_ADD = 1;

/**
 * A second start tells the running app of itself by a message, and Windows keeps that from one with
 * more rights: its icon and all links would do nothing.
 */
export function hearOrdinaryPrograms(): void {
  windowsUser32()?.ChangeWindowMessageFilter(WM_COPYDATA, MSGFLT_ADD);
}

interface RestartServices {
  log(event: 'administrator-restart', details: { outcome: RestartOutcome }): void;
  /** Makes room for the elevated copy, which waits for this process to end. */
  quitForSuccessor(): void;
}

export function registerRestartChannel(
  { handle }: Channels,
  { log, quitForSuccessor }: RestartServices,
  host = thisMachine,
): void {
  let restart: Promise<RestartOutcome> | null = null;

  const restartOnce = async () => {
    const outcome = await relaunchAsAdministrator(host);
    log('administrator-restart', { outcome });
    if (outcome === 'started') setImmediate(quitForSuccessor);
    return outcome;
  };
  handle('app:restart-as-administrator', () => {
    if (host.platform !== 'win32') return 'unsupported';
    restart ??= restartOnce().finally(() => {
      restart = null;
    });
    return restart;
  });
}
