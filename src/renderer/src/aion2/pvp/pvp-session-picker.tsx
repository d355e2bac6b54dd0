import type { SharedPvpSession } from '../../backend/functions/pvp';
import type { NumberStyle } from '../../hud/use-meter-preferences';
import { Rail } from '../fight/fight-view-pieces';
import { RecentPicker } from '../history/recent-picker';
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
  const recent = entries.slice(0, PICKER_SESSIONS);
  const place = source === 'local' ? 'sessions on this PC' : 'shared sessions';

  /** What is told of an entry beside its map. */
  function details(entry: SessionEntry, named: boolean) {
    if (entry.kind === 'stopped') return NO_SESSION;
    const { session } = entry;
    return (
      <span className="tabular-nums">
        <SessionLength session={session} /> · {named && `${session.character.name} · `}
        {sessionAge(session, now)}
      </span>
    );
  }

  return (
    <RecentPicker
      title={selected ? mapName(selected) : 'Choose a session'}
      details={selected && details(selected, false)}
      label={`Recent ${place}`}
      focusesFirst
      browse="All sessions"
      onBrowse={onBrowse}
      entries={recent.map((entry) => ({
        key: entry.key,
        chosen: entry.key === selected?.key,
        title: (
          <>
            <span className="truncate">{mapName(entry)}</span>
            {source === 'local' && entry.kind === 'finished' && shareBySession.has(entry.key) && (
              <SharedBadge />
            )}
          </>
        ),
        figure: entry.kind !== 'stopped' && (
          <DealtFigure sent={entry.session.sent} numbers={numbers} />
        ),
        details: details(entry, true),
        onSelect: () => onSelect(entry.key),
      }))}
    >
      <div className="p-1">
        <SessionSourceRail source={source} onSource={onSource} />
      </div>
      {recent.length === 0 && <p className="px-2 py-1.5 text-muted text-xs">{empty}</p>}
    </RecentPicker>
  );
}
