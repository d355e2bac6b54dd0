const PRESSED = 'button, a, input, select, label, summary, [role]';

/**
 * Ends a double click where it began. When the first click makes the page take away what it hit, the
 * second one would do the same to whatever moves into its place, such as the next offer.
 */
export function guardDoubleClicks(): () => void {
  let hit: Element | null = null;

  function onClick(event: MouseEvent) {
    if (event.detail < 2) {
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
