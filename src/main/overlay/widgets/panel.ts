import type {
  InGamePanel,
  OverlayOperations,
  OverlayState,
  PanelOperations,
} from '@/main/overlay/overlay-state';
import { followOverwolfPanel } from './overwolf-panel';

/** The toolbar's page answers when its panel has opened or closed, which takes a moment. */
const ANSWER_MS = 10_000;

/** The panel that the toolbar opens over the game, or inside of it where the game lets it in. */
export function createPanel(state: OverlayState, operations: OverlayOperations): PanelOperations {
  const { options, widgets } = state;
  const toolbar = () => widgets.get('toolbar');
  let refresh: (() => void) | null = null;
  let unanswered: NodeJS.Timeout | undefined;

  /** Lets the toolbar show, wherever it is, until its page has closed the panel again. */
  function holdPanel() {
    if (state.panelOpen) return;
    state.panelHold = true;
    operations.apply();
  }

  /** Without an answer, what the page has drawn would stay over everything for good. */
  function awaitAnswer() {
    clearTimeout(unanswered);
    unanswered = setTimeout(() => {
      if (toolbar()?.drawn()) toolbar()?.restartPage();
      closePanel();
    }, ANSWER_MS).unref();
  }

  function setPanelOpen(open: boolean) {
    clearTimeout(unanswered);
    if (!open && state.panelHold) {
      state.panelHold = false;
      queueMicrotask(() => operations.apply());
    }
    const widget = toolbar();
    if (!widget || open === state.panelOpen) return;
    state.panelOpen = open;
    operations.forgetCountedTool();
    if (open) options.recordFeatureUse({ feature: 'overlay_panel', action: 'opened' });
    if (widget.inGame) widget.holdKeyboard(open);
    else if (open) widget.takeFocus();
    else widget.releaseFocus();
  }

  function closePanel() {
    toolbar()?.send('overlay:close-panel');
    setPanelOpen(false);
  }

  function showsWarcraft() {
    const label = state.game?.label ?? '';
    return state.settings.mode !== 'off' && label.toLowerCase().includes('warcraft');
  }

  async function presentOverwolfPanel(panel: InGamePanel | null) {
    const widget = toolbar();
    if (!widget) return;
    const sameGame = panel?.key === state.inGamePanel?.key;
    state.inGamePanel = panel;
    if (!sameGame || !panel?.focused) closePanel();
    if (!sameGame) await widget.presentInGame(panel);
    if (widget !== toolbar()) return;
    operations.fitDisplay();
    operations.apply();
  }

  return {
    followInGamePanel() {
      refresh = followOverwolfPanel({
        enabled: () => state.settings.mode !== 'off' && toolbar() !== undefined,
        changed: (panel) => void presentOverwolfPanel(panel),
        dismissed: closePanel,
      });
      return () => {
        clearTimeout(unanswered);
        refresh = null;
        state.inGamePanel = null;
      };
    },

    refreshInGamePanel: () => refresh?.(),

    togglePanel() {
      if (state.settings.mode === 'off') return;
      if (toolbar()?.inGame && !state.inGamePanel?.focused) return;
      holdPanel();
      toolbar()?.send('overlay:toggle-panel');
      awaitAnswer();
    },

    setPanelOpen,
    closePanel,

    openTradeBoard(code) {
      if (!showsWarcraft()) return;
      // A panel that is open has nothing to answer.
      if (!state.panelOpen) awaitAnswer();
      holdPanel();
      toolbar()?.send('overlay:trade-code', code);
    },

    showsWarcraft,
  };
}
