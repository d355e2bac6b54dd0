import { definePrimitive } from '../../foundation/kernel/primitive';
import { filterAttribute } from '../../foundation/lists/listbox';
import { modalAttribute } from '../../foundation/popups/popup-attributes';
import { type ComboboxApi, comboboxApiBody } from './combobox-api';
import { type ComboboxSlots, comboboxSlots } from './combobox-slots';
import {
  type ComboboxOptions,
  type ComboboxState,
  initialComboboxState,
  syncComboboxState,
} from './combobox-state';

export type { ComboboxApi } from './combobox-api';
export type { ComboboxOptions, ComboboxState } from './combobox-state';

function autoHighlightAttribute(text: string | null): ComboboxOptions['autoHighlight'] {
  if (text === null) return undefined;
  if (text === 'false') return false;
  return text === 'always' || text === 'selected' ? text : true;
}

/** A text input with a list of options that narrows while the user types. */
export const combobox = definePrimitive<ComboboxState, ComboboxApi, ComboboxOptions, ComboboxSlots>(
  {
    name: 'combobox',
    options: {
      value: 'string',
      defaultValue: 'string',
      onValueChange: 'callback',
      query: 'string',
      defaultQuery: 'string',
      onQueryChange: 'callback',
      open: 'boolean',
      defaultOpen: 'boolean',
      onOpenChange: 'callback',
      onOpenChangeComplete: 'callback',
      multiple: 'boolean',
      maxSelected: 'number',
      items: 'value',
      emptyItems: 'value',
      filter: filterAttribute(['contains', 'startsWith'], 'contains'),
      itemToValue: 'value',
      itemToLabel: 'value',
      isItemEqualToValue: 'value',
      autoHighlight: autoHighlightAttribute,
      keepQuery: 'boolean',
      allowCustomValue: 'boolean',
      status: 'string',
      onHighlight: 'callback',
      onLoadMore: 'callback',
      announcement: 'value',
      loop: 'boolean',
      modal: (text) => (text === 'trap-focus' ? true : modalAttribute(text)),
      presentation: 'string',
      disabled: 'boolean',
      readOnly: 'boolean',
      required: 'boolean',
      name: 'string',
      form: 'string',
      controller: 'value',
      dismissible: 'boolean',
      onDismissAttempt: 'callback',
      container: 'value',
    },
    state: initialComboboxState,
    sync: syncComboboxState,
    live: ['highlighted', 'labels'],
    controlled: ['open', 'value', 'query'],
    slots: comboboxSlots,
    api: comboboxApiBody,
    agent: { actions: ['setOpen', 'setValue', 'clear', 'setQuery'], closed: true },
  },
);
