import { activeLayers, layerCount } from 'tessel/core/foundation/platform/layers';

const PRESSED = 'button, a, input, select, label, summary, [role]';

/** The browser counts the clicks of a mouse; a key that is pressed twice only shows in time. */
const ONE_PRESS_MS = 500;

/** A popup that closes is still in the page for its last animation, and may stay there hidden. */
const isGone = (el: Element) =>
  !el.isConnected || el.closest('[data-ending-style], [hidden]') !== null;

function drop(event: Event) {
  event.preventDefault();
  event.stopPropagation();
}

/**
 * Ends a double press where it began. When the first press makes the page take away what it hit, the
 * second one would do the same to whatever moves into its place, such as the next offer. When it opens
 * a dialog, the second one would close that, or press a button there.
 */
export function guardDoubleClicks(): () => void {
  let hit: Element | null = null;
  let popupsBefore = 0;
  let pressedAt = Number.NEGATIVE_INFINITY;
  let writtenIn: EventTarget | null = null;

  const openedDialog = () =>
    activeLayers().some(({ blocking, order = 0 }) => blocking && order > popupsBefore);

  function onClick(event: MouseEvent) {
    const byKey = event.detail === 0 && event.isTrusted;
    const again = byKey ? event.timeStamp - pressedAt < ONE_PRESS_MS : event.detail > 1;
    pressedAt = event.timeStamp;
    if (!again) {
      const { target } = event;
      // A button may well change the icon that was hit in it.
      hit = target instanceof Element ? (target.closest(PRESSED) ?? target) : null;
      popupsBefore = layerCount();
    } else if (hit && (isGone(hit) || (!byKey && openedDialog()))) {
      drop(event);
    }
  }

  /**
   * A held key is one press, too. Enter would go on to answer what it has asked, and Escape to close
   * what lies beneath. Only a text goes on with new lines.
   */
  function onKeyDown(event: KeyboardEvent) {
    const { key, repeat, target } = event;
    // Who moves on in between means what is pressed next, however fast.
    if (key !== 'Enter' && key !== ' ') pressedAt = Number.NEGATIVE_INFINITY;
    if (!repeat) writtenIn = target instanceof HTMLTextAreaElement ? target : null;
    else if (key === 'Escape' || (key === 'Enter' && target !== writtenIn)) drop(event);
  }

  document.addEventListener('click', onClick, true);
  document.addEventListener('keydown', onKeyDown, true);
  return () => {
    document.removeEventListener('click', onClick, true);
    document.removeEventListener('keydown', onKeyDown, true);
  };
}

/** For a button that stays where it is, but has the next thing to do by the end of a double click. */
export function onFirstClick(act: () => void) {
  return ({ detail }: Pick<MouseEvent, 'detail'>) => {
    if (detail < 2) act();
  };
}
