import type {
  GamesOperations,
  OverlayOperations,
  OverlayState,
} from '@/main/overlay/overlay-state';
import {
  type GamePresence,
  gameFeatures,
  overlayStartupHold,
  supportedGameRunning,
} from '@/shared/overlay/overlay';
import {
  gameStillRunning,
  type RunningGame,
  runningGame,
  warcraftForeverPresence,
} from './running-games';

const GAME_CHECK_MS = 5000;
const IDLE_SCAN_MS = process.platform === 'win32' ? 15_000 : 5000;
const LIBRARY_RESCAN_MS = 60_000;
const PRESENCE_RESCAN_MS = 60_000;
const GAME_STARTUP_HOLD_MS = 60_000;

const detection = { gameStillRunning, runningGame, warcraftForeverPresence };

const sameGame = (one: RunningGame | null, other: RunningGame | null) =>
  one?.label === other?.label && one?.pids.join() === other?.pids.join();

/** Keeps track of the game that is played, and of the one among them that the overlay serves. */
export function createGamesWatch(
  state: OverlayState,
  operations: OverlayOperations,
  { gameStillRunning, runningGame, warcraftForeverPresence } = detection,
): GamesOperations {
  const { options } = state;
  let timer: NodeJS.Timeout | undefined;
  let checking = false;
  let available = false;
  let scannedGames = false;
  let lastScanAt = Number.NEGATIVE_INFINITY;
  let gameStartedAt: number | null = null;
  let lastSupportedGameRunning: boolean | null = null;

  const isOff = () => state.settings.mode === 'off';

  function gamePresence(): GamePresence {
    return {
      available,
      runningGameId: state.presentGame?.id ?? null,
      warcraftForever: available ? warcraftForeverPresence() : 'unknown',
    };
  }

  function findGame() {
    lastScanAt = performance.now();
    return runningGame(state.settings.games);
  }

  function rescanPeriod(known: RunningGame | null) {
    if (isOff()) return PRESENCE_RESCAN_MS;
    return known?.source === 'library' ? LIBRARY_RESCAN_MS : IDLE_SCAN_MS;
  }

  /** Only a fresh look can tell that no supported game runs any more. */
  function mayHaveEnded(known: RunningGame | null) {
    if (!options.supportedGameChanged || !available || !lastSupportedGameRunning) return false;
    if (known?.id) return false;
    return Boolean(state.presentGame?.id) || warcraftForeverPresence() === 'closed';
  }

  function recordGameDetected({ source, label }: RunningGame) {
    if (source === 'simulated') return;
    const use = { feature: 'overlay_game', action: 'detected' };
    // What players call their own games is their business.
    const game = source === 'custom' ? null : label;
    options.recordFeatureUse(use, { detection: source, game });
  }

  function serve(game: RunningGame | null, justStarted: boolean) {
    if (game && game.label !== state.game?.label) recordGameDetected(game);
    const holds = justStarted && overlayStartupHold(game?.id ?? null);
    gameStartedAt = holds ? performance.now() : null;
    state.game = game;
    state.handledForeground = null;
    const features = gameFeatures(game?.id ?? null);
    if (!features.farming) operations.closeFarming();
    if (!features.damageMeter) operations.closeTimersArrange();
    if (!isOff()) operations.registerHotkey();
  }

  function reportSupportedGame(scanned: boolean) {
    if (!options.supportedGameChanged || !available) return;
    const presence = gamePresence();
    const running = supportedGameRunning(presence);
    const surelyEnded = scanned && presence.warcraftForever === 'closed';
    if (lastSupportedGameRunning && !running && !surelyEnded) return;
    const before = lastSupportedGameRunning;
    lastSupportedGameRunning = running;
    if (before !== null && before !== running) options.supportedGameChanged(running);
  }

  async function check() {
    if (checking) return;
    checking = true;
    try {
      const { presentGame } = state;
      const known = presentGame && gameStillRunning(presentGame) ? presentGame : null;
      const due = performance.now() - lastScanAt >= rescanPeriod(known);
      const scans = due || mayHaveEnded(known);
      const found = scans ? await findGame() : known;
      if (!timer) return;
      if (scans) available = true;
      state.presentGame = found;

      const served = isOff() ? null : found;
      const changed = !sameGame(served, state.game);
      // A game that ran while the overlay was off is new to the overlay alone.
      if (changed) serve(served, scannedGames && !sameGame(served, presentGame));
      scannedGames = true;
      operations.introduceOverlay();
      operations.apply({ focusOnShow: false, reorder: changed ? 'game-changed' : null });
      reportSupportedGame(scans);
    } catch (error) {
      if (!timer) return;
      available = false;
      operations.apply({ focusOnShow: false });
      console.warn('[overlay] game check failed', error);
    } finally {
      checking = false;
    }
  }

  return {
    gamePresence,

    watchGames() {
      timer = setInterval(check, GAME_CHECK_MS).unref();
      void check();
      return () => {
        clearInterval(timer);
        timer = undefined;
      };
    },

    async rescanGames() {
      try {
        const found = await findGame();
        if (!timer) return;
        available = true;
        state.presentGame = found;
        if (!isOff()) {
          state.game = found;
          operations.registerHotkey();
        }
      } catch {
        available = false;
      }
      operations.apply();
    },

    startingUp() {
      if (gameStartedAt === null) return false;
      const expired = performance.now() - gameStartedAt >= GAME_STARTUP_HOLD_MS;
      if (expired || !overlayStartupHold(state.game?.id ?? null) || options.inWorld())
        gameStartedAt = null;
      return gameStartedAt !== null;
    },
  };
}
