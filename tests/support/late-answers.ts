import { vi } from 'vitest';
import type { Locator } from 'vitest/browser';
import { PATIENCE_MS } from '@/renderer/src/backend/door';

/** Presses a button whose order isn't answered for as long as the page waits for it. */
export function pressUnanswered(button: Locator) {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  (button.element() as HTMLElement).click();
  vi.advanceTimersByTime(PATIENCE_MS);
  vi.useRealTimers();
}
