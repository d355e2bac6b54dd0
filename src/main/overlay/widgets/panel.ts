import type { FactStore, Facts } from '@/main/overlay/facts';
import { screenPlan } from '@/main/overlay/screen-plan';
import type { OverlayWindows } from '@/main/overlay/windows/overlay-windows';
import { followOverwolfPanel, type InGamePanel } from './overwolf-panel';

/** The toolbar's page answers when its panel has opened or closed, which takes a moment. */
const ANSWER_MS = 10_000;

export function showsWarcraft({ game }: Facts): boolean {
  return game?.label.toLowerCase().includes('warcraft') ?? false;
}

/** The panel that the toolbar opens over the game, or inside of it where the game lets it in. */
export function createPanel(
  facts: FactStore,
  windows: Pick<OverlayWindows, 'widget'>,
  recordFeatureUse: (use: { feature: string; action: string }) => void,
) {
  const toolbar = () => windows.widget('toolbar');
  /** What the toolbar's page has to be asked as soon as it can hear it. */
  let request: (() => void) | null = null;
  let unanswered: NodeJS.Timeout | undefined;
  /** The game that the toolbar was last sent into. */
  let presentedIn: string | null = null;
  let refresh: (() => void) | null = null;

  function ask(tell: () => void) {
    request = tell;
    facts.change({ panelAsked: facts.now().panelAsked || !facts.now().panelOpen });
  }

  /** Without an answer, what the page has drawn would stay over everything for good. */
  function awaitAnswer() {
    clearTimeout(unanswered);
    unanswered = setTimeout(() => {
      if (toolbar()?.drawn()) toolbar()?.restartPage();
      close();
    }, ANSWER_MS).unref();
  }

  function setOpen(open: boolean): void {
    // A page that has just loaded says that its panel is closed, and is asked for it only then.
    if (!open && request) return;
    clearTimeout(unanswered);
    const opens = open && !facts.now().panelOpen;
    if (opens) recordFeatureUse({ feature: 'overlay_panel', action: 'opened' });
    facts.change({
      panelOpen: open,
      panelAsked: open && facts.now().panelAsked,
      ...(opens && { asked: 'toolbar' }),
    });
  }

  function close(): void {
    request = null;
    toolbar()?.send('overlay:close-panel');
    setOpen(false);
  }

  function gameChanged(panel: InGamePanel | null) {
    const before = facts.now().inGamePanel;
    facts.change({ inGamePanel: panel });
    if (panel?.key !== before?.key) close();
  }

  function follow(now: Facts, before: Facts) {
    const wasOff = before.settings.mode === 'off';
    if ((now.settings.mode === 'off') !== wasOff) refresh?.();

    const { inGamePanel } = now;
    const game = inGamePanel?.key ?? null;
    if (game !== presentedIn && toolbar()) {
      presentedIn = game;
      void toolbar()?.presentInGame(inGamePanel);
    }

    const allowed = screenPlan(now).allowed.includes('toolbar');
    if (!allowed && (now.panelOpen || now.panelAsked)) close();
    const tell = now.panelReady ? request : null;
    // Nobody waits for the panel any longer, such as a player who has signed out.
    if (tell || !(now.panelAsked || now.panelOpen)) request = null;
    tell?.();
  }

  return {
    follow,
    setOpen,

    /** The game's own panel is followed until the app ends; the stop forgets what it said. */
    start(): () => void {
      let running = true;
      refresh = followOverwolfPanel({
        enabled: () => running && facts.now().settings.mode !== 'off',
        changed: (panel) => {
          if (running) gameChanged(panel);
        },
        dismissed: close,
      });
      return () => {
        running = false;
        refresh = null;
        presentedIn = null;
        clearTimeout(unanswered);
        facts.change({ inGamePanel: null });
      };
    },

    toggle(): void {
      const { settings, user, toolbarInGame, inGamePanel } = facts.now();
      if (settings.mode === 'off' || user === null) return;
      if (toolbarInGame && !inGamePanel?.focused) return;
      ask(() => toolbar()?.send('overlay:toggle-panel'));
      awaitAnswer();
    },

    openTradeBoard(code: string): void {
      if (!showsWarcraft(facts.now())) return;
      // A panel that is open has nothing to answer.
      if (!facts.now().panelOpen) awaitAnswer();
      ask(() => toolbar()?.send('overlay:trade-code', code));
    },
  };
}
