import { type BrowserWindow, screen } from 'electron';
import type { FactStore } from '@/main/overlay/facts';
import { type OverlayWindows, windowPlace } from '@/main/overlay/windows/overlay-windows';
import type { WidgetWindow } from '@/main/overlay/windows/widget-window';
import { hasLivePage } from '@/main/system/page-push';
import type { OverlayWindow } from '@/shared/channels/channel';
import type { DisplayRect, OverlayWidget } from '@/shared/overlay/overlay';
import { type PointerReport, pointerReportBudget } from '@/shared/overlay/overlay-pointer-report';
import { TIMER_GROUPS } from '@/shared/readings/aion2-own-timers';
import { inputChildState } from './foreground-window';

const INPUT_WATCH_MS = 1000;
/** How long the last sign of the pointer counts. */
const POINTER_FRESH_MS = 2 * INPUT_WATCH_MS;
const INPUT_LOST_TICKS = 3;
const MOST_RECOVERIES = 2;

/** Why a window is taken for deaf, and how long at least lies between two attempts to cure it. */
const RECOVERY_GAP_MS = {
  /** The pointer moves over it and its page sees nothing. */
  deaf: 20_000,
  /** Its page sees the pointer, but presses don't arrive. */
  presses: 5000,
};

type Cause = keyof typeof RECOVERY_GAP_MS;

interface WidgetInput {
  /** Looks in a row at which the pointer had moved over a silent widget. */
  ticks: number;
  recoveries: number;
  recoveredAt: number;
  cause: Cause | null;
}

const WATCHED_WIDGETS: readonly OverlayWidget[] = [
  'toolbar',
  'meter',
  'hps',
  ...TIMER_GROUPS,
  'farming',
  'fights',
];

interface Point {
  x: number;
  y: number;
}

function isInside({ x, y }: Point, area: DisplayRect) {
  const inside = (at: number, start: number, size: number) => at >= start && at < start + size;
  return inside(x, area.x, area.width) && inside(y, area.y, area.height);
}

function cursorPlace() {
  const { x, y } = screen.getCursorScreenPoint();
  return [x, y];
}

interface InputWatchOptions {
  mainWindow(): BrowserWindow | null;
  log(event: string, fields: Record<string, unknown>): void;
  /** A window lies behind another program, where it can't expect to hear the mouse. */
  isBehind(window: BrowserWindow): boolean;
  /** Shows a window anew, or replaces it. */
  revive(id: OverlayWidget, rebuild: boolean): void;
}

/**
 * Windows over a game now and then stop hearing the mouse. This notices it, shows such a window
 * anew and, when that doesn't help, replaces it.
 */
export function createInputWatch(
  facts: FactStore,
  windows: OverlayWindows,
  { mainWindow, log, isBehind, revive }: InputWatchOptions,
) {
  const inputs = new Map<OverlayWidget, WidgetInput>();
  const budgets = new Map<OverlayWindow, ReturnType<typeof pointerReportBudget>>();
  const pointerSeenAt = new Map<number, number>();
  let lastCursor: Point | null = null;
  let cursorMovedAt = Number.NEGATIVE_INFINITY;

  function inputOf(id: OverlayWidget): WidgetInput {
    const known = inputs.get(id);
    if (known) return known;
    const input = { ticks: 0, recoveries: 0, recoveredAt: Number.NEGATIVE_INFINITY, cause: null };
    inputs.set(id, input);
    return input;
  }

  const seenAt = (pageId: number | null) =>
    pointerSeenAt.get(pageId ?? -1) ?? Number.NEGATIVE_INFINITY;

  function recover(id: OverlayWidget, widget: WidgetWindow, cause: Cause) {
    if (widget.inGame) return;
    const input = inputOf(id);
    const now = performance.now();
    if (cause !== input.cause) input.recoveries = 0;
    if (input.recoveries >= MOST_RECOVERIES) return;
    if (now - input.recoveredAt < RECOVERY_GAP_MS[cause]) return;
    const rebuild = input.recoveries > 0;
    Object.assign(input, { recoveries: input.recoveries + 1, cause, recoveredAt: now });
    const stage = windows.stage();
    log('overlay-input-lost', {
      window: id,
      cause,
      action: rebuild ? 'rebuilt' : 'shown-again',
      inputChild: inputChildState(widget.window),
      cursor: cursorPlace(),
      at: windowPlace(widget.window),
      stage: stage?.mouse() ?? 'hidden',
      stageAt: windowPlace(stage?.window),
      fightsOpen: facts.now().dialogOpen,
      toolsOpen: windows.widget('tools')?.visible() ?? false,
      game: facts.now().game?.id ?? null,
    });
    revive(id, rebuild);
  }

  const hears = (widget: WidgetWindow) =>
    performance.now() - seenAt(widget.senderId()) < POINTER_FRESH_MS;

  /** Whether another window has the mouse here: one that lies above, or one that says so. */
  function isCovered(widget: WidgetWindow, cursor: Point) {
    const ordered = windows.widgets();
    return ordered.some((other, place) => {
      if (other === widget || !other.visible() || isBehind(other.window)) return false;
      if (!isInside(cursor, other.window.getBounds())) return false;
      return place > ordered.indexOf(widget) || hears(other);
    });
  }

  function watchWidget(id: OverlayWidget, cursor: Point, moved: boolean) {
    const widget = windows.widget(id);
    const input = inputOf(id);
    if (!widget?.visible() || widget.inGame || isBehind(widget.window)) {
      input.ticks = 0;
      return;
    }
    if (hears(widget)) {
      input.ticks = 0;
      if (input.cause !== 'presses') input.recoveries = 0;
      return;
    }
    if (!isInside(cursor, widget.window.getBounds()) || isCovered(widget, cursor)) input.ticks = 0;
    else if (moved) input.ticks += 1;
    if (input.ticks < INPUT_LOST_TICKS) return;
    input.ticks = 0;
    recover(id, widget, 'deaf');
  }

  function watchPointer() {
    const cursor = screen.getCursorScreenPoint();
    const moved = lastCursor !== null && (lastCursor.x !== cursor.x || lastCursor.y !== cursor.y);
    lastCursor = cursor;
    if (moved) cursorMovedAt = performance.now();
    for (const id of WATCHED_WIDGETS) watchWidget(id, cursor, moved);
  }

  /** The watched widget that a page belongs to. */
  function watchedWidget(pageId: number) {
    return WATCHED_WIDGETS.find((id) => windows.widget(id)?.senderId() === pageId);
  }

  return {
    /** Returns its stop. */
    start(): () => void {
      const timer = setInterval(watchPointer, INPUT_WATCH_MS).unref();
      return () => clearInterval(timer);
    },

    /** Windows that were given up get another chance. */
    retryRecoveries(): void {
      for (const input of inputs.values())
        if (input.recoveries >= MOST_RECOVERIES) input.recoveries = 0;
    },

    pointerSeen: (pageId: number) => void pointerSeenAt.set(pageId, performance.now()),

    pointerInside(pageId: number): boolean {
      const window = [...windows.live(), mainWindow()].find(
        (known) => hasLivePage(known) && known.webContents.id === pageId,
      );
      if (!window?.isVisible()) return false;
      const toolbar = windows.widget('toolbar');
      if (toolbar?.inGame && toolbar.window === window) return true;
      if (cursorMovedAt - seenAt(pageId) > POINTER_FRESH_MS) return false;
      return isInside(screen.getCursorScreenPoint(), window.getBounds());
    },

    /** A widget's page noticed presses that never reached it. */
    pressesLost(pageId: number): void {
      const id = watchedWidget(pageId);
      const widget = id && windows.widget(id);
      if (widget) recover(id, widget, 'presses');
    },

    logPointer(pageId: number, report: PointerReport): void {
      const name = windows.nameOf(pageId);
      if (!name) return;
      const pressed = report.kind === 'down' && report.button === 0 && watchedWidget(pageId);
      if (pressed) Object.assign(inputOf(pressed), { recoveries: 0, cause: null });

      const budget = budgets.get(name) ?? pointerReportBudget();
      budgets.set(name, budget);
      if (!budget()) return;
      const stage = windows.stage();
      const placeOf = (id: OverlayWidget) => windowPlace(windows.widget(id)?.window);
      log('overlay-pointer', {
        window: name,
        ...report,
        cursor: cursorPlace(),
        stage: stage?.mouse() ?? 'hidden',
        stageAt: windowPlace(stage?.window),
        toolbarAt: placeOf('toolbar'),
        meterAt: placeOf('meter'),
        dialogAt: placeOf('fights'),
      });
    },
  };
}
