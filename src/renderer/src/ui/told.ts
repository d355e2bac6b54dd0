import { announce } from 'tessel/core/foundation/platform/announce';

/**
 * The ref of a text that appears after a press. Screen readers miss what arrives together with its own
 * live region, so it is told in one that was there before.
 */
export function told(text: HTMLElement | null) {
  if (text) announce(text.textContent);
}
