import type { ComponentProps } from 'react';
import { useNumberInput } from '@/lib/forms/use-number-input';

type NumberInputProps = Omit<
  ComponentProps<'input'>,
  'type' | 'value' | 'defaultValue' | 'onChange' | 'onFocus' | 'onBlur' | 'onWheel'
> & {
  value: number | null | undefined;
  onChange: (value: number | undefined) => void;
};

export function NumberInput({ value, onChange, ...props }: NumberInputProps) {
  const field = useNumberInput(value, onChange);
  return (
    <input
      {...props}
      type="number"
      value={field.value}
      onFocus={field.focus}
      onBlur={({ currentTarget: input }) => {
        // Half a number ("1e") reads as an empty field, so React would leave it standing.
        if (input.validity.badInput) input.value = '';
        field.blur();
      }}
      onChange={(event) => field.change(event.target.value)}
      // Only a focused field steps its number with the wheel.
      onWheel={(event) => event.currentTarget.blur()}
    />
  );
}
