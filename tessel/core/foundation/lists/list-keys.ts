import { idPart } from '../kernel/attributes';

/** Begins the key of an entry that chooses all options; no option's own key begins so. */
export const SELECT_ALL = '\0select-all';

export function isSelectAll(key: string) {
  return key.startsWith(SELECT_ALL);
}

/** The id of an option's element. */
export function optionId(id: string, key: string) {
  if (!key.startsWith('\0')) return `${id}-option-${idPart(key)}`;
  return `${id}-${key.slice(1).replace(/[^\w-]/g, '-')}`;
}
