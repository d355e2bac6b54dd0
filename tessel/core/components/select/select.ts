import { definePrimitive } from '../../foundation/kernel/primitive';
import { filterAttribute } from '../../foundation/lists/listbox';
import type { ModalSetting } from '../../foundation/popups/popup-attributes';
import { type SelectApi, selectApi } from './select-api';
import { type SelectSlots, selectSlots } from './select-slots';
import {
  initialSelectState,
  type SelectOptions,
  type SelectState,
  syncSelectState,
} from './select-state';

export type { SelectApi } from './select-api';
export type { SelectOptions, SelectState } from './select-state';

function modalAttribute(text: string | null): ModalSetting | undefined {
  if (text === null) return undefined;
  if (text === 'false') return false;
  return text === 'pointer' ? text : true;
}

/** Picks one value, or several, from a list that opens next to its trigger. */
export const select = definePrimitive<SelectState, SelectApi, SelectOptions, SelectSlots>({
  name: 'select',
  options: {
    value: 'string',
    defaultValue: 'string',
    onValueChange: 'callback',
    open: 'boolean',
    defaultOpen: 'boolean',
    onOpenChange: 'callback',
    onOpenChangeComplete: 'callback',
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
    placeholder: 'string',
    itemToValue: 'value',
    itemToLabel: 'value',
    isItemEqualToValue: 'value',
    onHighlight: 'callback',
    loop: 'boolean',
    virtualFocus: 'boolean',
    modal: modalAttribute,
    presentation: 'string',
    disabled: 'boolean',
    readOnly: 'boolean',
    required: 'boolean',
    name: 'string',
    form: 'string',
    autoComplete: 'string',
    container: 'value',
    controller: 'value',
    dismissible: 'boolean',
    onDismissAttempt: 'callback',
  },
  state: initialSelectState,
  sync: syncSelectState,
  live: ['highlighted', 'labels'],
  controlled: ['open', 'value', 'query'],
  slots: selectSlots,
  api: selectApi,
  agent: { actions: ['setOpen', 'setValue', 'clear', 'setQuery'] },
});
