import { holdFocus } from '../../foundation/focus/hold-focus';
import { isDisabled } from '../../foundation/forms/form';
import { writeValue } from '../../foundation/forms/value';
import { openAttrs } from '../../foundation/kernel/attributes';
import { flagWhileBound, settleFlag } from '../../foundation/kernel/bound-keys';
import { on } from '../../foundation/kernel/events';
import { direct, live } from '../../foundation/kernel/live';
import { type Reads, selects } from '../../foundation/kernel/selects';
import type { Attributes, PartView, SlotMaker, Store, Values } from '../../foundation/kernel/types';
import { optionId } from '../../foundation/lists/list-keys';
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
import { popupContentAttrs } from '../../foundation/popups/popup-attributes';
import { ownsEvent } from '../../foundation/popups/popup-elements';
import { placementProps } from '../../foundation/popups/popup-slots';
import { sheetSnapPoints } from '../../foundation/popups/presentation';
import { accessibleName } from '../../foundation/text/accessible-name';
import { bindPageLocale, localeOf } from '../../foundation/text/locale';
import type { SelectApi } from './select-api';
import { initialSelectState, type SelectState } from './select-state';

export interface SelectTriggerOptions {
  disabled?: boolean | undefined;
  /** Whether a field, or the author, names the trigger. */
  named?: boolean | undefined;
}

export interface SelectValueOptions {
  placeholder?: string | undefined;
  /** How many labels are shown before the rest is only counted. */
  maxLabels?: number | undefined;
  getMoreLabel?: ((more: number) => string) | undefined;
  /** The part writes its text itself. */
  text?: boolean | undefined;
}

export interface SelectContentOptions {
  side?: string | undefined;
  align?: string | undefined;
  sideOffset?: number | undefined;
  alignOffset?: number | undefined;
  collisionPadding?: number | undefined;
  arrowPadding?: number | undefined;
  container?: Element | null | undefined;
  /** A selector of what the list stands next to. */
  anchor?: string | undefined;
  /** Opens the list with the chosen option over the trigger, where there is room. */
  alignItemWithTrigger?: boolean | undefined;
  keepMounted?: boolean | undefined;
}

export interface SelectItemOptions {
  value?: unknown;
  /** What names the option, unless its text does. */
  label?: string | undefined;
  /** Further words by which a search finds the option. */
  keywords?: readonly string[] | undefined;
  disabled?: boolean | undefined;
  /** The option's place in the list, where only some of the options are rendered. */
  index?: number | undefined;
  group?: string | undefined;
}

export interface SelectSlots {
  root: object;
  label: object;
  trigger: SelectTriggerOptions;
  value: SelectValueOptions;
  content: SelectContentOptions;
  viewport: object;
  list: object;
  input: object;
  item: SelectItemOptions;
  'item-text': { text?: string; write?: boolean; id?: string };
  'item-indicator': { item?: string; keepMounted?: boolean; id?: string };
  group: { id?: string };
  'group-label': { id?: string; group?: string };
  separator: object;
  empty: { stash?: boolean };
  status: object;
  clear: { keepMounted?: boolean };
  arrow: object;
  'form-input': object;
  'value-input': { value?: string };
}

type View<Props extends object = Values> = PartView<SelectApi, Props>;

const flag = (on: boolean | undefined) => (on ? '' : undefined);

const truth = (on: boolean) => (on ? 'true' : undefined);

/** An option's own highlight and its entry in the listing are all that it reads of the state. */
const itemReads: Reads = {
  ...Object.fromEntries(Object.keys(initialSelectState({})).map((key) => [key, []])),
  highlighted: ({ key }) => [key],
  listing: ({ key }) => [key],
};

const indicatorReads: Reads = {
  ...itemReads,
  highlighted: [],
  listing: ({ props }) => [props.item],
};

/** Whether there is an element that says what the select is for. */
function listName(state: SelectState, { id, api }: View): Attributes {
  if (state.labeled) return { 'aria-labelledby': `${id}-label` };
  const trigger = api.internal.triggerElement();
  const name = state.open && state.labeled === false && trigger && accessibleName(trigger);
  return name ? { 'aria-label': name } : { 'aria-labelledby': `${id}-trigger` };
}

function listAttrs(state: SelectState, view: View): Attributes {
  return {
    'aria-multiselectable': truth(state.multiple),
    ...listName(state, view),
    'aria-busy': truth(state.status === 'loading'),
  };
}

function listState({ open, presentation, multiple, status }: SelectState, { api }: View) {
  const items = api.internal.listbox.visibleData()?.list ?? noItems;
  return { open, presentation, multiple, items, status };
}

function valueText(state: SelectState, { props, api }: View<SelectValueOptions>) {
  return formatLabels(api.internal.labels(), props, localeOf(state));
}

const isOff = (state: SelectState, props: { disabled?: boolean | undefined }) =>
  isDisabled(state) || !!props.disabled;

const isUnchosen = ({ internal }: SelectApi) => internal.serialized().length === 0;

const placeholderOf = (state: SelectState, props: SelectValueOptions) =>
  props.placeholder ?? state.placeholder ?? '';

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
    queueMicrotask(() => {
      if (!isBound()) store.set({ searchable: false });
    });
  };
}

export function selectSlots(slot: SlotMaker<SelectState, SelectApi>) {
  const activeDescendant = live<SelectState>((state, { api }) => ({
    'aria-activedescendant': (api as SelectApi).internal.activeDescendant(state),
  }));

  return {
    root: slot<object>(rootPart({ focusOnSelfClick: true })),

    label: slot<object>({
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
        const isActive = state.virtualFocus && !state.searchable;
        return { 'aria-activedescendant': isActive ? internal.activeDescendant(state) : undefined };
      }),
      on: {
        keydown: (event, { api, el }) => api.internal.onTriggerKeyDown(event, el),
        pointerdown(event, { api, el, props }) {
          if (!props.disabled) api.internal.pointerPress(el, event);
        },
        pointerenter: (_event, { api }) => api.internal.prepare(),
        focusin: (_event, { api }) => api.internal.prepare(),
      },
      press({ api, props }, event) {
        const { consumePressClick, show, hide } = api.internal;
        if (consumePressClick() || props.disabled) return;
        if (api.isOpen()) hide({ reason: 'trigger-press', event });
        else show({ event });
      },
      bind(el, { store, api }) {
        settleFlag(store, 'labeled');
        bindPageLocale(el, (pageLocale) => store.set({ pageLocale }));
        queueMicrotask(api.internal.checkLabels);
      },
      focus: 'native',
      keys: [...listStepKeys, 'Home', 'End', 'Enter', ' '],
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
        const { value } = state;
        return { value, label: valueText(state, view), labels, placeholder: labels.length === 0 };
      },
      attrs: (_state, { id, api }) => ({
        id: `${id}-value`,
        'data-placeholder': flag(isUnchosen(api)),
      }),
      bind(el, part) {
        if (!part.props.text) return undefined;
        const update = () => {
          const state = part.store.get();
          const text = valueText(state, part) || placeholderOf(state, part.props);
          if (el.textContent !== text) el.textContent = text;
        };
        update();
        return part.store.subscribe(update);
      },
    }),

    content: slot<SelectContentOptions>({
      props: { ...placementProps, alignItemWithTrigger: 'boolean', keepMounted: 'boolean' },
      role: ({ listed }) => (listed ? undefined : 'listbox'),
      state: listState,
      present: (state, { props }) => state.mounted || props.keepMounted || state.prepared,
      attrs: (state, view) => ({
        ...popupContentAttrs(state, view.id),
        ...(state.listed ? unnamed : listAttrs(state, view)),
        'data-presentation': state.presentation,
      }),
      on: {
        keydown(event, { api, el }) {
          // A select inside of this one's content has its own keys.
          if (ownsEvent(el, event)) api.internal.onContentKeyDown(event);
        },
        click: holdLabel,
      },
      bind(el, part) {
        const { internal } = part.api;
        const isAligned = () => internal.contentProps(part.key).alignItemWithTrigger;
        return bindListContent(el, part.key, part.store, internal, {
          part,
          anchor: internal.triggerElement,
          aligned: () => (isAligned() ? internal.alignedAnchor(el) : null),
          snapPoints: sheetSnapPoints,
        });
      },
      keys: [...listStepKeys, 'Home', 'End', 'Enter', ' '],
    }),

    viewport: slot<object>({ present: ({ presentation }) => presentation === 'sheet' }),

    list: slot<object>({
      role: 'listbox',
      state: listState,
      attrs: (state, view) => ({ id: `${view.id}-list`, ...listAttrs(state, view) }),
      bind: (_el, { store }) => flagWhileBound(store, 'listed'),
    }),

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
      live: activeDescendant,
      on: { input: (event, { api }) => api.internal.typed(event) },
      bind: (el, { store, api }) =>
        bindSearch(el, store, () => api.internal.searchElement() !== undefined),
      focus: 'native',
      keys: [...listStepKeys, 'Enter'],
    }),

    item: slot<SelectItemOptions>({
      props: {
        label: 'string',
        keywords: 'list',
        disabled: 'boolean',
        index: 'number',
        value: 'key',
        group: { kind: 'string', from: 'group.id' },
      },
      role: 'option',
      state: ({ highlighted }, { key, props, api }) => ({
        highlighted: highlighted === key,
        selected: api.internal.isSelected(key, props.value),
        disabled: !!props.disabled,
      }),
      attrs(_state, { id, key, props, api }) {
        const { listbox, isSelected } = api.internal;
        const selected = isSelected(key, props.value);
        return {
          id: optionId(id, key),
          tabindex: '-1',
          'aria-selected': String(selected),
          'aria-disabled': truth(!!props.disabled),
          ...positionAttrs(props.index, listbox),
          hidden: flag(!listbox.matches(key, { ...props, value: props.value })),
          'data-selected': flag(selected),
          'data-disabled': flag(props.disabled),
        };
      },
      live: live<SelectState>(({ highlighted }, { key }) => ({
        'data-highlighted': flag(highlighted === key),
      })),
      direct: direct(['hidden']),
      selects: selects(itemReads),
      on: {
        pointermove: (event, { api, key }) => api.internal.hover(key, event),
        pointerdown(event, context) {
          if (context.api.internal.isVirtual()) holdFocus(event, context);
        },
        mousedown(event, context) {
          if (context.api.internal.isVirtual()) holdFocus(event, context);
        },
      },
      press: ({ api, key }, event) => api.internal.choose(key, event),
      bind: bindItem,
      focus: ({ virtualFocus, searchable }) =>
        virtualFocus || searchable ? 'active-descendant' : 'roving',
    }),

    'item-text': slot(itemTextPart<SelectState, SelectApi>()),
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
        props.keepMounted || (!isLocked(state) && !isUnchosen(api)),
      attrs: (state) => ({
        type: 'button',
        disabled: flag(isDisabled(state)),
        'data-disabled': flag(isLocked(state)),
      }),
      press({ api }, event) {
        api.internal.focusTrigger({ preventScroll: true });
        api.clear({ reason: 'clear-press', event });
      },
    }),

    arrow: slot<object>(arrowPart()),
    'form-input': slot<object>(hiddenInputPart('form-input')),
    'value-input': slot(valueInputPart()),
  };
}
