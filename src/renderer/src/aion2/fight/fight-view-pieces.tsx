import type { ReactNode } from 'react';
import type { rateSpan } from '@/shared/fights/aion2-fight-entries';
import type { RateBasis, RateMeasure } from '@/shared/fights/aion2-rate-basis';
import { cn } from '../../ui/cn';
import { Tip } from '../../ui/flat/tooltip';
import { Radio, RadioGroup } from '../../ui/radio-group';

/** What a tab shows when there is nothing to show. */
export function EmptyTab({ title, children }: { title: string; children?: ReactNode }) {
  return (
    <div
      role="status"
      className="grid min-h-32 place-content-center gap-1 rounded-lg border px-6 py-8 text-center"
    >
      <strong className="font-semibold text-foreground text-sm">{title}</strong>
      <span className="max-w-[52ch] text-balance text-muted text-xs">{children}</span>
    </div>
  );
}

export interface HeadlineMetric {
  label: string;
  value: string;
  unit?: string;
  /** Says what the figure means. */
  hint?: string;
}

export function HeadlineNumbers({
  label,
  metrics,
}: {
  label: string;
  metrics: readonly HeadlineMetric[];
}) {
  return (
    <dl aria-label={label} className="flex flex-wrap gap-x-7 gap-y-3">
      {metrics.map((metric) => (
        <Tip key={metric.label} content={metric.hint}>
          <div
            // biome-ignore lint/a11y/noNoninteractiveTabindex: its tooltip is there for the keyboard too.
            tabIndex={0}
            className="flex flex-col-reverse rounded-sm"
          >
            <dt className="text-faint text-xs">{metric.label}</dt>
            <dd className="whitespace-nowrap font-bold text-foreground text-xl tabular-nums">
              {metric.value}
              {metric.unit && (
                <span className="ml-1 font-normal text-muted text-xs tracking-normal">
                  {metric.unit}
                </span>
              )}
            </dd>
          </div>
        </Tip>
      ))}
    </dl>
  );
}

/** What a rate is called: eDPS, aDPS, eHPS or aHPS. */
export function basisLabel(basis: RateBasis, measure: RateMeasure) {
  return `${basis === 'adps' ? 'a' : 'e'}${measure === 'damage' ? 'DPS' : 'HPS'}`;
}

export function rateHint({ basis, fallback }: ReturnType<typeof rateSpan>, measure: RateMeasure) {
  if (fallback) {
    return "eDPS · this fight was saved before players' own times were kept, so it divides by the fight span";
  }
  if (basis === 'adps') {
    const event = measure === 'damage' ? 'hit' : 'heal';
    return `aDPS · ${measure} divided by this player's own first to last ${event}`;
  }
  return `eDPS · ${measure} divided by the fight span, the first to the last counted hit`;
}

interface RailProps<Value extends string> {
  label: string;
  value: Value;
  options: readonly { value: Value; label: string; title?: string }[];
  onChange: (value: Value) => void;
}

/** A choice of few that the keyboard enters at the chosen one. */
export function Rail<Value extends string>({ label, value, options, onChange }: RailProps<Value>) {
  return (
    <RadioGroup
      aria-label={label}
      className="flex w-fit max-w-full flex-wrap gap-px rounded-md bg-control p-px"
    >
      {options.map((option) => {
        const chosen = option.value === value;
        return (
          <Tip key={option.value} content={option.title}>
            <Radio
              checked={chosen}
              onClick={() => onChange(option.value)}
              className={cn(
                'h-6 whitespace-nowrap rounded-[5px] px-2 font-semibold text-xs transition-colors',
                chosen ? 'bg-white/15 text-foreground' : 'text-muted hover:text-foreground',
              )}
            >
              {option.label}
            </Radio>
          </Tip>
        );
      })}
    </RadioGroup>
  );
}
