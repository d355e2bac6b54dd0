import type { RunningGame } from '@/main/games/running-games';
import type { InGamePanel } from '@/main/overlay/widgets/overwolf-panel';
import type { GuideDrawing } from '@/shared/aion2-guides/snapshot';
import {
  type FarmingTab,
  type GamePresence,
  gameFeatures,
  type OverlaySettings,
  type OverlayWidget,
  overlayStartupHold,
} from '@/shared/overlay/overlay';
import { type DialogRequest, NO_DIALOG_REQUEST } from '@/shared/overlay/overlay-dialog';
import type { TimerGroup } from '@/shared/readings/aion2-own-timers';

/** A window of any program, as Windows knows it. */
export interface ForegroundWindow {
  handle: bigint;
  processId: number;
}

export type ForegroundKind = 'unknown' | 'game' | 'other' | 'overlay' | 'app';

/** What has the keyboard. Only Windows tells. */
export interface Front {
  kind: ForegroundKind;
  window: ForegroundWindow | null;
}

export const UNKNOWN_FRONT: Front = { kind: 'unknown', window: null };

/** What somebody noticed. */
export interface Noticed {
  settings: OverlaySettings;
  /** Who is signed in. */
  user: string | null;

  /** The game that runs, whether the overlay serves it or not. */
  presentGame: RunningGame | null;
  gamePresence: GamePresence;
  /** The game has just started, and its player isn't in the world yet. */
  startingUp: boolean;
  front: Front;
  /** The last windows in front that aren't the overlay's, the latest first. One gets the keyboard back. */
  keyboardFrom: readonly bigint[];

  /** The widgets whose pages draw something. */
  drawn: readonly OverlayWidget[];
  /** The stage's page has something to show. */
  stageContent: boolean;
  /** What lay in the inbox when the stage's page began to tell what comes there; null before. */
  inboxBefore: readonly string[] | null;
  /** The stage's page wants the clicks, not the game. */
  pointerCaptured: boolean;
  /** The toolbar shows the meter inside itself. */
  meterDocked: boolean;
  /** The pages want healing and these timers in windows of their own. */
  healingWindow: boolean;
  timerWindows: readonly TimerGroup[];

  /** The player wants to see the damage meter. */
  meterEnabled: boolean;
  timersArranging: boolean;
  alertsArranging: boolean;
  guidePreview: GuideDrawing | null;
  /** The player wants the panel wherever he is, not only where the toolbar shows anyway. */
  panelAsked: boolean;
  panelOpen: boolean;
  /** A game that lets the toolbar in. */
  inGamePanel: InGamePanel | null;
  /** The toolbar's window is the one inside that game. */
  toolbarInGame: boolean;
  /** The toolbar's page hears what its panel is asked for. */
  panelReady: boolean;
  dialogOpen: boolean;
  dialogRequest: DialogRequest;
  farmingOpen: boolean;
  farmingTab: FarmingTab;
  /** The tool that was opened last. */
  toolPath: string | null;
  toolOpen: boolean;
  /** The game whose tools the toolbar lists while none runs. */
  toolsGame: string | null;
  /** What the player has just opened. It gets the keyboard once, as soon as it is on screen. */
  asked: OverlayWidget | null;
}

/** All that the overlay knows. */
export interface Facts extends Readonly<Noticed> {
  /** The game that the overlay serves: none while it is off. */
  readonly game: RunningGame | null;
}

export function farmingWanted({ game, user }: Pick<Facts, 'game' | 'user'>): boolean {
  return user !== null && gameFeatures(game?.id ?? null).farming;
}

/** What follows from what was noticed, so that nobody has to remember to close anything. */
function settled(noticed: Noticed): Facts {
  const { settings, user, presentGame } = noticed;
  const on = settings.mode !== 'off';
  const game = on ? presentGame : null;
  const signedIn = on && user !== null;
  return {
    ...noticed,
    game,
    startingUp: overlayStartupHold(game?.id ?? null) && noticed.startingUp,
    dialogOpen: on && noticed.dialogOpen,
    farmingOpen: farmingWanted({ game, user }) && noticed.farmingOpen,
    panelAsked: signedIn && noticed.panelAsked,
    alertsArranging: signedIn && noticed.alertsArranging,
    timersArranging: gameFeatures(game?.id ?? null).damageMeter && noticed.timersArranging,
  };
}

type Reaction = (now: Facts, before: Facts) => void;

/**
 * Keeps what is known. Whoever notices something changes it and tells nobody: all that depends on
 * the facts follows them.
 */
export function createFacts(settings: OverlaySettings) {
  let facts = settled({
    settings,
    user: null,
    presentGame: null,
    gamePresence: { available: false, runningGameId: null, warcraftForever: 'unknown' },
    startingUp: false,
    front: UNKNOWN_FRONT,
    keyboardFrom: [],
    drawn: [],
    stageContent: false,
    inboxBefore: null,
    pointerCaptured: false,
    meterDocked: false,
    healingWindow: false,
    timerWindows: [],
    meterEnabled: false,
    timersArranging: false,
    alertsArranging: false,
    guidePreview: null,
    panelAsked: false,
    panelOpen: false,
    inGamePanel: null,
    toolbarInGame: false,
    panelReady: false,
    dialogOpen: false,
    dialogRequest: NO_DIALOG_REQUEST,
    farmingOpen: false,
    farmingTab: 'session',
    toolPath: null,
    toolOpen: false,
    toolsGame: null,
    asked: null,
  });
  const followers = new Set<{ seen: Facts; react: Reaction }>();
  let telling = false;

  /** A reaction may change the facts again: then all hear of that, the first follower first. */
  function tell() {
    const behind = () => [...followers].find(({ seen }) => seen !== facts);
    for (let next = behind(); next; next = behind()) {
      const before = next.seen;
      next.seen = facts;
      next.react(facts, before);
    }
  }

  return {
    now: () => facts,

    /** Without changes, everything that follows the facts has another look. */
    change(changes: Partial<Noticed> = {}): void {
      facts = settled({ ...facts, ...changes });
      if (telling) return;
      telling = true;
      try {
        tell();
      } finally {
        telling = false;
      }
    },

    /** Reacts to every change from now on; returns its stop. */
    follow(react: Reaction): () => void {
      const follower = { seen: facts, react };
      followers.add(follower);
      return () => void followers.delete(follower);
    },
  };
}

export type FactStore = ReturnType<typeof createFacts>;
