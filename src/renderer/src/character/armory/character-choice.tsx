import { Check } from 'lucide-react';
import { meterClass } from '../../aion2/meter/meter-classes';
import { cn } from '../../ui/cn';

interface CharacterChoiceProps {
  name: string;
  detail: string;
  classId?: string | null;
  selected: boolean;
  onSelect: () => void;
  /** The name that the cards of one choice have in common. */
  group: string;
  value: string;
  disabled: boolean;
}

/** One character of several to choose from, as a card. */
export function CharacterChoice({
  name,
  detail,
  classId,
  selected,
  onSelect,
  group,
  value,
  disabled,
}: CharacterChoiceProps) {
  const icon = meterClass(classId)?.icon;
  return (
    <label
      className={cn(
        'relative flex min-w-0 items-center gap-3 rounded-xl border px-3 py-2.5 transition-colors has-focus-visible:outline-2 has-focus-visible:outline-ring has-focus-visible:outline-offset-2',
        selected ? 'border-primary bg-primary/10' : 'border-input bg-control',
        disabled
          ? 'pointer-events-none opacity-50'
          : !selected && 'hover:border-white/20 hover:bg-control-hover',
      )}
    >
      <input
        type="radio"
        className="sr-only"
        name={group}
        value={value}
        checked={selected}
        disabled={disabled}
        onChange={onSelect}
      />
      {icon && <img src={icon} alt="" className="size-6 shrink-0" />}
      <span className="min-w-0 flex-1">
        <span className="block truncate font-semibold text-sm">{name}</span>
        <span className="block truncate text-muted text-xs">{detail}</span>
      </span>
      {selected && <Check aria-hidden className="size-4 shrink-0 text-primary" />}
    </label>
  );
}
