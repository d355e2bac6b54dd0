import { screen } from 'electron';
import { createGamesWatch } from '@/main/overlay/games/games-watch';
import { createForegroundWatch } from '@/main/overlay/input/foreground-watch';
import { createHotkeys } from '@/main/overlay/input/hotkeys';
import { createDialog } from '@/main/overlay/widgets/dialog';
import { createFarmingWindow } from '@/main/overlay/widgets/farming-window';
import { createMeterFeeds } from '@/main/overlay/widgets/meter-feeds';
import { createPanel } from '@/main/overlay/widgets/panel';
import { createTools } from '@/main/overlay/widgets/tools';
import { createStagePlacement } from '@/main/overlay/windows/stage-placement';
import { createWindows } from '@/main/overlay/windows/stage-window';
import { sendToPage } from '@/main/system/page-push';
import { isTimerGroup } from '@/shared/overlay/overlay';
import {
  type OverlayOperations,
  type OverlayOptions,
  overlayState,
  overlayWindows,
  windowName,
} from './overlay-state';
import { registerIpc } from './request-channels';
import { createSettings, readOverlaySettings } from './settings';
import { createVisibility } from './visibility';

const MODULES = [
  createVisibility,
  createWindows,
  createStagePlacement,
  createSettings,
  createGamesWatch,
  createForegroundWatch,
  createHotkeys,
  createFarmingWindow,
  createDialog,
  createTools,
  createPanel,
  createMeterFeeds,
];

/** Everything that is drawn over the game. It opens no window before it is started. */
export function createOverlay(options: OverlayOptions) {
  const state = overlayState(options, readOverlaySettings());
  const operations = { stop } as OverlayOperations;
  for (const create of MODULES) Object.assign(operations, create(state, operations));
  let running: (() => void)[] = [];

  /** Calls back now that a display came, went or changed. */
  function followDisplays() {
    const follow = () => {
      operations.fitDisplay();
      operations.restoreWindowOrder('display-changed');
    };
    screen.on('display-added', follow);
    screen.on('display-removed', follow);
    screen.on('display-metrics-changed', follow);
    return () => {
      screen.off('display-added', follow);
      screen.off('display-removed', follow);
      screen.off('display-metrics-changed', follow);
    };
  }

  function start() {
    state.started = true;
    registerIpc(state, operations);
    if (state.settings.mode !== 'off') operations.registerHotkey();
    operations.registerAppHotkey();
    running.push(
      operations.watchGames(),
      operations.followInput(),
      operations.followInGamePanel(),
      followDisplays(),
    );
  }

  function stop() {
    const stops = running;
    running = [];
    state.started = false;
    for (const end of stops) end();
    operations.finishSaving();
    operations.unregisterHotkey();
    operations.disposeAppHotkey();
    operations.destroyTools();
    operations.destroyWindows();
  }

  /** Another account is signed in, or none: nothing of the one before may stay on screen. */
  function sessionChanged() {
    operations.clearFeeds();
    operations.closeDialog();
    operations.closeFarming();
    operations.closeTimersArrange();
    queueMicrotask(() => {
      if (state.started && state.settings.mode !== 'off') operations.registerHotkey();
    });
    operations.destroyTools();
    operations.apply();
    operations.publishGuidePreview(null);
    for (const window of overlayWindows(state)) sendToPage(window, 'overlay:session-changed');
  }

  /** Names a window's process in the performance profile. */
  function sessionRole(pageId: number) {
    const name = windowName(state, pageId);
    if (name === 'fights') return 'dialog';
    return isTimerGroup(name) ? 'timers' : (name ?? 'renderer');
  }

  return {
    ...operations,
    start,
    sessionChanged,
    sessionRole,
    windowName: (pageId: number) => windowName(state, pageId),
    keepsRunningInBackground: () => state.settings.keepRunningInBackground,
    settings: () => state.settings,
  };
}

export type Overlay = ReturnType<typeof createOverlay>;
