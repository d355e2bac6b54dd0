import { ahead, enforceHidden, writeStyle } from '../platform/style';

interface Reset {
  selectors: Set<string>;
  css: string;
}

const RESETS = Symbol.for('tessel.popover-reset@2');

const DECLARATIONS =
  'inset: auto; width: auto; height: auto; max-width: none; max-height: none; margin: 0; ' +
  'padding: 0; border: 0; overflow: visible; color: inherit; background: none';

/** Shared by every load of this code in the page, as all of them write the same style. */
function resetOf(doc: Document): Reset {
  const page = globalThis as { [RESETS]?: WeakMap<Document, Reset> };
  page[RESETS] ??= new WeakMap();
  const reset = page[RESETS].get(doc) ?? { selectors: new Set(), css: '' };
  page[RESETS].set(doc, reset);
  return reset;
}

/** Matches the elements of a slot. An author may rename it, and a quote must not end the text. */
export function slotSelector(slot: string) {
  const escaped = slot.replace(/["\\\n\r\f]/g, (sign) => `\\${sign.charCodeAt(0).toString(16)} `);
  return `[data-slot="${escaped}"]`;
}

/** Strips the browser's own popover look from popups, but not what the page's styles give them. */
export function resetPopoverStyles(doc: Document, selectors: readonly string[]) {
  const reset = resetOf(doc);
  if (selectors.some((selector) => !reset.selectors.has(selector))) {
    for (const selector of selectors) reset.selectors.add(selector);
    const popovers = [...reset.selectors].map((selector) => `${selector}[popover]`).join(', ');
    reset.css = `@layer tessel { :where(${popovers}) { ${DECLARATIONS} } }`;
  }
  if (reset.css) writeStyle(doc, 'tessel-popover-reset', reset.css);
}

/** Writes the reset before the first popup of its kind needs it. */
export function prepareReset(selectors: readonly string[]) {
  ahead(() => {
    resetPopoverStyles(document, selectors);
    enforceHidden(document);
  });
}
