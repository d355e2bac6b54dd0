import type { GameFeature, OverlaySettings, OverlayStatus } from './overlay';

export const DEFAULT_APP_HOTKEY = 'Control+Shift+H';
export const DEFAULT_HOTKEY = 'Control+Shift+G';
export const DEFAULT_METER_HOTKEY = 'Control+D';
export const DEFAULT_PET_HUNTING_HOTKEY = 'Control+Shift+P';

interface HotkeyRules {
  /** Null for a key that is there only for who wants it. */
  byDefault: string | null;
  /** Without all of this, the key is left to other programs. */
  needs: readonly (GameFeature | 'account')[];
  /** Of several that are the same key, the one with the lowest rank works; two of a rank don't. */
  rank: number;
}

/** The keys that work in every program, by their settings. */
export const HOTKEYS = {
  /** Shows or hides the main window. */
  appHotkey: { byDefault: DEFAULT_APP_HOTKEY, needs: [], rank: 9 },
  /** Opens or closes the panel over the game. */
  hotkey: { byDefault: DEFAULT_HOTKEY, needs: [], rank: 0 },
  meterHotkey: { byDefault: DEFAULT_METER_HOTKEY, needs: ['damageMeter'], rank: 1 },
  meterResetHotkey: { byDefault: null, needs: ['damageMeter'], rank: 2 },
  petHuntingHotkey: {
    byDefault: DEFAULT_PET_HUNTING_HOTKEY,
    needs: ['account', 'farming', 'petHunting'],
    rank: 1,
  },
  farmingHotkey: { byDefault: null, needs: ['account', 'farming'], rank: 3 },
} as const satisfies Record<string, HotkeyRules>;

export type Hotkey = keyof typeof HOTKEYS;
export const HOTKEY_NAMES = Object.keys(HOTKEYS) as Hotkey[];

/** Of each key: false when something else has taken it, null when it doesn't apply. */
export type HotkeysAvailable = Record<`${Hotkey}Available`, boolean | null>;

export function hotkeysAvailable(isAvailable: (name: Hotkey) => boolean | null) {
  const answers = HOTKEY_NAMES.map((name) => [`${name}Available`, isAvailable(name)]);
  return Object.fromEntries(answers) as HotkeysAvailable;
}

/** While the overlay is off, its keys are free for others, and for the one of the app. */
export function hotkeyIsOff(name: Hotkey, { mode }: OverlaySettings): boolean {
  return mode === 'off' && name !== 'appHotkey';
}

/** The keys that are the same as this one and go before it. */
export function hotkeyRivals(name: Hotkey, settings: OverlaySettings): Hotkey[] {
  return HOTKEY_NAMES.filter(
    (other) =>
      other !== name &&
      settings[other] === settings[name] &&
      HOTKEYS[other].rank <= HOTKEYS[name].rank &&
      !hotkeyIsOff(other, settings),
  );
}

/** A keyboard shortcut is one text: its modifiers in this order, then its key, joined by "+". */
export const MODIFIERS = ['Control', 'Alt', 'Shift', 'Command'] as const;

type Modifier = (typeof MODIFIERS)[number];

/** Key names by the code of the physical key that produces them. */
export const NAMED_KEYS: Readonly<Record<string, string>> = {
  Backquote: '`',
  Minus: '-',
  Equal: '=',
  BracketLeft: '[',
  BracketRight: ']',
  Backslash: '\\',
  Semicolon: ';',
  Quote: "'",
  Comma: ',',
  Period: '.',
  Slash: '/',
  Space: 'Space',
  Tab: 'Tab',
  ArrowUp: 'Up',
  ArrowDown: 'Down',
  ArrowLeft: 'Left',
  ArrowRight: 'Right',
  Home: 'Home',
  End: 'End',
  PageUp: 'PageUp',
  PageDown: 'PageDown',
  Insert: 'Insert',
  Delete: 'Delete',
};

export const FUNCTION_KEY = /^F(?:[1-9]|1\d|2[0-4])$/;

const LETTERS = [...'ABCDEFGHIJKLMNOPQRSTUVWXYZ'];
const DIGITS = [...'0123456789'];

/** Every key name but those of the function keys. */
export const KEYS: ReadonlySet<string> = new Set([
  ...LETTERS,
  ...DIGITS,
  ...DIGITS.map((digit) => `num${digit}`),
  ...Object.values(NAMED_KEYS),
]);

const MAX_HOTKEY_LENGTH = 48;

/** Only function keys work alone: any other key would be lost to everything the player types. */
function accelerator(held: (modifier: Modifier) => boolean, key: string): string | null {
  const modifiers = MODIFIERS.filter(held);
  if (modifiers.length === 0 && !FUNCTION_KEY.test(key)) return null;
  return [...modifiers, key].join('+');
}

/** The shortcut in its one written form, or null for anything that is none. */
export function validHotkey(value: unknown): string | null {
  if (typeof value !== 'string' || value.length > MAX_HOTKEY_LENGTH) return null;
  const modifiers = value.split('+');
  const key = modifiers.pop() ?? '';
  if (!KEYS.has(key) && !FUNCTION_KEY.test(key)) return null;
  if (new Set(modifiers).size !== modifiers.length) return null;
  if (!modifiers.every((part) => (MODIFIERS as readonly string[]).includes(part))) return null;
  return accelerator((modifier) => modifiers.includes(modifier), key);
}

/** What the player reads on the keys. */
export function hotkeyLabels(hotkey: string, platform: string): string[] {
  const mac = platform === 'darwin';
  const labels: Record<string, string> = {
    Control: 'Ctrl',
    Alt: mac ? 'Option' : 'Alt',
    Command: mac ? 'Cmd' : 'Win',
  };
  return hotkey
    .split('+')
    .map((part) => labels[part] ?? (/^num.$/.test(part) ? `Num ${part[3]}` : part));
}

/** What the player reads on the keys of a shortcut; nothing where the desktop keeps all keys to itself. */
export function shortcutLabels(
  name: Hotkey,
  { settings, panelToggleCommand }: Pick<OverlayStatus, 'settings' | 'panelToggleCommand'>,
  platform: string,
): string[] {
  const hotkey = settings[name];
  return hotkey && panelToggleCommand === null ? hotkeyLabels(hotkey, platform) : [];
}

/** The key name of a physical key, whatever the keyboard's layout prints on it. */
export function keyForCode(code: string): string | null {
  const [, letter, digit, pad] = /^(?:Key([A-Z])|Digit(\d)|Numpad(\d))$/.exec(code) ?? [];
  if (letter ?? digit) return letter ?? digit ?? null;
  if (pad) return `num${pad}`;
  if (FUNCTION_KEY.test(code)) return code;
  return Object.hasOwn(NAMED_KEYS, code) ? (NAMED_KEYS[code] ?? null) : null;
}

export type PressedKeys = Pick<
  KeyboardEvent,
  'code' | 'ctrlKey' | 'altKey' | 'shiftKey' | 'metaKey'
>;

/** The shortcut that a key press stands for, or null when it can't be one. */
export function hotkeyFromKeys(event: PressedKeys): string | null {
  const key = keyForCode(event.code);
  const held: Record<Modifier, boolean> = {
    Control: event.ctrlKey,
    Alt: event.altKey,
    Shift: event.shiftKey,
    Command: event.metaKey,
  };
  return key && accelerator((modifier) => held[modifier], key);
}

/** How a key stands: the first thing that keeps it from working. */
function hotkeyState(name: Hotkey, settings: OverlaySettings, available: boolean | null) {
  const key = settings[name];
  const followsDamage = HOTKEYS[name].needs.some((need) => need === 'damageMeter');
  if (!key) return 'unset';
  if (followsDamage && !settings.damageMeter) return 'untracked';
  if (hotkeyIsOff(name, settings)) return 'off';
  if (hotkeyRivals(name, settings).length > 0) return 'rivalled';
  if (available === false) return 'taken';
  return key === settings.appHotkey ? 'takesAppKey' : 'works';
}

const KEY_TEXTS = {
  untracked: 'Off while damage tracking is off.',
  off: 'Off while the overlay is off.',
  taken: 'Key unavailable. Pick another.',
};

/** An overlay key goes before the one of the app. */
export const TAKES_APP_KEY = 'This key no longer shows or hides Brevane.';

export type HotkeyTexts = { [State in ReturnType<typeof hotkeyState>]?: string } & {
  works: string;
};

/** What there is to say about a key. */
export function hotkeyDetail(
  name: Hotkey,
  settings: OverlaySettings,
  available: boolean | null,
  texts: HotkeyTexts,
): string {
  return { ...KEY_TEXTS, ...texts }[hotkeyState(name, settings, available)] ?? texts.works;
}

/** Whether the player should choose another key. */
export function hotkeyWarning(name: Hotkey, status: OverlayStatus): boolean {
  const state = hotkeyState(name, status.settings, false);
  return status[`${name}Available`] === false && state !== 'off' && state !== 'untracked';
}

export const panelCommandDetail = (command: string) =>
  `Wayland apps can't listen for keys. Bind a key in your desktop's shortcuts to run: ${command}`;

export function meterResetKeyDetail(settings: OverlaySettings, available: boolean | null): string {
  return hotkeyDetail('meterResetHotkey', settings, available, {
    unset: 'Optional. Starts Total again while you are in AION 2.',
    rivalled: 'Choose a different key from the panel, DPS meter and Farming on Pets.',
    takesAppKey: TAKES_APP_KEY,
    works: 'Works while you are in AION 2. Segment keeps counting.',
  });
}

export function farmingKeyDetail(settings: OverlaySettings, available: boolean | null): string {
  return hotkeyDetail('farmingHotkey', settings, available, {
    unset: 'Optional. The toolbar has a Farming button.',
    rivalled: 'Choose a different key from your other overlay keys.',
    takesAppKey: TAKES_APP_KEY,
    works: 'Available in AION 2 while signed in.',
  });
}
