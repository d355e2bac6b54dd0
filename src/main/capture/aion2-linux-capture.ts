import { execFile } from 'node:child_process';
import { access, chmod, mkdtemp, readFile, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { sha256 } from '@/main/system/sha256';
import type {
  CaptureInstallState,
  InstallFailure,
  NpcapStatus,
} from '@/shared/capture/meter-setup';
import { UNAVAILABLE_NPCAP } from '@/shared/capture/meter-setup';
import { type CaptureInstaller, captureInstaller } from './capture-installer';

const HELPER_FOLDER = '/usr/local/lib/brevane';
const SETTINGS_FOLDER = '/etc/brevane';

/** Runs another program with the right to capture, for the users on its list. */
export const CAPTURE_HELPER = `${HELPER_FOLDER}/bv-capture`;

const CHECK_TIMEOUT_MS = 5000;
/** The player may have to look for the password. */
const PROMPT_TIMEOUT_MS = 300_000;

const ENOENT_EXIT = -2;
const UNKNOWN_EXIT = -1;
const NOT_GRANTED_EXIT = 3;

/**
 * Runs as root, with the staged helper, the user's id and the helper's SHA-256 digest as its
 * arguments. Any program of the user can replace what is staged while he looks for the password, so
 * the copy that is root's own has to be the helper. It takes its place only with its capability, and
 * nobody ever finds it without.
 */
export function grantScript(root = ''): string {
  return `
helper=$1
user=$2
digest=$3
installed='${root}${CAPTURE_HELPER}'
users='${root}${SETTINGS_FOLDER}/capture-users'
case $user in ''|*[!0-9]*) exit 71 ;; esac
command -v setcap >/dev/null 2>&1 || exit 70
install -d -o 0 -g 0 -m 0755 '${root}${HELPER_FOLDER}' '${root}${SETTINGS_FOLDER}' || exit 71
install -o 0 -g 0 -m 0755 "$helper" "$installed.new" || exit 71
[ "$(sha256sum < "$installed.new")" = "$digest  -" ] || exit 71
setcap cap_net_raw=p "$installed.new" || exit 71
mv -f "$installed.new" "$installed" || exit 71
touch "$users" && chown 0:0 "$users" && chmod 0644 "$users" || exit 71
grep -qxF "$user" "$users" || printf '%s\\n' "$user" >> "$users" || exit 71
exit 0
`;
}

/** What the grant needs of the player's machine. */
export interface GrantMachine {
  platform: NodeJS.Platform;
  /** -1 where users have no numbers. */
  userId: number;
  /** Asks the installed helper whether this user may capture; answers its exit code. */
  check(): Promise<number>;
  /** Asks for the administrator's password and installs a helper for a user. */
  grant(stagedHelper: string, userId: number, digest: string): Promise<number>;
}

let allowed = false;

/** How a program ended: its exit code, or a negative number when it has none. */
export function exitCode(program: string, args: string[], timeout: number): Promise<number> {
  return new Promise((resolve) => {
    execFile(program, args, { timeout }, (error) => {
      if (!error) resolve(0);
      else if (typeof error.code === 'number') resolve(error.code);
      else resolve((error.code as unknown) === 'ENOENT' ? ENOENT_EXIT : UNKNOWN_EXIT);
    });
  });
}

const helperCheck = (helper = CAPTURE_HELPER) => exitCode(helper, ['--check'], CHECK_TIMEOUT_MS);

export const playerMachine: GrantMachine = {
  platform: process.platform,
  userId: process.getuid?.() ?? -1,
  check: () => helperCheck(),
  grant(stagedHelper, userId, digest) {
    const setup = ['bv-capture-setup', stagedHelper, String(userId), digest];
    const args = ['/bin/sh', '-c', grantScript(), ...setup];
    return exitCode('pkexec', args, PROMPT_TIMEOUT_MS);
  },
};

/** Whether the collector can start through the helper, as of the last status. */
export function linuxCaptureAllowed(): boolean {
  return allowed;
}

export async function linuxCaptureStatus(
  helper = CAPTURE_HELPER,
  check = () => helperCheck(helper),
): Promise<NpcapStatus> {
  const installed = await access(helper).then(
    () => true,
    () => false,
  );
  const code = installed ? await check() : NOT_GRANTED_EXIT;
  // A busy machine may not get to answer. That takes nothing back.
  if (code === UNKNOWN_EXIT && allowed) return UNAVAILABLE_NPCAP;
  allowed = code === 0;
  if (allowed) return { ...UNAVAILABLE_NPCAP, service: 'running' };
  return { ...UNAVAILABLE_NPCAP, service: code === NOT_GRANTED_EXIT ? 'missing' : 'stopped' };
}

function failureReason(code: number): InstallFailure {
  if (code === 126) return 'permission-declined';
  if (code === 127 || code === ENOENT_EXIT) return 'permission-prompt-missing';
  return 'permission-not-granted';
}

/** Lets this user capture, with the administrator's password, once for this machine. */
export function installLinuxCaptureAccess(
  publish: (state: CaptureInstallState) => void,
  shippedHelper: string | null,
  machine = playerMachine,
): CaptureInstaller {
  const { platform, userId, check, grant } = machine;
  /** Even root can't read a mounted AppImage of another user, so the helper is copied out first. */
  async function grantFrom(folder: string, helper: string): Promise<CaptureInstallState> {
    const staged = join(folder, 'bv-capture');
    const program = await readFile(helper);
    await writeFile(staged, program);
    await chmod(folder, 0o755);
    await chmod(staged, 0o755);
    const code = await grant(staged, userId, sha256(program));
    if (code !== 0) return { phase: 'failed', reason: failureReason(code) };
    if ((await check()) !== 0) return { phase: 'failed', reason: 'permission-not-granted' };
    return { phase: 'launched', version: '' };
  }

  return captureInstaller(publish, async (report) => {
    const failed: CaptureInstallState = { phase: 'failed', reason: 'permission-not-granted' };
    if (platform !== 'linux' || !shippedHelper || userId < 0) return failed;
    report({ phase: 'opening', version: '' });
    let folder: string | null = null;
    try {
      folder = await mkdtemp(join(tmpdir(), 'brevane-capture-'));
      return await grantFrom(folder, shippedHelper);
    } catch (error) {
      console.warn('[linux-capture] could not set up the helper', error);
      return failed;
    } finally {
      if (folder) await rm(folder, { recursive: true, force: true }).catch(() => {});
    }
  });
}
