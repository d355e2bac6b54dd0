import {
  gameStillRunning,
  gamesSideBySide,
  type RunningGame,
  runningGame,
  warcraftForeverPresence,
} from '@/main/games/running-games';
import { supportedGameRunning } from '@/shared/overlay/overlay';
import type { FactStore, Facts } from './facts';

const GAME_CHECK_MS = 5000;
const IDLE_SCAN_MS = process.platform === 'win32' ? 15_000 : 5000;
const LIBRARY_RESCAN_MS = 60_000;
const PRESENCE_RESCAN_MS = 60_000;
const GAME_STARTUP_HOLD_MS = 60_000;
/** So late a game may be noticed: beside one from a store, or on a machine that is busy loading it. */
const NOTICED_LATE_MS = 60_000;

const detection = { gameStillRunning, gamesSideBySide, runningGame, warcraftForeverPresence };

const sameGame = (one: RunningGame | null, other: RunningGame | null) =>
  one?.label === other?.label && one?.pids.join() === other?.pids.join();

interface GamesWatchOptions {
  /** Hears when a supported game starts or ends; absent where nobody needs to know. */
  supportedGameChanged?(running: boolean): void;
  /** The player's character has come into the world in the last so many milliseconds. */
  inWorld(withinMs: number): boolean;
  recordFeatureUse(use: { feature: string; action: string }, details?: object): void;
  /** Called after every look that came to an end. */
  looked(): void;
}

/** Keeps track of the game that is played. */
export function createGamesWatch(
  facts: FactStore,
  options: GamesWatchOptions,
  { gameStillRunning, gamesSideBySide, runningGame, warcraftForeverPresence } = detection,
) {
  let timer: NodeJS.Timeout | undefined;
  let checking = false;
  let scannedGames = false;
  let lastScanAt = Number.NEGATIVE_INFINITY;
  /** The games that may still be starting, also behind another one. */
  const startingSince = new Map<string, number>();
  let lastSupportedGameRunning: boolean | null = null;

  const isOff = () => facts.now().settings.mode === 'off';
  const isAvailable = () => facts.now().gamePresence.available;

  const gameOfProcess = (processId: number) =>
    gamesSideBySide().find(({ pids }) => pids.includes(processId));

  /** Of several games it is the one that the player turned to last, where anybody can tell. */
  async function findGame() {
    lastScanAt = performance.now();
    const first = await runningGame(facts.now().settings.games);
    const { front, presentGame } = facts.now();
    if (!front.window) return first;
    const latest = [front.window.processId, ...(presentGame?.pids ?? [])];
    return latest.map(gameOfProcess).find(Boolean) ?? first;
  }

  function rescanPeriod(known: RunningGame | null) {
    if (isOff()) return PRESENCE_RESCAN_MS;
    return known?.source === 'library' ? LIBRARY_RESCAN_MS : IDLE_SCAN_MS;
  }

  /** Only a fresh look can tell that no supported game runs any more. */
  function mayHaveEnded(known: RunningGame | null) {
    if (!options.supportedGameChanged || !isAvailable() || !lastSupportedGameRunning) return false;
    if (known?.id) return false;
    return Boolean(facts.now().presentGame?.id) || warcraftForeverPresence() === 'closed';
  }

  function recordGameDetected({ source, label }: RunningGame) {
    if (source === 'simulated') return;
    const use = { feature: 'overlay_game', action: 'detected' };
    // What else players play is their business.
    const game = source === 'known' ? label : null;
    options.recordFeatureUse(use, { detection: source, game });
  }

  /** Notes the game that was found, or that nobody can tell which one runs. */
  function note(found: RunningGame | null, available: boolean) {
    const { presentGame: known } = facts.now();
    facts.change({
      presentGame: sameGame(found, known) ? known : found,
      gamePresence: {
        available,
        runningGameId: found?.id ?? null,
        warcraftForever: available ? warcraftForeverPresence() : 'unknown',
      },
      startingUp: found !== null && startingSince.has(found.label),
    });
  }

  function reportSupportedGame(scanned: boolean) {
    if (!options.supportedGameChanged || !isAvailable()) return;
    const { gamePresence } = facts.now();
    const running = supportedGameRunning(gamePresence);
    const surelyEnded = scanned && gamePresence.warcraftForever === 'closed';
    if (lastSupportedGameRunning && !running && !surelyEnded) return;
    const before = lastSupportedGameRunning;
    lastSupportedGameRunning = running;
    if (before !== null && before !== running) options.supportedGameChanged(running);
  }

  async function check() {
    if (checking) return;
    checking = true;
    try {
      const { presentGame } = facts.now();
      const known = presentGame && gameStillRunning(presentGame) ? presentGame : null;
      // Due with the check that is nearest to its time: one that comes a little early would miss it.
      const due = performance.now() - lastScanAt >= rescanPeriod(known) - GAME_CHECK_MS / 2;
      const scans = due || mayHaveEnded(known);
      const earlier = gamesSideBySide().flatMap(({ pids }) => pids);
      const found = scans ? await findGame() : known;
      if (!timer) return;

      const served = isOff() ? null : found;
      if (served && served.label !== facts.now().game?.label) recordGameDetected(served);
      // A game that was there before the app has been played for a while, and so has one of which only
      // a second client opened or closed.
      for (const { label, pids } of gamesSideBySide())
        if (scannedGames && !pids.some((pid) => earlier.includes(pid)))
          startingSince.set(label, performance.now());
      scannedGames = true;
      note(found, scans || isAvailable());
      options.looked();
      reportSupportedGame(scans);
    } catch (error) {
      if (!timer) return;
      note(facts.now().presentGame, false);
      console.warn('[overlay] game check failed', error);
    } finally {
      checking = false;
    }
  }

  return {
    start(): () => void {
      timer = setInterval(check, GAME_CHECK_MS).unref();
      void check();
      return () => {
        clearInterval(timer);
        timer = undefined;
      };
    },

    /** Looks for a game right now; for changed settings. */
    async rescan(): Promise<void> {
      const found = await findGame().catch(() => undefined);
      if (!timer) return;
      if (found === undefined) note(facts.now().presentGame, false);
      else note(found, true);
    },

    /** Serves the game that the player turns to, when several are open. */
    followFront({ front, presentGame }: Facts): void {
      const turnedTo = front.window && gameOfProcess(front.window.processId);
      if (turnedTo && turnedTo.label !== presentGame?.label) note(turnedTo, isAvailable());
    },

    /** The overlay waits until the player is in the world, but no longer than a minute. */
    endStartup({ game }: Facts): void {
      // Who turns the overlay on wants to see it.
      if (isOff()) startingSince.clear();
      const since = game && startingSince.get(game.label);
      if (!since) return;
      const heldMs = performance.now() - since;
      if (heldMs < GAME_STARTUP_HOLD_MS && !options.inWorld(heldMs + NOTICED_LATE_MS)) return;
      startingSince.delete(game.label);
      facts.change({ startingUp: false });
    },
  };
}
