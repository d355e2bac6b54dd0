import { Check } from 'lucide-react';
import type { ReactNode } from 'react';
import { CHROME_BUTTON } from '../../hud/use-overlay-appearance';
import { cn } from '../../ui/cn';
import { Tip } from '../../ui/flat/tooltip';
import { type ArmedPhase, useArmedPress } from '../../ui/hooks/use-armed-press';

/** What a button for two presses says in each of its states. */
export interface ArmedCopy {
  name: string;
  tip: string;
  armed: string;
  armedTip: string;
  pending: string;
  done: string;
  failed: string;
}

const ARMED_TONE: Record<ArmedPhase, string> = {
  idle: 'text-muted',
  armed:
    'bg-warning/20 text-warning inset-ring inset-ring-warning/70 hover:bg-warning/25 hover:text-warning',
  pending: 'text-muted',
  done: 'text-success',
};

/** An icon button that only a second press sets off. */
export function ArmedIconButton({
  copy,
  icon,
  onPress,
}: {
  copy: ArmedCopy;
  icon: ReactNode;
  onPress: () => Promise<unknown>;
}) {
  const { phase, failed, press } = useArmedPress(onPress);
  const name = phase === 'idle' ? (failed ? copy.failed : copy.name) : copy[phase];
  const tips = { idle: failed ? copy.failed : copy.tip, armed: copy.armedTip };
  return (
    <Tip
      content={phase === 'idle' || phase === 'armed' ? tips[phase] : name}
      side="bottom"
      held={phase === 'armed'}
    >
      <button
        type="button"
        aria-label={name}
        data-phase={phase}
        data-armed={phase === 'armed' || undefined}
        disabled={phase === 'pending'}
        onClick={press}
        className={cn(CHROME_BUTTON, failed ? 'text-warning' : ARMED_TONE[phase])}
      >
        {phase === 'done' ? <Check aria-hidden className="size-3.5" /> : icon}
      </button>
    </Tip>
  );
}
