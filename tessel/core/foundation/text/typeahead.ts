import { foldText } from './match';

interface Typeahead {
  /** The index of the item to go to, or -1. */
  (key: string, labels: readonly string[], current: number): number;
  reset: () => void;
  active: () => boolean;
}

const HIDDEN = '[aria-hidden="true"], [hidden]';

/** An item that a filter hides still has its label, so the element's own `hidden` is no obstacle. */
function isShown(parent: Element | null, el: Element): boolean {
  const hider = parent?.closest(HIDDEN);
  if (!hider || !el.contains(hider)) return true;
  return hider === el && el.getAttribute('aria-hidden') !== 'true';
}

export function textOf(el: Element): string {
  const walker = el.ownerDocument.createTreeWalker(el, NodeFilter.SHOW_TEXT);
  let text = '';
  for (let node = walker.nextNode(); node; node = walker.nextNode()) {
    if (isShown(node.parentElement, el)) text += node.nodeValue;
  }
  return text;
}

export function labelOf(el: Element): string {
  return textOf(el).replace(/\s+/g, ' ').trim() || (el.getAttribute('aria-label') ?? '');
}

export function normalize(text: string): string {
  return foldText(text).trim();
}

export function isTypeaheadKey(
  event: Pick<KeyboardEvent, 'key' | 'ctrlKey' | 'metaKey' | 'altKey'>,
): boolean {
  return event.key.length === 1 && !event.ctrlKey && !event.metaKey && !event.altKey;
}

function scan(labels: readonly string[], prefix: string, from: number): number {
  for (let step = 0; step < labels.length; step++) {
    const index = (from + step) % labels.length;
    if (normalize(labels[index]!).startsWith(prefix)) return index;
  }
  return -1;
}

export function createTypeahead(timeout = 500): Typeahead {
  let query = '';
  let lastKey: string | undefined;
  let stepping = false;
  let timer: ReturnType<typeof setTimeout> | undefined;

  function reset() {
    clearTimeout(timer);
    timer = undefined;
    query = '';
    lastKey = undefined;
    stepping = false;
  }

  function search(key: string, labels: readonly string[], current: number): number {
    if (key.length !== 1 || (!query && !key.trim())) return -1;
    clearTimeout(timer);
    timer = setTimeout(reset, timeout);

    const folded = normalize(key) || key;
    stepping = folded === lastKey && (stepping || query.length === 1);
    lastKey = folded;
    query += folded;

    const here = Math.max(current, 0);
    const next = current + 1;
    if (!stepping) return scan(labels, query, query.length === 1 ? next : here);
    const whole = scan(labels, query, here);
    return whole >= 0 ? whole : scan(labels, folded, next);
  }

  return Object.assign(search, { reset, active: () => query !== '' });
}
