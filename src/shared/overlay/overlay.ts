import {
  array,
  boolean,
  list,
  made,
  named,
  nullOr,
  number,
  oneOf,
  or,
  type Read,
  type Reader,
  record,
  text,
  valid,
  where,
  words,
} from '../readers';
import { TIMER_GROUPS, type TimerGroup } from '../readings/aion2-own-timers';
import type { DialogRequest } from './overlay-dialog';
import {
  HOTKEY_NAMES,
  HOTKEYS,
  type Hotkey,
  type HotkeysAvailable,
  validHotkey,
} from './overlay-hotkey';

export const ALERT_POSITIONS = ['top-left', 'top-right', 'bottom-left', 'bottom-right'] as const;
export const ALERT_SOUNDS = ['off', 'chime', 'ping', 'pop', 'bell'] as const;
export const METER_FIGHTS = ['all', 'bosses'] as const;
export const SAVED_FIGHTS = ['all', 'bosses'] as const;
export const MODES = ['off', 'playing', 'always'] as const;
export const TIMED_PARSE_MINUTES = [0, 1, 2, 3] as const;

export const ALERT_OFFSET_MAX = 16384;
export const MAX_GAMES = 32;
export const MAX_PROCESS_NAME_LENGTH = 128;
export const MAX_LABEL_LENGTH = 80;

/** Given to a second start of the app, this opens or closes the overlay's panel. */
export const TOGGLE_PANEL_SWITCH = '--toggle-overlay';

export const OVERLAY_WIDGETS = [
  'toolbar',
  'meter',
  'fights',
  'tools',
  'farming',
  'hps',
  ...TIMER_GROUPS,
] as const;

export type OverlayWidget = (typeof OVERLAY_WIDGETS)[number];

const gameRecord = made(
  record({
    processName: where(words, ({ length }) => length <= MAX_PROCESS_NAME_LENGTH),
    label: or(text, ''),
  }),
  ({ processName, label }) => ({
    processName,
    label: label.trim().slice(0, MAX_LABEL_LENGTH) || processName,
  }),
);

/** A game that the player adds by the name of its program. */
export type CustomGame = Read<typeof gameRecord>;

/** A text stands for both names. */
const customGame: Reader<CustomGame> = (entry, at) =>
  gameRecord(typeof entry === 'string' ? { processName: entry, label: entry } : entry, at);

/** One entry for each program; a later entry corrects an earlier one in its place. */
export const validCustomGames = made(array, (entries, at) => {
  const games = list(customGame)(entries, at);
  const byProgram = new Map(games.map((game) => [game.processName.toLowerCase(), game]));
  return [...byProgram.values()].slice(0, MAX_GAMES);
});

/** The nearest whole number that is allowed. */
const within = (least: number, most: number) =>
  made(number, (value) => Math.round(Math.min(Math.max(value, least), most)));

const offset = record({ x: within(0, ALERT_OFFSET_MAX), y: within(0, ALERT_OFFSET_MAX) });
type AlertOffset = Read<typeof offset>;

interface Setting<Value> {
  byDefault: Value;
  /** Reads a new value; one that makes no sense leaves the setting as it is. */
  after(value: Value): Reader<Value>;
}

/** One without a default can be cleared. */
function setting<Value>(read: Reader<Value>, byDefault: null): Setting<Value | null>;
function setting<Value>(read: Reader<Value>, byDefault: NoInfer<Value>): Setting<Value>;
function setting(read: Reader<unknown>, byDefault: unknown): Setting<unknown> {
  const after = (value: unknown) => or(read, value);
  return { byDefault, after: byDefault === null ? (value) => nullOr(after(value)) : after };
}

export const alertOffset = (input: unknown, fallback: AlertOffset | null) =>
  setting(offset, null).after(fallback)(input);

const hotkeys = Object.fromEntries(
  HOTKEY_NAMES.map((name) => [
    name,
    setting<string | null>(valid(validHotkey), HOTKEYS[name].byDefault),
  ]),
) as {
  [Name in Hotkey]: Setting<string | Extract<(typeof HOTKEYS)[Name]['byDefault'], null>>;
};

/**
 * The choices that the main process has to know, in the order of their file. How the overlay looks is
 * for its pages alone, which keep that themselves (`renderer/src/hud`).
 */
const SETTINGS = {
  /** In pixels from the two edges of the alerts' corner; null for the corner's own distance. */
  alertOffset: setting(offset, null),
  alertPosition: setting(oneOf(...ALERT_POSITIONS), 'bottom-right'),
  alertSound: setting(oneOf(...ALERT_SOUNDS), 'chime'),
  /** In percent, as is `toolsOpacity`. */
  alertVolume: setting(within(0, 100), 60),
  /** Follow the damage done in Aion 2 at all. */
  damageMeter: setting(boolean, true),
  toolsOpacity: setting(within(20, 100), 100),
  games: setting(validCustomGames, []),
  ...hotkeys,
  keepRunningInBackground: setting(boolean, true),
  /** The last party fight stays on the meter when it is over. */
  keepLastFight: setting(boolean, false),
  meterFights: setting(oneOf(...METER_FIGHTS), 'all'),
  mode: setting(oneOf(...MODES), 'playing'),
  /** Make room for any other window that comes to the front. */
  onlyAboveGame: setting(boolean, true),
  savedFights: setting(oneOf(...SAVED_FIGHTS), 'all'),
  /** Keeps practice fights although only bosses are kept. */
  saveTrainingDummyFights: setting(boolean, false),
  /** 0 for no timed parse. */
  timedParseMinutes: setting(oneOf(...TIMED_PARSE_MINUTES), 0),
  shareFieldBossKills: setting(boolean, true),
  showParty: setting(boolean, true),
  /** Tell of alerts through the system while the overlay isn't on screen. */
  systemNotifications: setting(boolean, true),
};

export type OverlaySettings = {
  [Name in keyof typeof SETTINGS]: (typeof SETTINGS)[Name]['byDefault'];
};

/** One value for each setting. */
function eachSetting<Value>(value: (name: keyof OverlaySettings) => Value) {
  const names = Object.keys(SETTINGS) as (keyof OverlaySettings)[];
  return Object.fromEntries(names.map((name) => [name, value(name)]));
}

export const DEFAULT_OVERLAY_SETTINGS = eachSetting(
  (name) => SETTINGS[name].byDefault,
) as Readonly<OverlaySettings>;

/** Takes over what is right in `input`; everything else stays as it is in `base`. */
export function validOverlaySettings(
  input: unknown,
  base: Readonly<OverlaySettings> = DEFAULT_OVERLAY_SETTINGS,
): OverlaySettings {
  const read = record(
    eachSetting((name) => (SETTINGS[name] as Setting<unknown>).after(base[name])),
  );
  return named('overlay settings', or(read, base))(input) as OverlaySettings;
}

const FEATURES = [
  'damageMeter',
  'eventTimers',
  'petHunting',
  'farming',
  'guides',
  'allowances',
] as const;

export type GameFeature = (typeof FEATURES)[number];
export type GameFeatures = Record<GameFeature, boolean>;
export type KnownGameId = 'wow' | 'tl' | 'aion2';

export interface KnownGame {
  id: KnownGameId;
  label: string;
  processNames: readonly string[];
  gameSlugs: readonly string[];
  features: readonly GameFeature[];
  /** The overlay waits until the player is in the world. */
  startupHold: boolean;
}

/** The first game that fits a running program is the one that runs. */
export const KNOWN_GAMES: readonly KnownGame[] = [
  {
    id: 'wow',
    label: 'World of Warcraft',
    processNames: ['Wow.exe', 'WowClassic.exe'],
    gameSlugs: ['wow-forever', 'wow-classic', 'world-of-warcraft'],
    features: [],
    startupHold: false,
  },
  {
    id: 'tl',
    label: 'Throne and Liberty',
    processNames: ['TL.exe'],
    gameSlugs: ['throne-and-liberty'],
    features: [],
    startupHold: false,
  },
  {
    id: 'aion2',
    label: 'Aion 2',
    processNames: ['AION2.exe'],
    gameSlugs: ['aion-2'],
    features: FEATURES,
    startupHold: true,
  },
];

export interface GamePresence {
  /** False while nobody can say what runs. */
  available: boolean;
  runningGameId: KnownGameId | null;
  warcraftForever: 'running' | 'unknown' | 'closed';
}

/** A program that the player can add as a game. */
export interface RunningApp {
  processName: string;
  label: string;
  likelyGame: boolean;
}

/** Everything that the pages know of the overlay. */
export interface OverlayStatus extends HotkeysAvailable {
  meterDetachedFromPanel: boolean;
  alertsArranging: boolean;
  dialogRequest: DialogRequest;
  fightsOpen: boolean;
  farmingOpen: boolean;
  timersArranging: boolean;
  farmingTab: FarmingTab;
  /** Takes the panel key's place where the desktop gives applications no keys. */
  panelToggleCommand: string | null;
  gamePresence: GamePresence;
  /** The name of the game that the overlay serves. */
  runningGame: string | null;
  runningGameId: KnownGameId | null;
  settings: OverlaySettings;
  visible: boolean;
}

export type FarmingTab = 'session' | 'pets';

export const displayRect = record({ x: number, y: number, width: number, height: number });
export type DisplayRect = Read<typeof displayRect>;

/** Where a page's window lies on its home display, whose top left corner is the origin. */
export interface OverlayViewport extends DisplayRect {
  /** Left out where there is only one. */
  displays?: DisplayRect[];
}

export interface ToolsStatus {
  open: boolean;
  /** Grows when the page has to load anew. */
  requestId: number;
  path: string | null;
  failed: boolean;
  loading: boolean;
  title: string;
  canGoBack: boolean;
  canGoForward: boolean;
}

export const CLOSED_TOOLS_STATUS: Readonly<ToolsStatus> = {
  open: false,
  requestId: 0,
  path: null,
  failed: false,
  loading: false,
  title: '',
  canGoBack: false,
  canGoForward: false,
};

/** What the frame around a tool and the toolbar need to know of the open tool. */
export interface ToolsHost {
  opacity: number;
  path: string | null;
  shown: boolean;
  /** The tool belongs to the game that is played. */
  contextAvailable: boolean;
}

export function isTimerGroup(widget: unknown): widget is TimerGroup {
  return (TIMER_GROUPS as readonly unknown[]).includes(widget);
}

export function gameFeatureFlags(has: (feature: GameFeature) => boolean): GameFeatures {
  return Object.fromEntries(FEATURES.map((name) => [name, has(name)])) as GameFeatures;
}

export function gameById(id: string | null): KnownGame | undefined {
  return KNOWN_GAMES.find((game) => game.id === id);
}

export function gameFeatures(runningGameId: string | null): GameFeatures {
  const features = gameById(runningGameId)?.features ?? [];
  return gameFeatureFlags((name) => features.includes(name));
}

export function combinedFeatures(games: Iterable<Pick<KnownGame, 'features'>>): GameFeatures {
  const features = new Set([...games].flatMap((game) => game.features));
  return gameFeatureFlags((name) => features.has(name));
}

export function overlayStartupHold(runningGameId: string | null): boolean {
  return gameById(runningGameId)?.startupHold ?? false;
}

export function supportedGameRunning(presence: GamePresence): boolean {
  return presence.runningGameId !== null || presence.warcraftForever === 'running';
}
