import { type BrowserWindow, screen } from 'electron';
import type { FactStore, Facts } from '@/main/overlay/facts';
import { screenPlan } from '@/main/overlay/screen-plan';
import { hasLivePage } from '@/main/system/page-push';
import { OVERLAY_WINDOWS, type OverlayWindow } from '@/shared/channels/channel';
import { MINUTE_MS, stopwatch } from '@/shared/clock';
import { gameFeatures, isTimerGroup, type OverlayWidget } from '@/shared/overlay/overlay';
import type { OverlayWindows } from './overlay-windows';
import type { WindowOrder } from './window-order';

/** The keyboard is meant for what opens at once, not for what turns up minutes later. */
const ASKED_MS = 10_000;

/** Without a game, a window that could not show for this long gives its memory back. */
const REST_MS = 5 * MINUTE_MS;

/** The widgets that the player has opened and may be typing into. */
function openedWidgets({ panelOpen, farmingOpen, dialogOpen, toolOpen }: Facts): OverlayWidget[] {
  const open = { toolbar: panelOpen, farming: farmingOpen, fights: dialogOpen, tools: toolOpen };
  return (Object.keys(open) as (keyof typeof open)[]).filter((id) => open[id]);
}

/** Whether a widget that has a window is still of any use. */
function isNeeded(id: OverlayWidget, { healingWindow, timerWindows, toolPath }: Facts) {
  if (isTimerGroup(id)) return timerWindows.includes(id);
  if (id === 'hps') return healingWindow;
  return id !== 'tools' || toolPath !== null;
}

interface ScreenOptions {
  mainWindow(): BrowserWindow | null;
  /** Hears of every widget that has come on screen. */
  shown(id: OverlayWidget): void;
}

/** Brings the windows in line with the plan. Nothing else shows or hides them or moves the keyboard. */
export function createScreen(
  facts: FactStore,
  windows: OverlayWindows,
  order: WindowOrder,
  { mainWindow, shown }: ScreenOptions,
) {
  let lapse: NodeJS.Timeout | undefined;
  /** For how long each window has been of no use. */
  const resting = new Map<OverlayWindow, () => number>();
  /** Something has come on screen since the windows were put in order. */
  let appeared = false;

  const onScreen = () => windows.live().some((window) => window.isVisible());
  const placeStage = () =>
    windows.stage()?.chooseDisplay(facts.now().guidePreview?.calibration.displayId);

  /** The windows whose pages have work to do even if nobody may see them. */
  function atWork(
    { user, settings, game, inGamePanel }: Facts,
    allowed: readonly OverlayWindow[],
  ): Partial<Record<OverlayWindow, boolean>> {
    const { eventTimers } = gameFeatures(game?.id ?? null);
    return {
      // Alerts come without a game as well, and on macOS without the page that tells of them then. Of
      // a game's events only the stage tells, wherever its player is.
      stage:
        user !== null &&
        settings.systemNotifications &&
        (eventTimers || !hasLivePage(mainWindow())),
      // A game takes its time to let the toolbar in: a panel that is asked for meanwhile opens outside.
      // Without a game, only the toolbar knows for which one the player wants to see tools.
      toolbar: inGamePanel !== null || allowed.includes('tools'),
    };
  }

  /** A page costs some 30 MB, so there is none before its window may show, and none long after. */
  function openWindows(now: Facts, allowed: readonly OverlayWindow[]) {
    const working = atWork(now, allowed);
    for (const name of OVERLAY_WINDOWS) {
      const wanted = allowed.includes(name) || working[name];
      if (wanted) windows.open(name);
      if (wanted || now.game || !windows.get(name)) resting.delete(name);
      else if (!resting.has(name)) resting.set(name, stopwatch());
      else if (resting.get(name)!() > REST_MS) windows.close(name);
    }
    for (const { id } of windows.widgets()) if (!isNeeded(id, now)) windows.close(id);
  }

  function placeWidgets({ inGamePanel }: Facts) {
    const home = screen.getPrimaryDisplay().bounds;
    const displays = screen.getAllDisplays().map(({ bounds }) => bounds);
    for (const widget of windows.widgets()) {
      if (widget.inGame && inGamePanel) widget.setDisplay(inGamePanel.viewport);
      else widget.setDisplay(home, displays);
    }
  }

  function moveKeyboard(now: Facts, before: Facts, keyboard: OverlayWidget | null) {
    const open = openedWidgets(now);
    for (const id of openedWidgets(before))
      if (!open.includes(id)) windows.widget(id)?.releaseFocus();

    if (now.asked !== before.asked) {
      clearTimeout(lapse);
      if (now.asked) lapse = setTimeout(() => facts.change({ asked: null }), ASKED_MS).unref();
    }
    if (!keyboard) return;
    windows.widget(keyboard)?.takeFocus();
    facts.change({ asked: null });
  }

  function showStage(isShown: boolean, { pointerCaptured }: Facts) {
    const stage = windows.stage();
    if (isShown) {
      if (stage?.show(pointerCaptured)) appeared = true;
      return;
    }
    stage?.hide();
    if (pointerCaptured) facts.change({ pointerCaptured: false });
  }

  function show(now: Facts, before: Facts) {
    const plan = screenPlan(now);
    openWindows(now, plan.allowed);
    placeWidgets(now);
    // The overlay comes back on the display where the player is now.
    const returned = now.front !== before.front && now.front.kind === 'game';
    if (!onScreen() || returned || now.guidePreview !== before.guidePreview) placeStage();

    for (const widget of windows.widgets()) {
      if (!plan.shown.includes(widget.id)) {
        widget.hide();
      } else if (widget.show()) {
        appeared = true;
        shown(widget.id);
      }
    }
    showStage(plan.shown.includes('stage'), now);
    moveKeyboard(now, before, plan.keyboard);
  }

  /** Comes after the keyboard has moved, since that decides who lies above whom. */
  function arrange(now: Facts, before: Facts) {
    const turned = now.front !== before.front;
    order.keep(turned);
    if (appeared) order.restore('shown');
    else if (now.game !== before.game) order.restore('game-changed');
    else if (now.timersArranging !== before.timersArranging) order.restore('timers-arranging');
    else if (turned && now.front.kind === 'game') order.restore('game-foreground');
    appeared = false;
  }

  /** Displays come, go and change. */
  function followDisplays() {
    const moved = () => {
      placeStage();
      facts.change();
      order.restore('display-changed');
    };
    const events = ['display-added', 'display-removed', 'display-metrics-changed'] as const;
    for (const event of events) screen.on(event as 'display-added', moved);
    return () => {
      for (const event of events) screen.off(event as 'display-added', moved);
    };
  }

  return {
    start(): () => void {
      const stops = [facts.follow(show), facts.follow(arrange), followDisplays()];
      return () => {
        clearTimeout(lapse);
        for (const stop of stops) stop();
      };
    },

    /** Brings back a window that no longer hears the mouse. */
    revive(id: OverlayWidget, rebuild: boolean): void {
      const hadKeyboard = windows.widget(id)?.recoverInput(rebuild);
      // A panel has ended with the page in a window that was replaced.
      if (hadKeyboard && openedWidgets(facts.now()).includes(id)) facts.change({ asked: id });
      order.restore('input-recovered');
    },
  };
}

export type Screen = ReturnType<typeof createScreen>;
