import type { ComponentType, ReactNode } from 'react';
import {
  isGroup,
  isSeparator,
  type ListGroup,
  type ListItemEntry,
} from 'tessel/core/foundation/lists/listbox-engine';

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
}

/** Keys by which the framework tells siblings apart; a repeated one gets its index added. */
function siblingKeys(items: readonly ListItemEntry[], keyOf: ListItemsProps['keyOf']) {
  const taken = new Set<string>();
  return items.map((entry, index) => {
    let key = identityOf(entry, index, keyOf);
    while (taken.has(key)) key += `:${index}`;
    taken.add(key);
    return key;
  });
}

function identityOf(entry: ListItemEntry, index: number, keyOf: ListItemsProps['keyOf']) {
  if (typeof entry === 'string') return entry;
  if (isSeparator(entry)) return `separator-${index}`;
  if (isGroup(entry)) return `group-${entry.label || index}`;
  return keyOf(entry.value);
}

/** Renders a data list with a control's parts. */
export function ListItems({ items, parts, keyOf }: ListItemsProps): ReactNode {
  const { Item, Group, GroupLabel, Separator } = parts;
  const keys = siblingKeys(items, keyOf);

  function renderGroup({ label, items: members }: ListGroup, key: string | undefined) {
    return (
      <Group key={key}>
        {label && <GroupLabel>{label}</GroupLabel>}
        <ListItems items={members} parts={parts} keyOf={keyOf} />
      </Group>
    );
  }

  return items.map((entry, index) => {
    const key = keys[index];
    if (typeof entry === 'string') {
      return (
        <Item key={key} value={entry}>
          {entry}
        </Item>
      );
    }
    if (isSeparator(entry)) return <Separator key={key} />;
    if (isGroup(entry)) return renderGroup(entry, key);
    const { value, label, disabled, keywords } = entry;
    return (
      <Item key={key} value={value} label={label} disabled={disabled} keywords={keywords}>
        {label}
      </Item>
    );
  });
}
