import type { ReactNode } from 'react';
import { cn } from '../../ui/cn';

/** The look of a list's rows, which are buttons. */
export const LIST_ROW =
  'w-full min-w-0 rounded-md px-1.5 py-1.5 text-left text-xs transition-colors';
export const LIST_ROW_STATE = {
  selected: 'bg-active',
  other: 'hover:bg-control-hover',
} as const;

interface ListRowProps {
  selected: boolean;
  onSelect: () => void;
  className?: string;
  children: ReactNode;
}

/** A row of a list from which one thing is chosen, with its lines below each other. */
export function ListRow({ selected, onSelect, className, children }: ListRowProps) {
  return (
    <button
      type="button"
      aria-current={selected ? 'true' : undefined}
      onClick={onSelect}
      className={cn(
        LIST_ROW,
        'flex flex-col gap-0.5',
        selected ? LIST_ROW_STATE.selected : LIST_ROW_STATE.other,
        className,
      )}
    >
      {children}
    </button>
  );
}
