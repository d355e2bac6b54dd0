import { clipboard } from 'electron';
import { MAX_CODE_LENGTH } from '@/shared/addon/addon-intents';
import { stopwatch } from '@/shared/clock';

const POLL_MS = 1000;
const REPEAT_AFTER_MS = 60_000;

interface TradeCodeOptions {
  /** Whether a game runs that such codes come from. */
  active(): boolean;
  onCode(code: string): void;
}

export function tradeCode(text: string): string | null {
  const code = text.trim();
  return code.startsWith('BVM1:') && code.length <= MAX_CODE_LENGTH ? code : null;
}

/** Notices item codes that the player copies in the game. */
export function watchTradeCodes({ active, onCode }: TradeCodeOptions): { dispose(): void } {
  /** How long ago each code was delivered. */
  const delivered = new Map<string, () => number>();
  let previous: string | null = null;
  let wasActive = false;

  const check = async () => {
    if (!active()) {
      wasActive = false;
      return;
    }
    const code = tradeCode(await clipboard.readText());
    // What lay on the clipboard before the game started was not copied for the app.
    const isNew = wasActive && code !== previous;
    wasActive = true;
    previous = code;
    if (!isNew || code === null) return;
    for (const [known, age] of delivered) {
      if (age() >= REPEAT_AFTER_MS) delivered.delete(known);
    }
    if (delivered.has(code)) return;
    delivered.set(code, stopwatch());
    onCode(code);
  };

  // Another program may keep the clipboard for longer than that.
  let checking = false;
  const timer = setInterval(async () => {
    if (checking) return;
    checking = true;
    await check().catch((error) => console.warn('[trade-codes] check failed', error));
    checking = false;
  }, POLL_MS);
  return { dispose: () => clearInterval(timer) };
}
