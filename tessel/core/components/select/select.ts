import { definePrimitive } from '../../foundation/kernel/primitive';
import { listOptions } from '../../foundation/lists/list-state';
import { type SelectApi, selectApi } from './select-api';
import { type SelectSlots, selectSlots } from './select-slots';
import {
  initialSelectState,
  type SelectOptions,
  type SelectState,
  syncSelectState,
} from './select-state';

/** Picks one value, or several, from a list that opens next to its trigger. */
export const select = definePrimitive<SelectState, SelectApi, SelectOptions, SelectSlots>({
  name: 'select',
  options: {
    ...listOptions,
    placeholder: 'string',
    virtualFocus: 'boolean',
    autoComplete: 'string',
  },
  state: initialSelectState,
  sync: syncSelectState,
  live: ['highlighted', 'labels'],
  slots: selectSlots,
  api: selectApi,
});
