/*
 * Puts the combobox together as one primitive: its options with their attribute types, the state
 * made from them and kept in sync, the slots that render it and the API behind them.
 */
import { definePrimitive } from '../../foundation/kernel/primitive';
import { listOptions } from '../../foundation/lists/list-state';
import { type ComboboxApi, comboboxApiBody } from './combobox-api';
import { type ComboboxSlots, comboboxSlots } from './combobox-slots';
import {
  type ComboboxOptions,
  type ComboboxState,
  initialComboboxState,
  syncComboboxState,
} from './combobox-state';

/**
 * Reads the attribute form of an option that is both a flag and a word. An absent attribute leaves
 * it unset, "false" turns it off, and a bare attribute or an unknown word counts as true.
 */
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
      ...listOptions,
      maxSelected: 'number',
      autoHighlight: autoHighlightAttribute,
      keepQuery: 'boolean',
      allowCustomValue: 'boolean',
    },
    state: initialComboboxState,
    sync: syncComboboxState,
    live: ['highlighted', 'labels'],
    slots: comboboxSlots,
    api: comboboxApiBody,
  },
);
