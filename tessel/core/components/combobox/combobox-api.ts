/*
 * Joins the list, the text in the input, automatic highlighting, the keyboard and the popup into
 * the api of a combobox. Typing goes through `typed`, which writes the query, opens the list and
 * then settles the highlight; a press on an option goes through `choose`. The store is shared by
 * all of these pieces, and `wanted` carries the highlight that was asked for from the request to
 * `initialFocus`. The pieces refer to each other inside functions only, so one may name another
 * that is created further down.
 */
import { modalityOf, trackModality } from '../../foundation/kernel/modality';
import type { PrimitiveContext, Values } from '../../foundation/kernel/types';
import { createListControl, type Details } from '../../foundation/lists/list-control';
import {
  highlightedValue,
  highlightFromCode,
  type ListEntry,
} from '../../foundation/lists/listbox-engine';
import type { ListInternal } from '../../foundation/lists/listbox-parts';
import { opensIntoList } from '../../foundation/lists/listbox-search';
import { activeElement, composedContains } from '../../foundation/platform/platform';
import type { CloseRequest, OpenRequest } from '../../foundation/popups/opening/open-steps';
import { createPopup } from '../../foundation/popups/popup';
import { deriveOpen, openerOf } from '../../foundation/popups/popup-attributes';
import { comboboxPreset } from '../../foundation/popups/presets';
import { normalize } from '../../foundation/text/typeahead';
import { createAutoHighlight } from './combobox-highlight';
import { createComboboxKeyboard, type FirstHighlight } from './combobox-keyboard';
import { type ComboboxOptions, type ComboboxState, filterQueryOf } from './combobox-state';
import { createComboboxText } from './combobox-text';

type ComboboxContext = PrimitiveContext<ComboboxState, ComboboxOptions>;

/** The parts of the control around the list; a press on them is none outside of it. */
const controlParts = ['input', 'trigger', 'clear', 'label'];

export function comboboxApiBody(context: ComboboxContext) {
  const { store, options, element } = context;
  // Set when opening is requested, used up by `initialFocus` and cleared on closing, so that no
  // request reaches a later opening.
  let wanted: FirstHighlight | undefined;

  // Looked up on each call, because the input can come and go with the popup.
  const inputElement = () => element('input') as HTMLInputElement | undefined;
  const filterQuery = () => filterQueryOf(store.get());
  const isSelected = ({ key, value }: ListEntry) => list.isSelected(key, value);

  /** Whether the page only has a button, and the input stands above the list. */
  function isInPopup() {
    // A sheet is left out even without an inline input, so there the input and not the trigger
    // counts as the control.
    const { inlineInput, presentation: shownAs } = store.get();
    return !inlineInput && shownAs !== 'sheet';
  }

  /** What the popup belongs to. */
  function controlElement() {
    return (isInPopup() ? element('trigger') : undefined) ?? inputElement();
  }

  const list = createListControl(context, {
    isVirtual: () => !store.get().focusInList,
    filterQuery,
    showEmpty: () => !store.get().query.trim(),
    onHighlight: () => auto.highlighted(),
  });
  const { listbox, selection } = list;
  const text = createComboboxText({ context, list });
  const auto = createAutoHighlight({ store, options, listbox, isSelected });

  const focusInput = () => inputElement()?.focus({ preventScroll: true });

  // Ignores keys that are unknown or disabled, and everything while the text can't be edited. With
  // `multiple` the list stays open for the next choice.
  function choose(key: string, event?: Event) {
    const entry = listbox.find(key);
    if (!entry || listbox.disabled(entry) || !text.isEditable()) return;
    const details = { reason: 'item-press', event };
    text.take(entry, details);
    if (!store.get().multiple) hide(details);
  }

  function typed(query: string, event?: Event, isFocused = true) {
    if (!text.isEditable()) return;
    text.type(query, event);
    // Text that arrives while the input has no focus is settled at once as if focus had left, and
    // the list doesn't open for it.
    if (!isFocused) {
      text.revert('focus-out');
      return;
    }
    if (!store.get().open) {
      // An emptied input opens the list without asking for the first option.
      const focus = options().autoHighlight && query !== '' ? 'first' : undefined;
      show({ by: 'keyboard', focus, reason: 'input-change', event });
    }
    // Comes after `show`, since settling does nothing on a closed list. With `true` even an option
    // that the user highlighted gives way to the new query.
    auto.settle(true);
  }

  store.subscribe((_liveOnly, _delivered, changed) => {
    // Waits for a microtask, so several changes in a row settle the highlight once.
    if (['items', 'query', 'mounts'].some((key) => changed.includes(key))) auto.settleSoon();
  });

  let { autoHighlight } = options();
  context.onOptions((next) => {
    // Options can arrive anew without a change of this one; then there is nothing to settle.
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
      // Returning false refuses to open. `wanted` and `focusInList` are stored before `step` runs,
      // because the first focus is decided from them.
      open(request, step) {
        if (!text.isEditable()) return false;
        const { event } = request;
        wanted = request.focus;
        store.set({ focusInList: opensIntoList(event) && event?.target !== inputElement() });
        const by = request.by ?? openerOf(event);
        const isSheet = () => core.presentation?.resolve() === 'sheet';
        // Touch outside of a sheet is treated like a pointer. The presentation is resolved only
        // for touch, as `&&` skips it otherwise.
        return step(by === 'touch' && !isSheet() ? 'pointer' : by);
      },
      dismiss(reason, details) {
        // With the input in the popup the request decides whether focus returns; with an input in
        // the page only Escape asks for it.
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
        // Focus inside the closing list would be lost with it, so it moves to the input. Focus
        // elsewhere on the page is left where the user put it.
        if (!isInPopup() && composedContains(content, active)) focusInput();
        wanted = undefined;
        store.set({ focusInList: false });
        list.dropHighlight();
        text.revert(record?.reason ?? 'imperative');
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

  // Lets the popup treat the input, trigger, clear button and label as its own although they stand
  // outside of its content.
  function ownsElement(node: Node) {
    return controlParts.some((slot) => composedContains(element(slot), node));
  }

  function initialFocus() {
    const request = wanted;
    wanted = undefined;
    const { focusInList, inlineInput, presentation: shownAs } = store.get();
    // Focus in the list starts on the first enabled option that is selected, or else on the first
    // enabled one. Without an enabled option the highlight is null and the content gets the focus.
    if (focusInList) {
      const enabled = listbox.entries().filter((entry) => !listbox.disabled(entry));
      const pick = enabled.find(isSelected) ?? enabled[0];
      listbox.highlight(pick?.key ?? null, { focus: false });
      return (pick && listbox.element(pick.key)) ?? element('content');
    }
    // Automatic highlighting goes first, and a request from the keyboard counts only if it has no
    // say. A request for `first` with a query in place is settled as after typing.
    if (auto.opens()) auto.settle(false);
    else if (request === 'first' && options().autoHighlight && filterQuery()) auto.settle(true);
    else if (request) listbox.move(request);
    // Undefined for an inline input, which needs no focus moved to it.
    return shownAs === 'sheet' || !inlineInput ? inputElement() : undefined;
  }

  const internal = {
    ...list,
    popup,
    presentation,
    contentProps,
    show,
    hide,
    choose,
    typed,
    initialFocus,
    ownsElement,
    inputElement,
    controlElement,
    ...createComboboxKeyboard({
      store,
      listbox,
      selection,
      show,
      hide,
      choose,
      remove: text.remove,
      itemLabelled() {
        // Compares normalized labels, so differences that `normalize` removes don't matter. An
        // empty query finds no option instead of one with an empty label.
        const label = normalize(store.get().query);
        return label
          ? listbox.entries().find((entry) => normalize(entry.label) === label)
          : undefined;
      },
      commitCustom: text.commitCustom,
      allowCustomValue: () => !!options().allowCustomValue,
      inputElement,
      focusInput,
    }),
    hover(key: string, event: PointerEvent) {
      const { open, highlighted } = store.get();
      // Touch has no hover, and a highlight under a finger would only get in the way of scrolling.
      // Moves within the highlighted option are dropped early.
      if (event.pointerType === 'touch' || !open || key === highlighted) return;
      if (!listbox.isItemDisabled(key)) listbox.highlight(key, { event });
    },
    focusInput,
    learnLabels: text.learnLabels,
    reset: text.reset,
  } satisfies ListInternal & Values;

  return {
    ...popupApi,
    id: context.id,
    getValue: () => store.get().value,
    setValue: list.changeValue,
    clear: text.clear,
    getQuery: () => store.get().query,
    /** Like typing, but for the list, which stays as it is. */
    setQuery(query: string, { reason = 'imperative', event }: Details = {}) {
      // On a closed list the text changes all the same, while `settle` returns without an effect.
      const changed = text.writeQuery(query, { reason, event }, true);
      auto.settle(true);
      return changed;
    },
    getHighlighted: () => highlightedValue(listbox, store.get().highlighted),
    // Null takes the highlight away; any other value is translated to its key first. A closed list
    // answers false and changes nothing.
    highlight(value: unknown) {
      const { open: isShown, highlighted } = store.get();
      const key = value === null ? null : list.keyOf(value);
      return isShown && highlightFromCode(listbox, key, highlighted);
    },
    focus: () => inputElement()?.focus(),
    internal,
  };
}

export type ComboboxApi = ReturnType<typeof comboboxApiBody>;
