import type { BrowserWindow } from 'electron';
import type { FactStore } from '@/main/overlay/facts';
import { placeBehind } from '@/main/overlay/input/foreground-window';
import { staysOnTop } from '@/main/overlay/input/overlay-topmost';
import type { OverlayWindows } from './overlay-windows';

/** Keeps the windows above the game, in their order, and the dialog behind what else is in front. */
export function createWindowOrder(
  facts: FactStore,
  windows: OverlayWindows,
  log: (event: string, fields: Record<string, unknown>) => void,
) {
  /** Windows without an entry are topmost: they are made so. */
  const topmost = new WeakMap<BrowserWindow, boolean>();
  const isTopmost = (window: BrowserWindow) => topmost.get(window) ?? true;

  function wantsTop(window: BrowserWindow) {
    const role = windows.widget('fights')?.window === window ? 'dialog' : 'hud';
    return staysOnTop(role, facts.now().front.kind);
  }

  /** A window inside the game belongs to the game's own order. */
  function onDesktop() {
    const toolbar = windows.widget('toolbar');
    return windows.live().filter((window) => !(toolbar?.inGame && toolbar.window === window));
  }

  function demote(window: BrowserWindow) {
    if (isTopmost(window)) {
      window.setAlwaysOnTop(false);
      topmost.set(window, false);
    }
    const front = facts.now().front.window;
    if (front && window.isVisible()) placeBehind(window, front.handle);
  }

  return {
    isTopmost,

    /** With `moved`, another window is in front, and what lay behind the last one has to follow. */
    keep(moved: boolean): void {
      for (const window of onDesktop()) {
        const wanted = wantsTop(window);
        if (wanted === isTopmost(window)) {
          if (moved && !wanted && window.isVisible()) demote(window);
        } else if (wanted) {
          window.setAlwaysOnTop(true, 'screen-saver');
          topmost.set(window, true);
        } else {
          demote(window);
        }
      }
    },

    /** Each raised window ends above those before it: the stage lowest, the tools highest. */
    restore(reason: string): void {
      if (process.platform !== 'win32') return;
      const visible = onDesktop().filter((window) => window.isVisible());
      if (visible.length === 0) return;
      const raised = visible.filter(wantsTop);
      for (const window of visible) {
        if (!raised.includes(window)) {
          demote(window);
          continue;
        }
        window.setAlwaysOnTop(true, 'screen-saver');
        window.moveTop();
        topmost.set(window, true);
      }
      const { front, game } = facts.now();
      log('overlay-window-order', {
        reason,
        windows: raised.map(({ webContents }) => windows.nameOf(webContents.id)),
        behind: visible.length - raised.length,
        foreground: front.kind,
        game: game?.id ?? null,
      });
    },
  };
}

export type WindowOrder = ReturnType<typeof createWindowOrder>;
