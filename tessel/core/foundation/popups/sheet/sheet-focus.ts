import { activeElement } from '../../platform/platform';
import { scrollAreaAt } from './sheet-axis';

/** Between a revealed field and the edge of what is visible, in px. */
const MARGIN = 16;

const TEXT_FIELD =
  'textarea, input:not([type]), input:is([type="text"], [type="search"], [type="email"], ' +
  '[type="url"], [type="tel"], [type="password"], [type="number"])';

/** The focused element of the sheet itself, not of a popup that lies in it. */
function focusedIn(sheet: HTMLElement) {
  const active = activeElement(sheet.ownerDocument);
  if (!active || active === sheet || !sheet.contains(active)) return undefined;
  const popover = active.closest('[popover]');
  return popover && popover !== sheet && sheet.contains(popover) ? undefined : active;
}

/** Scrolls the focused field out from under the edge of its area or the on-screen keyboard. */
export function revealFocused(sheet: HTMLElement, smooth: boolean) {
  const active = focusedIn(sheet);
  // An area that has focus itself stays as it is scrolled.
  const area = active && scrollAreaAt(active.parentElement, sheet, 'bottom');
  const view = sheet.ownerDocument.defaultView;
  if (!active || !area || !view) return;
  const { top, bottom } = area.getBoundingClientRect();
  const field = active.getBoundingClientRect();
  const { visualViewport } = view;
  const pageBottom = visualViewport
    ? visualViewport.offsetTop + visualViewport.height
    : view.innerHeight;
  const below = field.bottom + MARGIN - Math.min(bottom, pageBottom);
  const above = field.top - MARGIN - top;
  const shift = below > 0 ? below : Math.min(0, above);
  if (shift) area.scrollBy({ top: shift, behavior: smooth ? 'smooth' : 'instant' });
}

/** The browser would scroll the page to a touched field, which the sheet has moved already. */
export function focusInPlace(sheet: HTMLElement, event: TouchEvent) {
  const { target } = event;
  if (!event.cancelable || !(target instanceof HTMLElement) || !sheet.contains(target)) return;
  if (!target.matches(TEXT_FIELD) || activeElement(sheet.ownerDocument) === target) return;
  event.preventDefault();
  target.focus({ preventScroll: true });
}
