import { flag } from '../kernel/attributes';
import type { Cleanup, Optional, Part, SlotDefinition, Store } from '../kernel/types';
import { writeStyle } from '../platform/style';

export interface IconSlotProps {
  /** Drawn the other way round where the text runs from right to left. */
  mirror?: boolean;
  id?: string;
  item?: string;
}

interface IconPlacement {
  /** A selector of the item that an icon belongs to. */
  item: string;
  list?: string;
  register?(el: HTMLElement, part: Pick<Part, 'api' | 'props'>): Optional<Cleanup>;
}

const MIRROR_RULE =
  '@layer tessel{:where([data-mirror][aria-hidden]){display:inline-block}' +
  ':where([data-mirror][aria-hidden]:dir(rtl)){scale:-1 1}}';

const marks = new WeakMap<Element, Map<string, number>>();

/** Sets an attribute that stays until everyone who set it has taken it back. */
export function mark(el: Element, name: string): Cleanup {
  const counts = marks.get(el) ?? new Map<string, number>();
  marks.set(el, counts);
  const count = counts.get(name) ?? 0;
  counts.set(name, count + 1);
  if (count === 0) el.setAttribute(name, '');
  return () => {
    const left = (counts.get(name) ?? 0) - 1;
    counts.set(name, left);
    if (left === 0) el.removeAttribute(name);
  };
}

export function addMirrorRule(doc: Document) {
  writeStyle(doc, 'tessel-mirror', MIRROR_RULE);
}

/** Marks the item and the list around an icon, as soon as the icon lies in them. */
export function placeIcon(
  icon: Element,
  { item: itemSelector, list: listSelector }: IconPlacement,
  subscribe: Store['subscribe'],
  found: (item: Element) => void,
): Cleanup {
  const unmarks: Cleanup[] = [];
  let item: Element | null | undefined;
  let unsubscribe: Cleanup | undefined;
  let released = false;

  function place() {
    if (!item) {
      item = icon.parentElement?.closest(itemSelector);
      if (!item) return false;
      unmarks.push(mark(item, 'data-has-icon'));
      found(item);
    }
    if (!listSelector) return true;
    const list = item.parentElement?.closest(listSelector);
    if (!list) return false;
    unmarks.push(mark(list, 'data-has-icons'));
    return true;
  }

  if (!place()) {
    queueMicrotask(() => {
      if (released || place()) return;
      unsubscribe = subscribe(() => {
        if (place()) unsubscribe?.();
      });
    });
  }
  return () => {
    released = true;
    unsubscribe?.();
    for (const unmark of unmarks) unmark();
  };
}

/** The slot of a decorative icon in a list's items. */
export function itemIconPart(placement: IconPlacement): SlotDefinition {
  return {
    props: { mirror: 'boolean', id: 'id', item: { kind: 'string', from: 'item.value' } },
    state: (_state, { props }) => ({ mirror: !!props.mirror }),
    attrs: (_state, { props }) => ({
      'aria-hidden': 'true',
      'data-mirror': flag(props.mirror),
    }),
    bind(el, part) {
      addMirrorRule(el.ownerDocument);
      const release = placeIcon(el, placement, part.store.subscribe, () => {});
      const unregister = placement.register?.(el, part);
      return () => {
        release();
        unregister?.();
      };
    },
  };
}
