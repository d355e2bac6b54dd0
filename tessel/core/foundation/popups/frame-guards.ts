import { tabbables } from '../focus/tabbable';
import { on } from '../kernel/events';
import type { Cleanup } from '../kernel/types';

const GUARD_STYLE =
  'position:fixed;width:1px;height:1px;opacity:0;pointer-events:none;outline:none';

function createGuard(doc: Document) {
  const guard = doc.createElement('span');
  guard.tabIndex = 0;
  guard.setAttribute('aria-hidden', 'true');
  guard.style.cssText = GUARD_STYLE;
  return guard;
}

/**
 * Keeps Tab inside a popup while focus sits in a frame of it. The page hears no keys from there, so
 * an invisible stop on each side of the frame catches the focus that leaves it.
 */
export function guardFrames(popup: HTMLElement, traps: () => boolean): Cleanup {
  const doc = popup.ownerDocument;
  const view = doc.defaultView ?? window;
  let guarded: { frame: HTMLElement; before: HTMLElement; after: HTMLElement } | undefined;
  let timer: ReturnType<typeof setTimeout> | undefined;

  function check() {
    if (guarded || !traps()) return;
    const frame = doc.activeElement as HTMLElement | null;
    if (!frame || !/^i?frame$/.test(frame.localName) || !popup.contains(frame)) return;
    guarded = { frame, before: createGuard(doc), after: createGuard(doc) };
    frame.before(guarded.before);
    frame.after(guarded.after);
  }

  /** The frame becomes the active element only after focus has left its last place. */
  function checkTwice() {
    check();
    clearTimeout(timer);
    timer = setTimeout(check);
  }

  function removeGuards() {
    const removed = guarded;
    guarded = undefined;
    removed?.before.remove();
    removed?.after.remove();
    return removed;
  }

  function onFocusIn({ target }: Event) {
    const removed = removeGuards();
    if (!removed || (target !== removed.before && target !== removed.after)) return;
    const stops = tabbables(popup);
    const index = stops.indexOf(removed.frame) + (target === removed.before ? -1 : 1);
    const next = stops.at(index % stops.length) ?? popup;
    next.focus({ preventScroll: true });
  }

  const stops = [
    on(view, 'blur', checkTwice),
    on(doc, 'focusout', checkTwice),
    on(doc, 'focusin', onFocusIn),
  ];
  return () => {
    for (const stop of stops) stop();
    clearTimeout(timer);
    removeGuards();
  };
}
