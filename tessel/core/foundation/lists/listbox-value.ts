import { deriveFromOptions } from '../kernel/derive';
import { sameValue } from '../kernel/store';
import type { Cleanup, Store, Values } from '../kernel/types';
import type { ListboxEngine } from './listbox-engine';

export interface ValueOptions {
  // biome-ignore lint/suspicious/noExplicitAny: authors give functions of their own values
  itemToValue?: ((value: any) => string) | undefined;
  // biome-ignore lint/suspicious/noExplicitAny: as above
  itemToLabel?: ((value: any) => string) | undefined;
  // biome-ignore lint/suspicious/noExplicitAny: as above
  isItemEqualToValue?: ((item: any, value: any) => boolean) | undefined;
}

export interface LearnedLabel {
  value: unknown;
  label: string;
}

/** Finds the labels of the wanted keys among items that are not in the page. */
export type LabelFinder = (wanted: ReadonlySet<string>) => readonly LearnedLabel[];

interface SelectionConfig {
  store: Store;
  options(): ValueOptions;
  listbox: ListboxEngine;
  toKey(value: unknown): string;
  onDestroy(cleanup: Cleanup): void;
}

/** A value whose items are yet to come; their saved keys stand for them until then. */
interface Restoring {
  value: unknown;
  waiting: Map<number, string>;
}

interface Memo {
  value: unknown;
  options: ValueOptions;
  restoring: Restoring | undefined;
  values: unknown[];
  keys: string[];
  set: ReadonlySet<string>;
}

export type ValueSelection = ReturnType<typeof createValueSelection>;

export function listOf(value: unknown): unknown[] {
  if (Array.isArray(value)) return value;
  return value === null || value === undefined ? [] : [value];
}

const listFormats = new Map<string, Intl.ListFormat>();

function listFormat(locale: string) {
  let format = listFormats.get(locale);
  if (!format) {
    format = new Intl.ListFormat(locale, { type: 'conjunction' });
    listFormats.set(locale, format);
  }
  return format;
}

/** The labels of a value as one text. */
export function formatLabels(
  labels: readonly string[],
  {
    maxLabels,
    getMoreLabel,
  }: {
    maxLabels?: number | undefined;
    getMoreLabel?: ((more: number) => string) | undefined;
  } = {},
  locale = 'en-US',
) {
  if (maxLabels === undefined) return labels.join(', ');
  const more = labels.length - maxLabels;
  const moreLabel = () => getMoreLabel?.(more) ?? `${more} more`;
  const shown = more > 0 ? [...labels.slice(0, maxLabels), moreLabel()] : labels;
  if (!('ListFormat' in Intl)) return shown.join(', ');
  // Only the author's own words can be in the page's language.
  return listFormat(getMoreLabel ? locale : 'en-US').format(shown);
}

function parseKeys(saved: string): string[] {
  try {
    const keys: unknown = JSON.parse(saved);
    return Array.isArray(keys) ? keys.filter((key) => typeof key === 'string') : [];
  } catch {
    return [];
  }
}

/** The chosen value of a list, of which there may be several. */
export function createValueSelection(config: SelectionConfig) {
  const { store, options, listbox, toKey } = config;
  let memo: Memo | undefined;
  let restoring: Restoring | undefined;
  let unsubscribe: Cleanup | undefined;
  let filling = false;
  let queued = false;
  let learned = false;
  let lastLabels: string[] = [];

  const isMultiple = () => Boolean(store.get().multiple);

  /** Reads a value by keys: the saved ones where a restored item hasn't come yet. */
  function read(value: unknown): Memo {
    const given = options();
    const waits = restoring?.value === value ? restoring : undefined;
    if (memo && memo.restoring === waits) {
      if (memo.value === value && memo.options === given) return memo;
      const same = Array.isArray(value) ? sameValue(value, memo.value) : value === memo.value;
      if (same && memo.options.itemToValue === given.itemToValue) {
        memo.value = value;
        memo.options = given;
        return memo;
      }
    }
    const values = [...listOf(value)];
    const keys = values.map((each, index) => waits?.waiting.get(index) ?? toKey(each));
    memo = { value, options: given, restoring: waits, values, keys, set: new Set(keys) };
    return memo;
  }

  const current = () => read(store.get().value);

  function isSelected(key: string, itemValue?: unknown) {
    const { isItemEqualToValue } = options();
    if (!isItemEqualToValue || itemValue === undefined) return current().set.has(key);
    return current().values.some((value) => isItemEqualToValue(itemValue, value));
  }

  function labelOf(value: unknown): string {
    const { itemToLabel } = options();
    if (itemToLabel) return itemToLabel(value);
    const key = toKey(value);
    return listbox.labelOf(key) ?? (typeof value === 'string' ? value : key);
  }

  function without(key: string) {
    const { values, keys } = current();
    return values.filter((_value, index) => keys[index] !== key);
  }

  function queueLabels() {
    if (queued) return;
    queued = true;
    queueMicrotask(() => {
      queued = false;
      store.set({ labels: listbox.labelsVersion() });
    });
  }

  function stopRestoring() {
    unsubscribe?.();
    unsubscribe = undefined;
    restoring = undefined;
  }

  /** Puts the values of items that have come since in the place of their keys. */
  function fillIn() {
    const open = restoring;
    if (!open) return;
    const { value } = store.get();
    if (value !== open.value) {
      stopRestoring();
      return;
    }
    const values = [...listOf(value)];
    const waiting = new Map<number, string>();
    for (const [index, key] of open.waiting) {
      const found = listbox.valueOf(key);
      if (found === undefined) waiting.set(index, key);
      else values[index] = found;
    }
    if (waiting.size === open.waiting.size) return;
    const next = Array.isArray(value) ? values : values[0];
    if (waiting.size > 0) restoring = { value: next, waiting };
    else stopRestoring();
    filling = true;
    try {
      store.set({ value: next });
    } finally {
      filling = false;
    }
  }

  // A value keeps its meaning when the list changes between one and several.
  deriveFromOptions({ store }, ['initial', 'value'], (synced, state, given) => {
    const { multiple } = synced;
    if (multiple === undefined || Boolean(multiple) === Boolean(state.multiple)) return undefined;
    const reshape = (value: unknown) => {
      if (multiple) return listOf(value);
      return Array.isArray(value) ? (value[0] ?? null) : value;
    };
    const reshaped: Values = { initial: reshape(synced.initial ?? state.initial) };
    if (given.value === undefined) reshaped.value = reshape(state.value);
    return reshaped;
  });

  config.onDestroy(stopRestoring);

  return {
    values: () => current().values,
    keys: () => current().keys,
    keysOf: (value: unknown) => read(value).keys,
    isSelected,
    labelOf,
    labels() {
      const labels = current().values.map(labelOf);
      if (!sameValue(labels, lastLabels)) lastLabels = labels;
      return lastLabels;
    },
    queueLabels,
    /** Answers whether a label changed. */
    learn(find: LabelFinder) {
      if (options().itemToLabel) return false;
      const wanted = new Set(current().keys.filter((key) => !listbox.element(key)));
      if (wanted.size === 0) return false;
      const before = listbox.labelsVersion();
      for (const { value, label } of find(wanted)) listbox.remember(toKey(value), label, value);
      const changed = listbox.labelsVersion() !== before;
      if (changed && learned) queueLabels();
      learned = true;
      return changed;
    },
    /** Whether the list must be in the page for its labels or icons to be known. */
    needsItems(hasValueIcon = false) {
      const { keys } = current();
      if (hasValueIcon && keys.length > 0) return true;
      return keys.some((key) => listbox.labelOf(key) === undefined);
    },
    toggled(key: string, itemValue: unknown) {
      if (!isSelected(key, itemValue)) return [...current().values, itemValue];
      const { isItemEqualToValue } = options();
      const rest = without(key);
      // Values that count as the same item need not have its key.
      return isItemEqualToValue
        ? rest.filter((value) => !isItemEqualToValue(itemValue, value))
        : rest;
    },
    without,
    empty: (): unknown => (isMultiple() ? [] : null),
    restore(saved: string, write: (value: unknown) => void) {
      stopRestoring();
      const multiple = isMultiple();
      const keys = parseKeys(saved).slice(0, multiple ? undefined : 1);
      const waiting = new Map<number, string>();
      const values = keys.map((key, index) => {
        const value = listbox.valueOf(key);
        if (value === undefined) waiting.set(index, key);
        return value === undefined ? key : value;
      });
      const value = multiple ? values : (values[0] ?? null);
      if (waiting.size === 0) {
        write(value);
        return;
      }
      const started: Restoring = { value, waiting };
      restoring = started;
      write(value);
      if (restoring !== started) return;
      const stored = store.get().value;
      if (!sameValue(stored, value)) {
        stopRestoring();
        return;
      }
      started.value = stored;
      unsubscribe = store.subscribe(fillIn);
    },
    stopRestoring,
    isFilling: () => filling,
  };
}
