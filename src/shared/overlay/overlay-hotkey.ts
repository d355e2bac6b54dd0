import type { OverlaySettings } from './overlay';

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

const KEY_UNAVAILABLE = 'Key unavailable. Pick another.';

/** An overlay key goes before the one of the app. */
export const TAKES_APP_KEY = 'This key no longer shows or hides Brevane.';

export function meterResetKeyDetail(settings: OverlaySettings, available: boolean | null): string {
  const { meterResetHotkey: key, hotkey, meterHotkey, petHuntingHotkey } = settings;
  if (!key) return 'Optional. Starts Total again while you are in AION 2.';
  if (!settings.damageMeter) return 'Off while damage tracking is off.';
  if (settings.mode === 'off') return 'Off while the overlay is off.';
  if ([hotkey, meterHotkey, petHuntingHotkey].includes(key))
    return 'Choose a different key from the panel, DPS meter and Farming on Pets.';
  if (available === false) return KEY_UNAVAILABLE;
  if (key === settings.appHotkey) return TAKES_APP_KEY;
  return 'Works while you are in AION 2. Segment keeps counting.';
}

export function farmingKeyDetail(settings: OverlaySettings, available: boolean | null): string {
  const { farmingHotkey: key, hotkey, meterHotkey, meterResetHotkey, petHuntingHotkey } = settings;
  if (!key) return 'Optional. The toolbar has a Farming button.';
  if (settings.mode === 'off') return 'Off while the overlay is off.';
  if ([hotkey, meterHotkey, meterResetHotkey, petHuntingHotkey].includes(key))
    return 'Choose a different key from your other overlay keys.';
  if (available === false) return KEY_UNAVAILABLE;
  if (key === settings.appHotkey) return TAKES_APP_KEY;
  return 'Available in AION 2 while signed in.';
}
