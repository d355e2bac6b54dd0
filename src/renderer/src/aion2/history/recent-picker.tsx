import { ChevronDown } from 'lucide-react';
import { type ReactNode, useRef, useState } from 'react';
import { cn } from '../../ui/cn';
import { Popover, PopoverContent, PopoverTrigger } from '../../ui/raised/popover';
import { HISTORY_PICKER, movePickerFocus } from './history-picker-parts';

interface RecentEntry {
  key: string;
  chosen: boolean;
  title: ReactNode;
  figure: ReactNode;
  details: ReactNode;
  onSelect: () => void;
}

interface RecentPickerProps {
  /** What is chosen now, in the trigger. */
  title: ReactNode;
  details: ReactNode;
  /** The list's accessible name. */
  label: string;
  entries: readonly RecentEntry[];
  /** Without a chosen entry, the focus begins at the first one. */
  focusesFirst: boolean;
  /** Names the way to the whole list. */
  browse: string;
  onBrowse: () => void;
  /** Beside that, at the end of the popup. */
  action?: ReactNode;
  /** Above the entries. */
  children?: ReactNode;
}

/** Chooses among the latest entries of a history where there is no room for the whole list. */
export function RecentPicker({
  title,
  details,
  label,
  entries,
  focusesFirst,
  browse,
  onBrowse,
  action,
  children,
}: RecentPickerProps) {
  const [open, setOpen] = useState(false);
  const list = useRef<HTMLDivElement>(null);
  const find = (option: string) => list.current?.querySelector<HTMLElement>(option);
  return (
    <Popover open={open} onOpenChange={setOpen}>
      <PopoverTrigger className={HISTORY_PICKER.trigger}>
        <span className="truncate">{title}</span>
        {details && <span className="shrink-0 font-normal text-faint">· {details}</span>}
        <ChevronDown aria-hidden />
      </PopoverTrigger>
      <PopoverContent
        data-dense-type=""
        align="start"
        className={HISTORY_PICKER.popup}
        initialFocus={() =>
          find('[aria-selected="true"]') ?? (focusesFirst ? find('[role="option"]') : null)
        }
      >
        {children}
        <div
          ref={list}
          role="listbox"
          tabIndex={-1}
          aria-label={label}
          hidden={entries.length === 0}
          onKeyDown={movePickerFocus}
        >
          {entries.map((entry) => (
            <button
              key={entry.key}
              type="button"
              role="option"
              aria-selected={entry.chosen}
              onClick={() => {
                entry.onSelect();
                setOpen(false);
              }}
              className={cn(HISTORY_PICKER.option, entry.chosen && 'bg-muted/60')}
            >
              <span className="flex min-w-0 items-center gap-1">{entry.title}</span>
              {entry.figure}
              <span className="col-span-2 text-faint text-xs">{entry.details}</span>
            </button>
          ))}
        </div>
        <div className={HISTORY_PICKER.footer}>
          <button
            type="button"
            onClick={() => {
              setOpen(false);
              onBrowse();
            }}
            className="h-6 rounded-md px-1.5 font-medium transition-colors hover:bg-control-hover"
          >
            {browse}
          </button>
          {action}
        </div>
      </PopoverContent>
    </Popover>
  );
}
