import type { ReactNode } from 'react';
import { type CombatInterval, observedSeconds } from '@/lib/aion2-combat/intervals';
import type { CombatDetail } from '@/shared/fights/aion2-combat-detail';
import { cn } from '../../ui/cn';
import { Button } from '../../ui/flat/button';
import { Slider } from '../../ui/raised/slider';
import { secondText } from '../meter/frames/combat-time';

interface CombatTimeWindowProps {
  detail: CombatDetail;
  interval: CombatInterval;
  onChange: (interval: CombatInterval) => void;
  onReset: () => void;
  /** A button after the others. */
  action?: ReactNode;
}

/** The part of the fight that figures are taken from. */
export function CombatTimeWindow({
  detail,
  interval: { start, end },
  onChange,
  onReset,
  action,
}: CombatTimeWindowProps) {
  const length = observedSeconds(detail);
  if (length < 1) return null;
  const whole = start === 0 && end === length;
  return (
    <section
      aria-label="Analysis time range"
      className="grid gap-2 rounded-lg border bg-card px-3 py-2"
    >
      <div className="flex min-h-8 items-center gap-2 text-xs">
        <span className="mr-auto text-muted tabular-nums">
          <span className="font-semibold text-foreground">{secondText(start)}</span> to{' '}
          <span className="font-semibold text-foreground">{secondText(end)}</span>
        </span>
        <Button
          variant="ghost"
          size="sm"
          disabled={whole}
          onClick={onReset}
          className={cn(whole && 'invisible')}
        >
          Full fight
        </Button>
        {action}
      </div>
      <Slider
        value={[start, end]}
        min={0}
        max={length}
        step={1}
        minStepsBetweenThumbs={1}
        thumbLabels={['Range start', 'Range end']}
        format={secondText}
        onValueChange={(value) => {
          const [from, until] = [value].flat();
          if (from !== undefined && until !== undefined) onChange({ start: from, end: until });
        }}
      />
    </section>
  );
}
