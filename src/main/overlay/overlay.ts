import { screen } from 'electron';
import { sendToPage } from '@/main/system/page-push';
import { isTimerGroup } from '@/shared/overlay';
import { createDialog } from './dialog';
import { createFarmingWindow } from './farming-window';
import { createForegroundWatch } from './foreground-watch';
import { createGamesWatch } from './games-watch';
import { createHotkeys } from './hotkeys';
import { createMeterFeeds } from './meter-feeds';
import {
  type OverlayOperations,
  type OverlayOptions,
  overlayState,
  overlayWindows,
  windowName,
} from './overlay-state';
import { createPanel } from './panel';
import { registerIpc } from './request-channels';
import { createSettings, readOverlaySettings } from './settings';
import { createStagePlacement } from './stage-placement';
import { createWindows } from './stage-window';
import { createTools } from './tools';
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
    registerIpc(state, operations);
    operations.createStage();
    operations.createWidgets();
    running.push(operations.followInGamePanel());
    operations.fitDisplay();
    if (state.settings.mode !== 'off') operations.registerHotkey();
    operations.registerAppHotkey();
    running.push(operations.watchGames(), operations.followInput(), followDisplays());
  }

  function stop() {
    const stops = running;
    running = [];
    for (const end of stops) end();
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
      if (state.stage && state.settings.mode !== 'off') operations.registerHotkey();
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
