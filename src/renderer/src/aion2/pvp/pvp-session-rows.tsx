import type { ReactNode } from 'react';
import type { PvpContext, PvpSession } from '@/shared/readings/aion2-pvp';
import type { NumberStyle } from '../../hud/use-meter-preferences';
import { TickingText } from '../../ui/ticking-text';
import { calendarDateTime, timeAgo } from '../../ui/time';
import { AreaTip } from '../../ui/tip-area';
import { FightBadge } from '../history/fight-labels';
import { ListRow } from '../history/list-row';
import { meterFigure } from '../meter/meter-numbers';
import { sessionDuration } from '../meter/pvp-presentation';
import { mapLabel } from './pvp-session-blocks';
import { LIVE_BADGE } from './pvp-session-detail';

/** What the list offers. Its key is the session's id, or "stopped". */
export type SessionEntry =
  | { kind: 'live' | 'finished'; key: string; session: PvpSession }
  | { kind: 'stopped'; key: 'stopped'; context: PvpContext };

export const NO_SESSION = 'No session running';

export function mapName(entry: SessionEntry) {
  return mapLabel(entry.kind === 'stopped' ? entry.context.mapId : entry.session.mapId);
}

/** Goes on by itself while the session runs. */
export function SessionLength({ session: { startedAt, endedAt } }: { session: PvpSession }) {
  return (
    <TickingText
      running={endedAt === null}
      read={(now) => sessionDuration(startedAt, endedAt ?? now)}
    />
  );
}

/** `now` in epoch milliseconds, to the minute. */
export function sessionAge({ startedAt, endedAt }: PvpSession, now: number) {
  return endedAt === null ? 'Live' : timeAgo(startedAt, now);
}

export function SharedBadge() {
  return <FightBadge>Shared</FightBadge>;
}

export function DealtFigure({ sent, numbers }: { sent: number; numbers: NumberStyle }) {
  return (
    <span className="shrink-0 text-right font-semibold text-foreground tabular-nums">
      {meterFigure(sent, numbers)}
      <span className="font-normal text-2xs text-muted"> dealt</span>
    </span>
  );
}

interface RowProps {
  selected: boolean;
  /** Epoch milliseconds, to the minute. */
  now: number;
  numbers: NumberStyle;
  onSelect: () => void;
}

interface SessionRowProps extends RowProps {
  session: PvpSession;
  badge?: ReactNode;
}

export function SessionRow({ session, badge, now, numbers, ...row }: SessionRowProps) {
  const live = session.endedAt === null;
  return (
    <ListRow {...row}>
      <span className="flex w-full items-center gap-1">
        {live && LIVE_BADGE}
        <span className="min-w-0 flex-1 truncate font-medium">{mapLabel(session.mapId)}</span>
        {!live && (
          <AreaTip content={calendarDateTime(session.startedAt)}>
            <span className="shrink-0 text-2xs text-faint">{sessionAge(session, now)}</span>
          </AreaTip>
        )}
        {session.partial && (
          <AreaTip content="Capture stopped early, so totals may be partial">
            <span
              role="img"
              aria-label="Totals may be partial"
              className="size-1.5 shrink-0 rounded-full bg-warning"
            />
          </AreaTip>
        )}
      </span>
      <span className="flex w-full items-center gap-1.5 text-2xs text-muted tabular-nums">
        <SessionLength session={session} />
        <span className="min-w-0 truncate">{session.character.name}</span>
        {badge}
        <span className="ml-auto text-xs">
          <DealtFigure sent={session.sent} numbers={numbers} />
        </span>
      </span>
    </ListRow>
  );
}

interface LocalRowProps extends RowProps {
  entry: SessionEntry;
  /** The guild can see it. */
  shared: boolean;
}

export function LocalRow({ entry, shared, ...row }: LocalRowProps) {
  if (entry.kind !== 'stopped') {
    return <SessionRow {...row} session={entry.session} badge={shared && <SharedBadge />} />;
  }
  return (
    <ListRow selected={row.selected} onSelect={row.onSelect}>
      <span className="w-full truncate font-medium">{mapName(entry)}</span>
      <span className="text-2xs text-muted">{NO_SESSION}</span>
    </ListRow>
  );
}
