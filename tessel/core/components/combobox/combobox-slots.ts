/*
 * Declares the parts of a combobox: the attributes each element takes from the state, the events
 * it hands on, and what runs while it is bound. Typing goes from the input to api.internal.typed,
 * and followQuery writes the store's query back into the element. Parts find each other through
 * ids built from one shared id, and through flags such as labeled and inlineInput. Pointer presses
 * on the trigger, content, items and clear button go through holdFocus, because focus that leaves
 * the input for elsewhere closes the list.
 */
import { holdFocus } from '../../foundation/focus/hold-focus';
import { isDisabled, takeTypedText } from '../../foundation/forms/form';
import { writeValue } from '../../foundation/forms/value';
import { flag, openAttrs, truth } from '../../foundation/kernel/attributes';
import { flagWhileBound } from '../../foundation/kernel/bound-keys';
import { on } from '../../foundation/kernel/events';
import { live } from '../../foundation/kernel/live';
import type { Cleanup, Part, SlotMaker } from '../../foundation/kernel/types';
import { bindFieldName, listName } from '../../foundation/lists/list-name';
import {
  type ListSlots,
  sharedSlots,
  type ValueTextOptions,
  valueText,
} from '../../foundation/lists/list-slots';
import { formAttrs, rootPart } from '../../foundation/lists/listbox-form';
import {
  clearPart,
  itemPart,
  itemReads,
  type ListItemOptions,
} from '../../foundation/lists/listbox-parts';
import {
  inputState,
  type ListNaming,
  listContentPart,
  listId,
  listPart,
} from '../../foundation/lists/listbox-popup';
import { activeElement, composedContains } from '../../foundation/platform/platform';
import { openerOf } from '../../foundation/popups/popup-attributes';
import type { PlacedContentOptions } from '../../foundation/popups/popup-slots';
import { bindSheetInput } from '../../foundation/popups/presentation';
import { bindPageLocale } from '../../foundation/text/locale';
import type { ComboboxApi } from './combobox-api';
import { type ComboboxState, initialComboboxState } from './combobox-state';

export interface ComboboxSlots extends ListSlots {
  input: object;
  trigger: object;
  header: object;
  value: ValueTextOptions;
}

type ComboboxPart = Part<ComboboxState, ComboboxApi>;

const initial = initialComboboxState({});

const nameList: ListNaming = (state, { id }) => listName(state as ComboboxState, id);

/** Presses that leave focus in the input. */
const holding = { pointerdown: holdFocus, mousedown: holdFocus };

/** Inputs whose label has just been clicked, for which the browser then clicks them too. */
const clickedByLabel = new WeakSet<Element>();

/**
 * Notes a click on the input's label before the browser sends its own click to the input, so that
 * the input's press handler can tell the two apart. Listening on the document in the capture phase
 * means that a handler further down can't stop the event first. The composed path gives the real
 * target even inside an open shadow root.
 */
function followLabelClicks(input: HTMLInputElement): Cleanup {
  return on(
    input.ownerDocument,
    'click',
    (event) => {
      const label = (event.composedPath()[0] as Element | undefined)?.closest?.('label');
      if (label?.control !== input || event.target === input) return;
      clickedByLabel.add(input);
      // The browser's follow-up click comes in the same task, before this timer runs. Without the
      // removal, a later press on the input itself would be ignored and the list would not open.
      setTimeout(() => clickedByLabel.delete(input));
    },
    true,
  );
}

/** Keeps an input's text equal to the query; what was typed before there was any code counts. */
function followQuery(input: HTMLInputElement, { store, api }: ComboboxPart): Cleanup {
  // Comes before the first write below, which would otherwise put the store's query over text
  // already in the input.
  takeTypedText(
    input,
    () => [store.get().query],
    () => {
      const isFocused = activeElement(input.ownerDocument) === input;
      api.internal.typed(input.value, undefined, isFocused);
    },
  );
  // The query last written here. The store reports other changes too, such as a new highlight, and
  // those must not touch the input's text again.
  let written: string | undefined;
  const write = () => {
    const { query } = store.get();
    if (query === written) return;
    written = query;
    writeValue(input, query);
  };
  write();
  return store.subscribe(write);
}

function bindInput(el: HTMLElement, part: ComboboxPart): Cleanup {
  const input = el as HTMLInputElement;
  const { store, api, id } = part;
  const { internal } = api;
  bindPageLocale(input, (pageLocale) => store.set({ pageLocale }));
  // Put off until the running script is done, so that parts bound in the same run can be there for
  // the check.
  queueMicrotask(internal.checkLabels);
  const stops = [
    bindFieldName(input, { id, store }),
    followQuery(input, part),
    followLabelClicks(input),
  ];
  // Outside the content the input is itself a tab stop, and the trigger reads this flag to drop
  // out of the tab order. An input inside the content leaves the flag unset, so the trigger stays
  // reachable by Tab.
  if (!input.closest('[data-slot="combobox-content"]')) {
    stops.push(flagWhileBound(store, 'inlineInput'));
  }
  if (internal.presentation) {
    const { presentation, show } = internal;
    const open = (event: TouchEvent) => show({ by: 'touch', event, reason: 'trigger-press' });
    stops.push(bindSheetInput(input, { store, presentation, open }));
  }
  return () => {
    for (const stop of stops) stop();
  };
}

/** Closes the list when focus goes elsewhere, but not when the whole window loses it. */
function leaveInput(event: FocusEvent, { api, store, el }: ComboboxPart & { el: HTMLElement }) {
  const { open, presentation } = store.get();
  const next = event.relatedTarget as Node | null;
  const { ownsElement, popup, hide } = api.internal;
  if (!open) return;
  // Without a related target, focus went to nothing focusable or to another window. The list stays
  // open if the document has lost focus as a whole, and in a sheet in either case.
  if (!next && (presentation === 'sheet' || !el.ownerDocument.hasFocus())) return;
  // Focus that moves to one of the combobox's own elements or into its popup has not left it.
  if (next && (ownsElement(next) || composedContains(popup.element(), next))) return;
  hide({ reason: 'focus-out', event });
}

export function comboboxSlots(slot: SlotMaker<ComboboxState, ComboboxApi>) {
  const item = itemPart(itemReads(initial, 'focusInList'));
  const content = listContentPart(nameList, (event, internal) => internal.onListKeyDown(event));

  return {
    ...sharedSlots(initial),

    root: slot<object>(rootPart()),

    label: slot<object>({
      // With an id of "c1" the label is "c1-label" and points to "c1-input". The input slot builds
      // the same two strings for its id and aria-labelledby, so they must change together.
      attrs: (state, { id }) => ({ id: `${id}-label`, for: `${id}-input`, ...formAttrs(state) }),
      press({ el, api }) {
        // A label tied to a control is left to the browser, which clicks and focuses that control.
        // Only a label without one needs focus moved by hand.
        if (!(el as HTMLLabelElement).control) api.focus();
      },
      // The input names the label in aria-labelledby only while this flag is set, so it never
      // points to a label that isn't bound.
      bind: (_el, { store }) => flagWhileBound(store, 'labeled'),
    }),

    input: slot<object>({
      role: 'combobox',
      state: inputState,
      attrs: (state, { id }) => ({
        id: `${id}-input`,
        type: 'text',
        value: state.query,
        autocomplete: 'off',
        autocapitalize: 'none',
        spellcheck: 'false',
        'aria-autocomplete': 'list',
        'aria-expanded': String(state.open),
        'aria-controls': state.mounted ? listId(state, id) : undefined,
        'aria-labelledby': state.labeled ? `${id}-label` : undefined,
        'aria-required': truth(state.required),
        readonly: flag(state.readOnly),
        disabled: flag(isDisabled(state)),
        ...openAttrs(state.open),
        ...formAttrs(state),
      }),
      live: live<ComboboxState>((state, { api }) => ({
        'aria-activedescendant': (api as ComboboxApi).internal.activeDescendant(state),
      })),
      on: {
        input: (event, { api, el }) => api.internal.typed((el as HTMLInputElement).value, event),
        keydown: (event, { api }) => api.internal.onInputKeyDown(event),
        // Focus is back in the input, so the list no longer holds it: the items lose their
        // tabindex and onListKeyDown stops acting on keys.
        focusin(_event, { api, store }) {
          store.set({ focusInList: false });
          api.internal.foldItems();
        },
        focusout: (event, part) => leaveInput(event, part as ComboboxPart & { el: HTMLElement }),
      },
      press({ api, el }, event) {
        // A click passed on from the label focuses the input without opening the list, and a press
        // while open does not close it.
        if (api.isOpen() || clickedByLabel.has(el)) return;
        api.internal.show({ by: openerOf(event), reason: 'trigger-press', event });
      },
      bind: (el, part) => bindInput(el, part as ComboboxPart),
    }),

    trigger: slot<object>({
      state: inputState,
      // Beside an inline input the trigger is left out of the tab order, as the input already
      // offers the same by keyboard.
      attrs: (state, { id }) => ({
        type: 'button',
        tabindex: state.inlineInput ? '-1' : undefined,
        'aria-expanded': String(state.open),
        'aria-controls': state.mounted ? listId(state, id) : undefined,
        disabled: flag(isDisabled(state)),
        ...openAttrs(state.open),
        ...formAttrs(state),
      }),
      on: {
        ...holding,
        keydown: (event, { api }) => api.internal.onTriggerKeyDown(event),
      },
      // Toggles the list. The input gets focus in both cases, so typing can go on after opening as
      // well as after closing.
      press({ api }, event) {
        const { focusInput, hide, show } = api.internal;
        const reason = 'trigger-press';
        focusInput();
        if (api.isOpen()) hide({ reason, event });
        else show({ by: openerOf(event), reason, event });
      },
      bind(el, { store }) {
        bindPageLocale(el, (pageLocale) => store.set({ pageLocale }));
      },
    }),

    content: slot<PlacedContentOptions>({
      ...content,
      // Only one element should be the listbox. When the state says listed, the content steps back
      // to presentation.
      role: ({ listed }) => (listed ? 'presentation' : 'listbox'),
      on: { ...content.on, ...holding },
    }),

    header: slot<object>({
      // Shown only in an open sheet; in other presentations it is absent even while the list is
      // open.
      present: ({ presentation, open }) => presentation === 'sheet' && open,
    }),

    list: slot<object>(listPart(nameList)),

    item: slot<ListItemOptions>({
      ...item,
      // Adds maxReached to the shared item state, so that every option can show that no more may
      // be chosen.
      state: (state, view) => ({
        ...item.state?.(state, view),
        maxReached: view.api.internal.isFull(),
      }),
      // A tabindex of -1 lets script focus an option without adding a tab stop. It is needed only
      // while focus is in the list; otherwise the input keeps focus and points to the option
      // through aria-activedescendant.
      attrs: (state, view) => ({
        ...item.attrs?.(state, view),
        tabindex: state.focusInList ? '-1' : undefined,
      }),
      on: { ...item.on, ...holding },
    }),

    clear: slot<{ keepMounted?: boolean }>({
      ...clearPart(({ query }, { serialized }) => query !== '' || serialized().length > 0),
      on: holding,
      // Emptying the text and value also ends the condition for showing this button, so focus is
      // moved to the input and not left on an element that may go away.
      press({ api }, event) {
        api.clear({ reason: 'clear-press', event });
        api.internal.focusInput();
      },
    }),

    value: slot<ValueTextOptions>({
      props: { maxLabels: 'number', getMoreLabel: 'callback' },
      state: (state, view) => ({
        value: state.value,
        labels: view.api.internal.labels(),
        label: valueText(state, view),
      }),
    }),
  };
}
