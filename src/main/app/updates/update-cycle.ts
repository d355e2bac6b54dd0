import type { AppUpdater } from 'electron-updater';
import type { UpdateBlocker, UpdateChannel, UpdateState } from '@/shared/app-update';
import {
  type UpdateFailure,
  updateFailure,
  updateFailureMessage,
  updateRetryDelayMs,
} from './update-failure';
import { errorText } from './update-log';

export type UpdateTrigger = 'automatic' | 'player';

export type Updater = Pick<
  AppUpdater,
  | 'channel'
  | 'allowDowngrade'
  | 'allowPrerelease'
  | 'autoInstallOnAppQuit'
  | 'checkForUpdates'
  | 'on'
>;

export interface FailedAttempt extends UpdateFailure {
  attempts: number;
  automatic: boolean;
}

interface UpdateCycleOptions {
  updater: Updater;
  channel: UpdateChannel;
  platform: NodeJS.Platform;
  /** What keeps this copy from replacing itself; asked before each check. */
  blocker(): UpdateBlocker | null;
  report(state: UpdateState, previous: UpdateState): void;
  failed(attempt: FailedAttempt): void;
  random?: () => number;
}

/** Follows the updater from check to finished download, one at a time. */
export function updateCycle(options: UpdateCycleOptions) {
  const { updater, platform, blocker, random = Math.random } = options;
  let channel = options.channel;
  let state: UpdateState = { status: 'current', checkedAt: null };
  let attempt: { trigger: UpdateTrigger; retries: number } = { trigger: 'automatic', retries: 0 };
  let inFlight: Promise<void> | null = null;
  let retry: NodeJS.Timeout | null = null;
  let downloading: string | null = null;
  let checkedOn = channel;
  let downloadedOn: UpdateChannel | null = null;

  const report = (next: UpdateState) => {
    const previous = state;
    state = next;
    options.report(next, previous);
  };

  const installsOnQuit = () => !(platform === 'darwin' && channel === 'beta');

  const applyChannel = () => {
    updater.channel = channel === 'beta' ? 'beta' : 'latest';
    // Naming a channel allows downgrades, so this has to come after it.
    updater.allowDowngrade = false;
    updater.allowPrerelease = channel === 'beta';
    // A beta that waits to be installed must not follow the player back to stable.
    updater.autoInstallOnAppQuit =
      installsOnQuit() && !(channel === 'stable' && downloadedOn === 'beta');
  };

  const leaveBehind = (version: string) => {
    console.info(`[updates] left the beta; downloaded ${version} will not be installed`);
    updater.autoInstallOnAppQuit = false;
    report({ status: 'current', checkedAt: Date.now() });
  };

  const start = async (next: typeof attempt) => {
    attempt = next;
    const reason = blocker();
    if (reason) {
      report({ status: 'unavailable', reason });
      return;
    }
    checkedOn = channel;
    const check = updater
      .checkForUpdates()
      .then((result) => {
        // A failed download also arrives as an error event, which is where it is handled.
        result?.downloadPromise?.catch(() => {});
      })
      .catch(() => {})
      .finally(() => {
        if (inFlight === check) inFlight = null;
      });
    inFlight = check;
    await check;
  };

  const check = async (trigger: UpdateTrigger) => {
    if (state.status === 'ready') return;
    const underWay = inFlight || state.status === 'checking' || state.status === 'downloading';
    if (!retry && underWay) {
      await inFlight;
      if (!retry) return;
    }
    if (retry) {
      if (trigger === 'automatic') return;
      clearTimeout(retry);
      retry = null;
    }
    await start({ trigger, retries: 0 });
  };

  const fail = (error: unknown) => {
    if (retry) return;
    const failure = updateFailure(error);
    const { trigger, retries } = attempt;
    const automatic = trigger === 'automatic';
    const delay = automatic ? updateRetryDelayMs(failure, retries, random()) : null;
    const details = [
      `cause ${failure.cause}`,
      failure.httpStatus !== null && `HTTP ${failure.httpStatus}`,
      `try ${retries + 1}`,
      delay !== null && `retrying in ${Math.round(delay / 1000)}s`,
    ].filter(Boolean);
    console.warn(`[updates] update failed (${details.join(', ')}): ${errorText(error)}`);

    if (delay === null) {
      options.failed({ ...failure, attempts: retries + 1, automatic });
      const message = updateFailureMessage(failure);
      report({ status: 'failed', message, checkedAt: Date.now() });
      return;
    }
    if (state.status !== 'checking') report({ status: 'checking' });
    retry = setTimeout(() => {
      retry = null;
      void start({ trigger, retries: retries + 1 });
    }, delay);
  };

  applyChannel();
  updater.on('checking-for-update', () => report({ status: 'checking' }));
  updater.on('update-available', ({ version }) => {
    downloading = version;
    report({ status: 'downloading', version, percent: 0 });
  });
  updater.on('download-progress', ({ percent }) => {
    if (downloading)
      report({ status: 'downloading', version: downloading, percent: Math.round(percent) });
  });
  updater.on('update-downloaded', ({ version }) => {
    downloading = null;
    downloadedOn = checkedOn;
    if (checkedOn === 'beta' && channel === 'stable') {
      leaveBehind(version);
      void check('automatic');
      return;
    }
    updater.autoInstallOnAppQuit = installsOnQuit();
    report({ status: 'ready', version });
  });
  updater.on('update-not-available', () => {
    report({ status: 'current', checkedAt: Date.now() });
  });
  updater.on('error', fail);

  return {
    state: () => state,
    check,
    follow(next: UpdateChannel) {
      channel = next;
      applyChannel();
      if (channel === 'stable' && state.status === 'ready') leaveBehind(state.version);
      void check('automatic');
    },
  };
}
