/*
 * Maps the phase of a two-step press to the text and colour of one button; the phase and the press
 * handler come from the caller, and nothing is stored here.
 */
import { Button } from './flat/button';
import type { ArmedPhase } from './hooks/use-armed-press';

interface PressTwiceProps {
  press: { phase: ArmedPhase; press: () => void };
  variant: 'ghost' | 'outline' | 'primary';
  disabled: boolean;
  label: string;
  armed: string;
  sending: string;
  className?: string;
}

/** The button of a `useArmedPress`: it warns of what the second press takes away. */
export function PressTwice({
  press,
  variant,
  disabled,
  label,
  armed,
  sending,
  className,
}: PressTwiceProps) {
  // After `done` the button reads as it did at the start.
  const labels = { idle: label, armed, pending: sending, done: label };
  // A primary button keeps its colour while armed, so there only the text warns.
  const warns = press.phase === 'armed' && variant !== 'primary';
  return (
    <Button
      size="sm"
      variant={warns ? 'destructive' : variant}
      className={className}
      disabled={disabled}
      onClick={press.press}
    >
      {labels[press.phase]}
    </Button>
  );
}
