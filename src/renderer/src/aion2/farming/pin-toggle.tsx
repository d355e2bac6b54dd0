import { Star } from 'lucide-react';
import { cn } from '../../ui/cn';
import { AreaTip } from '../../ui/tip-area';

interface PinToggleProps {
  /** Of what is kept at the top. */
  name: string;
  pinned: boolean;
  onPin: () => void;
}

/** Stands at the start of a row of the group "row"; unless it is pinned, it only shows there. */
export function PinToggle({ name, pinned, onPin }: PinToggleProps) {
  return (
    <AreaTip content={pinned ? 'Unpin' : 'Pin to top'}>
      <button
        type="button"
        aria-label={`${pinned ? 'Unpin' : 'Pin'} ${name}`}
        aria-pressed={pinned}
        className={cn(
          'grid w-6 shrink-0 place-items-center self-stretch focus-visible:-outline-offset-2',
          pinned
            ? 'text-warning'
            : 'text-faint opacity-0 focus-visible:opacity-100 group-hover/row:opacity-100',
        )}
        onClick={onPin}
      >
        <Star aria-hidden className={cn('size-3', pinned && 'fill-current')} />
      </button>
    </AreaTip>
  );
}
