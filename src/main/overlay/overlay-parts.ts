import type { BrowserWindow } from 'electron';
import { createForegroundWatch } from '@/main/overlay/input/foreground-watch';
import { createHotkeys } from '@/main/overlay/input/hotkeys';
import { createInputWatch } from '@/main/overlay/input/input-watch';
import { createDialog } from '@/main/overlay/widgets/dialog';
import { createFarmingWindow } from '@/main/overlay/widgets/farming-window';
import { createMeterFeeds } from '@/main/overlay/widgets/meter-feeds';
import { createPanel } from '@/main/overlay/widgets/panel';
import { createSystemAlerts } from '@/main/overlay/widgets/system-alerts';
import { createTools } from '@/main/overlay/widgets/tools';
import { createOverlayWindows, windowPlace } from '@/main/overlay/windows/overlay-windows';
import { createScreen } from '@/main/overlay/windows/screen';
import { createWindowOrder } from '@/main/overlay/windows/window-order';
import type { AppPages } from '@/main/system/app-pages';
import type { Channels } from '@/main/system/handle';
import { sendToPage } from '@/main/system/page-push';
import type { SavedChoice } from '@/main/system/saved-choice';
import type { AppDestination } from '@/shared/app-destination';
import type { OverlayWindow } from '@/shared/channels/channel';
import type { GuideHandoff } from '@/shared/guide-handoff';
import type { OverlayStatus } from '@/shared/overlay/overlay';
import { createFacts } from './facts';
import { createGamesWatch } from './games-watch';
import { overlayStatus } from './overlay-status';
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
  /** The player's character has come into the world in the last so many milliseconds. */
  inWorld(withinMs: number): boolean;
  timedParseChanged(): void;
  introduction?: SavedChoice;
  log(event: string, fields: Record<string, unknown>): void;
  recordFeatureUse(use: { feature: string; action: string }, details?: object): void;
}

/** Makes the parts of the overlay. They share the facts, and nothing runs yet. */
export function createParts(options: OverlayOptions, stop: () => void) {
  const facts = createFacts(readOverlaySettings());
  const windows = createOverlayWindows(facts, { ...options, loaded, stageClosed: stop });
  const order = createWindowOrder(facts, windows, options.log);
  const screen = createScreen(facts, windows, order, { ...options, shown });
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
  const systemAlerts = createSystemAlerts(facts, {
    ...options,
    opened(notificationId) {
      const page = windows.stage()?.hears() ? windows.stage()?.window : options.mainWindow();
      sendToPage(page, 'overlay:alert-opened', notificationId);
    },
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
    systemAlerts,
    status,
    updateSettings(input: unknown): OverlayStatus {
      settings.update(input);
      return status();
    },
  };
}

export type OverlayParts = ReturnType<typeof createParts>;
