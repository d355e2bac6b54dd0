import { showsWarcraft } from '@/main/overlay/widgets/panel';
import { gameDisplay } from '@/main/overlay/windows/players-display';
import { sendToPage } from '@/main/system/page-push';
import type { GuideDrawing } from '@/shared/aion2-guides/snapshot';
import { isTimerGroup } from '@/shared/overlay/overlay';
import type { HiddenCubeSighting } from '@/shared/readings/hidden-cubes';
import type { Facts } from './facts';
import { createParts, type OverlayOptions } from './overlay-parts';
import { registerIpc } from './request-channels';
import { meterInToolbar, meterWanted, shownPreview } from './screen-plan';

/** Everything that is drawn over the game. It opens no window before it is started. */
export function createOverlay(options: OverlayOptions) {
  const parts = createParts(options, stop);
  const { facts, windows, foreground, games, panel, tools, feeds, hotkeys, systemAlerts } = parts;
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
      facts.follow(games.followFront),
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
    systemAlerts.clear();
    facts.change({
      user: options.sessionUser(),
      dialogOpen: false,
      farmingOpen: false,
      timersArranging: false,
      toolPath: null,
      toolOpen: false,
      toolsGame: null,
      guidePreview: null,
      inboxBefore: null,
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
    gameRuns: () => facts.now().presentGame !== null,
    gameDisplay: () => gameDisplay(facts.now().front),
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
