import type { ChangeDetails } from '../../foundation/kernel/types';
import type { ListFilter, ListItemEntry } from '../../foundation/lists/listbox-engine';
import { noListing } from '../../foundation/lists/listbox-listing';
import type { ListState } from '../../foundation/lists/listbox-parts';
import type { Announcement } from '../../foundation/lists/listbox-search';
import type { ValueOptions } from '../../foundation/lists/listbox-value';
import { type PopupState, popupState } from '../../foundation/popups/popup';
import type { ModalSetting } from '../../foundation/popups/popup-attributes';

// biome-ignore lint/suspicious/noExplicitAny: authors know what their list holds
type Value = any;

export interface SelectOptions extends ValueOptions {
  /** One value or null; with `multiple`, a list of values. */
  value?: Value;
  /** What the select starts with, and what a form reset returns to. */
  defaultValue?: Value;
  onValueChange?: ((value: Value, details: ChangeDetails) => void) | undefined;
  open?: boolean | undefined;
  defaultOpen?: boolean | undefined;
  onOpenChange?: ((open: boolean, details: ChangeDetails) => void) | undefined;
  /** Hears when opening or closing has come to its end. */
  onOpenChangeComplete?: ((open: boolean) => void) | undefined;
  multiple?: boolean | undefined;
  /** The options as data; without them they are the items in the content. */
  items?: readonly ListItemEntry[] | undefined;
  /** Stands in for the items of a searchable select until something is searched for. */
  emptyItems?: readonly ListItemEntry[] | undefined;
  query?: string | undefined;
  defaultQuery?: string | undefined;
  onQueryChange?: ((query: string, details: ChangeDetails) => void) | undefined;
  filter?: ListFilter;
  /** "loading" and "error" count; anything else is idle. */
  status?: string | undefined;
  onLoadMore?: (() => void) | undefined;
  /** What screen readers say about the results of a query. */
  announcement?: Announcement | undefined;
  placeholder?: string | undefined;
  onHighlight?:
    | ((value: Value, details: { index: number; event: Event | undefined }) => void)
    | undefined;
  loop?: boolean | undefined;
  /** Leaves focus on the trigger while the list is open. */
  virtualFocus?: boolean | undefined;
  modal?: ModalSetting | undefined;
  presentation?: string | undefined;
  disabled?: boolean | undefined;
  readOnly?: boolean | undefined;
  required?: boolean | undefined;
  name?: string | undefined;
  form?: string | undefined;
  autoComplete?: string | undefined;
  container?: Element | null | undefined;
  controller?: object | undefined;
  dismissible?: boolean | undefined;
  onDismissAttempt?: ((attempt: { reason: string; event?: Event }) => void) | undefined;
}

export interface SelectState extends PopupState, ListState {
  placeholder: string | undefined;
  virtualFocus: boolean;
  /** Whether the content is rendered, be it hidden, so that the items are known. */
  prepared: boolean;
  /** Whether there is a label part; null until that is known. */
  labeled: boolean | null;
  pageLocale: string | null;
  /** Whether there is a search field in the content. */
  searchable: boolean;
  /** Assistive technology opened the list and wants focus inside, whatever the mode. */
  focusInList: boolean;
  /** Rises when items came or went. */
  mounts: number;
}

function mirrored(options: SelectOptions) {
  const { multiple, disabled, readOnly, required, virtualFocus } = options;
  const { name, form, autoComplete, placeholder, items, status = 'idle' } = options;
  return {
    multiple: !!multiple,
    disabled: !!disabled,
    readOnly: !!readOnly,
    required: !!required,
    virtualFocus: !!virtualFocus,
    name,
    form,
    autoComplete,
    placeholder,
    items,
    status,
  };
}

export function initialSelectState(options: SelectOptions): SelectState {
  const initial = options.defaultValue ?? (options.multiple ? [] : null);
  return {
    ...popupState(options),
    ...mirrored(options),
    titled: false,
    value: options.value === undefined ? initial : options.value,
    initial,
    highlighted: null,
    prepared: false,
    listed: false,
    labeled: null,
    formDisabled: false,
    labels: 0,
    pageLocale: null,
    query: options.query ?? options.defaultQuery ?? '',
    searchable: false,
    focusInList: false,
    mounts: 0,
    settled: false,
    groupLabels: [],
    listing: noListing,
  };
}

export function syncSelectState(options: SelectOptions): Partial<SelectState> {
  const { defaultValue, open, value, query } = options;
  return {
    ...mirrored(options),
    ...(defaultValue !== undefined && { initial: defaultValue }),
    ...(open !== undefined && { open }),
    ...(value !== undefined && { value }),
    ...(query !== undefined && { query }),
  };
}
