import { ArrowLeft, Check } from 'lucide-react';
import { type ReactNode, useId } from 'react';
import { Button } from '../ui/flat/button';

/** A new screen is read from its heading on, and from its top. */
export function focusGuideHeading(heading: HTMLElement | null) {
  heading?.focus({ preventScroll: true });
  heading?.closest('.scroll-region')?.scrollTo({ top: 0 });
}

interface GuideFlowProps {
  title: string;
  steps: readonly string[];
  step: number;
  onBack: () => void;
  onCancel: () => void;
  busy?: boolean;
  children: ReactNode;
  action?: ReactNode;
  /** Where the first step goes back to. */
  returnLabel?: string;
  cancelLabel?: string;
}

/** One screen on the way to a guide. */
export function GuideFlow({
  title,
  steps,
  step,
  onBack,
  onCancel,
  busy = false,
  children,
  action,
  returnLabel = 'Daevanion',
  cancelLabel = 'Cancel guide setup',
}: GuideFlowProps) {
  const titleId = useId();
  return (
    <section aria-labelledby={titleId} className="flex flex-col gap-4">
      <div className="flex items-center justify-between gap-3">
        <Button variant="ghost" size="sm" className="-ml-2" disabled={busy} onClick={onBack}>
          <ArrowLeft aria-hidden className="size-4" />
          {step === 0 ? returnLabel : 'Back'}
        </Button>
        <Button
          variant="ghost"
          size="sm"
          aria-label={cancelLabel}
          disabled={busy}
          onClick={onCancel}
        >
          Cancel
        </Button>
      </div>
      <div className="flex flex-wrap items-baseline justify-between gap-x-4 gap-y-1">
        <h2
          key={`${title} ${step}`}
          ref={focusGuideHeading}
          id={titleId}
          tabIndex={-1}
          className="font-semibold text-xl outline-none"
        >
          {title}
        </h2>
        {steps.length > 1 && (
          <ol aria-label="Progress" className="flex gap-4 text-muted text-xs">
            {steps.map((label, index) => (
              <li
                key={label}
                aria-current={index === step ? 'step' : undefined}
                className="flex items-center gap-1 aria-[current]:font-semibold aria-[current]:text-foreground"
              >
                {index < step ? <Check aria-hidden className="size-3.5" /> : `${index + 1}.`}
                {label}
              </li>
            ))}
          </ol>
        )}
      </div>
      {children}
      {action && <footer className="flex justify-end border-border border-t pt-4">{action}</footer>}
    </section>
  );
}
