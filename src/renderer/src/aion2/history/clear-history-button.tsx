import { Trash2 } from 'lucide-react';
import { cn } from '../../ui/cn';
import { counted } from '../../ui/counted';
import { Tip } from '../../ui/flat/tooltip';
import { useArmedPress } from '../../ui/hooks/use-armed-press';
import { LiveText } from '../../ui/live-text';

interface ClearHistoryButtonProps {
  /** How many fights a clear would delete. */
  count: number;
  disabled?: boolean;
  onClear: () => Promise<unknown>;
}

const WHAT_STAYS = 'Favorites and account backups stay.';

/** Deletes the fights on this PC that are no favorites, with a second press. */
export function ClearHistoryButton({ count, disabled = false, onClear }: ClearHistoryButtonProps) {
  const { phase, failed, press } = useArmedPress(onClear);
  const armed = phase === 'armed';
  const text = {
    idle: 'Clear history',
    armed: `Delete ${count} · click again`,
    pending: 'Clearing…',
    done: 'History cleared',
  }[phase];
  const which = count === 1 ? 'is not a favorite' : 'are not favorites';
  const what = `Deletes the ${counted(count, 'saved fight')} on this PC that ${which}.`;
  return (
    <span className="flex min-w-0 flex-col items-start gap-1">
      <Tip content={armed ? WHAT_STAYS : `${what} ${WHAT_STAYS}`}>
        <button
          type="button"
          aria-label={
            armed ? `Click again to delete ${counted(count, 'fight')}. Favorites stay.` : undefined
          }
          disabled={disabled || phase === 'pending' || (count === 0 && phase !== 'done')}
          onClick={press}
          className={cn(
            'inline-flex h-6 items-center gap-1.5 whitespace-nowrap rounded-md px-1.5 text-xs transition-colors disabled:opacity-50',
            armed
              ? 'bg-warning/20 text-warning inset-ring inset-ring-warning/70'
              : 'text-muted enabled:hover:bg-control-hover enabled:hover:text-foreground',
          )}
        >
          <Trash2 aria-hidden className="size-3.5 shrink-0" />
          {text}
        </button>
      </Tip>
      <LiveText className="px-1.5 text-warning text-xs">
        {failed && 'Could not clear your fights. Try again.'}
      </LiveText>
    </span>
  );
}
