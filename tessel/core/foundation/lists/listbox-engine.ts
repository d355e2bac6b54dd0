import { moveIndex, scrollToShow } from '../focus/collection';
import { createOrder, isAfter } from '../kernel/order';
import { sameValue } from '../kernel/store';
import type { Cleanup, Store } from '../kernel/types';
import { layoutBox } from '../platform/layout';
import { activeElement } from '../platform/platform';
import type { MatchMode } from '../text/match';
import { createTypeahead, labelOf as labelOfElement } from '../text/typeahead';
import { flattenData, type ListEntry, type ListItemEntry } from './list-entries';

export {
  entryOf,
  flattenData,
  isGroup,
  isSeparator,
  itemKey,
  type ListEntry,
  type ListGroup,
  type ListItem,
  type ListItemEntry,
  type ListSeparator,
  toListItem,
} from './list-entries';

/** What a filter looks at. */
export interface Matchable {
  value: unknown;
  label: string;
  keywords?: readonly string[] | undefined;
}

/** A number orders the matches where the list ranks them; 0 and false drop an item. */
type Scoring = (item: Matchable, query: string) => unknown;

export type ListFilter = MatchMode | Scoring | false | undefined;

export interface Filtering {
  data(
    data: readonly ListItemEntry[],
    query: string,
    filter: ListFilter,
    options: { rank?: boolean },
  ): readonly ListItemEntry[];
  matches(item: Matchable, query: string, filter: ListFilter): boolean;
}

/** What a mounted item tells of itself. */
export interface ItemMeta {
  value: unknown;
  /** Without one, the element's text is the label. */
  label?: string | undefined;
  keywords?: readonly string[] | undefined;
  disabled?: boolean | undefined;
  group?: string | undefined;
  /** Its place in the list, where the page renders only some of the items. */
  index?: number | undefined;
  pinned?: boolean | undefined;
}

type FocusMode = 'real' | 'virtual';

/** An amount of items, or an end of the list. */
export type ListStep = number | 'first' | 'last';

export interface ListboxConfig {
  store: Pick<Store<{ highlighted: string | null }>, 'get' | 'set'>;
  /** Whether the highlighted item itself takes focus. */
  focus: FocusMode | (() => FocusMode);
  /** None when the items exist as elements only. */
  items(): readonly ListItemEntry[] | null | undefined;
  /** Shown in place of the items while `showEmpty` says so. */
  emptyItems?(): readonly ListItemEntry[] | null | undefined;
  /** By default, while nothing is searched for. */
  showEmpty?(): boolean;
  query(): string;
  filter(): ListFilter;
  rank?(): boolean;
  toKey(value: unknown): string;
  loop(): boolean;
  /** Lets steps pass over disabled entries. */
  skipDisabled?: boolean;
  /** Whether the list is open and may take focus. */
  active(): boolean;
  /** A further reason not to let an entry be chosen. */
  blocked?(entry: ListEntry): boolean;
  onHighlight?(key: string | null, index: number, event: Event | undefined): void;
  onLastReached?(): void;
  /** Takes focus when the highlighted item goes away. */
  container?(): HTMLElement | null | undefined;
  scrollRoot?(): HTMLElement | null | undefined;
  keepInView?(): boolean;
  /** Hears when items came, went or got other labels. */
  onRegister?(key: string): void;
}

interface Registered {
  key: string;
  el: HTMLElement;
  meta: () => ItemMeta;
}

interface Known {
  label: string;
  value: unknown;
  keywords?: readonly string[] | undefined;
  group?: string | undefined;
}

interface Flat {
  source: readonly ListItemEntry[];
  entries: ListEntry[];
  /** Made when someone asks for a key. */
  index?: Map<string, ListEntry>;
}

interface VisibleData {
  data: readonly ListItemEntry[];
  query: string;
  filter: ListFilter;
  rank: boolean;
  list: readonly ListItemEntry[];
  flat: ListEntry[];
}

export type ListboxEngine = ReturnType<typeof createListboxEngine>;

/** Scrolls the nearest scroller around an element, up to `stop`, by as little as shows it. */
export function revealInList(el: HTMLElement, stop?: Element | null) {
  const view = el.ownerDocument.defaultView;
  for (let at = el.parentElement; at && view; at = at.parentElement) {
    const style = view.getComputedStyle(at);
    if (/auto|scroll/.test(style.overflowY) && at.scrollHeight > at.clientHeight) {
      // Without the transforms of a list that is still growing into view.
      const { top, height } = layoutBox(el, at as HTMLElement);
      const before = Number.parseFloat(style.scrollPaddingTop) || 0;
      const after = Number.parseFloat(style.scrollPaddingBottom) || 0;
      const next = Math.min(
        scrollToShow(at.scrollTop, at.clientHeight, top, height, before, after),
        at.scrollHeight - at.clientHeight,
      );
      if (next !== at.scrollTop) at.scrollTop = next;
      return;
    }
    if (at === stop) return;
  }
}

/** The model of a list of choices: its entries, the highlighted one, and how to get to others. */
export function createListboxEngine(config: ListboxConfig, filtering: Filtering) {
  const { store, toKey } = config;
  const registry = createOrder<Registered>();
  const typeahead = createTypeahead();
  const known = new Map<string, Known>();
  /** What each item told of itself when it was rendered last, and whether it was to show. */
  const asked = new Map<string, { meta: ItemMeta; shown: boolean }>();
  const pinned = new Set<string>();
  let labelsVersion = 0;
  let mounts = 0;
  let flatItems: Flat | undefined;
  let flatEmpty: Flat | undefined;
  let visible: VisibleData | undefined;
  let composed: { inputs: unknown[]; entries: ListEntry[] } | undefined;
  /** The highlighted key whose element is yet to come. */
  let awaited: string | undefined;
  let fresh: Registered[] = [];
  let relabeling = false;
  let observer: MutationObserver | undefined;
  let observed = new WeakSet<Node>();

  const highlighted = () => store.get().highlighted;
  const isReal = () =>
    (typeof config.focus === 'function' ? config.focus() : config.focus) === 'real';
  const isBlank = () => config.query().trim() === '';
  const isCurrent = (item: Registered) => registry.get(item.key) === item;

  // Data

  function flatOf(source: readonly ListItemEntry[], before: Flat | undefined): Flat {
    return before?.source === source ? before : { source, entries: flattenData(source, toKey) };
  }

  function itemsFlat() {
    const items = config.items();
    flatItems = items ? flatOf(items, flatItems) : undefined;
    return flatItems;
  }

  function emptyFlat() {
    const items = config.emptyItems?.();
    flatEmpty = items ? flatOf(items, flatEmpty) : undefined;
    return flatEmpty;
  }

  function entryIn(flat: Flat | undefined, key: string) {
    if (!flat) return undefined;
    if (!flat.index) {
      flat.index = new Map();
      for (const entry of flat.entries) {
        if (!flat.index.has(entry.key)) flat.index.set(entry.key, entry);
      }
    }
    return flat.index.get(key);
  }

  const dataEntry = (key: string) => entryIn(itemsFlat(), key) ?? entryIn(emptyFlat(), key);

  function visibleData(): VisibleData | undefined {
    const items = itemsFlat();
    if (!items) return undefined;
    const empty = emptyFlat();
    const source = empty && (config.showEmpty?.() ?? isBlank()) ? empty : items;
    const data = source.source;
    const [query, filter, rank] = [config.query(), config.filter(), config.rank?.() ?? false];
    if (
      visible?.data === data &&
      visible.query === query &&
      visible.filter === filter &&
      visible.rank === rank
    ) {
      return visible;
    }
    const list = filtering.data(data, query, filter, { rank });
    const flat = list === data ? source.entries : flattenData(list, toKey);
    visible = { data, query, filter, rank, list, flat };
    return visible;
  }

  // Mounted items

  function watchParent({ parentElement }: HTMLElement) {
    if (!parentElement || observed.has(parentElement)) return;
    observer ??= new MutationObserver((records) => {
      if (!config.items()) relabel();
      if (!records.some(({ type, target }) => type === 'childList' && observed.has(target))) return;
      // A page that renders its items anew may drop the focused one on the way.
      const key = highlighted();
      const item = key === null ? undefined : registry.get(key);
      if (item?.el.isConnected && isFocusLost(item.el.ownerDocument)) reveal(item.el, true);
    });
    const texts = !config.items();
    observer.observe(parentElement, { childList: true, subtree: texts, characterData: texts });
    observed.add(parentElement);
  }

  function isFocusLost(doc: Document) {
    const active = activeElement(doc);
    return !active || active === doc.body;
  }

  function takesFocus(focus: boolean) {
    return focus && isReal() && config.active();
  }

  function reveal(el: HTMLElement, focus: boolean) {
    if (takesFocus(focus)) el.focus({ preventScroll: true });
    if (config.keepInView?.() !== false) {
      revealInList(el, config.scrollRoot?.() ?? config.container?.());
    }
  }

  function liveLabel({ key, el }: Registered, meta: ItemMeta) {
    const label = meta.label ?? labelOfElement(el);
    const before = known.get(key);
    const { value, keywords } = meta;
    const isKnown = before?.label === label && sameValue(before.keywords, keywords);
    if (!pinned.has(key) && !isKnown) {
      known.set(key, { ...before, label, value, keywords });
      labelsVersion += 1;
    }
    return label;
  }

  /** Looks whether items that are in the page have got other labels. */
  function relabel() {
    for (const item of registry.list()) {
      const before = labelsVersion;
      liveLabel(item, item.meta());
      if (labelsVersion !== before) config.onRegister?.(item.key);
    }
  }

  function relabelSoon() {
    if (relabeling) return;
    relabeling = true;
    queueMicrotask(() => {
      relabeling = false;
      relabel();
    });
  }

  function registeredEntry(item: Registered): ListEntry {
    const meta = item.meta();
    return {
      key: item.key,
      value: meta.value,
      label: liveLabel(item, meta),
      keywords: meta.keywords,
      get disabled() {
        return item.meta().disabled ?? false;
      },
      group: meta.group,
      pinned: pinned.has(item.key),
    };
  }

  function matchesMeta(key: string, meta: ItemMeta) {
    if (config.items()) return true;
    if (isBlank()) return true;
    const item = registry.get(key);
    const text = typeof meta.value === 'string' ? meta.value : '';
    const label =
      meta.label ?? (item ? liveLabel(item, meta) : undefined) ?? known.get(key)?.label ?? text;
    const { value, keywords } = meta;
    return filtering.matches({ value, label, keywords }, config.query(), config.filter());
  }

  function composedEntries() {
    const list = registry.list();
    const inputs = () => [list, config.query(), config.filter(), labelsVersion];
    const before = composed;
    if (before && inputs().every((input, at) => Object.is(input, before.inputs[at]))) {
      return before.entries;
    }
    const all = list.map(registeredEntry);
    const shows = (entry: ListEntry) =>
      entry.pinned || filtering.matches(entry, config.query(), config.filter());
    const entries = isBlank() ? all : all.filter(shows);
    // Reading the labels may have raised their version.
    composed = { inputs: inputs(), entries };
    return entries;
  }

  function aroundPinned(flat: ListEntry[]) {
    const first = flat[0] && registry.get(flat[0].key)?.el;
    const [before, after]: [ListEntry[], ListEntry[]] = [[], []];
    for (const item of registry.list()) {
      if (!pinned.has(item.key)) continue;
      const leads = first?.isConnected && isAfter(item.el, first);
      (leads ? before : after).push(registeredEntry(item));
    }
    return [...before, ...flat, ...after];
  }

  // Entries

  function entries(): ListEntry[] {
    const data = visibleData();
    if (!data) return composedEntries();
    return pinned.size > 0 ? aroundPinned(data.flat) : data.flat;
  }

  function find(key: string | null | undefined): ListEntry | undefined {
    if (key === null || key === undefined) return undefined;
    const entry = dataEntry(key);
    if (entry) return entry;
    const item = registry.get(key);
    if (item) return registeredEntry(item);
    const remembered = known.get(key);
    return remembered && { key, ...remembered, disabled: false };
  }

  const disabled = (entry: ListEntry) => entry.disabled || (config.blocked?.(entry) ?? false);

  function lastIndex(list: readonly ListEntry[]) {
    let last = list.length - 1;
    while (config.skipDisabled && last > 0 && list[last]!.disabled) last -= 1;
    return last;
  }

  function highlight(
    key: string | null,
    { focus = true, event }: { focus?: boolean; event?: Event | undefined } = {},
  ) {
    store.set({ highlighted: key });
    const list = entries();
    const index = key === null ? -1 : list.findIndex((entry) => entry.key === key);
    config.onHighlight?.(key, index, event);
    if (index >= 0 && index === lastIndex(list)) config.onLastReached?.();
    awaited = undefined;
    if (key === null) return;
    const el = registry.get(key)?.el;
    if (el?.isConnected) reveal(el, focus);
    else awaited = key;
  }

  function stepKey(step: ListStep, { loop }: { loop?: boolean } = {}) {
    const all = entries();
    const candidates = config.skipDisabled ? all.filter((entry) => !entry.disabled) : all;
    if (candidates.length === 0) return undefined;
    const key = highlighted();
    const at = candidates.findIndex((entry) => entry.key === key);
    const goesOn = loop ?? ((step === 1 || step === -1) && config.loop());
    const from = (index: number) =>
      candidates[moveIndex(index, step, candidates.length, goesOn)]!.key;
    if (at >= 0 || typeof step === 'string') return from(at);
    const skipped = all.findIndex((entry) => entry.key === key);
    if (skipped < 0) return candidates.at(step > 0 ? 0 : -1)!.key;
    const before = all.slice(0, skipped).filter((entry) => !entry.disabled).length;
    return from(step > 0 ? before - 1 : before);
  }

  function search(key: string, from: string | null | undefined) {
    const candidates = pinned.size > 0 ? entries().filter((entry) => !entry.pinned) : entries();
    const labels = candidates.map((entry) => (disabled(entry) ? '' : entry.label));
    const current = candidates.findIndex((entry) => entry.key === from);
    return candidates[typeahead(key, labels, current)];
  }

  // Registration

  function settle() {
    const items = fresh;
    fresh = [];
    for (const item of items) {
      if (!isCurrent(item) || !item.el.isConnected) continue;
      liveLabel(item, item.meta());
      watchParent(item.el);
      if (item.key !== highlighted()) continue;
      const unfocused = activeElement(item.el.ownerDocument) !== item.el;
      if (item.key === awaited || (takesFocus(true) && unfocused)) reveal(item.el, true);
      awaited = undefined;
    }
  }

  function depart(key: string, doc: Document) {
    if (registry.get(key) || highlighted() !== key || dataEntry(key)) return;
    store.set({ highlighted: null });
    config.onHighlight?.(null, -1, undefined);
    if (takesFocus(true) && isFocusLost(doc)) config.container?.()?.focus({ preventScroll: true });
  }

  function register(
    key: string,
    el: HTMLElement,
    read: () => ItemMeta,
    rendered?: (listener: () => void) => Cleanup,
  ): Cleanup {
    const item: Registered = { key, el, meta: read };
    const leave = registry.add(item);
    mounts += 1;
    const meta = read();
    if (meta.pinned) {
      pinned.add(key);
    } else {
      const { value, keywords, group } = meta;
      const before = known.get(key)?.label;
      known.set(key, { label: meta.label ?? before ?? '', value, keywords, group });
      if (meta.label !== undefined && meta.label !== before) labelsVersion += 1;
    }
    if (fresh.length === 0) queueMicrotask(settle);
    fresh.push(item);
    config.onRegister?.(key);
    const unfollow = rendered?.(relabelSoon);
    return () => {
      unfollow?.();
      if (!isCurrent(item)) return;
      leave();
      pinned.delete(key);
      mounts += 1;
      if (registry.size() === 0) {
        observer?.disconnect();
        observed = new WeakSet();
      }
      config.onRegister?.(key);
      if (highlighted() === key) queueMicrotask(() => depart(key, el.ownerDocument));
    };
  }

  function remember(key: string, label: string, value: unknown, keywords?: readonly string[]) {
    const before = known.get(key);
    if (before?.label === label && (!keywords || sameValue(before.keywords, keywords))) {
      before.value = value;
      return;
    }
    known.set(key, { ...before, label, value, ...(keywords && { keywords }) });
    labelsVersion += 1;
  }

  // Listing

  /**
   * Key to a short text that changes whenever the item must show something else; keys with nothing
   * to tell are left out.
   */
  function listing(more?: (key: string, value: unknown) => string) {
    const result: Record<string, string> = {};
    const list = entries();
    const shown = config.items() || isBlank() ? undefined : new Set(list.map((entry) => entry.key));

    function isShown(key: string, meta: ItemMeta) {
      if (!shown || shown.has(key)) return true;
      return !registry.get(key)?.el.isConnected && matchesMeta(key, meta);
    }

    function add(key: string, meta: ItemMeta) {
      const shows = isShown(key, meta);
      let text = shows ? '' : '-';
      // It was told otherwise, while its label wasn't known or was another one.
      if (asked.has(key) && asked.get(key)?.shown !== shows) text += '!';
      if (meta.index !== undefined) text += list.length;
      if (more) text += more(key, meta.value);
      if (text) result[key] = text;
    }

    for (const [key, { meta }] of asked) add(key, meta);
    for (const [key, remembered] of known) {
      if (!asked.has(key)) add(key, registry.get(key)?.meta() ?? remembered);
    }
    for (const flat of [itemsFlat(), emptyFlat()]) {
      for (const entry of flat?.entries ?? []) {
        // In a long list hardly any item has something to tell.
        if (!shown && !more?.(entry.key, entry.value)) continue;
        if (!asked.has(entry.key) && !known.has(entry.key)) add(entry.key, entry);
      }
    }
    return result;
  }

  return {
    entries,
    visibleData,
    dataItems: () => itemsFlat()?.entries,
    find,
    disabled,
    isItemDisabled: (key: string) => find(key)?.disabled ?? false,
    highlight,
    move(step: ListStep, event?: Event) {
      const key = stepKey(step);
      if (key !== undefined) highlight(key, { event });
    },
    stepKey,
    firstEnabled: () => entries().find((entry) => !entry.pinned && !disabled(entry))?.key,
    search,
    register,
    typing: () => typeahead.active(),
    resetTyping: () => typeahead.reset(),
    labelOf(key: string): string | undefined {
      const entry = dataEntry(key);
      if (entry) return entry.label;
      const item = registry.get(key);
      return item ? liveLabel(item, item.meta()) : known.get(key)?.label;
    },
    valueOf(key: string): unknown {
      const entry = dataEntry(key) ?? registry.get(key)?.meta() ?? known.get(key);
      return entry?.value;
    },
    matches(key: string, meta: ItemMeta) {
      const shown = matchesMeta(key, meta);
      asked.set(key, { meta, shown });
      return shown;
    },
    listing,
    listingInputs(): unknown[] {
      const items = config.items();
      return [
        ...(items ? [pinned.size, 0] : [mounts, labelsVersion]),
        config.query(),
        config.filter(),
        items,
        config.emptyItems?.(),
        config.showEmpty?.(),
        config.rank?.(),
      ];
    },
    selectable: (group?: string) =>
      entries()
        .filter((entry) => !entry.pinned && !entry.disabled)
        .filter((entry) => group === undefined || groupOf(entry) === group)
        .map((entry) => entry.key),
    count() {
      const list = entries();
      return pinned.size > 0 ? list.filter((entry) => !entry.pinned).length : list.length;
    },
    groupMatches: (group: string) =>
      !!config.items() || isBlank() || entries().some((entry) => entry.group === group),
    element: (key: string) => registry.get(key)?.el,
    labelsVersion: () => labelsVersion,
    remember,
  };

  function groupOf(entry: ListEntry) {
    return registry.get(entry.key)?.meta().group ?? entry.group;
  }
}

/** The entry of a key that code may highlight. */
export function highlightable(engine: ListboxEngine, key: string) {
  const entry = engine.entries().find((each) => each.key === key);
  return entry && !entry.pinned && !engine.disabled(entry) ? entry : undefined;
}

/** Answers whether the highlight moved. */
export function highlightFromCode(
  engine: ListboxEngine,
  key: string | null,
  current: string | null,
) {
  if (key === current || (key !== null && !highlightable(engine, key))) return false;
  engine.highlight(key);
  return true;
}

export function highlightedValue(engine: ListboxEngine, key: string | null): unknown {
  const entry = engine.find(key);
  return entry && !entry.pinned ? entry.value : null;
}
