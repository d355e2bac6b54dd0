/*
 * Joins the overlay's facts to the view that shows a tool. Opening checks the facts, makes the
 * view on first use and writes the path back into the facts; each later change of them comes in
 * through follow, which hides, closes or ends the view. In the other direction, the view's events
 * lead to a publish, which tells the windows the tool's state and, if it differs from the last one
 * sent, the host's.
 */
import type { FactStore, Facts } from '@/main/overlay/facts';
import { toolFits } from '@/main/overlay/screen-plan';
import type { OverlayWindows } from '@/main/overlay/windows/overlay-windows';
import type { GuideHandoff } from '@/shared/guide-handoff';
import { CLOSED_TOOLS_STATUS, type ToolsHost, type ToolsStatus } from '@/shared/overlay/overlay';
import { toolByPath } from '@/shared/overlay/overlay-tools';
import { ToolsView } from './tools-view';

interface ToolsOptions {
  webOrigin: string;
  followGuide(guide: GuideHandoff): void;
  recordFeatureUse(use: { feature: string; action: string }, details?: object): void;
}

function toolsHost(facts: Facts): ToolsHost {
  return {
    opacity: facts.settings.toolsOpacity,
    path: facts.toolPath,
    shown: facts.toolOpen,
    contextAvailable: toolFits(facts),
  };
}

/** Opens the web app's tools over the game. */
export function createTools(facts: FactStore, windows: OverlayWindows, options: ToolsOptions) {
  let view: ToolsView | null = null;
  let sentHost = '';
  let countedTool: string | null = null;

  const status = (): ToolsStatus => view?.toolsStatus() ?? CLOSED_TOOLS_STATUS;

  // Called on each change of the facts, most of which may not concern the tools, so an unchanged
  // host is not sent again.
  function publishHost(now: Facts) {
    const host = toolsHost(now);
    const text = JSON.stringify(host);
    if (text === sentHost) return;
    sentHost = text;
    windows.tell('overlay:tools-host', host);
  }

  function publish() {
    windows.tell('overlay:tools-state', status());
    publishHost(facts.now());
  }

  function createView() {
    const created = new ToolsView(() => windows.widget('tools')?.window, options.webOrigin, {
      changed: publish,
      escapePressed: () => windows.widget('tools')?.releaseFocus(),
      guideFollowed: options.followGuide,
    });
    // There is no page yet: the value is only remembered, and applied once a page is ready.
    created.setOpacity(facts.now().settings.toolsOpacity);
    view = created;
    return created;
  }

  function endView() {
    if (!view) return;
    const ended = view;
    // Cleared before the page ends, because ending it publishes, and the status must be the closed
    // one by then. A view without a page stays silent, hence the publish below.
    view = null;
    ended.endPage();
    publish();
  }

  function recordToolOpened(path: string) {
    const [first = '', second] = path
      .replace(/[?#].*$/, '')
      .split('/')
      .slice(2);
    // The game comes first if there are two parts: /tools/aion-2/map gives map and aion-2, while a
    // single part is a tool without a game.
    const [tool, game] = second === undefined ? [first, undefined] : [second, first];
    const key = `${game}/${tool}`;
    if (key === countedTool) return;
    countedTool = key;
    const use = { feature: 'overlay_tool', action: 'opened' };
    options.recordFeatureUse(use, { tool, game_slug: game });
  }

  return {
    status,
    host: () => toolsHost(facts.now()),

    open(path: string): boolean {
      const { settings, user } = facts.now();
      // Refused before a view exists, so a refusal leaves no trace.
      if (settings.mode === 'off' || user === null || !toolByPath(path)) return false;
      (view ?? createView()).openTool(path);
      facts.change({ toolPath: path, toolOpen: true, asked: 'tools' });
      recordToolOpened(path);
      return true;
    },

    follow(now: Facts, before: Facts): void {
      view?.setOpacity(now.settings.toolsOpacity);
      // Opening the panel and the same tool again counts again.
      if (now.panelOpen !== before.panelOpen) countedTool = null;
      // Once the view has ended here, the steps below find none and do nothing.
      if (now.toolPath === null) endView();
      else if (before.toolOpen && !now.toolOpen) view?.closeTool();
      // Without the window around it, the page would only take memory.
      if (!windows.widget('tools')) view?.endPage();
      // The frame around it went, and comes back where it belongs.
      if (before.drawn.includes('tools') && !now.drawn.includes('tools')) view?.hide();
      publishHost(now);
    },

    /** The page around the tool has loaded, and knows nothing yet. */
    frameLoaded(): void {
      // Forgetting the last host makes the publish send it even if it hasn't changed.
      sentHost = '';
      publish();
    },

    show: (path: string, bounds: Electron.Rectangle) => view?.show(path, bounds),
    place: (bounds: Electron.Rectangle) => view?.place(bounds),
    hide: () => view?.hide(),
    setTextScale: (scale: number) => view?.setTextScale(scale),
  };
}
