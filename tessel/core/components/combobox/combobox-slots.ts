import { holdFocus } from '../../foundation/focus/hold-focus';
import { isDisabled, takeTypedText } from '../../foundation/forms/form';
import { writeValue } from '../../foundation/forms/value';
import { openAttrs } from '../../foundation/kernel/attributes';
import { flagWhileBound } from '../../foundation/kernel/bound-keys';
import { on } from '../../foundation/kernel/events';
import { direct, live } from '../../foundation/kernel/live';
import { type Reads, selects } from '../../foundation/kernel/selects';
import type { Attributes, Cleanup, Part, PartView, SlotMaker } from '../../foundation/kernel/types';
import { optionId } from '../../foundation/lists/list-keys';
import { bindFieldName, listName } from '../../foundation/lists/list-name';
import {
  arrowPart,
  bindItem,
  emptyPart,
  formAttrs,
  groupLabelPart,
  hiddenInputPart,
  isLocked,
  itemIndicatorPart,
  listStepKeys,
  optionGroupPart,
  optionSeparatorPart,
  positionAttrs,
  rootPart,
  statusPart,
  valueInputPart,
} from '../../foundation/lists/listbox-parts';
import {
  bindListContent,
  holdLabel,
  inputState,
  listId,
  noItems,
  unnamed,
} from '../../foundation/lists/listbox-popup';
import { itemTextPart } from '../../foundation/lists/listbox-search';
import { formatLabels } from '../../foundation/lists/listbox-value';
import { activeElement, composedContains } from '../../foundation/platform/platform';
import type { PositionAnchor } from '../../foundation/platform/position';
import { openerOf, popupContentAttrs } from '../../foundation/popups/popup-attributes';
import { ownsEvent } from '../../foundation/popups/popup-elements';
import { placementProps } from '../../foundation/popups/popup-slots';
import { bindSheetInput, sheetSnapPoints } from '../../foundation/popups/presentation';
import { bindPageLocale, localeOf } from '../../foundation/text/locale';
import type { ComboboxApi } from './combobox-api';
import { type ComboboxState, initialComboboxState } from './combobox-state';

export interface ComboboxContentOptions {
  side?: string | undefined;
  align?: string | undefined;
  sideOffset?: number | undefined;
  alignOffset?: number | undefined;
  collisionPadding?: number | undefined;
  arrowPadding?: number | undefined;
  /** What the list stands next to, in place of the input: a selector, an element ... */
  anchor?: string | PositionAnchor | (() => PositionAnchor) | undefined;
  container?: Element | null | undefined;
  keepMounted?: boolean | undefined;
}

export interface ComboboxItemOptions {
  value?: unknown;
  /** What names the option, unless its text does. */
  label?: string | undefined;
  /** Further words by which the option is found. */
  keywords?: readonly string[] | undefined;
  disabled?: boolean | undefined;
  /** The option's place in the list, where only some of the options are rendered. */
  index?: number | undefined;
  group?: string | undefined;
}

export interface ComboboxValueOptions {
  /** How many labels are shown before the rest is only counted. */
  maxLabels?: number | undefined;
  getMoreLabel?: ((more: number) => string) | undefined;
}

export interface ComboboxSlots {
  root: object;
  label: object;
  input: object;
  trigger: object;
  content: ComboboxContentOptions;
  viewport: object;
  header: object;
  list: object;
  item: ComboboxItemOptions;
  'item-text': { text?: string; write?: boolean; id?: string };
  'item-indicator': { item?: string; keepMounted?: boolean; id?: string };
  group: { id?: string };
  'group-label': { id?: string; group?: string };
  separator: object;
  empty: { stash?: boolean };
  status: object;
  clear: { keepMounted?: boolean };
  value: ComboboxValueOptions;
  arrow: object;
  'form-input': object;
  'value-input': { value?: string };
}

type View = PartView<ComboboxApi>;

type ComboboxPart = Part<ComboboxState, ComboboxApi>;

const flag = (on: boolean | undefined) => (on ? '' : undefined);

const truth = (on: boolean) => (on ? 'true' : undefined);

/** An option reads its own highlight and its entry in the listing, and where focus is. */
const { focusInList: _heard, ...unread } = Object.fromEntries(
  Object.keys(initialComboboxState({})).map((key) => [key, []]),
);

const itemReads: Reads = {
  ...unread,
  highlighted: ({ key }) => [key],
  listing: ({ key }) => [key],
};

const indicatorReads: Reads = {
  ...unread,
  focusInList: [],
  listing: ({ props }) => [props.item],
};

function listAttrs(state: ComboboxState, id: string): Attributes {
  return {
    'aria-multiselectable': truth(state.multiple),
    ...listName(state, id),
    'aria-busy': truth(state.status === 'loading'),
  };
}

function listState({ open, presentation, multiple, status }: ComboboxState, { api }: View) {
  const items = api.internal.listbox.visibleData()?.list ?? noItems;
  return { open, presentation, multiple, status, items };
}

function isFilled({ query }: ComboboxState, { internal }: ComboboxApi) {
  return query !== '' || internal.serialized().length > 0;
}

/** Presses that leave focus in the input. */
const holding = { pointerdown: holdFocus, mousedown: holdFocus };

/** Inputs whose label has just been clicked, for which the browser then clicks them too. */
const clickedByLabel = new WeakSet<Element>();

function followLabelClicks(input: HTMLInputElement): Cleanup {
  return on(
    input.ownerDocument,
    'click',
    (event) => {
      const label = (event.composedPath()[0] as Element | undefined)?.closest?.('label');
      if (label?.control !== input || event.target === input) return;
      clickedByLabel.add(input);
      setTimeout(() => clickedByLabel.delete(input));
    },
    true,
  );
}

/** Keeps an input's text equal to the query; what was typed before there was any code counts. */
function followQuery(input: HTMLInputElement, { store, api }: ComboboxPart): Cleanup {
  takeTypedText(
    input,
    () => [store.get().query],
    () => {
      const isFocused = activeElement(input.ownerDocument) === input;
      api.internal.typed(input.value, undefined, isFocused);
    },
  );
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
  queueMicrotask(internal.checkLabels);
  const stops = [
    bindFieldName(input, { id, store }),
    followQuery(input, part),
    followLabelClicks(input),
  ];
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
  if (!next && (presentation === 'sheet' || !el.ownerDocument.hasFocus())) return;
  if (next && (ownsElement(next) || composedContains(popup.element(), next))) return;
  hide({ reason: 'focus-out', event });
}

export function comboboxSlots(slot: SlotMaker<ComboboxState, ComboboxApi>) {
  return {
    root: slot<object>(rootPart()),

    label: slot<object>({
      attrs: (state, { id }) => ({ id: `${id}-label`, for: `${id}-input`, ...formAttrs(state) }),
      press({ el, api }) {
        if (!(el as HTMLLabelElement).control) api.focus();
      },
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
        focusin: (_event, { api }) => api.internal.foldItems(),
        focusout: (event, part) => leaveInput(event, part as ComboboxPart & { el: HTMLElement }),
      },
      press({ api, el }, event) {
        if (api.isOpen() || clickedByLabel.has(el)) return;
        api.internal.show({ by: openerOf(event), reason: 'trigger-press', event });
      },
      bind: (el, part) => bindInput(el, part as ComboboxPart),
      focus: 'native',
      keys: ({ multiple }) => [
        ...listStepKeys,
        'Enter',
        'Tab',
        ...(multiple ? ['Backspace', 'ArrowLeft', 'ArrowRight'] : []),
      ],
    }),

    trigger: slot<object>({
      state: inputState,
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

    content: slot<ComboboxContentOptions>({
      props: { ...placementProps, keepMounted: 'boolean' },
      role: ({ listed }) => (listed ? 'presentation' : 'listbox'),
      state: listState,
      present: (state, { props }) => state.mounted || props.keepMounted || state.prepared,
      attrs: (state, { id }) => ({
        ...popupContentAttrs(state, id),
        ...(state.listed ? unnamed : listAttrs(state, id)),
        'data-presentation': state.presentation,
      }),
      on: {
        ...holding,
        keydown(event, { api, el }) {
          // A combobox inside of this one's content has its own keys.
          if (ownsEvent(el, event)) api.internal.onListKeyDown(event);
        },
        click: holdLabel,
      },
      bind: (el, part) =>
        bindListContent(el, part.key, part.store, part.api.internal, {
          part,
          anchor: part.api.internal.controlElement,
          snapPoints: sheetSnapPoints,
        }),
      keys: [...listStepKeys, 'Home', 'End', 'Enter', ' '],
    }),

    viewport: slot<object>({ present: ({ presentation }) => presentation === 'sheet' }),
    header: slot<object>({
      present: ({ presentation, open }) => presentation === 'sheet' && open,
    }),

    list: slot<object>({
      role: 'listbox',
      state: listState,
      attrs: (state, { id }) => ({ id: `${id}-list`, ...listAttrs(state, id) }),
      bind: (_el, { store }) => flagWhileBound(store, 'listed'),
      keys: [],
    }),

    item: slot<ComboboxItemOptions>({
      props: {
        label: 'string',
        keywords: 'list',
        disabled: 'boolean',
        index: 'number',
        value: 'key',
        group: { kind: 'string', from: 'group.id' },
      },
      role: 'option',
      state({ highlighted }, { key, props, api }) {
        const { isSelected, isFull } = api.internal;
        const selected = isSelected(key, props.value);
        const maxReached = isFull();
        const disabled = !!props.disabled || (maxReached && !selected);
        return { highlighted: highlighted === key, selected, disabled, maxReached };
      },
      attrs({ focusInList }, { id, key, props, api }) {
        const { listbox, isSelected, isFull } = api.internal;
        const selected = isSelected(key, props.value);
        const disabled = !!props.disabled || (isFull() && !selected);
        return {
          id: optionId(id, key),
          tabindex: focusInList ? '-1' : undefined,
          'aria-selected': String(selected),
          'aria-disabled': truth(disabled),
          ...positionAttrs(props.index, listbox),
          hidden: flag(!listbox.matches(key, { ...props, value: props.value })),
          'data-selected': flag(selected),
          'data-disabled': flag(disabled),
        };
      },
      live: live<ComboboxState>(({ highlighted }, { key }) => ({
        'data-highlighted': flag(highlighted === key),
      })),
      direct: direct(['hidden']),
      selects: selects(itemReads),
      on: {
        ...holding,
        pointermove: (event, { api, key }) => api.internal.hover(key, event),
      },
      press: ({ api, key }, event) => api.internal.choose(key, event),
      bind: bindItem,
      focus: 'active-descendant',
    }),

    'item-text': slot(itemTextPart<ComboboxState, ComboboxApi>()),
    'item-indicator': slot(itemIndicatorPart(selects(indicatorReads))),
    group: slot(optionGroupPart()),
    'group-label': slot(groupLabelPart()),
    separator: slot<object>(optionSeparatorPart()),
    empty: slot(emptyPart()),
    status: slot<object>(statusPart()),

    clear: slot<{ keepMounted?: boolean }>({
      props: { keepMounted: 'boolean' },
      state: (state) => ({ disabled: isLocked(state) }),
      present: (state, { api, props }) =>
        props.keepMounted || (!isLocked(state) && isFilled(state, api)),
      attrs: (state) => ({
        type: 'button',
        disabled: flag(isDisabled(state)),
        'data-disabled': flag(isLocked(state)),
      }),
      on: holding,
      press({ api }, event) {
        api.clear({ reason: 'clear-press', event });
        api.internal.focusInput();
      },
    }),

    value: slot<ComboboxValueOptions>({
      props: { maxLabels: 'number', getMoreLabel: 'callback' },
      state(state, { api, props }) {
        const labels = api.internal.labels();
        return { value: state.value, labels, label: formatLabels(labels, props, localeOf(state)) };
      },
    }),

    arrow: slot<object>(arrowPart()),
    'form-input': slot<object>(hiddenInputPart('form-input')),
    'value-input': slot(valueInputPart()),
  };
}
