import { prepareReset, resetPopoverStyles, slotSelector } from './popover-reset';

const prepared = new Set<string>();

/** Strips the browser's popover look from a popup and its backdrop. */
export const styleReset = {
  /** Before the first popup of its kind opens. */
  prepare(label: string, slot: string) {
    const key = `${label}-${slot}`;
    if (prepared.has(key)) return;
    prepared.add(key);
    prepareReset([slotSelector(key), slotSelector(`${label}-backdrop`)]);
  },
  /** For an element that the author may have given another `data-slot`. */
  bind(el: HTMLElement) {
    resetPopoverStyles(el.ownerDocument, [slotSelector(el.getAttribute('data-slot') ?? '')]);
  },
};

export type StyleReset = typeof styleReset;
