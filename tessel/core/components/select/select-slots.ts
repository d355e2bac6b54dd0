/*
 * Describes the parts of a select: what each renders from the state, which attributes it carries
 * and which api calls its events lead to. The trigger, label, list and search field find each
 * other through ids built from one shared id, so those suffixes must agree between parts. Parts
 * also report back: a bound label or search field sets a flag in the store that changes how the
 * others name themselves and where focus goes. Text and highlight are written by live and bind
 * code, outside the ordinary attributes.
 */
import { holdFocus } from '../../foundation/focus/hold-focus';
import { isDisabled } from '../../foundation/forms/form';
import { writeValue } from '../../foundation/forms/value';
import { flag, openAttrs, truth } from '../../foundation/kernel/attributes';
import { flagWhileBound, settleFlag } from '../../foundation/kernel/bound-keys';
import { on } from '../../foundation/kernel/events';
import { direct, live } from '../../foundation/kernel/live';
import type { PartContext, SlotMaker, Store } from '../../foundation/kernel/types';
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
import type { PlacedContentOptions } from '../../foundation/popups/popup-slots';
import { accessibleName } from '../../foundation/text/accessible-name';
import { bindPageLocale } from '../../foundation/text/locale';
import type { SelectApi } from './select-api';
import { initialSelectState, type SelectState } from './select-state';

export interface SelectTriggerOptions {
  disabled?: boolean | undefined;
  /** Whether a field, or the author, names the trigger. */
  named?: boolean | undefined;
}

export interface SelectValueOptions extends ValueTextOptions {
  placeholder?: string | undefined;
  /** The part writes its text itself. */
  text?: boolean | undefined;
}

export interface SelectContentOptions extends PlacedContentOptions {
  /** Opens the list with the chosen option over the trigger, where there is room. */
  alignItemWithTrigger?: boolean | undefined;
}

export interface SelectSlots extends ListSlots {
  trigger: SelectTriggerOptions;
  value: SelectValueOptions;
  content: SelectContentOptions;
  input: object;
}

const initial = initialSelectState({});

/** Names the list like the trigger, unless there is an element that says what the select is for. */
const nameList: ListNaming = (state, { id, api }) => {
  // A bound label always wins. Only when it is certain that there is none, and the list is open,
  // is the trigger's accessible name computed and copied as text; in the remaining cases, or when
  // that name is empty, the list points to the trigger's id.
  const { labeled, open } = state as SelectState;
  if (labeled) return { 'aria-labelledby': `${id}-label` };
  const trigger = api.internal.controlElement();
  const name = open && labeled === false && trigger && accessibleName(trigger);
  return name ? { 'aria-label': name } : { 'aria-labelledby': `${id}-trigger` };
};

/**
 * The trigger is off if the whole select is disabled or if only this part was given disabled.
 */
const isOff = (state: SelectState, props: { disabled?: boolean | undefined }) =>
  isDisabled(state) || !!props.disabled;

const isUnchosen = ({ internal }: SelectApi) => internal.serialized().length === 0;

/** Leaves focus where it is when that only moves along the options in appearance. */
function holdVirtualFocus(event: Event, context: PartContext<SelectState, SelectApi>) {
  // Without virtual focus the press goes through and the option may take focus as usual.
  if (context.api.internal.isVirtual()) holdFocus(event, context);
}

/** Keeps the text of a search field equal to the query, but never while the user types. */
function bindSearch(el: HTMLElement, store: Store<SelectState>, isBound: () => boolean) {
  const input = el as HTMLInputElement;
  let typing = false;
  store.set({ searchable: true });
  const stops = [
    on(
      input,
      'input',
      () => {
        typing = true;
        // The flag stays up until a later task, so store updates caused by this stroke do not
        // write back into the field. Changes from elsewhere, such as the query being emptied after
        // closing, find it down and are written.
        setTimeout(() => {
          typing = false;
        });
      },
      true,
    ),
    store.subscribe(() => {
      if (!typing) writeValue(input, store.get().query);
    }),
  ];
  return () => {
    for (const stop of stops) stop();
    // A search field may be replaced by another in one go. Asking a moment later, once the new one
    // can be found, keeps searchable from being switched off under it.
    queueMicrotask(() => {
      if (!isBound()) store.set({ searchable: false });
    });
  };
}

export function selectSlots(slot: SlotMaker<SelectState, SelectApi>) {
  const item = itemPart(itemReads(initial));
  const content = listContentPart(nameList, (event, internal) => internal.onContentKeyDown(event));

  return {
    ...sharedSlots(initial),

    root: slot<object>(rootPart({ focusOnSelfClick: true })),

    label: slot<object>({
      // The trigger and the list refer to this id, so it must keep the same form in all three
      // places.
      attrs: (state, { id }) => ({ id: `${id}-label`, ...formAttrs(state) }),
      press: ({ api }) => api.focus(),
      bind: (_el, { store }) => flagWhileBound(store, 'labeled'),
    }),

    trigger: slot<SelectTriggerOptions>({
      props: { disabled: 'boolean', named: 'boolean' },
      role: 'combobox',
      state: (state, { api, props }) => ({
        ...inputState(state),
        disabled: isOff(state, props),
        placeholder: isUnchosen(api),
      }),
      attrs(state, { id, api, props }) {
        // Until it is settled whether a label exists, the named prop decides. With labeled unset,
        // a trigger marked named gets no aria-labelledby, and any other points to the label's id;
        // a settled true or false overrules the prop.
        const mayBeLabeled = state.labeled ?? !props.named;
        return {
          id: `${id}-trigger`,
          type: 'button',
          'aria-haspopup': 'listbox',
          'aria-expanded': String(state.open),
          'aria-controls': state.mounted ? listId(state, id) : undefined,
          'aria-labelledby': mayBeLabeled ? `${id}-label` : undefined,
          'aria-readonly': truth(state.readOnly),
          'aria-required': truth(state.required),
          disabled: flag(isOff(state, props)),
          ...formAttrs(state),
          'data-disabled': flag(isOff(state, props)),
          'data-placeholder': flag(isUnchosen(api)),
          ...openAttrs(state.open),
        };
      },
      direct: direct(['aria-labelledby']),
      live: live<SelectState>((state, { api }) => {
        const { internal } = api as SelectApi;
        // With a search field present, that field holds the focus and names the active option
        // itself, so the trigger leaves the attribute out.
        const isActive = state.virtualFocus && !state.searchable;
        return { 'aria-activedescendant': isActive ? internal.activeDescendant(state) : undefined };
      }),
      on: {
        keydown: (event, { api, el }) => api.internal.onTriggerKeyDown(event, el),
        pointerdown(event, { api, el, props }) {
          // Checks only the trigger's own prop; pointerPress checks the state of the whole select.
          if (!props.disabled) api.internal.pointerPress(el, event);
        },
        // Hovering or focusing the trigger gets the list ready before a press or key can open it.
        pointerenter: (_event, { api }) => api.internal.prepare(),
        focusin: (_event, { api }) => api.internal.prepare(),
      },
      press({ api, props }, event) {
        const { consumePressClick, show, hide } = api.internal;
        // A mouse has already opened or closed the list on pointerdown, and its click must not
        // undo that. Touch presses and the clicks a button sends for Enter or Space leave the flag
        // down and toggle the list here. The call comes first so that the flag is cleared even
        // when the trigger is disabled.
        if (consumePressClick() || props.disabled) return;
        if (api.isOpen()) hide({ reason: 'trigger-press', event });
        else show({ event });
      },
      bind(el, { store, api }) {
        settleFlag(store, 'labeled');
        bindPageLocale(el, (pageLocale) => store.set({ pageLocale }));
        queueMicrotask(api.internal.checkLabels);
      },
    }),

    value: slot<SelectValueOptions>({
      props: {
        placeholder: 'string',
        maxLabels: 'number',
        getMoreLabel: 'callback',
        text: 'boolean',
      },
      state(state, view) {
        const labels = view.api.internal.labels();
        const label = valueText(state, view);
        return { value: state.value, label, labels, placeholder: labels.length === 0 };
      },
      attrs: (_state, { id, api }) => ({
        id: `${id}-value`,
        'data-placeholder': flag(isUnchosen(api)),
      }),
      bind(el, part) {
        // Unless text is set, this part leaves its element's content to others and subscribes to
        // nothing.
        if (!part.props.text) return undefined;
        const update = () => {
          const state = part.store.get();
          // Empty value text falls through to a placeholder: first the part's own, then the one in
          // the state. A part placeholder given as an empty string counts as given and hides the
          // state's.
          const text =
            valueText(state, part) || (part.props.placeholder ?? state.placeholder ?? '');
          // The subscriber runs for all sorts of store changes, so the node is touched only when
          // its text differs.
          if (el.textContent !== text) el.textContent = text;
        };
        update();
        return part.store.subscribe(update);
      },
    }),

    content: slot<SelectContentOptions>({
      ...content,
      props: { ...content.props, alignItemWithTrigger: 'boolean' },
    }),

    list: slot<object>(listPart(nameList)),

    input: slot<object>({
      role: 'combobox',
      state: (state) => ({ open: state.open, disabled: isDisabled(state) }),
      attrs: (state, { id }) => ({
        id: `${id}-input`,
        type: 'text',
        value: state.query,
        autocomplete: 'off',
        autocapitalize: 'none',
        spellcheck: 'false',
        'aria-autocomplete': 'list',
        'aria-expanded': String(state.open),
        'aria-controls': `${id}-list`,
        disabled: flag(isDisabled(state)),
      }),
      live: live<SelectState>((state, { api }) => ({
        'aria-activedescendant': (api as SelectApi).internal.activeDescendant(state),
      })),
      on: { input: (event, { api }) => api.internal.typed(event) },
      // The check asks the api for whichever search field is registered at that moment, not for
      // this element, so a successor counts as bound.
      bind: (el, { store, api }) =>
        bindSearch(el, store, () => api.internal.searchElement() !== undefined),
    }),

    item: slot<ListItemOptions>({
      ...item,
      on: { ...item.on, pointerdown: holdVirtualFocus, mousedown: holdVirtualFocus },
    }),

    clear: slot<{ keepMounted?: boolean }>({
      ...clearPart((_state, { serialized }) => serialized().length > 0),
      press({ api }, event) {
        // Focus moves to the trigger before the value is emptied, because this button may go away
        // once nothing is chosen and would take the focus with it.
        api.internal.focusTrigger({ preventScroll: true });
        api.clear({ reason: 'clear-press', event });
      },
    }),
  };
}
