import type { Cleanup } from '../kernel/types';
import { composedClosest } from '../platform/platform';
import { slotSelector } from './popover-reset';

const ELEMENTS = Symbol.for('tessel.popup-elements@1');

/** How often each element was registered; shared by every load of this code in the page. */
function registrations() {
  const page = globalThis as { [ELEMENTS]?: WeakMap<Node, number> };
  page[ELEMENTS] ??= new WeakMap();
  return page[ELEMENTS];
}

/** Marks an element as a popup's, open or closed. */
export function registerPopupElement(el: Element): Cleanup {
  const counts = registrations();
  counts.set(el, (counts.get(el) ?? 0) + 1);
  let registered = true;
  return () => {
    if (!registered) return;
    registered = false;
    const left = (counts.get(el) ?? 1) - 1;
    if (left > 0) counts.set(el, left);
    else counts.delete(el);
  };
}

export function inPopupElement(node: Node | null | undefined) {
  const counts = registrations();
  for (let at = node ?? null; at; at = at.parentNode ?? (at as Partial<ShadowRoot>).host ?? null) {
    if (counts.has(at)) return true;
  }
  return false;
}

/** Whether an event belongs to this element, and not to one of the same kind inside of it. */
export function ownsEvent(
  el: Element,
  event: Event,
  selector = slotSelector(el.getAttribute('data-slot') ?? ''),
) {
  return composedClosest(event.composedPath()[0] ?? event.target, selector) === el;
}
