import { type ComponentProps, type CSSProperties, type ReactNode, useId } from 'react';
import { cn } from './cn';
import { Tip } from './flat/tooltip';
import { Switch } from './switch';

/** One option of a choice; its value is unique among its siblings. */
export interface ChoiceOption<Value extends string | number = string | number> {
  value: Value;
  label: ReactNode;
  icon?: ReactNode;
  title?: string;
}

/** The rail around pills. */
export const RAIL = 'flex flex-wrap gap-px rounded-sm bg-control p-px';

export const TEXT_LINK =
  'self-start text-left text-foreground text-xs underline decoration-muted-foreground/50 decoration-dotted underline-offset-3 hover:decoration-current hover:decoration-solid disabled:pointer-events-none disabled:opacity-50';

/** A button inside or below a text. */
export function TextLink({ className, ...props }: ComponentProps<'button'>) {
  return <button {...props} type="button" className={cn(TEXT_LINK, className)} />;
}

export function Group({ title, children }: { title: string; children: ReactNode }) {
  return (
    <section data-dense-type="" aria-label={title} className="flex flex-col gap-1">
      <h3 className="font-semibold text-faint text-xs uppercase tracking-wider">{title}</h3>
      {children}
    </section>
  );
}

type RowProps = { name: ReactNode; title?: string; children?: ReactNode };

export function Row({ name, title, children }: RowProps) {
  return (
    <div
      data-row=""
      className="flex min-h-7 flex-wrap items-center justify-between gap-x-3 gap-y-1"
    >
      <Tip content={title}>
        <span className="min-w-0 text-foreground text-sm">{name}</span>
      </Tip>
      {children}
    </div>
  );
}

type HelpProps = { children: ReactNode; id?: string; group?: boolean };

/** Explains the row above it, or with `group` everything around it. */
export function Help({ children, id, group = false }: HelpProps) {
  return (
    <p
      id={id}
      className={cn(
        'max-w-[62ch] text-faint text-xs',
        // A rail of choices reaches lower than a switch, and in a narrow window over the text.
        !group && '[[data-row]+&]:-mt-2 [[data-row]:has([role=group])+&]:-mt-1',
      )}
    >
      {children}
    </p>
  );
}

/** Settings that depend on the row above them. */
export function Nested({ label, children }: { label: string; children: ReactNode }) {
  return (
    // biome-ignore lint/a11y/useSemanticElements: a fieldset can't be laid out like this
    <div
      role="group"
      aria-label={label}
      className="ml-0.5 flex flex-col gap-1 border-white/10 border-l pl-3"
    >
      {children}
    </div>
  );
}

type SwitchRowProps = {
  name: string;
  title?: string;
  help?: ReactNode;
  checked: boolean;
  onChange: (checked: boolean) => void;
  label?: string;
  disabled?: boolean;
};

export function SwitchRow({
  name,
  title,
  help,
  checked,
  onChange,
  label = name,
  disabled = false,
}: SwitchRowProps) {
  const helpId = useId();
  return (
    <>
      <Row name={name} title={title}>
        <Switch
          label={label}
          disabled={disabled}
          checked={checked}
          onChange={onChange}
          describedBy={help ? helpId : undefined}
        />
      </Row>
      {help && <Help id={helpId}>{help}</Help>}
    </>
  );
}

type SliderRowProps = Omit<ComponentProps<'input'>, 'type' | 'onChange'> & {
  name: string;
  /** The slider's own name, which says more than the row's. */
  label: string;
  min: number;
  max: number;
  value: number;
  unit: string;
  onChange: (value: number) => void;
};

/** Tells every movement. */
export function SliderRow({ name, label, unit, onChange, ...slider }: SliderRowProps) {
  const { value, min, max } = slider;
  const fill = `${((value - min) * 100) / (max - min)}%`;
  return (
    <label data-row="" className="flex min-h-7 items-center gap-3">
      <span className="w-28 shrink-0 text-foreground text-sm">{name}</span>
      <input
        {...slider}
        type="range"
        aria-label={label}
        className="hud-range min-w-0 flex-1"
        style={{ '--hud-range-fill': fill } as CSSProperties}
        onChange={(event) => onChange(event.target.valueAsNumber)}
      />
      <span className="w-10 shrink-0 text-right text-muted text-xs">
        {value}
        {unit}
      </span>
    </label>
  );
}

type PillProps = { option: ChoiceOption; lit: boolean; onClick: () => void };

export function Pill({ option, lit, onClick }: PillProps) {
  return (
    <Tip content={option.title}>
      <button
        type="button"
        aria-pressed={lit}
        className={cn(
          'inline-flex min-h-6 items-center justify-center gap-1 rounded-[3px] px-2 font-semibold text-xs leading-tight transition-colors [&_svg]:size-3.5 [&_svg]:shrink-0',
          lit ? 'bg-white/15 text-foreground' : 'text-muted hover:text-foreground',
        )}
        onClick={onClick}
      >
        {option.icon}
        {option.label}
      </button>
    </Tip>
  );
}

type RailProps<Value extends string | number> = {
  label: string;
  options: readonly ChoiceOption<Value>[];
};

type ChoiceProps<Value extends string | number> = RailProps<Value> & {
  value: Value | null;
  onChange: (value: Value) => void;
};

/** One of several. */
export function Choice<Value extends string | number>({
  value,
  onChange,
  ...rail
}: ChoiceProps<Value>) {
  return <Rail {...rail} isLit={(option) => option === value} onClick={onChange} />;
}

type ChoiceRowProps<Value extends string | number> = Omit<ChoiceProps<Value>, 'label'> & {
  name: string;
  label?: string;
};

export function ChoiceRow<Value extends string | number>({
  name,
  label = name,
  ...choice
}: ChoiceRowProps<Value>) {
  return (
    <Row name={name}>
      <Choice label={label} {...choice} />
    </Row>
  );
}

type TogglesProps<Value extends string | number> = RailProps<Value> & {
  values: readonly Value[];
  onToggle: (value: Value) => void;
};

/** Any of several. */
export function Toggles<Value extends string | number>({
  values,
  onToggle,
  ...rail
}: TogglesProps<Value>) {
  return <Rail {...rail} isLit={(option) => values.includes(option)} onClick={onToggle} />;
}

function Rail<Value extends string | number>({
  label,
  options,
  isLit,
  onClick,
}: RailProps<Value> & { isLit: (value: Value) => boolean; onClick: (value: Value) => void }) {
  return (
    // biome-ignore lint/a11y/useSemanticElements: a fieldset can't be laid out like this
    <div role="group" aria-label={label} className={RAIL}>
      {options.map((option) => (
        <Pill
          key={option.value}
          option={option}
          lit={isLit(option.value)}
          onClick={() => onClick(option.value)}
        />
      ))}
    </div>
  );
}
