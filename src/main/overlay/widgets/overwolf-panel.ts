import { app, type BrowserWindow, type BrowserWindowConstructorOptions } from 'electron';
import { type HostPackages, hostPackages } from '@/main/system/overwolf-host';
import type { DisplayRect } from '@/shared/overlay/overlay';
import { isRecord } from '@/shared/value-rules';

/** What an injected game offers the window that lives in it. */
export interface PanelSession {
  /** Names one run of one game. */
  key: string;
  createWindow(options: BrowserWindowConstructorOptions): Promise<BrowserWindow>;
  /** Takes the keyboard and the mouse from the game, and gives them back. */
  holdInput(): void;
  releaseInput(): void;
  /** Whether the game took its input back from this panel. */
  lostExclusiveInput(): boolean;
}

export interface InGamePanel extends PanelSession {
  /** The game's picture, with its top left corner at 0, 0. */
  viewport: DisplayRect;
  focused: boolean;
}

/** The host's classes of the games that the panel can live in. */
const GAME_IDS = [765, 21_630, 24_690, 28_260];

interface HostGame {
  classId: number;
  id: number;
  supported?: boolean;
  type?: string;
  processInfo?: { pid?: number; isElevated?: boolean };
}

interface HostGameWindow {
  size: { width: number; height: number };
  focused: boolean;
}

interface HostInput {
  canInterceptInput: boolean;
  exclusiveMode: boolean;
}

interface Decision {
  inject(): void;
  dismiss(): void;
}

/** The host's package that draws inside of games. */
export interface OverlayApi {
  on(event: string, listener: (...details: unknown[]) => void): unknown;
  registerGames(games: { gamesIds: number[]; all: boolean }): unknown;
  requestGameInjection(classId: number): Promise<unknown>;
  createWindow(options: object): Promise<{ window: BrowserWindow }>;
  getActiveGameInfo():
    | { gameInfo?: HostGame; gameWindowInfo?: HostGameWindow; gameInputInfo?: HostInput }
    | null
    | undefined;
  enterExclusiveMode(): void;
  exitExclusiveMode(): void;
}

const OPERATIONS = [
  'on',
  'registerGames',
  'requestGameInjection',
  'createWindow',
  'getActiveGameInfo',
  'enterExclusiveMode',
  'exitExclusiveMode',
];

export function isOverlayApi(value: unknown): value is OverlayApi {
  if (typeof value !== 'object' || value === null) return false;
  const offered = value as Record<string, unknown>;
  return OPERATIONS.every((operation) => typeof offered[operation] === 'function');
}

// The host names the records that an event carries but not their order: each is known by its fields.
const having =
  <Found>(field: keyof Found & string) =>
  (details: unknown[]) =>
    details.find((detail) => isRecord(detail) && detail[field] !== undefined) as Found | undefined;
const gameOf = having<HostGame>('classId');
const windowOf = having<HostGameWindow>('size');
const inputOf = having<HostInput>('exclusiveMode');
const decisionOf = having<Decision>('inject');

const keyOf = (game: HostGame | undefined) =>
  game ? `${game.id}:${game.processInfo?.pid ?? ''}` : null;

/** What one run of a game offers the window that lives in it; `name` gives each window a new one. */
export function panelSession(api: OverlayApi, key: string, name: () => string): PanelSession {
  let ownsInput = false;

  return {
    key,

    async createWindow(options: BrowserWindowConstructorOptions) {
      const { window } = await api.createWindow({
        ...options,
        name: name(),
        strictToGameWindow: true,
        passthrough: 'noPassThrough',
      });
      return window;
    },

    holdInput() {
      try {
        const { gameInfo, gameInputInfo } = api.getActiveGameInfo() ?? {};
        if (keyOf(gameInfo) !== key || !gameInputInfo) return;
        // Where input can be intercepted, the window gets it without taking it from the game.
        if (gameInputInfo.canInterceptInput !== false || gameInputInfo.exclusiveMode) return;
        api.enterExclusiveMode();
        ownsInput = true;
      } catch (error) {
        console.warn('[overwolf-panel] Could not capture game input', error);
      }
    },

    releaseInput() {
      if (!ownsInput) return;
      ownsInput = false;
      try {
        if (keyOf(api.getActiveGameInfo()?.gameInfo) === key) api.exitExclusiveMode();
      } catch (error) {
        console.warn('[overwolf-panel] Could not release game input', error);
      }
    },

    lostExclusiveInput() {
      const owned = ownsInput;
      ownsInput = false;
      return owned;
    },
  };
}

export interface PanelFollower {
  /** Whether the overlay may use the game at all. */
  enabled(): boolean;
  changed(panel: InGamePanel | null): void;
  /** The player took the input back from inside the game. */
  dismissed(): void;
}

/**
 * Follows the games that let a window in. The answer looks again, after `enabled` changed; it is
 * null where no game ever does.
 */
export function followOverwolfPanel(
  { enabled, changed, dismissed }: PanelFollower,
  packages: HostPackages | undefined = hostPackages(),
): (() => void) | null {
  if (!packages) return null;
  let connected: OverlayApi | null = null;
  let active: InGamePanel | null = null;
  let launched: HostGame | null = null;
  let injected: string | null = null;
  let disposed = false;
  let lastWindow = 0;

  const isActive = (game: HostGame | undefined) => active !== null && active.key === keyOf(game);

  function clearPanel() {
    const cleared = active;
    active = null;
    cleared?.releaseInput();
    changed(null);
  }

  function forgetGames() {
    injected = null;
    launched = null;
    clearPanel();
  }

  function update(
    api: OverlayApi,
    game: HostGame | undefined,
    window: HostGameWindow | undefined,
    focused = window?.focused === true,
  ) {
    const key = keyOf(game);
    if (key === null || key !== injected || !window?.size) return;
    const { width, height } = window.size;
    if (!(Number.isFinite(width) && Number.isFinite(height) && width >= 1 && height >= 1)) return;
    const session =
      active?.key === key
        ? active
        : panelSession(api, key, () => {
            lastWindow += 1;
            return `bv-panel-${lastWindow}`;
          });
    const viewport = { x: 0, y: 0, width: Math.round(width), height: Math.round(height) };
    active = { ...session, viewport, focused };
    if (enabled()) changed(active);
  }

  function gameEnded(game: HostGame | undefined) {
    const key = keyOf(game);
    if (key === null) return;
    if (keyOf(launched ?? undefined) === key) launched = null;
    if (injected === key) injected = null;
    if (isActive(game)) clearPanel();
  }

  function gameLaunched(details: unknown[], welcome: boolean) {
    const game = gameOf(details);
    const decision = decisionOf(details);
    const fits =
      game &&
      GAME_IDS.includes(game.classId) &&
      game.supported &&
      game.type === 'Game' &&
      !game.processInfo?.isElevated;
    if (fits && welcome) launched = game;
    if (fits && welcome && enabled()) decision?.inject();
    else decision?.dismiss();
  }

  function follow(api: OverlayApi) {
    const isCurrent = () => !disposed && api === connected;
    const on = (event: string, react: (details: unknown[]) => void) =>
      api.on(event, (...details) => {
        if (isCurrent()) react(details);
      });

    api.on('error', (...details) => console.warn('[overwolf-panel]', ...details));
    api.on('game-launched', (...details) => gameLaunched(details, isCurrent()));
    on('game-injected', (details) => {
      const game = gameOf(details);
      injected = keyOf(game);
      if (active && !isActive(game)) clearPanel();
      const { gameInfo, gameWindowInfo } = api.getActiveGameInfo() ?? {};
      if (keyOf(gameInfo) === injected) update(api, game, gameWindowInfo);
    });
    on('game-window-changed', (details) => update(api, gameOf(details), windowOf(details)));
    on('game-focus-changed', (details) => {
      const focused = details.find((detail) => typeof detail === 'boolean');
      if (isActive(gameOf(details))) update(api, gameOf(details), windowOf(details), focused);
    });
    on('game-window-destroyed', (details) => {
      if (isActive(gameOf(details))) clearPanel();
    });
    on('game-input-exclusive-mode-changed', (details) => {
      if (inputOf(details)?.exclusiveMode === false && active?.lostExclusiveInput()) dismissed();
    });
    on('game-exit', (details) => gameEnded(gameOf(details)));
    on('game-injection-error', (details) => {
      const game = gameOf(details);
      const reasons = details.filter((detail) => detail !== game);
      console.warn('[overwolf-panel] Could not render in the game', ...reasons);
      gameEnded(game);
    });
  }

  function connect() {
    const api = packages?.overlay;
    if (disposed || api === connected || !isOverlayApi(api)) return;
    if (connected) forgetGames();
    try {
      connected = api;
      follow(api);
      api.registerGames({ gamesIds: GAME_IDS, all: false });
    } catch (error) {
      console.warn('[overwolf-panel] Could not register games', error);
    }
  }

  packages.on('ready', (_event, name) => {
    if (name === 'overlay') connect();
  });
  packages.on('failed-to-initialize', (_event, name) => {
    if (name !== 'overlay' || disposed) return;
    forgetGames();
    console.warn('[overwolf-panel] Overlay package unavailable; using desktop windows.');
  });
  app.once('before-quit', () => {
    disposed = true;
    active?.releaseInput();
  });
  connect();

  return () => {
    if (!enabled()) {
      active?.releaseInput();
      changed(null);
    } else if (active) {
      changed(active);
    } else if (launched && connected) {
      connected
        .requestGameInjection(launched.classId)
        .catch((error) =>
          console.warn('[overwolf-panel] Could not activate in the running game', error),
        );
    }
  };
}
