import { bindValueInput, hiddenInputStyle, isDisabled } from '../forms/form';
import { idPart, openAttrs } from '../kernel/attributes';
import { keyWhileBound } from '../kernel/bound-keys';
import { on } from '../kernel/events';
import type { Attributes, Cleanup, Part, Selection, SlotDefinition, Values } from '../kernel/types';
import { animateIn } from '../motion/presence';
import type { PopupLayer } from '../popups/popup-layer';
import type { Presentation } from '../popups/presentation';
import type { MatchMode } from '../text/match';
import type { ItemMeta, ListboxEngine, ListItemEntry } from './listbox-engine';
import type { Listing } from './listbox-listing';
import type { LoadMore } from './listbox-search';
import type { ValueSelection } from './listbox-value';

/** What every control with a list keeps in its state for the parts of the list. */
export interface ListState {
  open: boolean;
  mounted: boolean;
  value: unknown;
  initial: unknown;
  multiple: boolean;
  disabled: boolean;
  readOnly: boolean;
  required: boolean;
  /** Whether a fieldset around the control disables it. */
  formDisabled: boolean;
  name: string | undefined;
  form: string | undefined;
  autoComplete: string | undefined;
  items: readonly ListItemEntry[] | null | undefined;
  query: string;
  status: string;
  highlighted: string | null;
  listing: Listing;
  groupLabels: readonly string[];
  /** Rises whenever labels of chosen values may have changed. */
  labels: number;
  /** Whether the content is there with all of its items. */
  settled: boolean;
  /** Whether a part of its own is the listbox, and not the content. */
  listed: boolean;
}

/** What the parts of a list need of the control that they belong to. */
export interface ListInternal {
  listbox: ListboxEngine;
  selection: ValueSelection;
  popup: PopupLayer;
  presentation: Presentation | undefined;
  loadMore: LoadMore;
  isEmpty(state: ListState): boolean;
  itemCount(): number;
  filterQuery(): string;
  matchQuery(): string;
  matchMode(): MatchMode | undefined;
  itemProps(key: string): Values | undefined;
  contentProps(key?: string): Values;
  arrowElement(): HTMLElement | undefined;
  controlElement(): HTMLElement | undefined;
  initialFocus(): HTMLElement | null | undefined;
  reset(): void;
  restore(saved: string): void;
  setFormDisabled(formDisabled: boolean): void;
  autofill?(text: string): void;
}

export interface ListApi {
  internal: ListInternal;
  focus(): void;
}

type ListSlot<Props extends object = Values> = SlotDefinition<ListState, ListApi, Props>;

/** The keys that every list handles; controls add theirs. */
export const listStepKeys = [
  'ArrowDown',
  'ArrowUp',
  'PageDown',
  'PageUp',
  'ctrl+n',
  'ctrl+p',
] as const;

const flag = (on: boolean) => (on ? '' : undefined);

export function formAttrs(
  state: Pick<ListState, 'disabled' | 'formDisabled' | 'readOnly' | 'required'>,
): Attributes {
  return {
    'data-disabled': flag(isDisabled(state)),
    'data-readonly': flag(state.readOnly),
    'data-required': flag(state.required),
  };
}

export function isLocked(state: Pick<ListState, 'disabled' | 'formDisabled' | 'readOnly'>) {
  return isDisabled(state) || state.readOnly;
}

/** Where an item stands in a list of which the page renders only a part. */
export function positionAttrs(
  index: number | null | undefined,
  listbox: Pick<ListboxEngine, 'entries'>,
): Attributes {
  if (index === null || index === undefined) return {};
  return {
    'aria-posinset': String(index + 1),
    'aria-setsize': String(listbox.entries().length),
  };
}

// Items

function metaOf({ value, label, keywords, disabled, group, index }: Values): ItemMeta {
  return { value, label, keywords, disabled, group, index };
}

type ItemPart = Pick<Part, 'key' | 'props' | 'api'>;

export function registerItem(el: HTMLElement, { api, key, props }: ItemPart): Cleanup {
  const { listbox, itemProps }: ListInternal = api.internal;
  return listbox.register(key, el, () => metaOf(itemProps(key) ?? props));
}

export function bindItem(el: HTMLElement, part: ItemPart): Cleanup {
  const { selection }: ListInternal = part.api.internal;
  const unregister = registerItem(el, part);
  if (selection.isSelected(part.key, part.props.value)) selection.queueLabels();
  return unregister;
}

/** The mark of a chosen item. */
export function itemIndicatorPart(selects?: Selection): ListSlot<{
  item?: string;
  keepMounted?: boolean;
  id?: string;
}> {
  const isSelected = ({ selection, itemProps }: ListInternal, item = '') =>
    selection.isSelected(item, itemProps(item)?.value);
  return {
    props: {
      item: { kind: 'string', from: 'item.value', required: true },
      keepMounted: 'boolean',
      id: 'id',
    },
    state: (_state, { api, props }) => ({ selected: isSelected(api.internal, props.item) }),
    attrs: (_state, { api, props }) => ({
      'aria-hidden': 'true',
      'data-selected': flag(isSelected(api.internal, props.item)),
    }),
    present: (_state, { api, props }) => props.keepMounted || isSelected(api.internal, props.item),
    bind: (el, { api, props }) =>
      isSelected(api.internal, props.item) ? animateIn(el) : undefined,
    ...(selects && { selects }),
  };
}

// Groups

function groupLabelId(id: string, group: string) {
  return `${id}-group-${idPart(group)}`;
}

export function groupLabelledBy(
  state: Pick<ListState, 'groupLabels'>,
  id: string,
  group: string,
): string | undefined {
  return state.groupLabels.includes(group) ? groupLabelId(id, group) : undefined;
}

export function optionGroupPart(): ListSlot<{ id?: string }> {
  return {
    props: { id: 'id' },
    role: 'group',
    attrs: (state, { id, props, api }) => ({
      'aria-labelledby': groupLabelledBy(state, id, props.id ?? ''),
      hidden: flag(!api.internal.listbox.groupMatches(props.id ?? '')),
    }),
  };
}

export function groupLabelPart(): ListSlot<{ id?: string; group?: string }> {
  return {
    props: {
      id: { kind: 'string', from: 'group.id', required: true },
      group: { kind: 'string', from: 'group.id', required: true },
    },
    attrs: (_state, { id, props }) => ({ id: groupLabelId(id, props.group ?? '') }),
    bind: (_el, { store, props }) => keyWhileBound(store, 'groupLabels', props.group ?? ''),
  };
}

export function optionSeparatorPart(): ListSlot {
  return {
    role: 'none',
    attrs: (state, { api }) => ({
      'aria-hidden': 'true',
      hidden: flag(!state.items && api.internal.filterQuery() !== ''),
    }),
  };
}

// Messages

/** Keeps an element's content out of the page while it isn't to be shown. */
export function stashContent(
  el: HTMLElement,
  shown: () => boolean,
  subscribe: (listener: () => void) => Cleanup,
): Cleanup {
  const stash = el.ownerDocument.createDocumentFragment();
  const restore = () => {
    if (stash.hasChildNodes()) el.append(stash);
  };
  const update = () => {
    if (shown()) restore();
    else if (el.hasChildNodes()) stash.append(...el.childNodes);
  };
  update();
  const unsubscribe = subscribe(update);
  return () => {
    unsubscribe();
    restore();
  };
}

const liveRegion: Attributes = { 'aria-live': 'polite', 'aria-atomic': 'true' };

export function emptyPart(): ListSlot<{ stash?: boolean }> {
  return {
    props: { stash: 'boolean' },
    role: 'status',
    state: (state, { api }) => ({
      loading: state.status === 'loading',
      empty: api.internal.isEmpty(state),
      query: state.query,
    }),
    attrs: (state, { api }) => ({
      ...liveRegion,
      'data-empty': flag(api.internal.isEmpty(state)),
      'data-loading': flag(state.status === 'loading'),
    }),
    bind(el, { store, api, props }) {
      if (!props.stash) return undefined;
      return stashContent(el, () => api.internal.isEmpty(store.get()), store.subscribe);
    },
  };
}

export function statusPart(): ListSlot {
  return {
    role: 'status',
    state: ({ status }, { api }) => ({
      status,
      loading: status === 'loading',
      count: api.internal.itemCount(),
    }),
    attrs: ({ status }) => ({ ...liveRegion, 'data-loading': flag(status === 'loading') }),
  };
}

export function arrowPart(): ListSlot {
  return {
    state: ({ open }) => ({ open }),
    attrs: ({ open }) => ({ 'aria-hidden': 'true', ...openAttrs(open) }),
    bind(_el, { api }) {
      api.internal.popup.checkPlacement();
    },
  };
}

// Forms

interface FormRootOptions {
  /** A press on the root itself, beside its parts, focuses the control. */
  focusOnSelfClick?: boolean;
}

export function bindFormRoot(
  el: HTMLElement,
  { api }: { api: Pick<ListApi, 'focus'> },
  { focusOnSelfClick = false }: FormRootOptions = {},
): Cleanup | undefined {
  if (!focusOnSelfClick) return undefined;
  return on(el, 'click', (event) => {
    if (event.target === el) api.focus();
  });
}

export function rootPart(options?: FormRootOptions): ListSlot {
  return {
    attrs: (state) => ({ ...formAttrs(state), ...openAttrs(state.open) }),
    bind: (el, part) => bindFormRoot(el, part, options),
  };
}

/** The value as its form sees it: the keys of what is chosen. */
function formValue({ multiple, value }: ListState, { selection }: ListInternal) {
  const keys = selection.keysOf(value);
  return multiple ? keys.join(',') : (keys[0] ?? '');
}

/** The native field through which the browser validates, resets and fills in the control. */
export function hiddenInputPart(slot: string): ListSlot {
  return {
    attrs: (state, { id, api }) => ({
      id: `${id}-${slot}`,
      // Of several values each has an input of its own.
      name: state.multiple ? undefined : state.name,
      value: formValue(state, api.internal),
      form: state.form,
      autocomplete: state.autoComplete,
      required: flag(state.required),
      disabled: flag(state.disabled),
      'aria-hidden': 'true',
      tabindex: '-1',
      style: hiddenInputStyle,
    }),
    bind(el, { store, api }) {
      const { internal } = api;
      return bindValueInput(el as HTMLInputElement, {
        value: () => formValue(store.get(), internal),
        subscribe: store.subscribe,
        focus: api.focus,
        autofill: internal.autofill,
        reset: internal.reset,
        disabled: internal.setFormDisabled,
      });
    },
  };
}

/** One of several values, for the form. */
export function valueInputPart(): ListSlot<{ value?: string }> {
  return {
    props: { value: 'string' },
    attrs: (state, { props }) => ({
      type: 'hidden',
      name: state.name,
      value: props.value,
      form: state.form,
      disabled: flag(isDisabled(state)),
    }),
  };
}
