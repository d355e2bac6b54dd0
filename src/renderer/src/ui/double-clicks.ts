import { activeLayers, layerCount } from 'tessel/core/foundation/platform/layers';

const PRESSED = 'button, a, input, select, label, summary, [role]';

/** The browser counts the clicks of a mouse; a key that is held or pressed twice only shows in time. */
const ONE_PRESS_MS = 500;

/** How far a hand may slip between the clicks, in px. */
const ONE_PLACE = 5;

/**
 * Ends a double press where it began. When the first press makes the page take away what it hit, the
 * second one would do the same to whatever moves into its place, such as the next offer. When it opens
 * a dialog, the second one would close that, or press a button there.
 */
export function guardDoubleClicks(): () => void {
  const listening = new AbortController();
  let hit: Element | null = null;
  let last: MouseEvent | undefined;
  let popupsBefore = 0;

  const openedDialog = () =>
    activeLayers().some(({ blocking, order = 0 }) => blocking && order > popupsBefore);

  const follows = (event: Event) =>
    last !== undefined && event.timeStamp - last.timeStamp < ONE_PRESS_MS;

  /** A press beside a dialog closes it before the click that could tell its number. */
  function onPointerDown(event: PointerEvent) {
    if (!last || !follows(event) || !openedDialog()) return;
    const slipped = Math.hypot(event.clientX - last.clientX, event.clientY - last.clientY);
    if (slipped < ONE_PLACE) event.stopImmediatePropagation();
  }

  function onClick(event: MouseEvent) {
    const byKey = event.detail === 0 && event.isTrusted;
    const again = byKey ? follows(event) : event.detail > 1;
    last = event;
    if (!again) {
      const { target } = event;
      // A button may well change the icon that was hit in it.
      hit = target instanceof Element ? (target.closest(PRESSED) ?? target) : null;
      popupsBefore = layerCount();
    } else if (hit && (!hit.isConnected || (!byKey && openedDialog()))) {
      event.preventDefault();
      event.stopPropagation();
    }
  }

  // Popups hear presses there as well, and later than this.
  const options = { capture: true, signal: listening.signal };
  window.addEventListener('pointerdown', onPointerDown, options);
  window.addEventListener('click', onClick, options);
  return () => listening.abort();
}

/** For a button that stays where it is, but has the next thing to do by the end of a double click. */
export function onFirstClick(act: () => void) {
  return ({ detail }: Pick<MouseEvent, 'detail'>) => {
    if (detail < 2) act();
  };
}
