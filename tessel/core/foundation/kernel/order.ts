import type { Cleanup } from './types';

/** From this many entries on, walking the tree once beats comparing positions in pairs. */
const WALK_FROM = 16;

/** How many elements a walk may visit for each entry before comparing is cheaper after all. */
const WALK_PER_ENTRY = 32;

export function isAfter(node: Node, later: Node) {
  return (node.compareDocumentPosition(later) & Node.DOCUMENT_POSITION_FOLLOWING) !== 0;
}

export function documentOrder(a: Node, b: Node) {
  return isAfter(a, b) ? -1 : 1;
}

interface Placed {
  el: Element;
}

/** The entries as a walk from their common container meets them; nothing when it costs too much. */
function walked<Entry extends Placed>(entries: readonly Entry[]) {
  let container = entries[0]?.el.parentElement;
  while (container && !entries.every(({ el }) => container?.contains(el))) {
    container = container.parentElement;
  }
  if (!container) return undefined;
  const waiting = new Map(entries.map((entry) => [entry.el, entry]));
  if (waiting.size < entries.length) return undefined;
  const found: Entry[] = [];
  const walker = container.ownerDocument.createTreeWalker(container, NodeFilter.SHOW_ELEMENT);
  let at: Node | null = container;
  for (let budget = entries.length * WALK_PER_ENTRY; at && budget > 0; budget -= 1) {
    const entry = waiting.get(at as Element);
    if (entry && found.push(entry) === entries.length) return found;
    at = walker.nextNode();
  }
  return undefined;
}

/** The entries in document order of their elements. */
export function inDocumentOrder<Entry extends Placed>(entries: readonly Entry[]): Entry[] {
  const found = entries.length >= WALK_FROM ? walked(entries) : undefined;
  return found ?? [...entries].sort((a, b) => documentOrder(a.el, b.el));
}

interface OrderEntry {
  key: unknown;
  el: Element;
}

export interface Order<Entry extends OrderEntry> {
  /** The entries whose elements are in the page; the same list until something changes. */
  list(): Entry[];
  add(entry: Entry): Cleanup;
  get(key: unknown): Entry | undefined;
  size(): number;
}

/** Keeps keyed entries in document order while their elements come, go and move. */
export function createOrder<Entry extends OrderEntry>(): Order<Entry> {
  const entries = new Map<unknown, Entry>();
  let cached: Entry[] | undefined;
  let added: Entry[] = [];
  let left = false;
  let observer: MutationObserver | undefined;
  let observed = new Set<Node>();

  const isCurrent = (entry: Entry) => entries.get(entry.key) === entry;

  function forget() {
    observer?.disconnect();
    observed = new Set();
  }

  /** Follows the child lists between the entries and what contains them all, never subtrees. */
  function observe(fresh: readonly Entry[], list: readonly Entry[]) {
    const [first, last] = [list[0], list.at(-1)];
    if (typeof MutationObserver === 'undefined' || !first || !last) return;
    observer ??= new MutationObserver(() => {
      cached = undefined;
    });
    for (const { el } of fresh) {
      for (let at: Node | null = el.parentNode; at && !observed.has(at); at = at.parentNode) {
        observer.observe(at, { childList: true });
        observed.add(at);
        if (at.contains(first.el) && at.contains(last.el)) break;
      }
    }
  }

  function place(list: Entry[], entry: Entry) {
    let low = 0;
    let high = list.length;
    while (low < high) {
      const middle = (low + high) >> 1;
      if (isAfter(list[middle]!.el, entry.el)) low = middle + 1;
      else high = middle;
    }
    list.splice(low, 0, entry);
  }

  /** The cached list with what came and went since; nothing when sorting anew is cheaper. */
  function updated(before: Entry[]) {
    const fresh = [...new Set(added)].filter(isCurrent);
    if (fresh.some(({ el }) => !el.isConnected)) return undefined;
    const list = before.filter((entry) => isCurrent(entry) && !fresh.includes(entry));
    if (fresh.length * Math.log2(list.length + 2) > list.length) return undefined;
    for (const entry of fresh) place(list, entry);
    if (observer) observe(fresh, list);
    return list;
  }

  function rebuilt() {
    const present = [...entries.values()].filter(({ el }) => el.isConnected);
    const list = inDocumentOrder(present);
    // An element may enter the page without any observed child list changing.
    if (present.length < entries.size) return list;
    forget();
    observe(list, list);
    cached = list;
    return list;
  }

  return {
    list() {
      if (observer?.takeRecords().length) cached = undefined;
      if (cached && (added.length > 0 || left)) cached = updated(cached);
      added = [];
      left = false;
      return cached ?? rebuilt();
    },
    add(entry) {
      if (cached) {
        if (entries.has(entry.key)) left = true;
        added.push(entry);
      }
      entries.set(entry.key, entry);
      return () => {
        if (!isCurrent(entry)) return;
        entries.delete(entry.key);
        left = true;
        if (entries.size > 0) return;
        forget();
        cached = undefined;
      };
    },
    get: (key) => entries.get(key),
    size: () => entries.size,
  };
}
