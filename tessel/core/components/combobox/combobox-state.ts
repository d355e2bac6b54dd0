import type { ChangeDetails } from '../../foundation/kernel/types';
import type { FieldName } from '../../foundation/lists/list-name';
import {
  isGroup,
  isSeparator,
  itemKey,
  type ListFilter,
  type ListItemEntry,
  toListItem,
} from '../../foundation/lists/listbox-engine';
import { noListing } from '../../foundation/lists/listbox-listing';
import type { ListState } from '../../foundation/lists/listbox-parts';
import type { Announcement } from '../../foundation/lists/listbox-search';
import { listOf, type ValueOptions } from '../../foundation/lists/listbox-value';
import { type PopupState, popupState } from '../../foundation/popups/popup';
import type { ModalSetting } from '../../foundation/popups/popup-attributes';

// biome-ignore lint/suspicious/noExplicitAny: authors know what their list holds
type Value = any;

export interface ComboboxOptions extends ValueOptions {
  /** One value or null; with `multiple`, a list of values. */
  value?: Value;
  /** What the combobox starts with, and what a form reset returns to. */
  defaultValue?: Value;
  onValueChange?: ((value: Value, details: ChangeDetails) => void) | undefined;
  /** The text in the input. */
  query?: string | undefined;
  defaultQuery?: string | undefined;
  onQueryChange?: ((query: string, details: ChangeDetails) => void) | undefined;
  open?: boolean | undefined;
  defaultOpen?: boolean | undefined;
  onOpenChange?: ((open: boolean, details: ChangeDetails) => void) | undefined;
  /** Hears when opening or closing has come to its end. */
  onOpenChangeComplete?: ((open: boolean) => void) | undefined;
  multiple?: boolean | undefined;
  maxSelected?: number | undefined;
  /** The options as data; without them they are the items in the content. */
  items?: readonly ListItemEntry[] | undefined;
  /** Stands in for the items until something is typed. */
  emptyItems?: readonly ListItemEntry[] | undefined;
  filter?: ListFilter;
  /**
   * True: the first match is highlighted while typing. "always": an option is highlighted whenever
   * the list is open. "selected": only the chosen one is.
   */
  autoHighlight?: boolean | 'always' | 'selected' | undefined;
  /** With `multiple`: choosing leaves the typed text alone. */
  keepQuery?: boolean | undefined;
  /** A text that is no option may be the value. */
  allowCustomValue?: boolean | undefined;
  /** "loading" and "error" count; anything else is idle. */
  status?: string | undefined;
  onHighlight?:
    | ((value: Value, details: { index: number; event: Event | undefined }) => void)
    | undefined;
  onLoadMore?: (() => void) | undefined;
  /** What screen readers say about the results of a query, and about removed values. */
  announcement?: Announcement | undefined;
  loop?: boolean | undefined;
  modal?: ModalSetting | undefined;
  presentation?: string | undefined;
  disabled?: boolean | undefined;
  readOnly?: boolean | undefined;
  required?: boolean | undefined;
  name?: string | undefined;
  form?: string | undefined;
  container?: Element | null | undefined;
  controller?: object | undefined;
  dismissible?: boolean | undefined;
  onDismissAttempt?: ((attempt: { reason: string; event?: Event }) => void) | undefined;
}

export interface ComboboxState extends PopupState, ListState {
  /** The query was typed since the last value was chosen. */
  dirty: boolean;
  maxSelected: number | undefined;
  /** Assistive technology opened the list and has its focus inside. */
  focusInList: boolean;
  labeled: boolean;
  fieldName: FieldName;
  /** The input stands in the page, and not in the popup. */
  inlineInput: boolean;
  pageLocale: string | null;
  /** Rises when items came or went. */
  mounts: number;
  /** Whether the content is rendered, be it hidden, so that the items are known. */
  prepared: boolean;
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

function mirrored(options: ComboboxOptions) {
  const { multiple, disabled, readOnly, required } = options;
  const { maxSelected, name, form, items, status = 'idle' } = options;
  return {
    multiple: !!multiple,
    disabled: !!disabled,
    readOnly: !!readOnly,
    required: !!required,
    maxSelected,
    name,
    form,
    items,
    status,
  };
}

export function initialComboboxState(options: ComboboxOptions): ComboboxState {
  const initial = options.defaultValue ?? (options.multiple ? [] : null);
  const value = options.value === undefined ? initial : options.value;
  return {
    ...popupState(options),
    ...mirrored(options),
    titled: false,
    value,
    initial,
    query: options.query ?? options.defaultQuery ?? initialQuery(options, value),
    dirty: false,
    highlighted: null,
    focusInList: false,
    labels: 0,
    formDisabled: false,
    autoComplete: undefined,
    listed: false,
    labeled: false,
    fieldName: null,
    inlineInput: false,
    pageLocale: null,
    mounts: 0,
    settled: false,
    prepared: false,
    groupLabels: [],
    listing: noListing,
  };
}

export function syncComboboxState(options: ComboboxOptions): Partial<ComboboxState> {
  const { defaultValue, open, value, query } = options;
  return {
    ...mirrored(options),
    ...(defaultValue !== undefined && { initial: defaultValue }),
    ...(open !== undefined && { open }),
    ...(value !== undefined && { value }),
    ...(query !== undefined && { query }),
  };
}

/** What the options are held against: not the label that a chosen value has put into the input. */
export function filterQueryOf({ multiple, dirty, query }: ComboboxState) {
  return multiple || dirty ? query : '';
}
