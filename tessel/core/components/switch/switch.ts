import {
  switchState,
  syncToggle,
  type ToggleApi,
  type ToggleOptions,
  type ToggleState,
  toggleControl,
  toggleDataAttrs,
  toggleOptions,
  toggleSlots,
  toggleState,
} from '../../foundation/forms/toggle-control';
import { createChange } from '../../foundation/kernel/change';
import { definePrimitive } from '../../foundation/kernel/primitive';

export type SwitchOptions = ToggleOptions<boolean>;

interface SwitchSlots {
  root: object;
  input: object;
  thumb: object;
}

export const switchPrimitive = definePrimitive<ToggleState, ToggleApi, SwitchOptions, SwitchSlots>({
  name: 'switch',
  options: {
    ...toggleOptions,
    checked: 'boolean',
    defaultChecked: 'boolean',
  },
  state: toggleState,
  sync: syncToggle,
  slots: (slot) => ({
    ...toggleSlots('switch', slot, switchState),
    thumb: slot({ state: switchState, attrs: toggleDataAttrs }),
  }),
  api: (context) => toggleControl(context, createChange(context)),
});
