/*
 * Holds the parts that the PvP session views are put together from: a header with its lines, the
 * place and duration of a session, its totals, and the button to stop sharing. What they show and
 * what a click does comes in through props, so the views keep the state and send the requests.
 * SessionTotals also reads the number format from the meter preferences.
 */
import { Swords } from 'lucide-react';
import type { ReactNode } from 'react';
import { pvpWorld } from '@/shared/aion2-pvp-worlds';
import type { PvpSession } from '@/shared/readings/aion2-pvp';
import { useMeterPreferences } from '../../hud/use-meter-preferences';
import { cn } from '../../ui/cn';
import { Tip } from '../../ui/flat/tooltip';
import { localeNumber } from '../../ui/locale';
import { HeadlineNumbers } from '../fight/fight-view-pieces';
import { COMBAT_ACTION_QUIET } from '../history/combat-workspace-parts';
import { meterFigure } from '../meter/meter-numbers';
import { clockTime, SESSION_TOTAL_NOTES, sessionDuration } from '../meter/pvp-presentation';

/**
 * Shown before sharing and again on the button that stops it. It speaks of four totals, so it has
 * to agree with TOTALS below.
 */
export const SHARE_CONSEQUENCE =
  'Your guild sees the map, times and these four totals, never players or HP.';
export const NO_PLAYERS_SAVED = 'Players and HP show only while a session runs.';

/**
 * Falls back to a general label when pvpWorld finds nothing, so callers needn't check the id
 * first.
 */
export function mapLabel(mapId: number | null | undefined) {
  return pvpWorld(mapId)?.name ?? 'Unknown PvP map';
}

interface SessionHeaderProps {
  badge?: ReactNode;
  title: string;
  actions?: ReactNode;
  /** The lines beneath. */
  children?: ReactNode;
}

export function SessionHeader({ badge, title, actions, children }: SessionHeaderProps) {
  return (
    <header className="flex flex-col gap-1">
      <div className="flex min-h-6 flex-wrap items-center gap-x-2 gap-y-1">
        {badge}
        <h2 className="min-w-0 flex-1 truncate font-semibold text-sm">{title}</h2>
        {actions && <div className="flex flex-wrap justify-end gap-1">{actions}</div>}
      </div>
      {children}
    </header>
  );
}

const LINE_TONES = {
  faint: 'text-faint',
  warning: 'text-warning',
  error: 'text-destructive-text',
};

interface HeaderLineProps {
  tone: keyof typeof LINE_TONES;
  status?: boolean;
  children: ReactNode;
}

/** A failure is announced at once, and a status when there is time for it. */
export function HeaderLine({ tone, status = false, children }: HeaderLineProps) {
  // An error is an alert even when `status` is set too. With neither, the line has no role and
  // isn't announced when it changes.
  const role = tone === 'error' ? 'alert' : status ? 'status' : undefined;
  return (
    <p role={role} className={cn('text-xs', LINE_TONES[tone])}>
      {children}
    </p>
  );
}

export function PartialTotals() {
  return (
    <HeaderLine tone="warning">
      Capture stopped before the session ended, so these totals may be partial.
    </HeaderLine>
  );
}

interface SessionContextProps {
  mapId: number | null;
  /**
   * Without it, the map and the children are what is left to show. A session that still runs has a
   * null endedAt and needs `now` along with it, or its duration would be reckoned to the default
   * of 0.
   */
  session?: PvpSession;
  /** Only a running session goes by it. */
  now?: number;
  /** More facts. */
  children?: ReactNode;
}

/** Where a session takes place, and for how long. */
export function SessionContext({ mapId, session, now = 0, children }: SessionContextProps) {
  return (
    <div className="flex flex-wrap items-center gap-x-3 gap-y-0.5 text-muted text-xs tabular-nums">
      <span className="flex items-center gap-1">
        <Swords aria-hidden className="size-3 shrink-0" />
        {mapLabel(mapId)}
      </span>
      {session && (
        <>
          <span>{session.character.name}</span>
          <Tip content={sessionTimes(session)}>
            {/* biome-ignore lint/a11y/noNoninteractiveTabindex: its tooltip is there for the keyboard too */}
            <span tabIndex={0}>{sessionDuration(session.startedAt, session.endedAt ?? now)}</span>
          </Tip>
        </>
      )}
      {children}
    </div>
  );
}

/**
 * A null endedAt means that the session still runs, so there is a start and no end to give.
 */
function sessionTimes({ startedAt, endedAt }: PvpSession) {
  const start = clockTime(startedAt);
  return endedAt === null ? `Since ${start}, across fights` : `${start} to ${clockTime(endedAt)}`;
}

/**
 * `as const` keeps each `field` a literal that can index a PvpSession. The session says 'healing'
 * where the notes say 'restoration', so field and note are given separately.
 */
const TOTALS = [
  { label: 'dealt', field: 'sent', note: SESSION_TOTAL_NOTES.sent },
  { label: 'taken', field: 'incoming', note: SESSION_TOTAL_NOTES.incoming },
  { label: 'healing', field: 'healing', note: SESSION_TOTAL_NOTES.restoration },
  { label: 'deaths', field: 'deaths', note: SESSION_TOTAL_NOTES.deaths },
] as const;

/**
 * The value follows the chosen number format, while the hint has the exact figure on one line and
 * the note on the next.
 */
export function SessionTotals({ session }: { session: PvpSession }) {
  const { numbers } = useMeterPreferences().preferences;
  return (
    <HeadlineNumbers
      label="Your session totals"
      metrics={TOTALS.map(({ label, field, note }) => ({
        label,
        value: meterFigure(session[field], numbers),
        hint: `${localeNumber(session[field])}\n${note}`,
      }))}
    />
  );
}

interface StopSharingButtonProps {
  /**
   * Changes the text to 'Stopping…'. Blocking the button is separate, because a caller may also
   * block it while it shares or once the stop is done.
   */
  pending: boolean;
  disabled: boolean;
  onStop: () => void;
}

export function StopSharingButton({ pending, disabled, onStop }: StopSharingButtonProps) {
  return (
    <Tip content={`${SHARE_CONSEQUENCE} Stop sharing removes it.`}>
      <button type="button" disabled={disabled} className={COMBAT_ACTION_QUIET} onClick={onStop}>
        {pending ? 'Stopping…' : 'Stop sharing'}
      </button>
    </Tip>
  );
}
