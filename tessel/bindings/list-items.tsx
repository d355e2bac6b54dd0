import { type ComponentType, memo, type ReactNode } from 'react';
import {
  isGroup,
  isSeparator,
  type ListItemEntry,
  toListItem,
} from 'tessel/core/foundation/lists/listbox-engine';
import { type ListWindow, useListWindow } from './list-window';
import type { PrimitiveHandle } from './primitive';

export type { ListItemEntry } from 'tessel/core/foundation/lists/listbox-engine';

/** The components that a control renders its list with. */
export interface ListParts {
  // biome-ignore lint/suspicious/noExplicitAny: each control's item takes props of its own
  Item: ComponentType<any>;
  // biome-ignore lint/suspicious/noExplicitAny: as above
  Group: ComponentType<any>;
  // biome-ignore lint/suspicious/noExplicitAny: as above
  GroupLabel: ComponentType<any>;
  // biome-ignore lint/suspicious/noExplicitAny: as above
  Separator: ComponentType<any>;
}

interface ListItemsProps {
  items: readonly ListItemEntry[];
  parts: ListParts;
  keyOf(value: unknown): string;
  /** The control that the list belongs to. With it, a long list only renders what is in view. */
  handle?: PrimitiveHandle;
}

/** From this many items on, rendering them all takes longer than a frame. */
const LONG = 100;

function sizeOf(entry: ListItemEntry) {
  if (isSeparator(entry)) return 0;
  return isGroup(entry) ? entry.items.length : 1;
}

function identityOf(entry: ListItemEntry, index: number, keyOf: ListItemsProps['keyOf']) {
  if (typeof entry === 'string') return entry;
  if (isSeparator(entry)) return `separator-${index}`;
  if (isGroup(entry)) return `group-${entry.label || index}`;
  return keyOf(entry.value);
}

/** The rendered entries; `start` is the place of the first item in the whole list. */
function renderEntries(
  { items, parts, keyOf }: ListItemsProps,
  shown?: ListWindow,
  start = 0,
): ReactNode[] {
  const { Item, Group, GroupLabel, Separator } = parts;
  const nodes: ReactNode[] = [];
  const taken = new Set<string>();
  let at = start;
  let gapFrom = start;

  function closeGap() {
    if (shown && gapFrom < at) nodes.push(shown.gap(gapFrom, at));
  }

  /** Tells siblings apart; a repeated key gets its index added. */
  function siblingKey(entry: ListItemEntry, index: number) {
    let key = identityOf(entry, index, keyOf);
    while (taken.has(key)) key += `:${index}`;
    taken.add(key);
    return key;
  }

  function render(entry: ListItemEntry, key: string) {
    if (isSeparator(entry)) return <Separator key={key} />;
    if (isGroup(entry)) {
      return (
        <Group key={key}>
          {entry.label && <GroupLabel>{entry.label}</GroupLabel>}
          {renderEntries({ items: entry.items, parts, keyOf }, shown, at)}
        </Group>
      );
    }
    const { value, label, disabled, keywords } = toListItem(entry);
    const named = typeof entry === 'string' ? {} : { label, disabled, keywords };
    // As plain attributes: an item whose own props changed makes its whole list look at itself.
    const place = shown && { 'aria-posinset': at + 1, 'aria-setsize': shown.size };
    return (
      <Item key={key} value={value} {...named} {...place}>
        {label}
      </Item>
    );
  }

  items.forEach((entry, index) => {
    const size = sizeOf(entry);
    if (!shown || shown.shows(at, at + Math.max(size, 1))) {
      closeGap();
      nodes.push(render(entry, siblingKey(entry, index)));
      gapFrom = at + size;
    }
    at += size;
  });
  closeGap();
  return nodes;
}

function LongList(props: ListItemsProps & { handle: PrimitiveHandle; size: number }) {
  return renderEntries(props, useListWindow(props.handle, props.size));
}

/** Renders a data list with a control's parts. */
export const ListItems = memo(function ListItems(props: ListItemsProps) {
  const { items, handle } = props;
  const size = items.reduce((sum, entry) => sum + sizeOf(entry), 0);
  if (!handle || size <= LONG) return renderEntries(props);
  return <LongList {...props} handle={handle} size={size} />;
});
