import {
  switchState,
  syncToggle,
  type ToggleApi,
  type ToggleOptions,
  type ToggleState,
  toggleControl,
  toggleDataAttrs,
  toggleSlots,
  toggleState,
} from '../../foundation/forms/toggle-control';
import { createChange } from '../../foundation/kernel/change';
import { definePrimitive } from '../../foundation/kernel/primitive';
import type { ChangeDetails } from '../../foundation/kernel/types';

export interface SwitchOptions extends ToggleOptions<boolean> {
  onCheckedChange?(checked: boolean, details: ChangeDetails): void;
  controller?: object;
}

interface SwitchSlots {
  root: object;
  input: object;
  thumb: object;
}

export const switchPrimitive = definePrimitive<ToggleState, ToggleApi, SwitchOptions, SwitchSlots>({
  name: 'switch',
  options: {
    checked: 'boolean',
    defaultChecked: 'boolean',
    onCheckedChange: 'callback',
    disabled: 'boolean',
    readOnly: 'boolean',
    required: 'boolean',
    name: 'string',
    value: 'string',
    form: 'string',
    controller: 'value',
  },
  state: toggleState,
  sync: syncToggle,
  controlled: ['checked'],
  slots: (slot) => ({
    ...toggleSlots('switch', slot, switchState),
    thumb: slot({ state: switchState, attrs: toggleDataAttrs }),
  }),
  api: (context) => toggleControl(context, createChange(context)),
  agent: { actions: ['setChecked'] },
});
