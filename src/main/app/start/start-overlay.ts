import { join } from 'node:path';
import type { Account } from '@/main/account/account-session';
import { webAppOrigin } from '@/main/account/web-app-origin';
import { wowForeverSession } from '@/main/addon/wow-forever-session';
import { appState } from '@/main/app/app-state';
import { followGuide } from '@/main/app/guide-links';
import { watchTradeCodes } from '@/main/app/trade-code-watcher';
import type { MainWindow } from '@/main/app/window/main-window';
import { warcraftForeverRunning } from '@/main/games/running-games';
import { createOverlay } from '@/main/overlay/overlay';
import { debugLog } from '@/main/support/aion2-support-log';
import { recordFeatureUse } from '@/main/support/usage-analytics';
import type { Channels } from '@/main/system/handle';
import { savedChoice } from '@/main/system/saved-choice';
import { onShutdown } from '@/main/system/shutdown';
import { buildSettings } from '@/shared/build-settings';
import type { PushChannel, Pushes } from '@/shared/channels';
import { elapsed } from '@/shared/clock';
import { DEFAULT_OVERLAY_SETTINGS, type OverlaySettings } from '@/shared/overlay/overlay';
import { hotkeyLabels } from '@/shared/overlay/overlay-hotkey';

/** The player's choices for the overlay, most of which concern the damage meter. */
export function overlaySettings(): Readonly<OverlaySettings> {
  return appState.overlay?.settings() ?? DEFAULT_OVERLAY_SETTINGS;
}

export const meterEnabled = () => appState.overlay !== null && overlaySettings().damageMeter;

export function tellWidgets<Channel extends PushChannel>(
  channel: Channel,
  ...payload: Pushes[Channel]
): void {
  appState.overlay?.tellWidgets(channel, ...payload);
}

/** The keys that bring the main window back, as people read them. */
export function appKeys(): readonly string[] {
  const hotkey = appState.overlay?.workingAppHotkey();
  return hotkey ? hotkeyLabels(hotkey, process.platform) : [];
}

function followTradeCodes(account: Account, openInApp: MainWindow['openInApp']) {
  const showsWarcraft = () => appState.overlay?.showsWarcraft() ?? false;
  watchTradeCodes({
    active: () =>
      account.meterUser() !== null &&
      (showsWarcraft() || warcraftForeverRunning() || wowForeverSession() !== null),
    onCode(code) {
      if (showsWarcraft()) appState.overlay?.openTradeBoard(code);
      else openInApp({ kind: 'trade-board', code });
    },
  });
}

interface OverlayServices {
  account: Account;
  mainWindow: MainWindow;
  timedParseChanged(): void;
}

/** Starts the overlay. Its windows open once there is something to show in them. */
export function startOverlay(channels: Channels, services: OverlayServices): void {
  const { account, timedParseChanged } = services;
  const { openInApp, toggleMainWindow, showWorkspaceAfterGameChange } = services.mainWindow;
  const overlay = createOverlay({
    channels,
    pages: appState.vantorPages,
    preloadPath: join(import.meta.dirname, '../bridge/overlay.cjs'),
    webOrigin: webAppOrigin(),
    mainWindow: () => appState.mainWindow,
    openInApp,
    ...(process.platform === 'win32' && {
      supportedGameChanged: (running) =>
        showWorkspaceAfterGameChange(running, appState.overlay?.gameDisplay()?.workArea),
    }),
    sessionUser: account.meterUser,
    followGuide,
    toggleMeter: () => appState.encounterControls?.toggleOverlay(),
    toggleApp: toggleMainWindow,
    resetMeterTotal: () => appState.encounterControls?.resetTotal(),
    meterHotkeyAnywhere: buildSettings.localMeterTest,
    // The capture outlives the game, and with it what it knew of the last time.
    inWorld: (withinMs) => elapsed(appState.characterObservation?.observedAt ?? 0) <= withinMs,
    timedParseChanged,
    introduction: savedChoice('overlay-introduction.json'),
    log: debugLog,
    recordFeatureUse,
  });
  appState.overlay = overlay;
  overlay.start();
  account.onSession((_session, switched) => {
    if (switched) overlay.sessionChanged();
  });
  onShutdown(({ final }) => {
    if (final) overlay.stop();
  });
  followTradeCodes(account, openInApp);
}
