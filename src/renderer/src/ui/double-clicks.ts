const PRESSED = 'button, a, input, select, label, summary, [role]';

/** The browser counts the clicks of a mouse; a key that is held or pressed twice only shows in time. */
const ONE_PRESS_MS = 500;

/**
 * Ends a double press where it began. When the first press makes the page take away what it hit, the
 * second one would do the same to whatever moves into its place, such as the next offer.
 */
export function guardDoubleClicks(): () => void {
  let hit: Element | null = null;
  let pressedAt = Number.NEGATIVE_INFINITY;

  function onClick(event: MouseEvent) {
    const byKey = event.detail === 0 && event.isTrusted;
    const again = byKey ? event.timeStamp - pressedAt < ONE_PRESS_MS : event.detail > 1;
    pressedAt = event.timeStamp;
    if (!again) {
      const { target } = event;
      // A button may well change the icon that was hit in it.
      hit = target instanceof Element ? (target.closest(PRESSED) ?? target) : null;
    } else if (hit && !hit.isConnected) {
      event.preventDefault();
      event.stopPropagation();
    }
  }

  document.addEventListener('click', onClick, true);
  return () => document.removeEventListener('click', onClick, true);
}
