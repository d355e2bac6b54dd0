import { ChevronDown } from 'lucide-react';
import { useRef, useState } from 'react';
import type { SharedPvpSession } from '../../backend/functions/pvp';
import type { NumberStyle } from '../../hud/use-meter-preferences';
import { cn } from '../../ui/cn';
import { Popover, PopoverContent, PopoverTrigger } from '../../ui/raised/popover';
import { Rail } from '../fight/fight-view-pieces';
import { HISTORY_PICKER, movePickerFocus } from '../history/history-picker-parts';
import {
  DealtFigure,
  mapName,
  NO_SESSION,
  type SessionEntry,
  SessionLength,
  SharedBadge,
  sessionAge,
} from './pvp-session-rows';

export const PICKER_SESSIONS = 5;

export type SessionSource = 'local' | 'shared';

const SOURCES = [
  { value: 'local', label: 'This PC', title: 'Your sessions saved on this PC' },
  { value: 'shared', label: 'Shared', title: 'Summaries your guild can read' },
] as const;

interface SessionSourceRailProps {
  source: SessionSource;
  onSource: (source: SessionSource) => void;
}

export function SessionSourceRail({ source, onSource }: SessionSourceRailProps) {
  return <Rail label="Sessions" value={source} options={SOURCES} onChange={onSource} />;
}

interface SessionPickerProps extends SessionSourceRailProps {
  entries: readonly SessionEntry[];
  selected: SessionEntry | null;
  /** By the session's id. */
  shareBySession: ReadonlyMap<string, SharedPvpSession>;
  /** Said where there are no entries. */
  empty: string;
  /** Epoch milliseconds, to the minute. */
  now: number;
  numbers: NumberStyle;
  onSelect: (key: string) => void;
  onBrowse: () => void;
}

/** Chooses among the latest sessions where there is no room for the whole list. */
export function SessionPicker({
  source,
  onSource,
  entries,
  selected,
  shareBySession,
  empty,
  now,
  numbers,
  onSelect,
  onBrowse,
}: SessionPickerProps) {
  const [open, setOpen] = useState(false);
  const list = useRef<HTMLDivElement>(null);
  const recent = entries.slice(0, PICKER_SESSIONS);
  const place = source === 'local' ? 'sessions on this PC' : 'shared sessions';
  return (
    <Popover open={open} onOpenChange={setOpen}>
      <PopoverTrigger className={HISTORY_PICKER.trigger}>
        <span className="truncate">{selected ? mapName(selected) : 'Choose a session'}</span>
        {selected && (
          <span className="shrink-0 font-normal text-faint tabular-nums">
            ·{' '}
            {selected.kind === 'stopped' ? (
              NO_SESSION
            ) : (
              <>
                <SessionLength session={selected.session} /> · {sessionAge(selected.session, now)}
              </>
            )}
          </span>
        )}
        <ChevronDown aria-hidden />
      </PopoverTrigger>
      <PopoverContent
        data-dense-type=""
        align="start"
        className={HISTORY_PICKER.popup}
        initialFocus={() =>
          list.current?.querySelector('[aria-selected="true"]') ??
          list.current?.querySelector('[role="option"]')
        }
      >
        <div className="p-1">
          <SessionSourceRail source={source} onSource={onSource} />
        </div>
        {recent.length === 0 && <p className="px-2 py-1.5 text-muted text-xs">{empty}</p>}
        <div
          ref={list}
          role="listbox"
          tabIndex={-1}
          aria-label={`Recent ${place}`}
          hidden={recent.length === 0}
          onKeyDown={movePickerFocus}
        >
          {recent.map((entry) => {
            const chosen = entry.key === selected?.key;
            const shared =
              source === 'local' && entry.kind === 'finished' && shareBySession.has(entry.key);
            return (
              <button
                key={entry.key}
                type="button"
                role="option"
                aria-selected={chosen}
                className={cn(HISTORY_PICKER.option, chosen && 'bg-muted/60')}
                onClick={() => {
                  onSelect(entry.key);
                  setOpen(false);
                }}
              >
                <span className="flex min-w-0 items-center gap-1">
                  <span className="truncate">{mapName(entry)}</span>
                  {shared && <SharedBadge />}
                </span>
                {entry.kind !== 'stopped' && (
                  <DealtFigure sent={entry.session.sent} numbers={numbers} />
                )}
                <span className="col-span-2 text-faint text-xs tabular-nums">
                  {entry.kind === 'stopped' ? (
                    NO_SESSION
                  ) : (
                    <>
                      <SessionLength session={entry.session} /> · {entry.session.character.name} ·{' '}
                      {sessionAge(entry.session, now)}
                    </>
                  )}
                </span>
              </button>
            );
          })}
        </div>
        <div className={HISTORY_PICKER.footer}>
          <button
            type="button"
            className="h-6 rounded-md px-1.5 font-medium transition-colors hover:bg-control-hover"
            onClick={() => {
              setOpen(false);
              onBrowse();
            }}
          >
            All sessions
          </button>
        </div>
      </PopoverContent>
    </Popover>
  );
}
