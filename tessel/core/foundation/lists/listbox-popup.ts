import { isDisabled } from '../forms/form';
import { afterBind } from '../kernel/after-bind';
import { openAttrs, truth } from '../kernel/attributes';
import { flagWhileBound } from '../kernel/bound-keys';
import { onProps } from '../kernel/parts';
import type { Attributes, Cleanup, Part, PartView } from '../kernel/types';
import { composedClosest } from '../platform/platform';
import type { PositionOptions } from '../platform/position';
import { popupContentAttrs } from '../popups/popup-attributes';
import { ownsEvent } from '../popups/popup-elements';
import { contentAnchor, placementOptions } from '../popups/popup-placement';
import { type PlacedContentOptions, placementProps } from '../popups/popup-slots';
import { sheetSnapPoints } from '../popups/presentation';
import type { ListState } from './list-state';
import type { ListItemEntry } from './listbox-engine';
import type { ListApi, ListInternal, ListSlot } from './listbox-parts';

/** Says what a list is called. */
export type ListNaming = (state: ListState, view: PartView<ListApi>) => Attributes;

/** What a list's content renders while there is no data. */
const noItems: readonly ListItemEntry[] = [];

/** For a content that leaves its name to a list part. */
const unnamed: Attributes = { 'aria-labelledby': undefined, 'aria-label': undefined };

export function listId({ listed }: Pick<ListState, 'listed'>, id: string) {
  return `${id}-${listed ? 'list' : 'content'}`;
}

/** What the part renders from that opens the list. */
export function inputState(state: ListState) {
  const { open, readOnly, required } = state;
  return { open, disabled: isDisabled(state), readOnly, required };
}

function listState(
  { open, presentation, multiple, status }: ListState,
  { api }: PartView<ListApi>,
) {
  const items = api.internal.listbox.visibleData()?.list ?? noItems;
  return { open, presentation, multiple, status, items };
}

function listAttrs(state: ListState, name: Attributes): Attributes {
  return {
    'aria-multiselectable': truth(state.multiple),
    ...name,
    'aria-busy': truth(state.status === 'loading'),
  };
}

/** The part that is the listbox where the content holds something else, too. */
export function listPart(naming: ListNaming): ListSlot {
  return {
    role: 'listbox',
    state: listState,
    attrs: (state, view) => ({ id: `${view.id}-list`, ...listAttrs(state, naming(state, view)) }),
    bind: (_el, { store }) => flagWhileBound(store, 'listed'),
  };
}

const PRESSABLE = 'a[href],button,input,select,textarea,summary';

/** A label around the whole control would take a press in the list for one on itself. */
function holdLabel(event: Event, { el }: { el: Element }) {
  if (el.closest('label') && !composedClosest(event.target, PRESSABLE)) event.preventDefault();
}

/** Makes an element the popup that holds a control's list; answers the unbind. */
export function bindListContent(el: HTMLElement, part: Part, internal: ListInternal): Cleanup {
  const { key, store } = part;
  const props = () => internal.contentProps(key);
  const aligned = () => internal.alignedAnchor?.(el, props()) ?? undefined;
  let bound = true;
  afterBind(() => {
    if (bound) store.set({ settled: true });
  });

  function position(): PositionOptions {
    const options = placementOptions(props(), { align: 'start' }, internal.arrowElement());
    return aligned() ? { ...options, side: 'bottom', align: 'start', sideOffset: 0 } : options;
  }

  const config = {
    anchor: () => contentAnchor(el, props().anchor, () => aligned() ?? internal.controlElement()),
    position,
    rendered: (listener: () => void) => onProps(part, listener),
    initialFocus: internal.initialFocus,
    snapPoints: sheetSnapPoints,
  };
  const stopLoading = internal.loadMore.bind(el);
  const unbind = (internal.presentation ?? internal.popup).bind(el, config);
  return () => {
    bound = false;
    stopLoading();
    unbind();
    store.set({ settled: false });
  };
}

/** The popup with the list. `keydown` takes the keys that are pressed in it. */
export function listContentPart(
  naming: ListNaming,
  // biome-ignore lint/suspicious/noExplicitAny: each control has handlers of its own
  keydown: (event: KeyboardEvent, internal: any) => void,
): ListSlot<PlacedContentOptions> {
  return {
    props: { ...placementProps, keepMounted: 'boolean' },
    role: ({ listed }) => (listed ? undefined : 'listbox'),
    state: listState,
    present: (state, { props }) => state.mounted || props.keepMounted || state.prepared,
    attrs: (state, view) => ({
      ...popupContentAttrs(state, view.id),
      ...(state.listed ? unnamed : listAttrs(state, naming(state, view))),
      'data-presentation': state.presentation,
    }),
    on: {
      keydown(event, { api, el }) {
        // A control of the same kind inside of this one's content has its own keys.
        if (ownsEvent(el, event)) keydown(event, api.internal);
      },
      click: holdLabel,
    },
    bind: (el, part) => bindListContent(el, part as unknown as Part, part.api.internal),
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
