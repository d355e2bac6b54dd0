import { app, type BrowserWindow } from 'electron';
import {
  type FactStore,
  type Facts,
  type ForegroundKind,
  type ForegroundWindow,
  UNKNOWN_FRONT,
} from '@/main/overlay/facts';
import type { OverlayWindows } from '@/main/overlay/windows/overlay-windows';
import { sendToPage } from '@/main/system/page-push';
import { canObserveForegroundWindow, foregroundWindow, nativeHandle } from './foreground-window';

const FOREGROUND_WATCH_MS = 250;
const FOCUS_SETTLE_MS = 500;
/** The game, and what the player looked at meanwhile. */
const KEYBOARD_FROM_MAX = 4;

interface ForegroundWatchOptions {
  log(event: string, fields: Record<string, unknown>): void;
  /** The player is back in the game. */
  gameCameBack(): void;
  /** A window of the app lost the keyboard, and not to the game. */
  focusMoved(): void;
}

/**
 * Follows what the player turns to. Only Windows tells which window has the keyboard; elsewhere it
 * stays unknown.
 */
export function createForegroundWatch(
  facts: FactStore,
  windows: OverlayWindows,
  { log, gameCameBack, focusMoved }: ForegroundWatchOptions,
) {
  let focusTimer: NodeJS.Timeout | undefined;

  function kindOf({ handle, processId }: ForegroundWindow): ForegroundKind {
    if (facts.now().game?.pids.includes(processId)) return 'game';
    if (processId !== process.pid) return 'other';
    const isOurs = (window: BrowserWindow) => nativeHandle(window) === handle;
    return windows.live().some(isOurs) ? 'overlay' : 'app';
  }

  function look() {
    const { settings, front, keyboardFrom } = facts.now();
    if (settings.mode === 'off') {
      if (front !== UNKNOWN_FRONT) facts.change({ front: UNKNOWN_FRONT });
      return;
    }
    const window = foregroundWindow();
    if (!window) return;
    const kind = kindOf(window);
    const { handle, processId } = front.window ?? {};
    if (kind === front.kind && window.handle === handle && window.processId === processId) return;
    const others = keyboardFrom.filter((other) => other !== window.handle);
    facts.change({
      front: { kind, window },
      ...(kind !== 'overlay' && {
        keyboardFrom: [window.handle, ...others].slice(0, KEYBOARD_FROM_MAX),
      }),
    });
  }

  /** The pages forget what they know of the pointer, which has been elsewhere. */
  function resetInput() {
    facts.change({ pointerCaptured: false });
    for (const window of windows.live())
      if (window.isVisible()) sendToPage(window, 'overlay:input-reset');
  }

  function follow({ front, game }: Facts, { front: before }: Facts) {
    if (front === before) return;
    const left = before.kind;
    if (front.kind === 'game') {
      resetInput();
      for (const widget of windows.widgets()) widget.resumeInput();
      gameCameBack();
      log('overlay-game-foreground', { active: true, game: game?.id ?? null });
    } else if (front.kind === 'other' && left !== 'other' && left !== 'unknown') {
      resetInput();
      log('overlay-game-foreground', { active: false, left, game: game?.id ?? null });
    }
  }

  function appWindowBlurred() {
    clearTimeout(focusTimer);
    focusTimer = setTimeout(() => {
      const before = facts.now().front;
      look();
      const { front } = facts.now();
      if (front === before || front.kind !== 'game') focusMoved();
    }, FOCUS_SETTLE_MS).unref();
  }

  return {
    /** Every decision about the windows and the keys rests on a fresh look: follow this first. */
    look,
    /** What the windows' pages need to hear of it comes after the windows themselves. */
    follow,

    start(): () => void {
      const timer = canObserveForegroundWindow()
        ? setInterval(look, FOREGROUND_WATCH_MS).unref()
        : undefined;
      app.on('browser-window-blur', appWindowBlurred);
      return () => {
        clearInterval(timer);
        clearTimeout(focusTimer);
        app.off('browser-window-blur', appWindowBlurred);
        facts.change({ front: UNKNOWN_FRONT });
      };
    },
  };
}
