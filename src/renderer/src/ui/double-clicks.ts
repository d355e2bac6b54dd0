const PRESSED = 'button, a, input, select, label, summary, [role]';

/** The browser counts the clicks of a mouse; a key that is pressed twice only shows in time. */
const ONE_PRESS_MS = 500;

/** A hand that goes on clicking moves a little. */
const ONE_SPOT_PX = 8;

/** A popup that closes is still in the page for its last animation, and may stay there hidden. */
const isGone = (el: Element) =>
  !el.isConnected || el.closest('[data-ending-style], [hidden]') !== null;

function drop(event: Event) {
  event.preventDefault();
  event.stopPropagation();
}

/**
 * Ends a double press where it began. The second one is not meant for what the first one has brought
 * there: the next offer, the first of more rows, a dialog or what lies behind it.
 */
export function guardDoubleClicks(): () => void {
  let first = new MouseEvent('click');
  let hit: Element | null = null;
  let pressedAt = Number.NEGATIVE_INFINITY;
  let writtenIn: EventTarget | null = null;

  /**
   * The browser also counts the clicks on a button that still rests, and tells nobody of them. The last
   * one that was heard was elsewhere then.
   */
  const beganHere = ({ screenX, screenY }: MouseEvent) =>
    Math.hypot(screenX - first.screenX, screenY - first.screenY) < ONE_SPOT_PX;

  /** Then it was the hand that moved, by a hair, and not the page. */
  const staysThere = (el: Element) =>
    el.contains(document.elementFromPoint(first.clientX, first.clientY));

  function onClick(event: MouseEvent) {
    const target = event.target as Element;
    // A label presses its field, too.
    if (hit instanceof HTMLLabelElement && hit.control === target) return;
    const byKey = event.detail === 0 && event.isTrusted;
    const again = byKey
      ? event.timeStamp - pressedAt < ONE_PRESS_MS
      : event.detail > 1 && beganHere(event);
    pressedAt = event.timeStamp;
    if (!again) {
      first = event;
      // A button may well change the icon that was hit in it.
      hit = target.closest(PRESSED) ?? target;
    } else if (hit && (isGone(hit) || !(byKey || hit.contains(target) || staysThere(hit)))) {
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
