import type { ReactNode } from 'react';
import type { CombatCatalog } from '@/shared/fights/aion2-combat-catalog';
import { cn } from '../../ui/cn';
import { Picture } from '../../ui/picture';
import { TONE_BADGE_CLASS, type Tone } from '../../ui/status-badge';
import { AreaTip } from '../../ui/tip-area';
import { targetLabel } from '../meter/combat-labels';
import type { FightOutcome } from './runs/dungeon-runs';

export const OUTCOME: Record<FightOutcome, { label: string; tip: string; tone: Tone }> = {
  kill: { label: 'Kill', tip: 'The boss died', tone: 'success' },
  wipe: {
    label: 'Wipe',
    tip: 'The boss was still standing when the fight ended',
    tone: 'destructive',
  },
};

interface FightBadgeProps {
  tone?: Tone;
  tip?: string;
  children: ReactNode;
}

/** A badge small enough to stand in a row of text. */
export function FightBadge({ tone = 'neutral', tip, children }: FightBadgeProps) {
  return (
    <AreaTip content={tip}>
      <span
        className={cn(
          'inline-flex h-4 shrink-0 items-center gap-1 whitespace-nowrap rounded px-1 font-semibold text-2xs leading-none',
          TONE_BADGE_CLASS[tone],
        )}
      >
        {children}
      </span>
    </AreaTip>
  );
}

interface OutcomeBadgeProps {
  outcome: FightOutcome | null | undefined;
  /** Shown for a try at a boss whose outcome nobody knows. */
  attempt?: number | null;
}

export function OutcomeBadge({ outcome, attempt = null }: OutcomeBadgeProps) {
  if (outcome) {
    const { label, tip, tone } = OUTCOME[outcome];
    return (
      <FightBadge tone={tone} tip={tip}>
        {label}
      </FightBadge>
    );
  }
  if (attempt === null) return null;
  return (
    <FightBadge tip="The boss's HP was not read, so the result is unknown">
      Try {attempt}
    </FightBadge>
  );
}

interface TargetNameProps {
  catalog: CombatCatalog | null;
  target: { templateCode: number | null } | null | undefined;
  className?: string;
  /** The icon's size as classes. */
  iconSize?: string;
}

/** The name of what was fought, in one line. */
export function TargetName({ catalog, target, className, iconSize = 'size-3.5' }: TargetNameProps) {
  const { name, icon, known } = targetLabel(catalog, target);
  return (
    <AreaTip content={name}>
      <span className={cn('inline-flex min-w-0 items-center gap-1', className)}>
        <Picture
          src={icon}
          decoding="async"
          className={cn('shrink-0 rounded-[3px] object-cover', iconSize)}
        />
        <span className={cn('truncate', !known && 'text-muted')}>{name}</span>
      </span>
    </AreaTip>
  );
}
