import { isDisabled } from '../forms/form';
import { afterBind } from '../kernel/after-bind';
import { onProps } from '../kernel/parts';
import type { Attributes, Cleanup, Part, Store } from '../kernel/types';
import { composedClosest } from '../platform/platform';
import type { PositionAnchor, PositionOptions } from '../platform/position';
import { contentAnchor, placementOptions } from '../popups/popup-placement';
import type { ListItemEntry } from './listbox-engine';
import type { ListInternal, ListState } from './listbox-parts';

/** What a list's content renders while there is no data. */
export const noItems: readonly ListItemEntry[] = [];

/** For a content that leaves its name to a list part. */
export const unnamed: Attributes = { 'aria-labelledby': undefined, 'aria-label': undefined };

export function listId({ listed }: Pick<ListState, 'listed'>, id: string) {
  return `${id}-${listed ? 'list' : 'content'}`;
}

export function inputState(state: ListState) {
  const { open, readOnly, required } = state;
  return { open, disabled: isDisabled(state), readOnly, required };
}

const PRESSABLE = 'a[href],button,input,select,textarea,summary';

/** A label around the whole control would take a press in the list for one on itself. */
export function holdLabel(event: Event, { el }: { el: Element }) {
  if (el.closest('label') && !composedClosest(event.target, PRESSABLE)) event.preventDefault();
}

interface ContentConfig {
  part: Part;
  anchor(): PositionAnchor;
  /** An anchor that puts the chosen item over the control, when there is room for that. */
  aligned?: (() => PositionAnchor) | undefined;
  /** The heights at which the list rests while it is shown as a sheet. */
  snapPoints?: readonly number[];
}

/** Makes an element the popup that holds a control's list; answers the unbind. */
export function bindListContent(
  el: HTMLElement,
  key: string,
  store: Pick<Store, 'set'>,
  internal: ListInternal,
  { part, anchor, aligned, snapPoints }: ContentConfig,
): Cleanup {
  const props = () => internal.contentProps(key);
  let bound = true;
  afterBind(() => {
    if (bound) store.set({ settled: true });
  });

  function position(): PositionOptions {
    const options = placementOptions(props(), { align: 'start' }, internal.arrowElement());
    return aligned?.() ? { ...options, side: 'bottom', align: 'start', sideOffset: 0 } : options;
  }

  const config = {
    anchor: () => contentAnchor(el, props().anchor, () => aligned?.() ?? anchor()),
    position,
    rendered: (listener: () => void) => onProps(part, listener),
    initialFocus: internal.initialFocus,
    snapPoints,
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
