import { ChevronDown } from 'lucide-react';
import type { ReactNode } from 'react';
import { Field, FieldLabel } from 'tessel/bindings/field';
import {
  Select,
  SelectContent,
  SelectItem,
  SelectTrigger,
  SelectValue,
} from 'tessel/bindings/select';
import { cn } from '../../ui/cn';
import { Button } from '../../ui/flat/button';
import { fieldClassName } from '../../ui/raised/form-field';
import { Input } from '../../ui/raised/input';
import { usePopupHost } from '../../ui/raised/popup-host';
import { ROB_RUN_RESULT_KINDS } from './rob-run-feed';
import { type RobRunResult, resultDate } from './rob-run-report';

const MAX_PROPERTY = 70;

/** Where the results have room for columns, the heads of those stand in for the labels. */
const COMPACT_LABEL = '@min-[690px]/results:sr-only';
const COLUMNS =
  '@min-[690px]/results:grid @min-[690px]/results:grid-cols-[minmax(0,1fr)_9.5rem_9.5rem_10rem_5rem] @min-[690px]/results:items-center @min-[690px]/results:gap-3';

interface LabelledProps {
  label: string;
  compactLabel?: boolean;
  className?: string;
}

function Labelled({
  label,
  compactLabel = false,
  className,
  children,
}: LabelledProps & { children: ReactNode }) {
  return (
    <Field className={cn('relative min-w-0', className)}>
      <FieldLabel className={cn('mb-1.5 block font-medium text-xs', compactLabel && COMPACT_LABEL)}>
        {label}
      </FieldLabel>
      {children}
    </Field>
  );
}

type ReportFieldProps = LabelledProps & {
  type?: 'text' | 'date';
  value: string;
  placeholder?: string;
  maxLength?: number;
  /** A picture of what the value was read from. */
  source?: string | null;
  onChange: (value: string) => void;
};

export function ReportField({
  label,
  compactLabel,
  className,
  source,
  onChange,
  ...input
}: ReportFieldProps) {
  return (
    <Labelled label={label} compactLabel={compactLabel} className={className}>
      <div className="flex items-center gap-2">
        <Input {...input} onValueChange={onChange} />
        {source && (
          <img
            src={source}
            alt="Original clock in screenshot"
            className="h-9 max-w-20 shrink-0 rounded-md border object-contain"
          />
        )}
      </div>
    </Labelled>
  );
}

type ReportSelectProps<Value extends string> = LabelledProps & {
  items: readonly { value: Value; label: string }[];
  value: Value | null;
  onChange: (value: Value | null) => void;
};

export function ReportSelect<Value extends string>({
  label,
  items,
  value,
  onChange,
  ...labelled
}: ReportSelectProps<Value>) {
  const host = usePopupHost();
  return (
    <Labelled label={label} {...labelled}>
      <Select
        items={items}
        value={value}
        container={host}
        onValueChange={(next) => onChange(items.find((item) => item.value === next)?.value ?? null)}
      >
        <SelectTrigger
          className={cn(fieldClassName, 'flex h-9 items-center justify-between gap-2 text-left')}
        >
          <SelectValue
            className="truncate data-placeholder:text-muted"
            placeholder={`Choose ${label.toLowerCase()}`}
          />
          <ChevronDown aria-hidden className="size-3.5 shrink-0 text-faint" />
        </SelectTrigger>
        <SelectContent className="max-h-(--available-height) min-w-(--anchor-width) overflow-y-auto rounded-lg bg-popover p-1 text-popover-foreground text-sm shadow-panel outline-hidden ring-1 ring-foreground/10">
          {items.map((item) => (
            <SelectItem
              key={item.value}
              value={item.value}
              className="cursor-default select-none rounded-md px-2 py-1.5 outline-hidden data-highlighted:bg-accent data-highlighted:text-accent-foreground"
            >
              {item.label}
            </SelectItem>
          ))}
        </SelectContent>
      </Select>
    </Labelled>
  );
}

const HEADS = ['Property or district', 'Outcome', 'Result date', 'Game clock (24h)'] as const;

type ReportResultsProps = {
  results: readonly RobRunResult[];
  screenshotDate: string;
  disabled: boolean;
  onChange: (id: string, change: Partial<RobRunResult>) => void;
  onRemove: (id: string) => void;
};

export function ReportResults(props: ReportResultsProps) {
  const { results, screenshotDate, disabled, onChange, onRemove } = props;
  return (
    <div className="@container/results bv-card divide-y divide-border overflow-hidden rounded-2xl">
      <div aria-hidden className={cn('hidden px-3.5 py-2 font-medium text-faint text-xs', COLUMNS)}>
        {HEADS.map((head) => (
          <span key={head}>{head}</span>
        ))}
      </div>
      {results.map((result, index) => (
        <ResultFields
          key={result.id}
          result={result}
          place={index + 1}
          date={resultDate(result, screenshotDate)}
          disabled={disabled}
          onChange={(change) => onChange(result.id, change)}
          onRemove={() => onRemove(result.id)}
        />
      ))}
    </div>
  );
}

type ResultFieldsProps = {
  result: RobRunResult;
  place: number;
  date: string;
  disabled: boolean;
  onChange: (change: Partial<RobRunResult>) => void;
  onRemove: () => void;
};

function ResultFields(props: ResultFieldsProps) {
  const { result, place, date, disabled, onChange, onRemove } = props;
  return (
    <fieldset
      aria-label={`Result ${place}`}
      disabled={disabled}
      className={cn('flex min-w-0 flex-wrap items-end gap-3 px-3.5 py-3', COLUMNS)}
    >
      <ReportField
        label={HEADS[0]}
        compactLabel
        className="basis-full"
        maxLength={MAX_PROPERTY}
        value={result.property}
        onChange={(property) => onChange({ property })}
      />
      <ReportSelect
        label={HEADS[1]}
        compactLabel
        className="flex-1 basis-36"
        items={ROB_RUN_RESULT_KINDS}
        value={result.kind}
        onChange={(kind) => kind && onChange({ kind })}
      />
      <ReportField
        label={HEADS[2]}
        compactLabel
        className="flex-1 basis-36"
        type="date"
        value={date}
        onChange={(next) => onChange({ date: next })}
      />
      <ReportField
        label={HEADS[3]}
        compactLabel
        className="flex-1 basis-40"
        placeholder="HH:mm"
        maxLength={5}
        value={result.clock}
        source={result.clockSource}
        onChange={(clock) => onChange({ clock })}
      />
      <Button
        size="sm"
        variant="ghost"
        aria-label={`Remove result ${place}`}
        className="justify-self-end"
        onClick={onRemove}
      >
        Remove
      </Button>
    </fieldset>
  );
}
