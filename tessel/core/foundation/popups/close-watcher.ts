import type { Cleanup } from '../kernel/types';
import { lastEscape } from '../platform/layers';

interface CloseWatcher extends EventTarget {
  destroy(): void;
}

/** The system reports an Escape as a request to close, too. */
const SAME_GESTURE = 100;

/** Hears the system's back gesture; nothing where there is none. */
export function watchClose(close: (event: Event) => void): Cleanup | undefined {
  const { CloseWatcher: Watcher } = globalThis as { CloseWatcher?: new () => CloseWatcher };
  if (!Watcher || !/Android/.test(navigator.userAgent)) return undefined;
  let watcher: CloseWatcher;
  try {
    watcher = new Watcher();
  } catch {
    return undefined;
  }
  watcher.addEventListener('close', (event) => {
    if (performance.now() - lastEscape() >= SAME_GESTURE) close(event);
  });
  return () => watcher.destroy();
}
