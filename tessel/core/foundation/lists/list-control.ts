/*
 * Joins a filtered listbox, the selection of values and the loading of further items around one
 * store, and hands them out as a single control. The store holds what they share, such as the open
 * state, the items, the value and the highlight, while options are read anew at each use. Changes
 * of the value go through `change`, which can turn them down, whereas bookkeeping such as `mounts`
 * or `prepared` is written to the store directly. A store listener then checks the labels and
 * folds the items again where that has begun.
 */
import { dispatchChange } from '../forms/form';
import { afterBind } from '../kernel/after-bind';
import { createChange } from '../kernel/change';
import type { Cleanup, PrimitiveContext } from '../kernel/types';
import { optionId } from './list-keys';
import type { ListOptions, ListState } from './list-state';
import { createFilteredListbox, foldAhead } from './listbox';
import { highlightedValue, itemKey } from './listbox-engine';
import { isLocked } from './listbox-form';
import { keepListing } from './listbox-listing';
import { announceResults, createLoadMore, matchMode } from './listbox-search';
import { createValueSelection } from './listbox-value';

export interface Details {
  reason?: string;
  event?: Event | undefined;
}

interface ListRules {
  /** Whether the highlighted option only looks focused. */
  isVirtual(): boolean;
  /** What the options are held against. */
  filterQuery(): string;
  /** Whether the `emptyItems` show. */
  showEmpty(): boolean;
  /**
   * Runs before the author's own `onHighlight`, also when the highlight is cleared.
   */
  onHighlight?(): void;
}

/** The workings that all controls have in common that offer their choices in a popup. */
export function createListControl(
  context: PrimitiveContext<ListState, ListOptions>,
  { isVirtual, filterQuery, showEmpty, onHighlight }: ListRules,
) {
  const { store, options, element } = context;
  const change = createChange(context);
  /** The highlight that the author knows of. */
  let told: string | null = null;
  // Set once folding has begun, so it also tells whether new items need folding.
  let stopFolding: Cleanup | undefined;

  const keyOf = (value: unknown) => itemKey(value, options().itemToValue);
  const filter = () => options().filter ?? 'contains';
  const hasValueIcon = () => element('value-icon') !== undefined;

  // Counting up gives the store a new value each time, so its listeners hear of it; an equal value
  // would be dropped without notice.
  function countMounts() {
    store.set({ mounts: store.get().mounts + 1 });
  }

  function tellHighlight(key: string | null, index: number, event?: Event) {
    onHighlight?.();
    // Noted before the author's callback runs, so that a `dropHighlight` called from within it
    // compares against the new key.
    told = key;
    options().onHighlight?.(highlightedValue(listbox, key), { index, event });
  }

  const listbox = createFilteredListbox({
    store,
    focus: () => (isVirtual() ? 'virtual' : 'real'),
    items: () => store.get().items,
    emptyItems: () => options().emptyItems,
    showEmpty,
    query: filterQuery,
    filter,
    rank: () => typeof filter() === 'function',
    toKey: keyOf,
    loop: () => options().loop ?? true,
    skipDisabled: true,
    active: () => store.get().open,
    // With `maxSelected` 3 and three values chosen, a fourth option is blocked, but the three
    // chosen ones are not.
    blocked: ({ key, value }) => isFull() && !selection.isSelected(key, value),
    onHighlight: tellHighlight,
    // Must stay a function that looks up `loadMore` when called: that constant is created further
    // down and can't be read yet.
    onLastReached: () => loadMore.reached(),
    container: () => element('content'),
    scrollRoot: () => element('content'),
    onRegister: () => afterBind(countMounts),
  });

  const selection = createValueSelection({
    store,
    options,
    listbox,
    toKey: keyOf,
    onDestroy: context.onDestroy,
  });

  const loadMore = createLoadMore({
    store,
    query: () => store.get().query,
    count: listbox.count,
    status: () => store.get().status,
    onLoadMore: () => options().onLoadMore,
  });

  /** Whether there are as many values as there may be. */
  function isFull() {
    // Without a limit the list is never full; a limit of 0 makes a multiple list full from the
    // start.
    const { multiple, maxSelected } = store.get();
    return multiple && maxSelected !== undefined && selection.values().length >= maxSelected;
  }

  keepListing(store, listbox, {
    entry: (key, value) => (selection.isSelected(key, value) ? 's' : isFull() ? 'f' : ''),
    // Fullness is listed beside the value because a new `maxSelected` can change it while the
    // value stays the same.
    inputs: () => [store.get().value, isFull()],
  });

  context.onDestroy(
    announceResults({
      store,
      query: filterQuery,
      count: listbox.count,
      loading: () => store.get().status === 'loading',
      shown: () => store.get().open,
      silent: () => element('status') !== undefined,
      announcement: () => options().announcement,
    }),
  );

  function startFolding() {
    // Ends the earlier run before its handle is overwritten, since nothing else keeps that handle.
    stopFolding?.();
    stopFolding = foldAhead(listbox.dataItems() ?? []);
  }

  /** Renders the items, unseen, when the chosen ones can't be named without. */
  function checkLabels() {
    const areKnown = store.get().items || options().itemToLabel;
    if (!areKnown && selection.needsItems(hasValueIcon())) store.set({ prepared: true });
  }

  context.onDestroy(() => stopFolding?.());
  // The write of `prepared` in `checkLabels` calls this listener again, but with neither key among
  // the changed ones, so it ends there.
  store.subscribe((_liveOnly, _delivered, changed) => {
    if (changed.includes('value')) checkLabels();
    if (changed.includes('items') && stopFolding) startFolding();
  });

  return {
    store,
    listbox,
    selection,
    loadMore,
    isVirtual,
    isFull,
    checkLabels,
    hasValueIcon,

    /** Does ahead of time what the first query would have to wait for. */
    foldItems() {
      if (!stopFolding) startFolding();
    },

    changeValue(value: unknown, { reason = 'imperative', event }: Details = {}) {
      // A reset goes through even when the control is locked; other reasons get false and leave
      // the value alone.
      if (reason !== 'reset' && isLocked(store.get())) return false;
      selection.stopRestoring();
      const changed = change('value', value, { reason, event });
      // The form input's change event is sent only after an accepted change, and not for a reset
      // or a restore.
      if (changed && reason !== 'reset' && reason !== 'restore') {
        dispatchChange(element('form-input'));
      }
      return changed;
    },

    /** For a host that is itself a form control, to which the browser returns what it saved. */
    restore(saved: string) {
      if (isLocked(store.get())) return;
      selection.restore(saved, (value) => change('value', value, { reason: 'restore' }));
    },

    dropHighlight() {
      store.set({ highlighted: null });
      // The author hears of a cleared highlight once: `told` is null afterwards, so a second call
      // stays silent.
      if (told !== null) tellHighlight(null, -1);
    },

    filterQuery,
    matchQuery: filterQuery,
    matchMode: () => matchMode(filter()),
    // A count of 0 isn't empty yet while there are no `items` and the list hasn't settled.
    isEmpty: ({ items, settled }: ListState) => (!!items || settled) && listbox.count() === 0,
    itemCount: listbox.count,
    activeDescendant({ open, highlighted, focusInList }: ListState) {
      if (!open || focusInList || highlighted === null) return undefined;
      // A highlighted option may have no element in the document, and then no id is given that
      // would point nowhere.
      const isShown = listbox.element(highlighted)?.isConnected;
      return isShown ? optionId(context.id, highlighted) : undefined;
    },
    keyOf,
    isSelected: selection.isSelected,
    labels: selection.labels,
    queueLabels: selection.queueLabels,
    serialized: selection.keys,
    itemProps: (key: string) => context.props('item', key),
    arrowElement: () => element('arrow'),
    setFormDisabled: (formDisabled: boolean) => store.set({ formDisabled }),
  };
}

export type ListControl = ReturnType<typeof createListControl>;
