import { type ReactNode, useState } from 'react';
import { pvpWorld } from '@/shared/aion2-pvp-worlds';
import type { PvpStatus } from '@/shared/readings/aion2-pvp-status';
import { pvp } from '../../backend/functions/pvp';
import { usePages } from '../../backend/use-pages';
import { useOverlayStatus } from '../../hud/overlay-state';
import { useMeterPreferences } from '../../hud/use-meter-preferences';
import { cn } from '../../ui/cn';
import { TextLink } from '../../ui/dense-controls';
import { useLocalMinute } from '../../ui/hooks/use-now';
import { useOverlaySecond } from '../../ui/hooks/use-overlay-second';
import { LiveText } from '../../ui/live-text';
import { TipArea } from '../../ui/tip-area';
import { COMBAT_ACTION_PRIMARY, CombatEmptyState } from '../history/combat-workspace-parts';
import { usePvpSession } from '../meter/use-pvp-session';
import { TRACKING_OFF } from '../setup/meter-readiness';
import {
  LivePvpSessionDetail,
  SavedPvpSessionDetail,
  SharedPvpSessionDetail,
  StoppedPvpSessionDetail,
} from './pvp-session-detail';
import { SessionPicker, type SessionSource, SessionSourceRail } from './pvp-session-picker';
import { LocalRow, type SessionEntry, SessionRow } from './pvp-session-rows';

const PAGE_SIZE = 50;
const KEPT_SESSIONS = 50;

/** The session under way or the map that waits for one, and then the saved sessions. */
function localEntries({ current, context, history }: PvpStatus): SessionEntry[] {
  const saved = history.map(
    (session): SessionEntry => ({ kind: 'finished', key: session.id, session }),
  );
  if (current) return [{ kind: 'live', key: current.id, session: current }, ...saved];
  if (context && pvpWorld(context.mapId)) {
    return [{ kind: 'stopped', key: 'stopped', context }, ...saved];
  }
  return saved;
}

function useSharedSessions(connected: boolean) {
  return usePages(pvp.shared, connected ? {} : null, { size: PAGE_SIZE, idOf: ({ _id }) => _id });
}

/** Draws again every second, without what is around it. */
function EverySecond({ children }: { children: (now: number) => ReactNode }) {
  return children(useOverlaySecond());
}

interface PvpSessionsProps {
  /** The account at the backend, once it has accepted this page. */
  connectedUserId: string | null;
}

export function PvpSessions({ connectedUserId }: PvpSessionsProps) {
  const { status, error, refresh } = usePvpSession();
  const shared = useSharedSessions(connectedUserId !== null);
  if (error) {
    return (
      <CombatEmptyState warning>
        Couldn’t read PvP capture. <TextLink onClick={() => void refresh()}>Try again</TextLink>
      </CombatEmptyState>
    );
  }
  if (!status) return <CombatEmptyState>Loading PvP sessions…</CombatEmptyState>;
  return (
    <>
      {status.replay && (
        <p role="status" className="shrink-0 bg-warning/12 px-3 py-1 text-warning text-xs">
          Synthetic replay for development
        </p>
      )}
      <div data-dense-type="" className="@container/pvp flex min-h-0 min-w-0 flex-1">
        <SessionBrowser status={status} connected={connectedUserId !== null} shared={shared} />
      </div>
    </>
  );
}

interface SessionBrowserProps {
  status: PvpStatus;
  connected: boolean;
  shared: ReturnType<typeof useSharedSessions>;
}

function SessionBrowser({ status, connected, shared }: SessionBrowserProps) {
  const [source, setSource] = useState<SessionSource>('local');
  const [localKey, setLocalKey] = useState<string | null>(null);
  const [sharedId, setSharedId] = useState<string | null>(null);
  const [inFront, setInFront] = useState(true);
  const { preferences } = useMeterPreferences();
  const { settings } = useOverlayStatus();
  const now = useLocalMinute();
  const { numbers } = preferences;

  const shares = shared.value ?? [];
  const local = localEntries(status);
  const shareBySession = new Map(shares.map((share) => [share.session.id, share]));
  const chosen = local.find(({ key }) => key === localKey) ?? local[0] ?? null;
  const chosenShare = shares.find(({ _id }) => _id === sharedId) ?? shares[0] ?? null;

  function sharedNote() {
    if (!connected) return 'Connecting your account…';
    if (shared.known) return 'Nothing shared yet.';
    return shared.failed ? 'Shared sessions couldn’t load.' : 'Loading shared sessions…';
  }
  const sharedEntries = shares.map(
    ({ _id, session }): SessionEntry => ({ kind: 'finished', key: _id, session }),
  );
  const isLocal = source === 'local';
  const choose = isLocal ? setLocalKey : setSharedId;
  const noSessions = 'No PvP sessions yet.';

  function open(key: string) {
    choose(key);
    setInFront(true);
  }

  function sharedPane() {
    if (chosenShare) return <SharedPvpSessionDetail key={chosenShare._id} entry={chosenShare} />;
    if (!shared.known) {
      return <CombatEmptyState warning={shared.failed}>{sharedNote()}</CombatEmptyState>;
    }
    return (
      <CombatEmptyState>
        Nothing shared yet. Share a finished session from This PC.
      </CombatEmptyState>
    );
  }

  function localPane() {
    switch (chosen?.kind) {
      case undefined:
        return (
          <CombatEmptyState>
            {settings.damageMeter
              ? 'No PvP sessions yet. One starts when you enter the Abyss, an arena or a battlefield.'
              : TRACKING_OFF}
          </CombatEmptyState>
        );
      case 'live':
        return (
          <EverySecond>
            {(second) => (
              <LivePvpSessionDetail
                session={chosen.session}
                combat={status.combat}
                context={status.context}
                now={second}
                display={preferences}
                onFinish={() => setLocalKey(chosen.key)}
              />
            )}
          </EverySecond>
        );
      case 'stopped':
        return (
          <EverySecond>
            {(second) => <StoppedPvpSessionDetail context={chosen.context} now={second} />}
          </EverySecond>
        );
      case 'finished':
        return (
          <SavedPvpSessionDetail
            key={chosen.key}
            session={chosen.session}
            shared={shareBySession.get(chosen.key)}
            connected={connected}
          />
        );
    }
  }

  return (
    <div className="flex min-w-0 flex-1 p-2">
      <div
        className={cn(
          'min-h-0 w-full shrink-0 flex-col gap-1.5 @min-[760px]/pvp:flex @min-[760px]/pvp:w-[15rem] @min-[760px]/pvp:border-r @min-[760px]/pvp:pr-2',
          inFront ? 'hidden' : 'flex',
        )}
      >
        <SessionSourceRail source={source} onSource={setSource} />
        <TipArea className="flex min-h-0 flex-1 flex-col">
          <ol
            aria-label={isLocal ? 'Sessions on this PC' : 'Shared sessions'}
            className="flex min-h-0 flex-1 flex-col gap-px overflow-y-auto overscroll-contain"
          >
            {isLocal &&
              local.map((entry) => (
                <li key={entry.key}>
                  <LocalRow
                    entry={entry}
                    shared={entry.kind === 'finished' && shareBySession.has(entry.key)}
                    selected={entry === chosen}
                    now={now}
                    numbers={numbers}
                    onSelect={() => open(entry.key)}
                  />
                </li>
              ))}
            {!isLocal &&
              shares.map((share) => (
                <li key={share._id}>
                  <SessionRow
                    session={share.session}
                    selected={share === chosenShare}
                    now={now}
                    numbers={numbers}
                    onSelect={() => open(share._id)}
                  />
                </li>
              ))}
            {isLocal && local.length === 0 && <ListNote>{noSessions}</ListNote>}
            {!isLocal && shares.length === 0 && (shared.known || !shared.failed) && (
              <ListNote>{sharedNote()}</ListNote>
            )}
          </ol>
        </TipArea>
        {isLocal && status.history.length > 0 && (
          <p className="shrink-0 px-1.5 text-2xs text-muted">
            {status.history.length}/{KEPT_SESSIONS} local sessions · oldest replaced as you play.
          </p>
        )}
        {!isLocal && <SharedListEnd shared={shared} />}
      </div>
      <section
        aria-label="PvP session"
        className={cn(
          'min-h-0 min-w-0 flex-1 flex-col gap-3 overflow-y-auto overscroll-contain px-2 [scrollbar-gutter:stable] @min-[760px]/pvp:flex @min-[760px]/pvp:pl-3',
          inFront ? 'flex' : 'hidden',
        )}
      >
        <div className="flex shrink-0 @min-[760px]/pvp:hidden">
          <SessionPicker
            source={source}
            onSource={setSource}
            entries={isLocal ? local : sharedEntries}
            selected={
              isLocal ? chosen : (sharedEntries.find(({ key }) => key === chosenShare?._id) ?? null)
            }
            shareBySession={shareBySession}
            empty={isLocal ? noSessions : sharedNote()}
            now={now}
            numbers={numbers}
            onSelect={choose}
            onBrowse={() => setInFront(false)}
          />
        </div>
        {isLocal ? localPane() : sharedPane()}
      </section>
    </div>
  );
}

function ListNote({ children }: { children: ReactNode }) {
  return <li className="px-1.5 py-2 text-muted text-xs">{children}</li>;
}

/** Goes on with the list, or tries again. */
function SharedListEnd({ shared }: Pick<SessionBrowserProps, 'shared'>) {
  const { failed, hasMore, loadingMore } = shared;
  return (
    <>
      <LiveText className="shrink-0 px-1.5 text-warning text-xs">
        {failed && (
          <>
            Shared sessions couldn’t refresh. <TextLink onClick={shared.retry}>Try again</TextLink>
          </>
        )}
      </LiveText>
      {hasMore && !failed && (
        <button
          type="button"
          disabled={loadingMore}
          className={cn(COMBAT_ACTION_PRIMARY, 'self-start')}
          onClick={shared.loadMore}
        >
          {loadingMore ? 'Loading…' : 'Load more'}
        </button>
      )}
    </>
  );
}
