import { type SwitchOptions, switchPrimitive } from 'tessel/core/components/switch/switch';
import { createParts, type PartProps } from './create-parts';
import { controlRender, useFieldControl } from './field-context';
import { usePart } from './part';

const parts = createParts(switchPrimitive, { root: 'button', thumb: 'span' });

/** The hidden checkbox that takes part in forms for the switch. */
export function SwitchInput() {
  return usePart(switchPrimitive, 'input', undefined, undefined, 'input');
}

export type SwitchProps = PartProps<'button', SwitchOptions>;

export function Switch({ disabled, name, render, ...props }: SwitchProps) {
  const field = useFieldControl();
  return (
    <parts.Root
      {...props}
      disabled={disabled || field?.disabled}
      name={name ?? field?.name}
      render={controlRender(field, 'button', render, <SwitchInput />)}
    />
  );
}

export const SwitchThumb = parts.Thumb;
