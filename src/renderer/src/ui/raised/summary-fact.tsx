import type { ReactNode } from 'react';
import { cn } from '@/lib/utils';

const TONES = {
  neutral: 'text-muted-foreground',
  info: 'text-muted-foreground',
  primary: 'text-muted-foreground',
  destructive: 'text-destructive',
  success: 'text-success',
  warning: 'text-warning',
};

const VARIANTS = {
  card: 'rounded-xl border border-border bg-card bg-linear-to-b from-white/3 to-transparent p-4',
  cell: 'bg-card p-4',
};

export interface SummaryFactProps {
  label?: ReactNode;
  icon?: ReactNode;
  /** The figure; else the children are. */
  value?: ReactNode;
  children?: ReactNode;
  hint?: ReactNode;
  tone?: keyof typeof TONES;
  /** A cell has no frame: the gaps of the grid that it sits in draw the lines. */
  variant?: keyof typeof VARIANTS;
  className?: string;
}

/** One headline figure of a description list. */
export function SummaryFact({
  label,
  icon,
  value,
  children,
  hint,
  tone = 'neutral',
  variant = 'card',
  className,
}: SummaryFactProps) {
  return (
    <div className={cn('min-w-0', VARIANTS[variant], className)}>
      <dt className="flex items-center gap-1.5 text-[0.8125rem] text-muted-foreground">
        {icon && (
          <span aria-hidden="true" className={cn('shrink-0 [&_svg]:size-3.5', TONES[tone])}>
            {icon}
          </span>
        )}
        <span className="min-w-0">{label}</span>
      </dt>
      <dd className="mt-2">
        <div className="wrap-break-word font-medium text-[1.625rem] tabular-nums leading-none tracking-[-0.02em]">
          {value ?? children}
        </div>
        {hint != null && <div className="mt-1.5 text-muted-foreground text-xs">{hint}</div>}
      </dd>
    </div>
  );
}
