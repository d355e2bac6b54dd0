/** One choice of a list that is given as data. */
export interface ListItem {
  type?: undefined;
  value: unknown;
  label: string;
  keywords?: readonly string[] | undefined;
  disabled?: boolean | undefined;
}

export interface ListGroup {
  type: 'group';
  label?: string | undefined;
  items: readonly (string | ListItem)[];
}

export interface ListSeparator {
  type: 'separator';
}

/** A text stands for an item whose value and label it is. */
export type ListItemEntry = string | ListItem | ListGroup | ListSeparator;

/** A choice as the list hands it out. */
export interface ListEntry {
  readonly key: string;
  readonly value: unknown;
  readonly label: string;
  readonly keywords?: readonly string[] | undefined;
  readonly disabled: boolean;
  readonly group?: string | undefined;
  /** Stays in its place whatever the query is, and is no result of it. */
  readonly pinned?: boolean | undefined;
}

export function isGroup(entry: ListItemEntry): entry is ListGroup {
  return typeof entry === 'object' && entry.type === 'group';
}

export function isSeparator(entry: ListItemEntry): entry is ListSeparator {
  return typeof entry === 'object' && entry.type === 'separator';
}

export function toListItem(item: string | ListItem): ListItem {
  return typeof item === 'string' ? { value: item, label: item } : item;
}

function isUsable(field: unknown) {
  return field !== undefined && field !== null && typeof field !== 'object';
}

/** The text by which a list tells a value from others. */
export function itemKey(
  value: unknown,
  itemToValue?: ((value: never) => string | null | undefined) | undefined,
): string {
  if (value === null || value === undefined) return '';
  const given = itemToValue?.(value as never);
  if (given !== null && given !== undefined) return String(given);
  if (typeof value !== 'object') return String(value);
  const { value: own, id } = value as { value?: unknown; id?: unknown };
  if (isUsable(own)) return String(own);
  return String(isUsable(id) ? id : value);
}

export function entryOf(
  item: string | ListItem,
  toKey: (value: unknown) => string,
  group?: string,
): ListEntry {
  const { value, label, keywords, disabled = false } = toListItem(item);
  return { key: toKey(value), value, label, keywords, disabled, group };
}

/** The choices of a data list, without what arranges them. */
export function flattenData(
  data: readonly ListItemEntry[],
  toKey: (value: unknown) => string,
): ListEntry[] {
  const flat: ListEntry[] = [];
  data.forEach((entry, index) => {
    if (isSeparator(entry)) return;
    if (!isGroup(entry)) {
      flat.push(entryOf(entry, toKey));
      return;
    }
    for (const item of entry.items) flat.push(entryOf(item, toKey, `group-${index}`));
  });
  return flat;
}
