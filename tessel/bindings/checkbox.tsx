import { createContext, useContext } from 'react';
import {
  type CheckboxGroup,
  type CheckboxOptions,
  checkbox,
} from 'tessel/core/components/checkbox/checkbox';
import { createParts, type PartProps } from './create-parts';
import { controlRender, useFieldControl } from './field-context';
import { usePart } from './part';
import { type PrimitiveHandle, reading } from './primitive';

/** The group around a checkbox. */
export const CheckboxGroupContext = createContext<PrimitiveHandle<object, CheckboxGroup> | null>(
  null,
);

const parts = createParts(checkbox, { root: 'button', indicator: 'span' });

/** The hidden checkbox that takes part in forms for the visible one. */
export function CheckboxInput() {
  return usePart(checkbox, 'input', undefined, undefined, 'input');
}

export type CheckboxProps = PartProps<'button', Omit<CheckboxOptions, 'group'>>;

export function Checkbox({ disabled, name, render, ...props }: CheckboxProps) {
  const group = useContext(CheckboxGroupContext);
  const around = useFieldControl();
  // In a group, the group is the field's control.
  const field = group ? null : around;
  return (
    <parts.Root
      {...props}
      disabled={disabled || field?.disabled}
      name={name ?? field?.name}
      group={group ? reading(group, () => group.api) : undefined}
      render={controlRender(field, 'button', render, <CheckboxInput />)}
    />
  );
}

export const CheckboxIndicator = parts.Indicator;
