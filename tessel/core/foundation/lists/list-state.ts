import type { ChangeDetails, OptionKind } from '../kernel/types';
import { type PopupState, popupState } from '../popups/popup';
import { type ModalSetting, modalAttribute } from '../popups/popup-attributes';
import {
  type DismissalOptions,
  dismissalOptions,
  type PopupOptions,
  popupOptions,
  syncOpen,
} from '../popups/popup-options';
import { filterAttribute } from './listbox';
import type { ListFilter, ListItemEntry } from './listbox-engine';
import { type Listing, noListing } from './listbox-listing';
import type { Announcement } from './listbox-search';
import type { ValueOptions } from './listbox-value';

// biome-ignore lint/suspicious/noExplicitAny: authors know what their list holds
type Value = any;

/** What every control that offers its choices in a popup can be told. */
export interface ListOptions extends PopupOptions, DismissalOptions, ValueOptions {
  /** One value or null; with `multiple`, a list of values. */
  value?: Value;
  /** What the control starts with, and what a form reset returns to. */
  defaultValue?: Value;
  onValueChange?: ((value: Value, details: ChangeDetails) => void) | undefined;
  multiple?: boolean | undefined;
  /** The options as data; without them they are the items in the content. */
  items?: readonly ListItemEntry[] | undefined;
  /** Stands in for the items until something is searched for. */
  emptyItems?: readonly ListItemEntry[] | undefined;
  /** What is searched for. */
  query?: string | undefined;
  defaultQuery?: string | undefined;
  onQueryChange?: ((query: string, details: ChangeDetails) => void) | undefined;
  filter?: ListFilter;
  /** "loading" and "error" count; anything else is idle. */
  status?: string | undefined;
  onLoadMore?: (() => void) | undefined;
  /** What screen readers say about the results of a query, and about removed values. */
  announcement?: Announcement | undefined;
  onHighlight?:
    | ((value: Value, details: { index: number; event: Event | undefined }) => void)
    | undefined;
  loop?: boolean | undefined;
  modal?: ModalSetting | undefined;
  /** "sheet" or "auto": slides up from the bottom edge, always or on phones. */
  presentation?: string | undefined;
  disabled?: boolean | undefined;
  readOnly?: boolean | undefined;
  required?: boolean | undefined;
  name?: string | undefined;
  form?: string | undefined;
}

export const listOptions = {
  ...popupOptions,
  ...dismissalOptions,
  value: 'string',
  defaultValue: 'string',
  onValueChange: 'callback',
  multiple: 'boolean',
  items: 'value',
  emptyItems: 'value',
  query: 'string',
  defaultQuery: 'string',
  onQueryChange: 'callback',
  filter: filterAttribute(['contains', 'startsWith'], 'contains'),
  status: 'string',
  onLoadMore: 'callback',
  announcement: 'value',
  itemToValue: 'value',
  itemToLabel: 'value',
  isItemEqualToValue: 'value',
  onHighlight: 'callback',
  loop: 'boolean',
  modal: (text) => (text === 'trap-focus' ? true : modalAttribute(text)),
  presentation: 'string',
  disabled: 'boolean',
  readOnly: 'boolean',
  required: 'boolean',
  name: 'string',
  form: 'string',
} satisfies Record<string, OptionKind>;

/** What every such control keeps in its state for the parts of the list. */
export interface ListState extends PopupState {
  value: unknown;
  /** What a form reset returns to. */
  initial: unknown;
  multiple: boolean;
  maxSelected?: number | undefined;
  disabled: boolean;
  readOnly: boolean;
  required: boolean;
  /** Whether a fieldset around the control disables it. */
  formDisabled: boolean;
  name: string | undefined;
  form: string | undefined;
  autoComplete?: string | undefined;
  items: readonly ListItemEntry[] | null | undefined;
  query: string;
  status: string;
  highlighted: string | null;
  listing: Listing;
  groupLabels: readonly string[];
  /** Rises whenever labels of chosen values may have changed. */
  labels: number;
  /** Rises when items came or went. */
  mounts: number;
  /** Whether the content is rendered, be it hidden, so that the items are known. */
  prepared: boolean;
  /** Whether the content is there with all of its items. */
  settled: boolean;
  /** Whether a part of its own is the listbox, and not the content. */
  listed: boolean;
  /** Assistive technology opened the list and wants focus inside, whatever the mode. */
  focusInList: boolean;
  pageLocale: string | null;
}

function mirrored(options: ListOptions) {
  const { multiple, disabled, readOnly, required, name, form, items, status = 'idle' } = options;
  return {
    multiple: !!multiple,
    disabled: !!disabled,
    readOnly: !!readOnly,
    required: !!required,
    name,
    form,
    items,
    status,
  };
}

export function initialListState(options: ListOptions): ListState {
  const initial = options.defaultValue ?? (options.multiple ? [] : null);
  return {
    ...popupState(options),
    ...mirrored(options),
    titled: false,
    value: options.value === undefined ? initial : options.value,
    initial,
    query: options.query ?? options.defaultQuery ?? '',
    highlighted: null,
    listing: noListing,
    groupLabels: [],
    labels: 0,
    mounts: 0,
    prepared: false,
    settled: false,
    listed: false,
    focusInList: false,
    formDisabled: false,
    pageLocale: null,
  };
}

export function syncListState(options: ListOptions): Partial<ListState> {
  const { defaultValue, value, query } = options;
  return {
    ...mirrored(options),
    ...syncOpen(options),
    ...(defaultValue !== undefined && { initial: defaultValue }),
    ...(value !== undefined && { value }),
    ...(query !== undefined && { query }),
  };
}
