import { ExternalLink } from 'lucide-react';
import { Fragment, type ReactNode } from 'react';
import { cn } from '../ui/cn';
import { LoadingSpinner } from '../ui/raised/loading-spinner';
import { TONE_DOT_CLASS, type Tone } from '../ui/status-badge';

export function Spinner() {
  return <LoadingSpinner className="size-3.5 shrink-0" />;
}

export function ExternalIcon() {
  return <ExternalLink aria-hidden className="size-3.5 shrink-0" />;
}

type FactsProps = { who?: ReactNode; facts: readonly string[] };

/** A character and what there is to say about it, on one line. */
export function Facts({ who, facts }: FactsProps) {
  const shown = [who, ...facts].filter(Boolean);
  return shown.map((fact, index) => (
    <Fragment key={index}>
      {index > 0 && ' · '}
      <span className="inline-block">{fact}</span>
    </Fragment>
  ));
}

type StatusLineProps = {
  tone: Tone;
  /** Interrupts whoever has the page read out. */
  alert?: boolean;
  actions: ReactNode;
  children: ReactNode;
};

export function StatusLine({ tone, alert = false, actions, children }: StatusLineProps) {
  return (
    <div
      role={alert ? 'alert' : 'status'}
      className="bv-card flex min-h-12 items-center gap-3 rounded-2xl py-2 pr-2.5 pl-4"
    >
      <span aria-hidden className={cn('size-1.5 shrink-0 rounded-full', TONE_DOT_CLASS[tone])} />
      <p className="min-w-0 flex-1 text-pretty text-sm">{children}</p>
      <div className="flex shrink-0 items-center gap-1">{actions}</div>
    </div>
  );
}
