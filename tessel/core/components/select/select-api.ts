import { dispatchChange, isDisabled } from '../../foundation/forms/form';
import { keepsValueOnReset } from '../../foundation/forms/value';
import { afterBind } from '../../foundation/kernel/after-bind';
import { createChange } from '../../foundation/kernel/change';
import { modalityOf, trackModality } from '../../foundation/kernel/modality';
import type { Cleanup, PrimitiveContext, Values } from '../../foundation/kernel/types';
import { isSelectAll, optionId } from '../../foundation/lists/list-keys';
import { createFilteredListbox, foldAhead } from '../../foundation/lists/listbox';
import { itemKey, revealInList } from '../../foundation/lists/listbox-engine';
import { keepListing } from '../../foundation/lists/listbox-listing';
import { isLocked, type ListInternal, type ListState } from '../../foundation/lists/listbox-parts';
import {
  announceResults,
  createLoadMore,
  matchMode,
  opensIntoList,
} from '../../foundation/lists/listbox-search';
import { createValueSelection } from '../../foundation/lists/listbox-value';
import type { Layer } from '../../foundation/platform/layers';
import { activeElement } from '../../foundation/platform/platform';
import type { PositionAnchor } from '../../foundation/platform/position';
import type { CloseRequest, OpenRequest } from '../../foundation/popups/open-steps';
import { createPopup } from '../../foundation/popups/popup';
import { deriveOpen, openerOf } from '../../foundation/popups/popup-attributes';
import { selectPreset } from '../../foundation/popups/presets';
import { createSelectKeyboard, type FirstHighlight } from './select-keyboard';
import type { SelectOptions, SelectState } from './select-state';

interface Details {
  reason?: string;
  event?: Event | undefined;
}

type SelectContext = PrimitiveContext<SelectState, SelectOptions>;

/** What features may add to a select. */
interface SelectHooks {
  /** Takes presses of entries that choose all options. */
  choose?: (key: string, event: Event | undefined) => void;
  icons?: unknown;
}

/** How near an aligned list may come to the edges of the window, in px. */
const EDGE = 8;

/** The workings of a select, as its parts and its api use them. */
export function selectApiBody(context: SelectContext) {
  const { store, options, element } = context;
  const change = createChange(context);
  const hooks: SelectHooks = {};
  let wanted: FirstHighlight = 'selected';
  let told: string | null = null;
  /** From the list's top edge to the chosen option's middle, as it was when the list opened. */
  let alignedOffset: number | undefined;
  let queryEvent: Event | undefined;

  const toKey = (value: unknown) => itemKey(value, options().itemToValue);
  const triggerElement = () => element('trigger');
  const searchElement = () => element('input') as HTMLInputElement | undefined;
  const contentElement = () => element('content');
  const filter = () => options().filter ?? 'contains';
  const isSearching = () => store.get().searchable && store.get().mounted;
  const filterQuery = () => (isSearching() ? store.get().query : '');
  const hasPart = (slot: string) => element(slot) !== undefined;
  const hasValueIcon = () => hasPart('value-icon');

  /** Whether the highlighted option only looks focused. */
  function isVirtual() {
    const { focusInList, virtualFocus, searchable } = store.get();
    return !focusInList && (virtualFocus || searchable);
  }

  function countMounts() {
    store.set({ mounts: store.get().mounts + 1 });
  }

  function tellHighlight(key: string | null, index: number, event?: Event) {
    told = key;
    const isOption = key !== null && !isSelectAll(key);
    const value = isOption ? (listbox.find(key)?.value ?? null) : null;
    options().onHighlight?.(value, { index, event });
  }

  const listbox = createFilteredListbox({
    store,
    focus: () => (isVirtual() ? 'virtual' : 'real'),
    items: () => store.get().items,
    emptyItems: () => options().emptyItems,
    showEmpty: () => isSearching() && !store.get().query.trim(),
    query: filterQuery,
    filter,
    rank: () => typeof filter() === 'function',
    toKey,
    loop: () => options().loop ?? true,
    skipDisabled: true,
    active: () => store.get().open,
    onHighlight: tellHighlight,
    onLastReached: () => loadMore.reached(),
    container: contentElement,
    scrollRoot: contentElement,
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

  // Opening and closing

  const popupApi = createPopup(context, {
    preset: selectPreset,
    rules: (core) => ({
      open(request, step) {
        if (isDisabled(store.get())) return false;
        wanted = request.focus ?? 'selected';
        const { event } = request;
        const focusInList = opensIntoList(event);
        store.set({ focusInList });
        return step(focusInList ? 'keyboard' : (request.by ?? openerOf(event)));
      },
      dismiss(reason, details) {
        if (reason === 'focus-out') {
          // Tab then moves on from the trigger.
          triggerElement()?.focus({ preventScroll: true });
          core.control.hide({ ...details, reason, focus: false });
        } else {
          core.control.hide({ ...details, reason });
        }
      },
      onShow,
      onOpenChange(open) {
        if (open) return;
        alignedOffset = undefined;
        listbox.resetTyping();
        store.set({ highlighted: null });
        if (told !== null) tellHighlight(null, -1);
      },
      onOpenChangeComplete(open, record) {
        if (open) return;
        store.set({ focusInList: false });
        if (store.get().query) setQuery('', { reason: record?.reason });
      },
    }),
  });
  const { popup, presentation, control, contentProps } = popupApi.internal;

  deriveOpen(context, ['highlighted', 'prepared'], (open) =>
    open ? undefined : { highlighted: null, prepared: true },
  );

  const show = (request: OpenRequest & { focus?: FirstHighlight }) => control.show(request);
  const hide = (request: CloseRequest) => control.hide(request);

  function onShow({ el }: Layer) {
    if (!el) return undefined;
    if (store.get().presentation === 'sheet') {
      queueMicrotask(() => {
        const chosen = firstChosen();
        const option = chosen && listbox.element(chosen.key);
        if (option) revealInList(option, el);
      });
    }
    return trackModality(el, modalityOf(popup.opener()), () =>
      store.get().virtualFocus ? [triggerElement()] : [],
    );
  }

  let stopFolding: Cleanup | undefined;
  context.onDestroy(() => stopFolding?.());

  function foldItems() {
    stopFolding?.();
    stopFolding = foldAhead(listbox.dataItems() ?? []);
  }

  function prepare() {
    if (store.get().prepared) return;
    store.set({ prepared: true });
    foldItems();
  }

  /** Renders the items, unseen, when the chosen ones can't be named without. */
  function checkLabels() {
    const known = store.get().items || options().itemToLabel;
    if (!known && selection.needsItems(hasValueIcon())) prepare();
  }

  const firstChosen = () =>
    listbox.entries().find(({ key, value }) => selection.isSelected(key, value));

  function initialFocus() {
    const enabled = listbox.entries().filter((entry) => !entry.pinned && !listbox.disabled(entry));
    const chosen = () => enabled.find(({ key, value }) => selection.isSelected(key, value));
    const pick =
      wanted === 'last' ? enabled.at(-1) : (wanted === 'selected' && chosen()) || enabled[0];
    wanted = 'selected';
    listbox.highlight(pick?.key ?? null, { focus: false });
    if (isVirtual()) {
      const trigger = store.get().virtualFocus ? triggerElement() : undefined;
      return searchElement() ?? trigger ?? contentElement();
    }
    return (pick && listbox.element(pick.key)) ?? contentElement();
  }

  /** Puts the list where the chosen option lies over the trigger, if there is room for that. */
  function alignedAnchor(content: HTMLElement): PositionAnchor {
    const trigger = triggerElement();
    if (!trigger || popup.opener() === 'touch') return null;
    if (alignedOffset === undefined) {
      const chosen = firstChosen();
      const option = chosen && listbox.element(chosen.key)?.getBoundingClientRect();
      if (!option) return null;
      alignedOffset = option.top + option.height / 2 - content.getBoundingClientRect().top;
    }
    const { left, top, width, height } = trigger.getBoundingClientRect();
    const y = top + height / 2 - alignedOffset;
    const room = content.ownerDocument.documentElement.clientHeight;
    if (y < EDGE || y + content.offsetHeight > room - EDGE) return null;
    return { x: left, y, width, height: 0 };
  }

  // Changes

  function changeValue(value: unknown, { reason = 'imperative', event }: Details = {}) {
    if (reason !== 'reset' && isLocked(store.get())) return false;
    selection.stopRestoring();
    const changed = change('value', value, { reason, event });
    if (changed && reason !== 'reset' && reason !== 'restore') {
      dispatchChange(element('form-input'));
    }
    return changed;
  }

  function setQuery(query: string, { reason = 'imperative', event }: Details = {}) {
    queryEvent = event;
    const changed = change('query', query, { reason, event });
    if (!changed) queryEvent = undefined;
    return changed;
  }

  function choose(key: string, event?: Event) {
    const state = store.get();
    if (isLocked(state)) return;
    if (isSelectAll(key)) {
      hooks.choose?.(key, event);
      return;
    }
    const entry = listbox.find(key);
    if (!entry || listbox.disabled(entry)) return;
    const { label, value } = entry;
    listbox.remember(key, label, value);
    const details = { reason: 'item-press', event };
    if (state.multiple) {
      changeValue(selection.toggled(key, value), details);
      return;
    }
    changeValue(value, details);
    hide(details);
  }

  function hover(key: string, event: PointerEvent) {
    const { open, highlighted } = store.get();
    if (event.pointerType === 'touch' || !open || listbox.isItemDisabled(key)) return;
    const el = listbox.element(key);
    const focused = isVirtual() || !el || activeElement(el.ownerDocument) === el;
    if (key !== highlighted || !focused) listbox.highlight(key, { event });
  }

  let last = store.get();
  store.subscribe((liveOnly) => {
    if (liveOnly) return;
    const state = store.get();
    const { query, value, items } = last;
    last = state;
    if (state.value !== value) checkLabels();
    if (state.items !== items && state.prepared) foldItems();
    if (state.query === query || !state.open) return;
    const first = listbox.firstEnabled() ?? null;
    if (first !== state.highlighted) listbox.highlight(first, { focus: false, event: queryEvent });
    queryEvent = undefined;
  });

  keepListing(store, listbox, {
    entry: (key, value) => (selection.isSelected(key, value) ? 's' : ''),
    inputs: () => [store.get().value],
  });

  context.onDestroy(
    announceResults({
      store,
      query: filterQuery,
      count: listbox.count,
      loading: () => store.get().status === 'loading',
      shown: () => store.get().open && store.get().searchable,
      silent: () => hasPart('status'),
      announcement: () => options().announcement,
    }),
  );

  const internal = {
    store,
    options,
    listbox,
    selection,
    popup,
    presentation,
    loadMore,
    show,
    hide,
    choose,
    changeValue,
    prepare,
    checkLabels,
    initialFocus,
    hover,
    isVirtual,
    alignedAnchor,
    ...createSelectKeyboard({
      store,
      listbox,
      selection,
      show,
      hide,
      choose,
      setValue: changeValue,
      prepare,
      searchElement,
      popupKeyDown: popup.keydown,
    }),
    typed(event: Event) {
      setQuery(searchElement()?.value ?? '', { reason: 'input-change', event });
    },
    focusTrigger: (given?: FocusOptions) => triggerElement()?.focus(given),
    triggerElement,
    controlElement: triggerElement,
    searchElement,
    arrowElement: () => element('arrow'),
    formElement: () => element('form-input'),
    filterQuery,
    matchQuery: filterQuery,
    matchMode: () => matchMode(filter()),
    isEmpty: ({ items, settled }: ListState) => (!!items || settled) && listbox.count() === 0,
    itemCount: listbox.count,
    activeDescendant({ open, highlighted, focusInList }: SelectState) {
      if (!open || focusInList || highlighted === null) return undefined;
      return listbox.element(highlighted)?.isConnected
        ? optionId(context.id, highlighted)
        : undefined;
    },
    keyOf: toKey,
    isSelected: selection.isSelected,
    labels: selection.labels,
    queueLabels: selection.queueLabels,
    learnLabels: selection.learn,
    serialized: selection.keys,
    itemProps: (key: string) => context.props('item', key),
    contentProps,
    reset() {
      const { value, defaultValue } = options();
      if (keepsValueOnReset(value, defaultValue)) return;
      changeValue(store.get().initial, { reason: 'reset' });
    },
    setFormDisabled: (formDisabled: boolean) => store.set({ formDisabled }),
    /** Takes what the browser fills in: an option's key or label. */
    autofill(text: string) {
      if (store.get().multiple) return;
      const same = (other: string) => other.toLowerCase() === text.toLowerCase();
      const entry = listbox.entries().find(({ key, label }) => same(key) || same(label));
      if (entry) changeValue(entry.value, { reason: 'item-press' });
    },
    restore(saved: string) {
      if (isLocked(store.get())) return;
      selection.restore(saved, (value) => change('value', value, { reason: 'restore' }));
    },
    hooks,
    icons: () => hooks.icons,
    hasValueIcon,
  } satisfies ListInternal & Values;

  return { popupApi, internal, setQuery };
}

export function selectApi(context: SelectContext) {
  const { store } = context;
  const { popupApi, internal, setQuery } = selectApiBody(context);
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
    setValue: internal.changeValue,
    clear: (details?: Details) => internal.changeValue(internal.selection.empty(), details),
    getQuery: () => store.get().query,
    setQuery,
    focus: () => internal.focusTrigger(),
    internal,
  };
}

export type SelectApi = ReturnType<typeof selectApi>;
