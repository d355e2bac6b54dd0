import { prepareReset, resetPopoverStyles, slotSelector } from './popover-reset';

const selectorLists = new Map<string, string[]>();

/** Strips the browser's popover look from a popup and its backdrop. */
export const styleReset = {
  /** Before the first popup of its kind opens. */
  prepare(label: string, slot: string) {
    const key = `${label}-${slot}`;
    let selectors = selectorLists.get(key);
    if (!selectors) {
      selectors = [slotSelector(key), slotSelector(`${label}-backdrop`)];
      selectorLists.set(key, selectors);
    }
    prepareReset(selectors);
  },
  /** For an element that the author may have given another `data-slot`. */
  bind(el: HTMLElement) {
    resetPopoverStyles(el.ownerDocument, [slotSelector(el.getAttribute('data-slot') ?? '')]);
  },
};

export type StyleReset = typeof styleReset;
