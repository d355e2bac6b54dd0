import { accessSync, constants, readFileSync } from 'node:fs';
import { createRequire } from 'node:module';
import { dirname, join } from 'node:path';
import { app, BrowserWindow, dialog, type MessageBoxOptions } from 'electron';
import type { AppUpdater } from 'electron-updater';
import type { Channels } from '@/main/system/handle';
import { sendToPage } from '@/main/system/page-push';
import { type UpdateBlocker, type UpdateState, validUpdateChannel } from '@/shared/app-update';
import { chooseUpdateChannel, updateChannel } from './update-channel';
import { type UpdateTrigger, updateCycle } from './update-cycle';
import { downloadPage, updateFeedUrl } from './update-feed';
import { updaterLogger } from './update-log';

const FIRST_CHECK_DELAY_MS = 15_000;
const CHECK_INTERVAL_MS = 1_800_000;

type RecordUsage = (event: string, properties: Record<string, unknown>) => void;

interface AppUpdateOptions {
  onChange(state: UpdateState): void;
  /**
   * Called just before the app quits to install an update. The installer doesn't wait for work that
   * is still to be saved: it ends this process, or starts the next one, which gives up beside it.
   * Answers with the way back for when the installation fails before the app has ended.
   */
  onRestartToUpdate(): Promise<() => void>;
  recordUsage: RecordUsage;
  recordFeatureUse(use: { feature: string; action: string }): void;
  /** Loaded only by builds that can update themselves. */
  loadUpdater?: () => AppUpdater;
}

interface AppUpdates {
  state(): UpdateState;
  channel(): ReturnType<typeof updateChannel>;
  check(trigger?: UpdateTrigger): Promise<void>;
  checkFromMenu(): Promise<void>;
  install(): Promise<void>;
  /** Leaves a finished download for a later quit, for when another copy of the app takes over. */
  keepDownload(): void;
}

function electronUpdater(): AppUpdater {
  const load = createRequire(import.meta.url);
  return (load('electron-updater') as typeof import('electron-updater')).autoUpdater;
}

function canWrite(path: string) {
  try {
    accessSync(path, constants.W_OK);
    return true;
  } catch {
    return false;
  }
}

/** macOS runs a freshly downloaded app from a temporary place, where it can't be replaced. */
export function macInstallBlocker(
  platform = process.platform,
  executable = process.execPath,
): UpdateBlocker | null {
  if (platform !== 'darwin') return null;
  const bundle = dirname(dirname(dirname(executable)));
  const temporary = bundle.includes('/AppTranslocation/') || bundle.startsWith('/Volumes/');
  if (temporary || !bundle.endsWith('.app')) return 'relocate';
  return canWrite(dirname(bundle)) && canWrite(bundle) ? null : 'read-only';
}

export function recordUpdateOutcome(
  previous: UpdateState,
  next: UpdateState,
  record: RecordUsage,
): void {
  if (next.status === 'ready' && previous.status !== 'ready')
    record('desktop_app_update_downloaded', { to_version: next.version });
  if (next.status !== 'unavailable' || next.reason === 'development') return;
  if (previous.status !== 'unavailable' || previous.reason !== next.reason)
    record('desktop_app_update_blocked', { reason: next.reason });
}

/** Windows runs an installer whoever made it, unless packaging named the one who may. */
function namesPublisher() {
  try {
    const settings = readFileSync(join(process.resourcesPath, 'app-update.yml'), 'utf8');
    return /^publisherName:(?: +|\s+- +)\S/m.test(settings);
  } catch {
    return false;
  }
}

function canReplaceItself() {
  if (process.platform === 'linux') return Boolean(process.env.APPIMAGE);
  return process.platform === 'darwin' || (process.platform === 'win32' && namesPublisher());
}

function startingState(supported: boolean, previewVersion: string | undefined): UpdateState {
  if (previewVersion) return { status: 'ready', version: previewVersion };
  if (supported) return { status: 'current', checkedAt: null };
  return { status: 'unavailable', reason: app.isPackaged ? 'read-only' : 'development' };
}

/** The overlay's windows may be hidden or let clicks through, and a box over one would do the same. */
function canHoldBox(window: BrowserWindow) {
  return window.isVisible() && window.isFocusable();
}

async function ask(options: MessageBoxOptions, over?: BrowserWindow | null): Promise<number> {
  const parent =
    over ?? BrowserWindow.getFocusedWindow() ?? BrowserWindow.getAllWindows().find(canHoldBox);
  const answered = parent ? dialog.showMessageBox(parent, options) : dialog.showMessageBox(options);
  return (await answered).response;
}

const RESTART_BUTTONS = ['Restart Now', 'Later'];

const UNAVAILABLE: Record<UpdateBlocker, () => { message: string; detail: string }> = {
  development: () => ({
    message: 'Updates are off in development builds',
    detail: 'Packaged releases check for updates on their own.',
  }),
  relocate: () => ({
    message: 'Move Brevane to Applications',
    detail:
      "macOS is running Brevane from a temporary location, so it can't replace itself. Drag it into your Applications folder and open it from there.",
  }),
  'read-only': () => ({
    message: "Brevane can't update itself",
    detail: `It doesn't have permission to replace its own files. Download the latest version from ${downloadPage()}.`,
  }),
};

export function startAppUpdates({ handle }: Channels, options: AppUpdateOptions): AppUpdates {
  const { onChange, onRestartToUpdate, recordUsage, recordFeatureUse } = options;
  const supported = app.isPackaged && canReplaceItself();
  const previewVersion = app.isPackaged ? undefined : process.env.BV_UPDATE_PREVIEW?.trim();
  const startedWith = startingState(supported, previewVersion);
  let channel = updateChannel();
  let promptWhenReady = false;
  let stay: (() => void) | null = null;

  const report = (next: UpdateState, previous: UpdateState) => {
    recordUpdateOutcome(previous, next, recordUsage);
    if (next.status !== 'downloading') console.info(`[updates] ${JSON.stringify(next)}`);
    for (const window of BrowserWindow.getAllWindows())
      sendToPage(window, 'app-update:state', next);
    onChange(next);
    if (next.status !== 'ready') {
      stay?.();
      stay = null;
    }
    if (next.status === 'ready' && promptWhenReady) void promptRestart(next.version);
    // Nobody waits for the download that a later check may find.
    if (next.status !== 'checking' && next.status !== 'downloading') promptWhenReady = false;
  };

  const follow = (updater: AppUpdater) => {
    updater.setFeedURL({ provider: 'generic', url: updateFeedUrl() });
    updater.autoDownload = true;
    updater.logger = updaterLogger;
    const cycle = updateCycle({
      updater,
      channel,
      platform: process.platform,
      blocker: macInstallBlocker,
      report,
      failed: ({ reason, cause, httpStatus, attempts, automatic }) =>
        recordUsage('desktop_app_update_failed', {
          reason,
          cause,
          http_status: httpStatus,
          attempts,
          automatic,
        }),
    });
    setTimeout(() => void cycle.check('automatic'), FIRST_CHECK_DELAY_MS);
    setInterval(() => void cycle.check('automatic'), CHECK_INTERVAL_MS);
    return {
      cycle,
      install: () => updater.quitAndInstall(true, true),
      installsOnQuit: () => updater.autoInstallOnAppQuit,
      keepDownload() {
        updater.autoInstallOnAppQuit = false;
      },
    };
  };
  const updates = supported ? follow((options.loadUpdater ?? electronUpdater)()) : null;

  const state = () => updates?.cycle.state() ?? startedWith;
  /** Installing the same download again would remove the app: its file has moved by then. */
  let installing: UpdateState | null = null;

  const install = async () => {
    const current = state();
    if (current.status !== 'ready' || current === installing) return;
    if (!updates) {
      console.info(`[updates] preview: would restart into ${current.version}`);
      return;
    }
    installing = current;
    const goOn = await onRestartToUpdate();
    if (state() !== current) {
      // The player has left the beta while everything was being saved.
      goOn();
      return;
    }
    stay = goOn;
    updates.install();
  };

  const promptRestart = async (version: string) => {
    const installsOnQuit = updates?.installsOnQuit() ?? true;
    const answer = await ask({
      type: 'info',
      message: `Brevane ${version} is ready`,
      detail: installsOnQuit
        ? 'Restart to finish updating. If you keep working, it installs the next time you quit.'
        : 'Restart to finish updating.',
      buttons: RESTART_BUTTONS,
      defaultId: 0,
      cancelId: 1,
    });
    if (answer === 0) await install();
  };

  const confirmInstall = async (over: BrowserWindow | null) => {
    const current = state();
    if (current.status !== 'ready') return false;
    const answer = await ask(
      {
        type: 'question',
        message: `Restart to update to Brevane ${current.version}?`,
        detail:
          'Brevane closes for a few seconds. The game keeps running.\n\nIn a dungeon, the damage meter may not recognize your character, party or bosses until you change zones. Updating between dungeons is safest.',
        buttons: RESTART_BUTTONS,
        defaultId: 1,
        cancelId: 1,
      },
      over,
    );
    if (answer !== 0) return false;
    void install();
    return true;
  };

  const check = async (trigger: UpdateTrigger = 'player') => {
    await updates?.cycle.check(trigger);
  };

  const checkFromMenu = async () => {
    await check('player');
    const current = state();
    switch (current.status) {
      case 'ready':
        return promptRestart(current.version);
      case 'current':
        await ask({
          type: 'info',
          message: "You're up to date",
          detail: `Brevane ${app.getVersion()} is the latest version.`,
        });
        return;
      case 'checking':
      case 'downloading':
        promptWhenReady = true;
        await ask({
          type: 'info',
          message: ['Downloading Brevane', current.status === 'downloading' && current.version]
            .filter(Boolean)
            .join(' '),
          detail: "We'll ask you to restart when it's ready.",
        });
        return;
      case 'failed':
        await ask({
          type: 'warning',
          message: "Couldn't check for updates",
          detail: current.message,
        });
        return;
      case 'unavailable':
        await ask({ type: 'info', ...UNAVAILABLE[current.reason]() });
    }
  };

  handle('app-update:get-state', state);
  handle('app-update:check', async () => {
    await check('player');
    return state();
  });
  handle('app-update:install', install);
  handle('app-update:confirm-install', (event) =>
    confirmInstall(BrowserWindow.fromWebContents(event.sender)),
  );
  handle('app-update:get-channel', () => channel);
  handle('app-update:set-channel', (_, wanted) => {
    const next = validUpdateChannel(wanted);
    if (!next || next === channel) return channel;
    channel = next;
    chooseUpdateChannel(next);
    recordFeatureUse({
      feature: 'app_updates',
      action: next === 'beta' ? 'beta_channel_on' : 'beta_channel_off',
    });
    updates?.cycle.follow(next);
    return channel;
  });

  return {
    state,
    channel: () => channel,
    check,
    checkFromMenu,
    install,
    keepDownload: () => updates?.keepDownload(),
  };
}
