import { cn } from './cn';
import type { ChoiceOption } from './dense-controls';
import { Radio } from './radio-group';

type SegmentedControlProps<Value extends string | number> = {
  label: string;
  value: Value | null;
  options: readonly ChoiceOption<Value>[];
  onChange: (value: Value) => void;
};

export function SegmentedControl<Value extends string | number>({
  label,
  value,
  options,
  onChange,
}: SegmentedControlProps<Value>) {
  return (
    <div
      role="radiogroup"
      aria-label={label}
      className="flex w-fit max-w-full gap-1 overflow-x-auto rounded-xl border border-input bg-control p-1"
    >
      {options.map((option) => {
        const selected = option.value === value;
        return (
          <Radio
            key={option.value}
            checked={selected}
            className={cn(
              'h-7 shrink-0 whitespace-nowrap rounded-lg px-3 font-medium text-xs transition-colors',
              selected
                ? 'bg-active text-foreground'
                : 'text-muted hover:bg-control-hover hover:text-foreground',
            )}
            onClick={() => onChange(option.value)}
          >
            {option.label}
          </Radio>
        );
      })}
    </div>
  );
}
