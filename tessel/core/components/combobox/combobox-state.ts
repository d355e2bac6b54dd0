import type { FieldName } from '../../foundation/lists/list-name';
import {
  initialListState,
  type ListOptions,
  type ListState,
  syncListState,
} from '../../foundation/lists/list-state';
import {
  isGroup,
  isSeparator,
  itemKey,
  type ListItemEntry,
  toListItem,
} from '../../foundation/lists/listbox-engine';
import { listOf, type ValueOptions } from '../../foundation/lists/listbox-value';

/** The query is the text in the input. */
export interface ComboboxOptions extends ListOptions {
  maxSelected?: number | undefined;
  /**
   * True: the first match is highlighted while typing. "always": an option is highlighted whenever
   * the list is open. "selected": only the chosen one is.
   */
  autoHighlight?: boolean | 'always' | 'selected' | undefined;
  /** With `multiple`: choosing leaves the typed text alone. */
  keepQuery?: boolean | undefined;
  /** A text that is no option may be the value. */
  allowCustomValue?: boolean | undefined;
}

export interface ComboboxState extends ListState {
  /** The query was typed since the last value was chosen. */
  dirty: boolean;
  labeled: boolean;
  fieldName: FieldName;
  /** The input stands in the page, and not in the popup. */
  inlineInput: boolean;
}

function itemIn(items: readonly ListItemEntry[] | undefined, key: string, options: ValueOptions) {
  for (const entry of items ?? []) {
    if (isSeparator(entry)) continue;
    for (const each of isGroup(entry) ? entry.items : [entry]) {
      const item = toListItem(each);
      if (itemKey(item.value, options.itemToValue) === key) return item;
    }
  }
  return undefined;
}

/** The text that stands for a value in the input. `rendered`: labels known from elsewhere. */
export function initialQuery(
  options: ComboboxOptions,
  value: unknown,
  rendered?: (key: string) => string | undefined,
): string {
  const [first] = listOf(value);
  if (first === undefined || options.multiple) return '';
  if (options.itemToLabel) return options.itemToLabel(first);
  const key = itemKey(first, options.itemToValue);
  const label = itemIn(options.items, key, options)?.label ?? rendered?.(key);
  return label ?? (typeof first === 'string' ? first : key);
}

export function initialComboboxState(options: ComboboxOptions): ComboboxState {
  const state = initialListState(options);
  const { query, defaultQuery, maxSelected } = options;
  return {
    ...state,
    query: query ?? defaultQuery ?? initialQuery(options, state.value),
    maxSelected,
    dirty: false,
    labeled: false,
    fieldName: null,
    inlineInput: false,
  };
}

export function syncComboboxState(options: ComboboxOptions): Partial<ComboboxState> {
  return { ...syncListState(options), maxSelected: options.maxSelected };
}

/** What the options are held against: not the label that a chosen value has put into the input. */
export function filterQueryOf({ multiple, dirty, query }: ComboboxState) {
  return multiple || dirty ? query : '';
}
