/*
 * Builds the behaviour of a select: opening and closing, highlighting, searching and choosing. A
 * list control holds the options and the selection, a popup holds the open state, and both work on
 * one store, which the functions here read afresh at each call. An open request passes the rules,
 * which note what to highlight first; initialFocus later uses that note to pick an option and the
 * element to focus. Choosing ends in changeValue and, with single selection, in hiding the list.
 * The keyboard handlers get these same functions, so keys and pointer follow one path.
 */
import { isDisabled } from '../../foundation/forms/form';
import { keepsValueOnReset } from '../../foundation/forms/value';
import { createChange } from '../../foundation/kernel/change';
import { modalityOf, trackModality } from '../../foundation/kernel/modality';
import type { PrimitiveContext, Values } from '../../foundation/kernel/types';
import { createListControl, type Details } from '../../foundation/lists/list-control';
import { isSelectAll } from '../../foundation/lists/list-keys';
import { revealInList } from '../../foundation/lists/listbox-engine';
import { isLocked } from '../../foundation/lists/listbox-form';
import type { ListInternal } from '../../foundation/lists/listbox-parts';
import { opensIntoList } from '../../foundation/lists/listbox-search';
import type { Layer } from '../../foundation/platform/layers';
import { layoutBox } from '../../foundation/platform/layout';
import { activeElement } from '../../foundation/platform/platform';
import type { PositionAnchor } from '../../foundation/platform/position';
import type { CloseRequest, OpenRequest } from '../../foundation/popups/opening/open-steps';
import { createPopup } from '../../foundation/popups/popup';
import { deriveOpen, openerOf } from '../../foundation/popups/popup-attributes';
import { selectPreset } from '../../foundation/popups/presets';
import { createSelectKeyboard, type FirstHighlight } from './select-keyboard';
import type { SelectOptions, SelectState } from './select-state';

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
  // Written when an open request is accepted and read once by initialFocus, which sets it back so
  // that the wish does not carry over to a later opening.
  let wanted: FirstHighlight = 'selected';
  /** From the list's top edge to the chosen option's middle, as it was when the list opened. */
  let alignedOffset: number | undefined;
  // Carries the event of a query change to the store subscriber below, which is not handed one
  // itself.
  let queryEvent: Event | undefined;

  const triggerElement = () => element('trigger');
  const searchElement = () => element('input') as HTMLInputElement | undefined;
  const isSearching = () => store.get().searchable && store.get().mounted;

  // True when focus stays on the trigger or search field while only the highlight moves. An
  // opening that goes into the list wins over both settings: with focusInList set, even a
  // searchable select focuses its options.
  function isVirtual() {
    const { focusInList, virtualFocus, searchable } = store.get();
    return !focusInList && (virtualFocus || searchable);
  }

  const list = createListControl(context, {
    isVirtual,
    filterQuery: () => (isSearching() ? store.get().query : ''),
    // A query of spaces alone counts as blank here, while filterQuery passes it on as typed.
    showEmpty: () => isSearching() && !store.get().query.trim(),
  });
  const { listbox, selection, changeValue } = list;

  // Opening and closing

  const popupApi = createPopup(context, {
    preset: selectPreset,
    rules: (core) => ({
      // The focus mode must be in the store before step runs, since initialFocus and isVirtual
      // read it from there. Returning false refuses the opening of a disabled select.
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
          // Focus has just been put on the trigger, so the request carries focus: false.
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
        list.dropHighlight();
      },
      // The query is emptied only once closing is complete; doing it in onOpenChange would bring
      // back the filtered options while the list is still on its way out.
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
      // Waits for the current opening code to finish before it looks up the chosen option's
      // element. With nothing chosen, the sheet is not scrolled.
      queueMicrotask(() => {
        const chosen = firstChosen();
        const option = chosen && listbox.element(chosen.key);
        if (option) revealInList(option, el);
      });
    }
    // Under virtual focus the keys arrive at the trigger and not in the list, so the trigger is
    // passed along to be tracked too.
    return trackModality(el, modalityOf(popup.opener()), () =>
      store.get().virtualFocus ? [triggerElement()] : [],
    );
  }

  // Runs ahead of opening, when the pointer or focus reaches the trigger, and before typeahead on
  // a closed select looks for a match.
  function prepare() {
    store.set({ prepared: true });
    list.foldItems();
  }

  const firstChosen = () =>
    listbox.entries().find(({ key, value }) => selection.isSelected(key, value));

  function initialFocus() {
    const enabled = listbox.entries().filter((entry) => !entry.pinned && !listbox.disabled(entry));
    const chosen = () => enabled.find(({ key, value }) => selection.isSelected(key, value));
    // Pinned and disabled entries are already left out. If 'selected' was wanted but no enabled
    // option is chosen, the first one is taken; in an empty list pick is undefined, the highlight
    // becomes null and focus goes to the content.
    const pick =
      wanted === 'last' ? enabled.at(-1) : (wanted === 'selected' && chosen()) || enabled[0];
    wanted = 'selected';
    listbox.highlight(pick?.key ?? null, { focus: false });
    if (isVirtual()) {
      const trigger = store.get().virtualFocus ? triggerElement() : undefined;
      return searchElement() ?? trigger ?? element('content');
    }
    return (pick && listbox.element(pick.key)) ?? element('content');
  }

  /** Puts the list where the chosen option lies over the trigger, if there is room for that. */
  function alignedAnchor(content: HTMLElement, { alignItemWithTrigger }: Values): PositionAnchor {
    const trigger = triggerElement();
    if (!alignItemWithTrigger || !trigger || popup.opener() === 'touch') return null;
    // Measured once per opening and dropped on close, so scrolling inside the list or choosing
    // another option does not shift it while it is open.
    if (alignedOffset === undefined) {
      const chosen = firstChosen();
      const option = chosen && listbox.element(chosen.key);
      if (!option) return null;
      // Without the transforms of a list that is still growing into view.
      const { top, height } = layoutBox(option, content);
      // With a 1px border, an option 64px down and 32px high, and no scrolling, this gives 1 + 64
      // + 16 - 0 = 81.
      alignedOffset = content.clientTop + top + height / 2 - content.scrollTop;
    }
    const { left, top, width, height } = trigger.getBoundingClientRect();
    // For an offset of 81 and a trigger at 300 that is 40 high, y is 320 - 81 = 239. A list 400
    // high then ends at 639, which fits a window of 800. With the trigger at 50, y is -11, so null
    // is returned and the list is not aligned.
    const y = top + height / 2 - alignedOffset;
    const room = content.ownerDocument.documentElement.clientHeight;
    if (y < EDGE || y + content.offsetHeight > room - EDGE) return null;
    return { x: left, y, width, height: 0 };
  }

  // Changes

  function setQuery(query: string, { reason = 'imperative', event }: Details = {}) {
    queryEvent = event;
    const changed = change('query', query, { reason, event });
    if (!changed) queryEvent = undefined;
    return changed;
  }

  // When the query changes in an open list, the highlight moves to the first enabled option, or to
  // null if none is left. Focus is left alone so that typing can go on.
  store.subscribe((_liveOnly, _delivered, changed) => {
    const { open, highlighted } = store.get();
    if (!changed.includes('query') || !open) return;
    const first = listbox.firstEnabled() ?? null;
    if (first !== highlighted) listbox.highlight(first, { focus: false, event: queryEvent });
    queryEvent = undefined;
  });

  // A locked select ignores the press, as does a disabled or unknown option. Entries that choose
  // all go to the hook and do nothing if no feature has set one. With multiple selection the
  // option is toggled and the list stays open; otherwise the value is changed first and the list
  // hidden after.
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
    // Opening highlights an option without focusing it, so the hovered option may be highlighted
    // already and still lack focus. Calling highlight again then moves focus there. With virtual
    // focus, or no element, there is nothing to move.
    const focused = isVirtual() || !el || activeElement(el.ownerDocument) === el;
    if (key !== highlighted || !focused) listbox.highlight(key, { event });
  }

  const internal = {
    ...list,
    options,
    popup,
    presentation,
    contentProps,
    show,
    hide,
    choose,
    prepare,
    initialFocus,
    hover,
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
    formElement: () => element('form-input'),
    learnLabels: selection.learn,
    reset() {
      const { value, defaultValue } = options();
      if (keepsValueOnReset(value, defaultValue)) return;
      changeValue(store.get().initial, { reason: 'reset' });
    },
    /** Takes what the browser fills in: an option's key or label. */
    autofill(text: string) {
      if (store.get().multiple) return;
      // Case is ignored, so "GERMANY" and "De" both find an option with key "de" and label
      // "Germany". The first match wins, and text without a match changes nothing.
      const same = (other: string) => other.toLowerCase() === text.toLowerCase();
      const entry = listbox.entries().find(({ key, label }) => same(key) || same(label));
      if (entry) changeValue(entry.value, { reason: 'item-press' });
    },
    hooks,
    // Read at call time, because hooks starts out empty and a feature may fill it after this
    // object is built.
    icons: () => hooks.icons,
  } satisfies ListInternal & Values;

  return { popupApi, internal, setQuery };
}

/**
 * The popup's own api is spread first and its internal is then replaced by the select's, which the
 * parts rely on; keep that order.
 */
export function selectApi(context: SelectContext) {
  const { store } = context;
  const { popupApi, internal, setQuery } = selectApiBody(context);
  return {
    ...popupApi,
    id: context.id,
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
