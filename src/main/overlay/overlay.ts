import type { BrowserWindow } from 'electron';
import { createGamesWatch } from '@/main/overlay/games/games-watch';
import { createForegroundWatch } from '@/main/overlay/input/foreground-watch';
import { createHotkeys } from '@/main/overlay/input/hotkeys';
import { createInputWatch } from '@/main/overlay/input/input-watch';
import { createDialog } from '@/main/overlay/widgets/dialog';
import { createFarmingWindow } from '@/main/overlay/widgets/farming-window';
import { createMeterFeeds } from '@/main/overlay/widgets/meter-feeds';
import { createPanel, showsWarcraft } from '@/main/overlay/widgets/panel';
import { createSystemAlerts } from '@/main/overlay/widgets/system-alerts';
import { createTools } from '@/main/overlay/widgets/tools';
import { createOverlayWindows, windowPlace } from '@/main/overlay/windows/overlay-windows';
import { createScreen } from '@/main/overlay/windows/screen';
import { createWindowOrder } from '@/main/overlay/windows/window-order';
import type { AppPages } from '@/main/system/app-pages';
import type { Channels } from '@/main/system/handle';
import { sendToPage } from '@/main/system/page-push';
import type { SavedChoice } from '@/main/system/saved-choice';
import type { GuideDrawing } from '@/shared/aion2-guides/snapshot';
import type { AppDestination } from '@/shared/app-destination';
import type { OverlayWindow } from '@/shared/channels/channel';
import type { GuideHandoff } from '@/shared/guide-handoff';
import { isTimerGroup, type OverlayStatus } from '@/shared/overlay/overlay';
import type { HiddenCubeSighting } from '@/shared/readings/hidden-cubes';
import { createFacts, type Facts } from './facts';
import { overlayStatus } from './overlay-status';
import { registerIpc } from './request-channels';
import { meterInToolbar, meterWanted, shownPreview } from './screen-plan';
import { createSettings, readOverlaySettings } from './settings';

export interface OverlayOptions {
  preloadPath: string;
  channels: Channels;
  pages: AppPages;
  webOrigin: string;
  mainWindow(): BrowserWindow | null;
  openInApp(destination: AppDestination): void;
  /** Hears when a supported game starts or ends; absent where nobody needs to know. */
  supportedGameChanged?(running: boolean): void;
  sessionUser(): string | null;
  followGuide(guide: GuideHandoff): void;
  toggleMeter?(): void;
  toggleApp?(): void;
  resetMeterTotal?(): void;
  /** The meter's keys work without a game as well. */
  meterHotkeyAnywhere: boolean;
  /** The player's character is in the world. */
  inWorld(): boolean;
  timedParseChanged(): void;
  introduction?: SavedChoice;
  log(event: string, fields: Record<string, unknown>): void;
  recordFeatureUse(use: { feature: string; action: string }, details?: object): void;
}

/** Makes the parts of the overlay. They share the facts, and nothing runs yet. */
function createParts(options: OverlayOptions, stop: () => void) {
  const facts = createFacts(readOverlaySettings());
  const windows = createOverlayWindows(facts, { ...options, loaded, stageClosed: stop });
  const order = createWindowOrder(facts, windows, options.log);
  const screen = createScreen(facts, windows, order, shown);
  const input = createInputWatch(facts, windows, {
    ...options,
    isBehind: (window) => !order.isTopmost(window),
    revive: screen.revive,
  });
  const foreground = createForegroundWatch(facts, windows, {
    log: options.log,
    gameCameBack: input.retryRecoveries,
    focusMoved: () => order.restore('app-window-blur'),
  });
  const dialog = createDialog(facts, options);
  const games = createGamesWatch(facts, { ...options, looked: dialog.introduce });
  const settings = createSettings(facts, { ...options, lookForGame: games.rescan });
  const panel = createPanel(facts, windows, options.recordFeatureUse);
  const toggleFarming = createFarmingWindow(facts, windows);
  const tools = createTools(facts, windows, options);
  const feeds = createMeterFeeds(facts, windows);
  const hotkeys = createHotkeys(facts, { ...options, togglePanel: panel.toggle, toggleFarming });
  const showSystemAlert = createSystemAlerts(facts, {
    ...options,
    opened: (notificationId) => windows.tell('overlay:alert-opened', notificationId),
  });

  const status = () => overlayStatus(facts.now(), hotkeys.status());

  /** A page that has just loaded knows nothing yet. */
  function loaded(name: OverlayWindow) {
    windows.get(name)?.send('overlay:status', status());
    feeds.restore(name);
    if (name === 'tools') tools.frameLoaded();
    facts.change();
  }

  function shown(name: OverlayWindow) {
    feeds.restore(name);
    options.log('overlay-window-shown', {
      window: name,
      at: windowPlace(windows.get(name)?.window),
      stage: windows.stage()?.mouse() ?? 'hidden',
    });
  }

  return {
    options,
    facts,
    windows,
    screen,
    input,
    foreground,
    dialog,
    games,
    settings,
    panel,
    toggleFarming,
    tools,
    feeds,
    hotkeys,
    showSystemAlert,
    status,
    updateSettings(input: unknown): OverlayStatus {
      settings.update(input);
      return status();
    },
  };
}

export type OverlayParts = ReturnType<typeof createParts>;

/** Everything that is drawn over the game. It opens no window before it is started. */
export function createOverlay(options: OverlayOptions) {
  const parts = createParts(options, stop);
  const { facts, windows, foreground, games, panel, tools, feeds, hotkeys } = parts;
  let running: (() => void)[] = [];
  let publishedStatus = '';

  function publish(now: Facts, before: Facts) {
    feeds.catchUp();
    if (shownPreview(now) !== shownPreview(before))
      windows.tell('guide:preview', shownPreview(now));
    const status = parts.status();
    const text = JSON.stringify(status);
    if (text === publishedStatus) return;
    publishedStatus = text;
    for (const window of [...windows.live(), options.mainWindow()])
      sendToPage(window, 'overlay:status', status);
  }

  function start() {
    registerIpc(parts);
    facts.change({ user: options.sessionUser() });
    // The first to hear of a change decides what the later ones find.
    running = [
      facts.follow(foreground.look),
      facts.follow(games.endStartup),
      parts.screen.start(),
      facts.follow(foreground.follow),
      facts.follow(panel.follow),
      facts.follow(tools.follow),
      facts.follow(parts.dialog.follow),
      hotkeys.start(),
      facts.follow(publish),
      panel.start(),
      parts.input.start(),
      foreground.start(),
      games.start(),
    ];
    facts.change();
  }

  /** Ends every window, key and timer; more than once is harmless. */
  function stop() {
    facts.change({ timersArranging: false, toolPath: null, toolOpen: false });
    const stops = running;
    running = [];
    for (const end of stops) end();
    parts.settings.finishSaving();
    windows.closeAll();
  }

  /** Another account is signed in, or none: nothing of the one before may stay on screen. */
  function sessionChanged() {
    feeds.clear();
    facts.change({
      user: options.sessionUser(),
      dialogOpen: false,
      farmingOpen: false,
      timersArranging: false,
      toolPath: null,
      toolOpen: false,
      toolsGame: null,
      guidePreview: null,
    });
    for (const window of windows.live()) sendToPage(window, 'overlay:session-changed');
  }

  /** Names a window's process in the performance profile. */
  function sessionRole(pageId: number) {
    const name = windows.nameOf(pageId);
    if (name === 'fights') return 'dialog';
    return isTimerGroup(name) ? 'timers' : (name ?? 'renderer');
  }

  return {
    start,
    stop,
    sessionChanged,
    sessionRole,
    windowName: windows.nameOf,
    settings: () => facts.now().settings,
    keepsRunningInBackground: () => facts.now().settings.keepRunningInBackground,
    workingAppHotkey: hotkeys.workingAppKey,

    togglePanel: panel.toggle,
    openTradeBoard: panel.openTradeBoard,
    showsWarcraft: () => showsWarcraft(facts.now()),

    showMeter: (meterEnabled: boolean) => facts.change({ meterEnabled }),
    meterVisible(): boolean {
      const now = facts.now();
      const shownIn = meterInToolbar(now) ? 'toolbar' : 'meter';
      return meterWanted(now) && Boolean(windows.get(shownIn)?.visible());
    },
    publishMeter: feeds.publishMeter,
    publishPvp: feeds.publishPvp,
    publishOwnTimers: feeds.publishOwnTimers,
    publishHiddenCube: (sighting: HiddenCubeSighting) =>
      windows.tell('aion2:hidden-cube', sighting),
    publishGuidePreview: (guidePreview: GuideDrawing | null) => facts.change({ guidePreview }),
    tellWidgets: windows.tell,
  };
}

export type Overlay = ReturnType<typeof createOverlay>;
