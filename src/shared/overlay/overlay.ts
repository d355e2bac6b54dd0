import { TIMER_GROUPS, type TimerGroup } from '../readings/aion2-own-timers';
import { isFiniteNumber, isRecord } from '../value-rules';
import type { DialogRequest } from './overlay-dialog';
import { validHotkey } from './overlay-hotkey';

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

export const DEFAULT_APP_HOTKEY = 'Control+Shift+H';
export const DEFAULT_HOTKEY = 'Control+Shift+G';
export const DEFAULT_METER_HOTKEY = 'Control+D';
export const DEFAULT_PET_HUNTING_HOTKEY = 'Control+Shift+P';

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

/** A game that the player adds by the name of its program. */
export interface CustomGame {
  processName: string;
  label: string;
}

export interface AlertOffset {
  x: number;
  y: number;
}

/**
 * The choices that the main process has to know. How the overlay looks is for its pages alone, which
 * keep that themselves (`renderer/src/hud`).
 */
export interface OverlaySettings {
  /** In pixels from the two edges of the alerts' corner; null for the corner's own distance. */
  alertOffset: AlertOffset | null;
  alertPosition: (typeof ALERT_POSITIONS)[number];
  alertSound: (typeof ALERT_SOUNDS)[number];
  /** In percent, as is `toolsOpacity`. */
  alertVolume: number;
  /** Follow the damage done in Aion 2 at all. */
  damageMeter: boolean;
  toolsOpacity: number;
  games: CustomGame[];
  /** Shows or hides the main window. */
  appHotkey: string;
  /** Opens or closes the panel over the game. */
  hotkey: string;
  meterHotkey: string;
  meterResetHotkey: string | null;
  petHuntingHotkey: string;
  farmingHotkey: string | null;
  keepRunningInBackground: boolean;
  /** The last party fight stays on the meter when it is over. */
  keepLastFight: boolean;
  meterFights: (typeof METER_FIGHTS)[number];
  mode: (typeof MODES)[number];
  /** Make room for any other window that comes to the front. */
  onlyAboveGame: boolean;
  savedFights: (typeof SAVED_FIGHTS)[number];
  /** Keeps practice fights although only bosses are kept. */
  saveTrainingDummyFights: boolean;
  /** 0 for no timed parse. */
  timedParseMinutes: (typeof TIMED_PARSE_MINUTES)[number];
  shareFieldBossKills: boolean;
  showParty: boolean;
  /** Tell of alerts through the system while the overlay isn't on screen. */
  systemNotifications: boolean;
}

export const DEFAULT_OVERLAY_SETTINGS: Readonly<OverlaySettings> = {
  alertOffset: null,
  alertPosition: 'bottom-right',
  alertSound: 'chime',
  alertVolume: 60,
  damageMeter: true,
  toolsOpacity: 100,
  games: [],
  appHotkey: DEFAULT_APP_HOTKEY,
  hotkey: DEFAULT_HOTKEY,
  meterHotkey: DEFAULT_METER_HOTKEY,
  meterResetHotkey: null,
  petHuntingHotkey: DEFAULT_PET_HUNTING_HOTKEY,
  farmingHotkey: null,
  keepRunningInBackground: true,
  keepLastFight: false,
  meterFights: 'all',
  mode: 'playing',
  onlyAboveGame: true,
  savedFights: 'all',
  saveTrainingDummyFights: false,
  timedParseMinutes: 0,
  shareFieldBossKills: true,
  showParty: true,
  systemNotifications: true,
};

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
export interface OverlayStatus {
  meterDetachedFromPanel: boolean;
  alertsArranging: boolean;
  dialogRequest: DialogRequest;
  fightsOpen: boolean;
  farmingOpen: boolean;
  timersArranging: boolean;
  farmingTab: FarmingTab;
  /** Of each key: false when something else has taken it, null when it doesn't apply. */
  farmingHotkeyAvailable: boolean | null;
  petHuntingHotkeyAvailable: boolean;
  hotkeyAvailable: boolean;
  appHotkeyAvailable: boolean | null;
  /** Takes the panel key's place where the desktop gives applications no keys. */
  panelToggleCommand: string | null;
  meterHotkeyAvailable: boolean | null;
  meterResetHotkeyAvailable: boolean | null;
  gamePresence: GamePresence;
  /** The name of the game that the overlay serves. */
  runningGame: string | null;
  runningGameId: KnownGameId | null;
  settings: OverlaySettings;
  visible: boolean;
}

export type FarmingTab = 'session' | 'pets';

export interface DisplayRect {
  x: number;
  y: number;
  width: number;
  height: number;
}

/** Where a page's window lies on its home display, whose top left corner is the origin. */
export interface OverlayViewport {
  x: number;
  y: number;
  width: number;
  height: number;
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

function clamped(value: unknown, least: number, most: number): number | null {
  if (!isFiniteNumber(value)) return null;
  return Math.round(Math.min(Math.max(value, least), most));
}

export function alertOffset(input: unknown, fallback: AlertOffset | null): AlertOffset | null {
  if (input === null) return null;
  if (!isRecord(input)) return fallback;
  const x = clamped(input.x, 0, ALERT_OFFSET_MAX);
  const y = clamped(input.y, 0, ALERT_OFFSET_MAX);
  return x === null || y === null ? fallback : { x, y };
}

function customGame(entry: unknown): CustomGame | null {
  const game = typeof entry === 'string' ? { processName: entry, label: entry } : entry;
  if (!isRecord(game) || typeof game.processName !== 'string') return null;
  const processName = game.processName.trim();
  if (!processName || processName.length > MAX_PROCESS_NAME_LENGTH) return null;
  const label = typeof game.label === 'string' ? game.label.trim().slice(0, MAX_LABEL_LENGTH) : '';
  return { processName, label: label || processName };
}

/** One entry for each program; a later entry corrects an earlier one in its place. */
export function validCustomGames(entries: readonly unknown[]): CustomGame[] {
  const games = new Map<string, CustomGame>();
  for (const entry of entries) {
    const game = customGame(entry);
    if (game) games.set(game.processName.toLowerCase(), game);
  }
  return [...games.values()].slice(0, MAX_GAMES);
}

/** Takes over what is right in `input`; everything else stays as it is in `base`. */
export function validOverlaySettings(
  input: unknown,
  base: Readonly<OverlaySettings> = DEFAULT_OVERLAY_SETTINGS,
): OverlaySettings {
  if (!isRecord(input)) return base;

  type Name = keyof OverlaySettings;
  const choice = <Key extends Name>(name: Key, choices: readonly OverlaySettings[Key][]) =>
    choices.find((known) => known === input[name]) ?? base[name];
  const flag = <Key extends Name>(name: Key) =>
    typeof input[name] === 'boolean' ? input[name] : (base[name] as boolean);
  const hotkey = <Key extends Name>(name: Key) =>
    (validHotkey(input[name]) as OverlaySettings[Key]) ?? base[name];
  const optionalHotkey = (name: 'meterResetHotkey' | 'farmingHotkey') =>
    input[name] === null ? null : hotkey(name);

  // The file keeps this order.
  return {
    alertOffset:
      input.alertOffset === undefined
        ? base.alertOffset
        : alertOffset(input.alertOffset, base.alertOffset),
    alertPosition: choice('alertPosition', ALERT_POSITIONS),
    alertSound: choice('alertSound', ALERT_SOUNDS),
    alertVolume: clamped(input.alertVolume, 0, 100) ?? base.alertVolume,
    damageMeter: flag('damageMeter'),
    toolsOpacity: clamped(input.toolsOpacity, 20, 100) ?? base.toolsOpacity,
    games: Array.isArray(input.games) ? validCustomGames(input.games) : base.games,
    appHotkey: hotkey('appHotkey'),
    hotkey: hotkey('hotkey'),
    meterHotkey: hotkey('meterHotkey'),
    meterResetHotkey: optionalHotkey('meterResetHotkey'),
    petHuntingHotkey: hotkey('petHuntingHotkey'),
    farmingHotkey: optionalHotkey('farmingHotkey'),
    keepRunningInBackground: flag('keepRunningInBackground'),
    keepLastFight: flag('keepLastFight'),
    meterFights: choice('meterFights', METER_FIGHTS),
    mode: choice('mode', MODES),
    onlyAboveGame: flag('onlyAboveGame'),
    savedFights: choice('savedFights', SAVED_FIGHTS),
    saveTrainingDummyFights: flag('saveTrainingDummyFights'),
    timedParseMinutes: choice('timedParseMinutes', TIMED_PARSE_MINUTES),
    shareFieldBossKills: flag('shareFieldBossKills'),
    showParty: flag('showParty'),
    systemNotifications: flag('systemNotifications'),
  };
}
