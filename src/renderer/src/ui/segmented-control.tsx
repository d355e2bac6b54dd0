import { cn } from './cn';
import type { ChoiceOption } from './dense-controls';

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
          // biome-ignore lint/a11y/useSemanticElements: each option is a tab stop of its own
          <button
            key={option.value}
            type="button"
            role="radio"
            aria-checked={selected}
            className={cn(
              'h-7 shrink-0 whitespace-nowrap rounded-lg px-3 font-medium text-xs transition-colors',
              selected
                ? 'bg-active text-foreground'
                : 'text-muted hover:bg-control-hover hover:text-foreground',
            )}
            onClick={() => onChange(option.value)}
          >
            {option.label}
          </button>
        );
      })}
    </div>
  );
}
