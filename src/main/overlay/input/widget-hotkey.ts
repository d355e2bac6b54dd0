import { globalShortcut } from 'electron';
import { compositorPlacesWindows } from '@/main/overlay/windows/compositor';

/** The shell knows the Windows key, and the Mac's Command key, by this name on every system. */
const accelerator = (hotkey: string) => hotkey.replace('Command', 'Super');

/** Takes a key from the whole system; false when another application has it. */
function takeKey(hotkey: string, pressed: () => void): boolean {
  // The desktop keeps every key there. Asked for one, it may put a question to the player.
  if (compositorPlacesWindows()) return false;
  try {
    return globalShortcut.register(accelerator(hotkey), pressed);
  } catch {
    return false;
  }
}

function freeKey(hotkey: string): void {
  globalShortcut.unregister(accelerator(hotkey));
}

/** One key of the overlay that comes and goes with the game. */
export function createWidgetHotkey(toggle: () => void) {
  let held: string | null = null;
  /** The last key that the system was asked for. */
  let asked: string | null = null;
  let available: boolean | null = null;

  function drop() {
    if (held) freeKey(held);
    held = null;
  }

  function dispose() {
    drop();
    asked = null;
    available = null;
  }

  return {
    /** Null while no key is asked for. */
    available: () => available,

    /** Holds the key, so that it works wherever the player is; reserved keys belong to others. */
    set(key: string | null, ...reserved: (string | null)[]): void {
      const blocked = reserved.includes(key);
      if (key && key === held && !blocked) return;
      dispose();
      if (!key) return;
      available = false;
      if (blocked) return;
      asked = key;
      available = takeKey(key, () => {
        if (held === key) toggle();
      });
      if (available) held = key;
    },

    /** Leaves the key to other applications, and only finds out whether it could be had. */
    release(key: string | null, ...reserved: (string | null)[]): void {
      drop();
      if (reserved.includes(key)) {
        asked = null;
        available = false;
        return;
      }
      if (!key || key === asked) return;
      asked = key;
      available = takeKey(key, () => {});
      if (available) freeKey(key);
    },

    dispose,
  };
}

export type WidgetHotkey = ReturnType<typeof createWidgetHotkey>;
