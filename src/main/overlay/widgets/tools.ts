import type {
  OverlayOperations,
  OverlayState,
  ToolsOperations,
} from '@/main/overlay/overlay-state';
import { CLOSED_TOOLS_STATUS } from '@/shared/overlay/overlay';
import { toolByPath, toolGameNamed } from '@/shared/overlay/overlay-tools';
import { ToolsView } from './tools-view';

/** Opens the web app's tools over the game. */
export function createTools(state: OverlayState, operations: OverlayOperations): ToolsOperations {
  const { options, widgets } = state;
  let view: ToolsView | null = null;
  /** The game whose tools the toolbar lists while none runs. */
  let chosenGame: string | null = null;
  let sentHost = '';
  let countedTool: string | null = null;

  const toolsStatus = () => view?.toolsStatus() ?? CLOSED_TOOLS_STATUS;

  function toolsHost() {
    const { path, open } = toolsStatus();
    const game = state.game ? (toolGameNamed(state.game.label)?.slug ?? null) : chosenGame;
    return {
      opacity: state.settings.toolsOpacity,
      path,
      shown: open,
      contextAvailable: path !== null && path.split('/')[2] === game,
    };
  }

  function publishToolsHost() {
    const host = toolsHost();
    const text = JSON.stringify(host);
    if (text === sentHost) return;
    sentHost = text;
    for (const id of ['toolbar', 'tools'] as const)
      widgets.get(id)?.send('overlay:tools-host', host);
  }

  function publishTools() {
    const status = toolsStatus();
    for (const id of ['toolbar', 'tools'] as const)
      widgets.get(id)?.send('overlay:tools-state', status);
    publishToolsHost();
  }

  function endView() {
    const ended = view;
    view = null;
    ended?.destroy();
    operations.destroyWidget('tools');
  }

  function closeTool() {
    if (!view?.toolsStatus().open) return;
    view.closeTool();
    operations.apply();
    widgets.get('tools')?.holdKeyboard(false);
  }

  function createView() {
    const widget = operations.createWidget('tools', {
      load() {
        sentHost = '';
        publishTools();
      },
      gone: () => view?.hide(),
    });
    widget.window.on('close', closeTool);
    const created = new ToolsView(widget.window, options.webOrigin, {
      changed: publishTools,
      escapePressed: () => widget.releaseFocus(),
      guideFollowed: options.followGuide,
    });
    created.setOpacity(state.settings.toolsOpacity);
    view = created;
    operations.fitDisplay();
    return created;
  }

  function recordToolOpened(path: string) {
    const [first = '', second] = path
      .replace(/[?#].*$/, '')
      .split('/')
      .slice(2);
    const [tool, game] = second === undefined ? [first, undefined] : [second, first];
    const key = `${game}/${tool}`;
    if (key === countedTool) return;
    countedTool = key;
    options.recordFeatureUse(
      { feature: 'overlay_tool', action: 'opened' },
      { tool, game_slug: game },
    );
  }

  return {
    openTool(path) {
      const allowed = state.settings.mode !== 'off' && options.sessionUser() !== null;
      if (!allowed || !toolByPath(path)) return false;
      (view ?? createView()).openTool(path);
      const widget = widgets.get('tools');
      widget?.holdKeyboard(true);
      operations.apply();
      if (widget?.visible()) widget.takeFocus();
      recordToolOpened(path);
      return true;
    },

    closeTool,
    publishTools,
    toolsHost,
    publishToolsHost,
    toolsStatus,

    toolWanted() {
      const { shown, contextAvailable } = toolsHost();
      return shown && contextAvailable;
    },

    showTool: (path, bounds) => view?.show(path, bounds),
    placeTool: (bounds) => view?.place(bounds),
    hideTool: () => view?.hide(),
    setToolsOpacity: (percent) => view?.setOpacity(percent),
    setToolsTextScale: (scale) => view?.setTextScale(scale),

    setToolsContext(gameSlug) {
      chosenGame = gameSlug;
      operations.apply();
    },

    forgetCountedTool() {
      countedTool = null;
    },

    destroyTools() {
      endView();
      chosenGame = null;
      publishTools();
    },
  };
}
