import { Star } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import { cn } from '../../ui/cn';
import { Tip } from '../../ui/flat/tooltip';

const COMBAT_ACTION =
  'inline-flex h-6 shrink-0 items-center gap-1.5 whitespace-nowrap rounded-md px-1.5 font-semibold text-xs transition-colors disabled:cursor-not-allowed disabled:opacity-50';

export const COMBAT_ACTION_PRIMARY = `${COMBAT_ACTION} bg-white/12 text-foreground enabled:hover:bg-white/20`;
export const COMBAT_ACTION_QUIET = `${COMBAT_ACTION} text-muted enabled:hover:bg-white/8 enabled:hover:text-foreground`;

/** Rows of tabs look like those of every other place. */
export const COMBAT_TABS =
  'w-full justify-start gap-6 border-b *:px-0 *:data-selected:after:bg-primary!';

interface FavoriteButtonProps {
  favorite: boolean;
  disabled: boolean;
  title: string;
  onClick: () => void;
}

export function FavoriteButton({ favorite, disabled, title, onClick }: FavoriteButtonProps) {
  return (
    <Tip content={title}>
      <button
        type="button"
        aria-pressed={favorite}
        disabled={disabled}
        onClick={onClick}
        className={COMBAT_ACTION_QUIET}
      >
        <Star aria-hidden className={cn('size-3.5', favorite && 'fill-current text-warning')} />
        {favorite ? 'Favorited' : 'Favorite'}
      </button>
    </Tip>
  );
}

interface CombatEmptyStateProps {
  warning?: boolean;
  children: ReactNode;
}

/** The one sentence of a pane that has nothing else to show. */
export function CombatEmptyState({ warning = false, children }: CombatEmptyStateProps) {
  return (
    <p
      role="status"
      className={cn(
        'm-auto max-w-[44ch] text-balance p-6 text-center text-sm',
        warning ? 'text-warning' : 'text-muted',
      )}
    >
      {children}
    </p>
  );
}

/** Goes on showing what was there until the next is ready: nothing in between would flicker. */
export function LastReady({ ready, children }: { ready: boolean; children: ReactNode }) {
  const [last, setLast] = useState<ReactNode>(null);
  if (ready && last !== children) setLast(children);
  return ready ? children : last;
}

/** A line of a fight's notes. */
export function FightNote({
  warning = false,
  status = false,
  children,
}: {
  warning?: boolean;
  /** It tells of something that has just happened. */
  status?: boolean;
  children: ReactNode;
}) {
  return (
    <p
      role={status ? 'status' : undefined}
      className={cn('text-xs', warning ? 'text-warning' : 'text-muted')}
    >
      {children}
    </p>
  );
}
