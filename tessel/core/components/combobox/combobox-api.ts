import { dispatchChange } from '../../foundation/forms/form';
import { keepsValueOnReset, writeValue } from '../../foundation/forms/value';
import { afterBind } from '../../foundation/kernel/after-bind';
import { createChange, createDetails } from '../../foundation/kernel/change';
import { deriveFromOptions } from '../../foundation/kernel/derive';
import { modalityOf, trackModality } from '../../foundation/kernel/modality';
import { sameValue } from '../../foundation/kernel/store';
import type { Cleanup, PrimitiveContext, Values } from '../../foundation/kernel/types';
import { optionId } from '../../foundation/lists/list-keys';
import { createFilteredListbox, foldAhead } from '../../foundation/lists/listbox';
import {
  highlightedValue,
  highlightFromCode,
  itemKey,
  type ListEntry,
} from '../../foundation/lists/listbox-engine';
import { keepListing } from '../../foundation/lists/listbox-listing';
import { isLocked, type ListInternal, type ListState } from '../../foundation/lists/listbox-parts';
import {
  announceResults,
  createLoadMore,
  describeList,
  type ListChange,
  matchMode,
  opensIntoList,
} from '../../foundation/lists/listbox-search';
import { createValueSelection, type LabelFinder } from '../../foundation/lists/listbox-value';
import { announce } from '../../foundation/platform/announce';
import { activeElement, composedContains } from '../../foundation/platform/platform';
import type { CloseRequest, OpenRequest } from '../../foundation/popups/open-steps';
import { createPopup } from '../../foundation/popups/popup';
import { deriveOpen, openerOf } from '../../foundation/popups/popup-attributes';
import { comboboxPreset } from '../../foundation/popups/presets';
import { normalize } from '../../foundation/text/typeahead';
import { createAutoHighlight } from './combobox-highlight';
import { createComboboxKeyboard, type FirstHighlight } from './combobox-keyboard';
import {
  type ComboboxOptions,
  type ComboboxState,
  filterQueryOf,
  initialQuery,
} from './combobox-state';

interface Details {
  reason?: string;
  event?: Event | undefined;
}

type Reasons = Details & { reason: string };

type ComboboxContext = PrimitiveContext<ComboboxState, ComboboxOptions>;

/** The parts of the control around the list; a press on them is none outside of it. */
const controlParts = ['input', 'trigger', 'clear', 'label'];

export function comboboxApiBody(context: ComboboxContext) {
  const { store, options, element } = context;
  const change = createChange(context);
  /** While a value is being chosen, whoever does that also writes the query. */
  let committing = false;
  let wanted: FirstHighlight | undefined;
  let told: string | null = null;
  /** What was selected before the input was emptied. */
  let cleared: unknown;

  const toKey = (value: unknown) => itemKey(value, options().itemToValue);
  const inputElement = () => element('input') as HTMLInputElement | undefined;
  const filter = () => options().filter ?? 'contains';
  const filterQuery = () => filterQueryOf(store.get());
  const allowCustomValue = () => !!options().allowCustomValue;
  const isEditable = () => !isLocked(store.get());
  const isSelected = ({ key, value }: ListEntry) => selection.isSelected(key, value);
  const selectedLabel = () => selection.labels()[0] ?? '';

  /** Whether the page only has a button, and the input stands above the list. */
  function isInPopup() {
    const { inlineInput, presentation: shownAs } = store.get();
    return !inlineInput && shownAs !== 'sheet';
  }

  /** What the popup belongs to. */
  function controlElement() {
    return (isInPopup() ? element('trigger') : undefined) ?? inputElement();
  }

  function isFull() {
    const { multiple, maxSelected } = store.get();
    return multiple && maxSelected !== undefined && selection.values().length >= maxSelected;
  }

  const listbox = createFilteredListbox({
    store,
    focus: () => (store.get().focusInList ? 'real' : 'virtual'),
    items: () => store.get().items,
    emptyItems: () => options().emptyItems,
    showEmpty: () => !store.get().query.trim(),
    query: filterQuery,
    filter,
    rank: () => typeof filter() === 'function',
    toKey,
    loop: () => options().loop ?? true,
    skipDisabled: true,
    active: () => store.get().open,
    blocked: (entry) => isFull() && !isSelected(entry),
    onHighlight: tellHighlight,
    onLastReached: () => loadMore.reached(),
    container: () => element('list') ?? element('content'),
    scrollRoot: () => element('content'),
    onRegister: () => afterBind(countMounts),
  });

  const selection = createValueSelection({
    store,
    options,
    listbox,
    toKey,
    onDestroy: context.onDestroy,
  });

  const loadMore = createLoadMore({
    store,
    query: () => store.get().query,
    count: listbox.count,
    status: () => store.get().status,
    onLoadMore: () => options().onLoadMore,
  });

  const auto = createAutoHighlight({ store, options, listbox, isSelected });

  function countMounts() {
    store.set({ mounts: store.get().mounts + 1 });
  }

  function tellHighlight(key: string | null, index: number, event?: Event) {
    auto.highlighted();
    told = key;
    options().onHighlight?.(highlightedValue(listbox, key), { index, event });
  }

  function focusInput() {
    store.set({ focusInList: false });
    inputElement()?.focus({ preventScroll: true });
  }

  // The value and the text

  /** `dirty`: the user typed it, so that the options are held against it. */
  function writeQuery(query: string, { reason, event }: Reasons, dirty = false) {
    const changed = change('query', query, { reason, event });
    if (changed || store.get().query === query) store.set({ dirty });
    return changed;
  }

  function emptyQuery(details: Reasons) {
    if (options().keepQuery || store.get().query === '') store.set({ dirty: false });
    else writeQuery('', details);
  }

  function changeValue(value: unknown, { reason = 'imperative', event }: Details = {}) {
    if (reason !== 'reset' && !isEditable()) return false;
    selection.stopRestoring();
    const changed = change('value', value, { reason, event });
    if (changed && reason !== 'reset' && reason !== 'restore') {
      dispatchChange(element('form-input'));
    }
    return changed;
  }

  function commit(value: unknown, details: Reasons) {
    committing = true;
    try {
      return changeValue(value, details);
    } finally {
      committing = false;
    }
  }

  function choose(key: string, event?: Event) {
    const entry = listbox.find(key);
    if (!entry || listbox.disabled(entry) || !isEditable()) return;
    const { label, value } = entry;
    const details = { reason: 'item-press', event };
    listbox.remember(key, label, value);
    if (store.get().multiple) {
      if (changeValue(selection.toggled(key, value), details)) emptyQuery(details);
      return;
    }
    const took = commit(value, details);
    writeQuery(took ? selection.labelOf(value) : selectedLabel(), details);
    hide(details);
  }

  function commitCustom(reason: string, event?: Event) {
    const { query, multiple } = store.get();
    const text = query.trim();
    if (!text) return false;
    const key = toKey(text);
    const typed = { reason: 'input-change', event };
    listbox.remember(key, text, text);
    if (multiple) {
      const isNew = !selection.isSelected(key, text) && !isFull();
      if (isNew) changeValue([...selection.values(), text], typed);
      emptyQuery({ reason, event });
    } else if (commit(text, typed)) {
      store.set({ dirty: false });
    } else {
      writeQuery(selectedLabel(), { reason, event });
    }
    return true;
  }

  /** Leaves the text that stands for the value, once nobody types any more. */
  function revertQuery(reason: string) {
    const { multiple, dirty } = store.get();
    const before = cleared;
    cleared = undefined;
    if (multiple) {
      emptyQuery({ reason });
      return;
    }
    if (!dirty || (allowCustomValue() && commitCustom(reason))) return;
    const isEmpty = selection.values().length === 0;
    if (reason === 'escape-key' && before !== undefined && isEmpty) commit(before, { reason });
    writeQuery(selectedLabel(), { reason });
  }

  function typed(text: string, event?: Event, isFocused = true) {
    if (!isEditable()) return;
    const details = { reason: 'input-change', event };
    const took = writeQuery(text, details, true);
    const input = inputElement();
    if (!took && input) writeValue(input, store.get().query);
    const { multiple, value, open } = store.get();
    if (!multiple && text === '' && selection.values().length > 0 && changeValue(null, details)) {
      cleared = value;
    }
    if (!isFocused) {
      revertQuery('focus-out');
      return;
    }
    if (!open) {
      const focus = options().autoHighlight && text !== '' ? 'first' : undefined;
      control.show({ by: 'keyboard', focus, ...details });
    }
    auto.settle(true);
  }

  function clear({ reason = 'imperative', event }: Details = {}) {
    if (!isEditable()) return false;
    const hadValue = selection.values().length > 0;
    if (hadValue && !changeValue(selection.empty(), { reason, event })) return false;
    cleared = undefined;
    const isPress = reason === 'clear-press';
    const emptied = writeQuery('', { reason: isPress ? reason : 'imperative', event });
    return hadValue || emptied;
  }

  function remove(value: unknown, event?: Event) {
    const label = selection.labelOf(value);
    const details = { reason: 'remove-press', event };
    if (!changeValue(selection.without(toKey(value)), details)) return;
    const removed: ListChange = { type: 'removed', label };
    announce(options().announcement?.(removed) ?? describeList(removed));
  }

  function prepare() {
    store.set({ prepared: true });
  }

  /** Renders the options, unseen, when the chosen ones can't be named without. */
  function checkLabels() {
    if (!store.get().items && !options().itemToLabel && selection.needsItems()) prepare();
  }

  /** Puts a label that has only now become known in the place of its key. */
  function showArrivedLabel() {
    const { multiple, dirty, query } = store.get();
    if (multiple || dirty || options().query !== undefined) return;
    if (query === selection.keys()[0]) store.set({ query: selectedLabel() });
  }

  function followValue() {
    checkLabels();
    const { multiple, dirty, query } = store.get();
    const label = selectedLabel();
    if (multiple || dirty || committing || label === query) return;
    if (selection.isFilling() && options().query === undefined) store.set({ query: label });
    else writeQuery(label, { reason: 'imperative' });
  }

  /** Tells the author of a text that came along with the value that he gave. */
  function reportQuery(from: string) {
    const details = createDetails({ reason: 'imperative' }, 'programmatic');
    options().onQueryChange?.(store.get().query, details);
    if (details.canceled) store.set({ query: from });
  }

  deriveFromOptions(context, ['query'], (synced, state, given) => {
    if (state.multiple || state.dirty || committing || given.query !== undefined) return undefined;
    const rendered = (key: string) => listbox.labelOf(key);
    const value = synced.value === undefined ? state.value : synced.value;
    const showsKey = () => state.query !== '' && state.query === toKey(value);
    if (sameValue(value, state.value) && (synced.items === state.items || !showsKey())) {
      return undefined;
    }
    return { query: initialQuery(given, value, rendered) };
  });

  let stopFolding: Cleanup | undefined;
  context.onDestroy(() => stopFolding?.());

  function foldItems() {
    stopFolding?.();
    stopFolding = foldAhead(listbox.dataItems() ?? []);
  }

  let lastQuery = store.get().query;
  store.subscribe((_liveOnly, delivered, changed) => {
    const from = lastQuery;
    lastQuery = store.get().query;
    const [value, query, items] = ['value', 'query', 'items'].map((key) => changed.includes(key));
    if (changed.includes('labels')) showArrivedLabel();
    if (value && query && delivered && options().query === undefined) reportQuery(from);
    if (value) followValue();
    if (items && stopFolding) foldItems();
    if (items || query || changed.includes('mounts')) auto.settleSoon();
  });

  let { autoHighlight } = options();
  context.onOptions((next) => {
    if (next.autoHighlight === autoHighlight) return;
    autoHighlight = next.autoHighlight;
    auto.settleSoon();
  });

  // Opening and closing

  const popupApi = createPopup(context, {
    preset: comboboxPreset,
    rules: (core) => ({
      trigger: controlElement,
      contains: ownsElement,
      open(request, step) {
        if (!isEditable()) return false;
        const { event } = request;
        wanted = request.focus;
        store.set({ focusInList: opensIntoList(event) && event?.target !== inputElement() });
        const by = request.by ?? openerOf(event);
        const isSheet = () => core.presentation?.resolve() === 'sheet';
        return step(by === 'touch' && !isSheet() ? 'pointer' : by);
      },
      dismiss(reason, details) {
        const focus = isInPopup() ? details.focus : reason === 'escape-key';
        core.control.hide({ ...details, reason, focus });
      },
      // An input in the page has focus all the time.
      returnFocus: isInPopup,
      onShow: ({ el }) =>
        el ? trackModality(el, modalityOf(popup.opener()), () => [inputElement()]) : undefined,
      onOpenChange(open, record) {
        if (open) return;
        const content = core.popup.element();
        const active = content && activeElement(content.ownerDocument);
        if (!isInPopup() && composedContains(content, active)) internal.focusInput();
        wanted = undefined;
        store.set({ highlighted: null, focusInList: false });
        if (told !== null) tellHighlight(null, -1);
        revertQuery(record?.reason ?? 'imperative');
      },
    }),
  });
  const { popup, presentation, control, contentProps } = popupApi.internal;

  deriveOpen(context, ['highlighted', 'focusInList'], (open) =>
    open ? undefined : { highlighted: null, focusInList: false },
  );

  const show = (request: OpenRequest & { focus?: FirstHighlight | undefined }) =>
    control.show(request);
  const hide = (request: CloseRequest) => control.hide(request);

  function ownsElement(node: Node) {
    return controlParts.some((slot) => composedContains(element(slot), node));
  }

  function initialFocus() {
    const request = wanted;
    wanted = undefined;
    const { focusInList, inlineInput, presentation: shownAs } = store.get();
    if (focusInList) {
      const enabled = listbox.entries().filter((entry) => !listbox.disabled(entry));
      const pick = enabled.find(isSelected) ?? enabled[0];
      listbox.highlight(pick?.key ?? null, { focus: false });
      return (pick && listbox.element(pick.key)) ?? element('content');
    }
    if (auto.opens()) auto.settle(false);
    else if (request === 'first' && options().autoHighlight && filterQuery()) auto.settle(true);
    else if (request) listbox.move(request);
    return shownAs === 'sheet' || !inlineInput ? inputElement() : undefined;
  }

  keepListing(store, listbox, {
    entry: (key, value) => (selection.isSelected(key, value) ? 's' : isFull() ? 'f' : ''),
    inputs() {
      const { value, multiple, maxSelected } = store.get();
      return [value, multiple, maxSelected];
    },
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

  const internal = {
    store,
    listbox,
    selection,
    popup,
    presentation,
    loadMore,
    show,
    hide,
    choose,
    typed,
    clear,
    /** What a first query would have to wait for. */
    foldItems,
    checkLabels,
    initialFocus,
    ownsElement,
    isFull,
    inputElement,
    controlElement,
    ...createComboboxKeyboard({
      store,
      listbox,
      selection,
      show,
      hide,
      choose,
      remove,
      itemLabelled() {
        const text = normalize(store.get().query);
        return text ? listbox.entries().find(({ label }) => normalize(label) === text) : undefined;
      },
      commitCustom,
      allowCustomValue,
      inputElement,
      focusInput,
    }),
    hover(key: string, event: PointerEvent) {
      const { open, highlighted } = store.get();
      if (event.pointerType === 'touch' || !open || key === highlighted) return;
      if (!listbox.isItemDisabled(key)) listbox.highlight(key, { event });
    },
    focusInput: () => inputElement()?.focus({ preventScroll: true }),
    arrowElement: () => element('arrow'),
    filterQuery,
    matchQuery: filterQuery,
    matchMode: () => matchMode(filter()),
    isEmpty: ({ items, settled }: ListState) => (!!items || settled) && listbox.count() === 0,
    itemCount: listbox.count,
    activeDescendant({ open, highlighted, focusInList }: ComboboxState) {
      if (!open || focusInList || highlighted === null) return undefined;
      return listbox.element(highlighted)?.isConnected
        ? optionId(context.id, highlighted)
        : undefined;
    },
    keyOf: toKey,
    isSelected: selection.isSelected,
    labels: selection.labels,
    learnLabels(find: LabelFinder) {
      // Once there is an input, the new labels reach it after this render.
      if (selection.learn(find) && !inputElement()) showArrivedLabel();
    },
    serialized: selection.keys,
    itemProps: (key: string) => context.props('item', key),
    contentProps,
    reset() {
      const { value, defaultValue } = options();
      if (keepsValueOnReset(value, defaultValue)) return;
      const { initial } = store.get();
      const reason = 'reset';
      commit(initial, { reason });
      writeQuery(initialQuery(options(), initial, listbox.labelOf), { reason });
    },
    setFormDisabled: (formDisabled: boolean) => store.set({ formDisabled }),
    restore(saved: string) {
      if (!isEditable()) return;
      selection.restore(saved, (value) => change('value', value, { reason: 'restore' }));
    },
  } satisfies ListInternal & Values;

  const { isOpen, setOpen, open, close, toggle, getPayload } = popupApi;
  return {
    id: context.id,
    isOpen,
    setOpen,
    open,
    close,
    toggle,
    getPayload,
    getValue: () => store.get().value,
    setValue: changeValue,
    clear,
    getQuery: () => store.get().query,
    /** Like typing, but for the list, which stays as it is. */
    setQuery(query: string, { reason = 'imperative', event }: Details = {}) {
      const changed = writeQuery(query, { reason, event }, true);
      auto.settle(true);
      return changed;
    },
    getHighlighted: () => highlightedValue(listbox, store.get().highlighted),
    highlight(value: unknown) {
      const { open: isShown, highlighted } = store.get();
      const key = value === null ? null : toKey(value);
      return isShown && highlightFromCode(listbox, key, highlighted);
    },
    focus: () => inputElement()?.focus(),
    internal,
  };
}

export type ComboboxApi = ReturnType<typeof comboboxApiBody>;
