/*
 * Builds the slot definitions for what a list holds: items and their marks, groups with labels and
 * separators, live messages and the clear button. The state, attrs and present functions compute
 * from the list state and api.internal, while bind works on the mounted element and may answer a
 * cleanup. An item registers with the listbox engine under its key; the engine then tells whether
 * it matches, the selection whether it is chosen, and hovers and presses go back through
 * api.internal. Labels and groups meet through the groupLabels state, so a group refers to a label
 * only while one is bound.
 */
import { isDisabled } from '../forms/form';
import { flag, idPart, truth } from '../kernel/attributes';
import { keyWhileBound } from '../kernel/bound-keys';
import { direct, live } from '../kernel/live';
import { onProps } from '../kernel/parts';
import { type Reads, selects } from '../kernel/selects';
import type { Attributes, Cleanup, Part, PartView, SlotDefinition, Values } from '../kernel/types';
import { animateIn } from '../motion/presence';
import type { PositionAnchor } from '../platform/position';
import type { PopupLayer } from '../popups/popup-layer';
import type { Presentation } from '../popups/presentation';
import type { ListControl } from './list-control';
import { optionId } from './list-keys';
import type { ListState } from './list-state';
import type { ItemMeta, ListboxEngine } from './listbox-engine';
import { isLocked } from './listbox-form';

/** What the parts of a list need of the control that they belong to. */
export interface ListInternal extends ListControl {
  popup: PopupLayer;
  presentation: Presentation | undefined;
  contentProps(key?: string): Values;
  controlElement(): HTMLElement | undefined;
  initialFocus(): HTMLElement | null | undefined;
  /** Where the list goes to put its chosen item over the control; null when it goes next to it. */
  alignedAnchor?(content: HTMLElement, props: Values): PositionAnchor;
  hover(key: string, event: PointerEvent): void;
  choose(key: string, event?: Event): void;
  reset(): void;
  autofill?(text: string): void;
}

export interface ListApi {
  internal: ListInternal;
  focus(): void;
}

export type ListSlot<Props extends object = Values> = SlotDefinition<ListState, ListApi, Props>;

/** Where an item stands in a list of which the page renders only a part. */
export function positionAttrs(
  index: number | null | undefined,
  listbox: Pick<ListboxEngine, 'entries'>,
): Attributes {
  // Index 0 is a real place and must pass this test: it gives aria-posinset 1. The set size counts
  // the engine's entries, not the elements on the page.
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

/**
 * Hands the engine a function for the metadata instead of a copy, so each call reads the props of
 * that moment. What itemProps knows under the key goes before the part's own props. The last
 * argument lets the engine listen for changed props.
 */
export function registerItem(el: HTMLElement, part: Part): Cleanup {
  const { api, key, props } = part;
  const { listbox, itemProps }: ListInternal = api.internal;
  const meta = () => metaOf(itemProps(key) ?? props);
  return listbox.register(key, el, meta, (listener) => onProps(part, listener));
}

/**
 * Registers first, and then queues the labels only if this item is chosen, since its arrival may
 * bring the text for a value already held.
 */
export function bindItem(el: HTMLElement, part: Part): Cleanup {
  const { selection }: ListInternal = part.api.internal;
  const unregister = registerItem(el, part);
  if (selection.isSelected(part.key, part.props.value)) selection.queueLabels();
  return unregister;
}

/**
 * What an item reads of its control's state: whether it is highlighted, its own entry in the listing,
 * and the keys that are named here.
 */
export function itemReads(state: object, ...heard: string[]): Reads {
  // State keys that are neither heard nor set below get an empty list. With open and status in the
  // state and only status heard, open maps to an empty list and status has no entry at all. The
  // keys are taken at the time of the call, so the state passed in must already have them.
  const unread = Object.keys(state).filter((key) => !heard.includes(key));
  return {
    ...Object.fromEntries(unread.map((key) => [key, []])),
    highlighted: ({ key }) => [key],
    listing: ({ key }) => [key],
  };
}

/** The same for an item's mark. */
export function indicatorReads(state: object): Reads {
  // The spread has to come first, as both later entries replace those of itemReads. A mark ignores
  // the highlight and looks up the listing by the item it belongs to, not by its own key.
  return { ...itemReads(state), highlighted: [], listing: ({ props }) => [props.item] };
}

export interface ListItemOptions {
  value?: unknown;
  /** What names the item, unless its text does. */
  label?: string | undefined;
  /** Further words by which a search finds the item. */
  keywords?: readonly string[] | undefined;
  disabled?: boolean | undefined;
  /** The item's place in the list, where only some of the items are rendered. */
  index?: number | undefined;
  group?: string | undefined;
}

function itemState(
  { highlighted }: ListState,
  { key, props, api }: PartView<ListApi, ListItemOptions>,
) {
  // Both functions are called without their object, so an implementation must not rely on this.
  const { isSelected, isFull } = api.internal;
  const selected = isSelected(key, props.value);
  // A full selection disables only what isn't chosen. With a and b chosen and no room left, c is
  // disabled while a and b can still be pressed and taken out.
  const disabled = !!props.disabled || (isFull() && !selected);
  return { highlighted: highlighted === key, selected, disabled };
}

export function itemPart(reads: Reads): ListSlot<ListItemOptions> {
  return {
    props: {
      label: 'string',
      keywords: 'list',
      disabled: 'boolean',
      index: 'number',
      value: 'key',
      group: { kind: 'string', from: 'group.id' },
    },
    role: 'option',
    state: itemState,
    // Repeats itemState so that the attributes and the rendered state can't disagree. An item that
    // the engine doesn't match is given hidden rather than being left out. The highlight isn't set
    // here but in the live attributes below.
    attrs(state, view) {
      const { id, key, props, api } = view;
      const { listbox } = api.internal;
      const { selected, disabled } = itemState(state, view);
      return {
        id: optionId(id, key),
        tabindex: '-1',
        'aria-selected': String(selected),
        'aria-disabled': truth(disabled),
        ...positionAttrs(props.index, listbox),
        hidden: flag(!listbox.matches(key, { ...props, value: props.value })),
        'data-selected': flag(selected),
        'data-disabled': flag(disabled),
      };
    },
    live: live<ListState>(({ highlighted }, { key }) => ({
      'data-highlighted': flag(highlighted === key),
    })),
    direct: direct(['hidden']),
    selects: selects(reads),
    on: { pointermove: (event, { api, key }) => api.internal.hover(key, event) },
    press: ({ api, key }, event) => api.internal.choose(key, event),
    bind: (el, part) => bindItem(el, part as unknown as Part),
  };
}

/** The mark of a chosen item. */
export function itemIndicatorPart(reads: Reads): ListSlot<{
  item?: string;
  keepMounted?: boolean;
  id?: string;
}> {
  // The mark knows just the item's key, so the value is looked up through itemProps and is
  // undefined when the key is unknown there.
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
    // A mark that is kept mounted while its item isn't chosen binds without an animation.
    bind: (el, { api, props }) =>
      isSelected(api.internal, props.item) ? animateIn(el) : undefined,
    selects: selects(reads),
  };
}

// Groups

function groupLabelId(id: string, group: string) {
  // Used by the label for its id and by the group for its reference; both must go through here or
  // the two ids drift apart.
  return `${id}-group-${idPart(group)}`;
}

export function groupLabelledBy(
  state: Pick<ListState, 'groupLabels'>,
  id: string,
  group: string,
): string | undefined {
  // Undefined until a label for the group is bound, which keeps aria-labelledby from naming an
  // element that doesn't exist.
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
    // Lists the group under groupLabels for as long as the label is bound; groupLabelledBy reads
    // it from there.
    bind: (_el, { store, props }) => keyWhileBound(store, 'groupLabels', props.group ?? ''),
  };
}

export function optionSeparatorPart(): ListSlot {
  return {
    role: 'none',
    // Hides separators during a search, when the items around them may be gone. A list that
    // renders from state.items keeps them.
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
    // Appending a fragment moves its children out and leaves it empty, so a second restore does
    // nothing.
    if (stash.hasChildNodes()) el.append(stash);
  };
  const update = () => {
    // The spread copies the live childNodes list before the nodes move. Nodes added while hidden
    // go behind those already stashed at the next update.
    if (shown()) restore();
    else if (el.hasChildNodes()) stash.append(...el.childNodes);
  };
  // Runs once before subscribing, since the store may not change for a while after binding.
  update();
  const unsubscribe = subscribe(update);
  return () => {
    // Unsubscribing goes first; a later update could otherwise stash the content that restore has
    // just put back.
    unsubscribe();
    restore();
  };
}

const liveRegion: Attributes = { 'aria-live': 'polite', 'aria-atomic': 'true' };

export function emptyPart(): ListSlot<{ stash?: boolean }> {
  return {
    props: { stash: 'boolean' },
    role: 'status',
    // The role and live attributes stay on the element whether or not the list is empty, because
    // screen readers announce changes inside a live region that is already there.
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
      // Without stash the content is left alone, and whoever renders it goes by the empty state.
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

/** The button that empties the control. `isFilled` tells whether there is something to empty. */
export function clearPart(
  isFilled: (state: ListState, internal: ListInternal) => boolean,
): ListSlot<{ keepMounted?: boolean }> {
  return {
    props: { keepMounted: 'boolean' },
    state: (state) => ({ disabled: isLocked(state) }),
    // Without keepMounted the button is there only while pressing it could change something: the
    // control is neither disabled nor read-only, and is filled.
    present: (state, { api, props }) =>
      props.keepMounted || (!isLocked(state) && isFilled(state, api.internal)),
    // Read-only and disabled differ here. A kept button of a read-only control gets data-disabled
    // but not the native disabled attribute.
    attrs: (state) => ({
      type: 'button',
      disabled: flag(isDisabled(state)),
      'data-disabled': flag(isLocked(state)),
    }),
  };
}
