import type { BrowserWindow } from 'electron';
import type { FactStore, Noticed } from '@/main/overlay/facts';
import { canBeSeen } from '@/main/overlay/input/foreground-window';
import { hearers } from '@/main/overlay/who-hears';
import { hasLivePage } from '@/main/system/page-push';
import type { PushChannel, Pushes } from '@/shared/channels';
import type { OverlayWindow } from '@/shared/channels/channel';
import { isTimerGroup, type OverlayWidget } from '@/shared/overlay/overlay';
import type { PageSource } from './overlay-page';
import { playersDisplay } from './players-display';
import { StageWindow } from './stage-window';
import { WidgetWindow } from './widget-window';

/** What holds no longer when a window's page has gone, even if another one takes its place. */
const LEFT: Partial<Record<OverlayWindow, Partial<Noticed>>> = {
  stage: { stageContent: false, inboxBefore: null, pointerCaptured: false },
  toolbar: { meterDocked: false, panelOpen: false, panelReady: false },
};

/** What ends with a window that the player closes, or whose page has died. */
const ENDED: Partial<Record<OverlayWindow, Partial<Noticed>>> = {
  toolbar: { panelAsked: false },
  farming: { farmingOpen: false },
  fights: { dialogOpen: false },
  tools: { toolOpen: false },
};

export interface OverlayWindowsOptions extends PageSource {
  preloadPath: string;
  /** A page has loaded, and knows nothing yet. */
  loaded(name: OverlayWindow): void;
  /** Somebody else closed the stage. */
  stageClosed(): void;
}

/** Where a window is, for the support log. */
export function windowPlace(window: BrowserWindow | null | undefined) {
  if (!window || window.isDestroyed()) return null;
  if (!window.isVisible()) return 'hidden';
  const { x, y, width, height } = window.getBounds();
  return [x, y, width, height];
}

/** The windows that exist: the stage, and the widgets above it. */
export function createOverlayWindows(facts: FactStore, options: OverlayWindowsOptions) {
  const { preloadPath, pages } = options;
  const widgets = new Map<OverlayWidget, WidgetWindow>();
  let stage: StageWindow | null = null;

  const change = (changes: Partial<Noticed> | undefined) => {
    if (changes) facts.change(changes);
  };

  function openStage() {
    const opened = new StageWindow({
      preloadPath,
      pages,
      playersDisplay: () => playersDisplay(facts.now().front),
      left: () => change(LEFT.stage),
      loaded: () => options.loaded('stage'),
      gone: () => change(LEFT.stage),
      closed() {
        if (stage === opened) options.stageClosed();
      },
    });
    stage = opened;
  }

  function openWidget(id: OverlayWidget) {
    const widget = new WidgetWindow(id, {
      preloadPath,
      pages,
      switchable: id === 'fights',
      keyboardFrom: () => facts.now().keyboardFrom.find(canBeSeen) ?? null,
      onLeft: () => change(LEFT[id]),
      onLoad: () => options.loaded(id),
      // An open tool is shown again as soon as its page is back.
      onGone: () => change(id === 'tools' ? {} : ENDED[id]),
      onClosed() {
        // The toolbar stays over a game: only its page can close the panel.
        if (id === 'toolbar') widget.send('overlay:close-panel');
        change(ENDED[id]);
      },
      onDrawn: noteDrawn,
      onMoved: () => facts.change({ toolbarInGame: widget.inGame }),
    });
    widgets.set(id, widget);
  }

  function ordered(): WidgetWindow[] {
    const timers = [...widgets.keys()].filter(isTimerGroup);
    const opened = ['farming', 'fights', 'tools'] as const;
    // The dialog, where the player begins to arrange them, lies where they are at first.
    const upper = facts.now().timersArranging ? [...opened, ...timers] : [...timers, ...opened];
    const order: OverlayWidget[] = ['toolbar', 'meter', 'hps', ...upper];
    return order.flatMap((id) => widgets.get(id) ?? []);
  }

  function noteDrawn() {
    const drawn = ordered().filter((widget) => widget.drawn());
    facts.change({ drawn: drawn.map(({ id }) => id) });
  }

  function get(name: OverlayWindow): WidgetWindow | StageWindow | null {
    return name === 'stage' ? stage : (widgets.get(name) ?? null);
  }

  function closeStage() {
    const closed = stage;
    // Its end would stop the overlay, unless it is no longer the one in use.
    stage = null;
    if (!closed || closed.window.isDestroyed()) return;
    closed.window.destroy();
    change(LEFT.stage);
  }

  function close(name: OverlayWindow) {
    if (name === 'stage') return closeStage();
    const widget = widgets.get(name);
    if (!widget) return;
    widgets.delete(name);
    widget.destroy();
    change(LEFT[name]);
    noteDrawn();
  }

  const all = () => [...(stage ? [stage] : []), ...ordered()];

  return {
    get,
    stage: () => stage,
    widget: (id: OverlayWidget) => widgets.get(id),
    /** From the lowest to the highest; timers lie in the order in which they were opened. */
    widgets: ordered,
    /** The same for all that live, the stage below the widgets. */
    live: (): BrowserWindow[] =>
      all()
        .map(({ window }) => window)
        .filter(hasLivePage),
    /** Which of them a page belongs to. */
    nameOf: (pageId: number): OverlayWindow | null =>
      all().find((known) => known.senderId() === pageId)?.id ?? null,

    open(name: OverlayWindow): void {
      if (get(name)) return;
      if (name === 'stage') openStage();
      else openWidget(name);
    },

    close,

    closeAll(): void {
      for (const id of [...widgets.keys()]) close(id);
      closeStage();
    },

    tell<Channel extends PushChannel>(channel: Channel, ...payload: Pushes[Channel]): void {
      for (const name of hearers(channel)) get(name)?.send(channel, ...payload);
    },
  };
}

export type OverlayWindows = ReturnType<typeof createOverlayWindows>;
