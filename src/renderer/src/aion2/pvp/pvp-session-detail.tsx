/*
 * Shows a PvP session in one of four views: running now, none running, saved on this PC, or
 * shared. The buttons send commands through window.bvOverlay as mutations, whose pending and error
 * states drive the labels and header lines. Starting and finishing read the session state again on
 * success. Sharing and stopping from a saved session are noted in local state until the list of
 * shares agrees.
 */
import { useMutation } from '@tanstack/react-query';
import { type ReactNode, useState } from 'react';
import { pvpWorld } from '@/shared/aion2-pvp-worlds';
import type { PvpCombat, PvpContext, PvpSession, PvpShare } from '@/shared/readings/aion2-pvp';
import { pvp, type SharedPvpSession } from '../../backend/functions/pvp';
import { useAnswer } from '../../backend/use-answer';
import { Tip } from '../../ui/flat/tooltip';
import { Tabs, TabsContent, TabsList, TabsTrigger } from '../../ui/raised/tabs';
import { calendarDateTime } from '../../ui/time';
import { COMBAT_ACTION_PRIMARY, COMBAT_ACTION_QUIET } from '../history/combat-workspace-parts';
import { ScopeBadge } from '../history/fight-badges';
import { usePvpSession } from '../meter/use-pvp-session';
import { Artifacts, ArtifactsSeen } from './pvp-artifacts';
import type { PlayerDisplay } from './pvp-player-figures';
import { Players, PlayersSince } from './pvp-players';
import {
  HeaderLine,
  NO_PLAYERS_SAVED,
  PartialTotals,
  SessionContext,
  SessionHeader,
  SessionTotals,
  SHARE_CONSEQUENCE,
  StopSharingButton,
} from './pvp-session-blocks';

export const LIVE_BADGE = <ScopeBadge fight={{ live: true, scope: 'own' }} />;

const COLUMN = 'flex flex-col gap-3';

/** Tells the tracker, and reads how things are once it has obeyed. */
function usePvpCommand(command: 'start' | 'finish') {
  const { refresh } = usePvpSession(false);
  return useMutation({
    mutationFn: () => window.bvOverlay.commandAion2Pvp(command),
    // `void` keeps the mutation from waiting for the refresh, so isPending can end before the new
    // state is there.
    onSuccess: () => void refresh(),
  });
}

function useStopSharing(onStopped?: () => void) {
  return useMutation({
    // Goes by the id of the share, not by that of the session.
    mutationFn: (shareId: string) => window.bvOverlay.revokeAion2Pvp(shareId),
    onSuccess: onStopped,
  });
}

interface LiveProps {
  session: PvpSession;
  combat: PvpCombat | null;
  context: PvpContext | null;
  now: number;
  display: PlayerDisplay;
  /** Is called before the session ends. */
  onFinish: () => void;
}

export function LivePvpSessionDetail({
  session,
  combat,
  context,
  now,
  display,
  onFinish,
}: LiveProps) {
  const finish = usePvpCommand('finish');
  // Artifacts get a tab on an abyss map that also has a context to read them from. Otherwise the
  // players stand alone, without tabs.
  const inAbyss = pvpWorld(session.mapId)?.kind === 'abyss';
  const players = <Players combat={combat} now={now} display={display} />;
  const since = <PlayersSince combat={combat} />;
  const place = { mapId: session.mapId, session, now };
  return (
    <div className={COLUMN}>
      <SessionHeader
        badge={LIVE_BADGE}
        title="Current session"
        actions={
          <Tip content="End this session and keep it on this PC. You can share it after.">
            <button
              type="button"
              disabled={finish.isPending}
              className={COMBAT_ACTION_PRIMARY}
              onClick={() => {
                // Runs on the click, whether or not the command then succeeds.
                onFinish();
                finish.mutate();
              }}
            >
              {finish.isPending ? 'Finishing…' : 'Finish session'}
            </button>
          </Tip>
        }
      >
        {finish.isError && (
          <HeaderLine tone="error">Couldn’t finish the session. Try again.</HeaderLine>
        )}
        {session.partial && <PartialTotals />}
      </SessionHeader>
      <SessionTotals session={session} />
      {inAbyss && context ? (
        <LiveTabs
          players={players}
          artifacts={<Artifacts context={context} now={now} />}
          context={(tab) => (
            <SessionContext {...place}>
              {tab === 'players' ? since : <ArtifactsSeen context={context} now={now} />}
            </SessionContext>
          )}
        />
      ) : (
        <>
          <SessionContext {...place}>{since}</SessionContext>
          {players}
        </>
      )}
    </div>
  );
}

const LIVE_TABS = [
  { value: 'players', label: 'Players', tip: 'Everyone in the live tally' },
  { value: 'artifacts', label: 'Artifacts', tip: 'Who holds each artifact' },
] as const;

type LiveTab = (typeof LIVE_TABS)[number]['value'];

/**
 * Has one panel for each tab id, so a tab added to LIVE_TABS must be given its panel too.
 * `context` sits among them, so no tab may take that name.
 */
interface LiveTabsProps extends Record<LiveTab, ReactNode> {
  /** Stands between the tabs and what they show. */
  context: (tab: LiveTab) => ReactNode;
}

function LiveTabs({ context, ...panels }: LiveTabsProps) {
  // The chosen tab is also the key of its panel, so a change mounts the panel anew and plays the
  // animation again. What a panel keeps in state, like the sort in Players, starts over then.
  const [tab, setTab] = useState<LiveTab>('players');
  return (
    <Tabs
      value={tab}
      className="gap-3"
      onValueChange={(next) => {
        // Narrows the value that the tabs report to a LiveTab; an unknown one changes nothing.
        const known = LIVE_TABS.find(({ value }) => value === next);
        if (known) setTab(known.value);
      }}
    >
      <TabsList variant="line" aria-label="Session detail" className="*:after:bg-primary!">
        {LIVE_TABS.map(({ value, label, tip }) => (
          <Tip key={value} content={tip}>
            <TabsTrigger value={value} className="text-xs">
              {label}
            </TabsTrigger>
          </Tip>
        ))}
      </TabsList>
      {context(tab)}
      <TabsContent
        key={tab}
        value={tab}
        className="animate-rise [animation-duration:160ms] motion-reduce:animate-none"
      >
        {panels[tab]}
      </TabsContent>
    </Tabs>
  );
}

interface StoppedProps {
  context: PvpContext;
  now: number;
}

export function StoppedPvpSessionDetail({ context, now }: StoppedProps) {
  const start = usePvpCommand('start');
  const inAbyss = pvpWorld(context.mapId)?.kind === 'abyss';
  // A start can come back without an error and still leave no session running, which a null
  // `current` tells. Before there is an answer `data` is undefined, which isn't null, so nothing
  // is reported.
  function status() {
    if (start.isError) return 'Couldn’t start the session. Try again.';
    if (start.data?.current === null) {
      return 'Couldn’t start yet. Capture is still identifying your character.';
    }
    return null;
  }
  // Null means no trouble, and the line is then faint and invites to start.
  const trouble = status();
  return (
    <div className={COLUMN}>
      <SessionHeader
        title="No session running"
        actions={
          <button
            type="button"
            disabled={start.isPending}
            className={COMBAT_ACTION_PRIMARY}
            onClick={() => start.mutate()}
          >
            {start.isPending ? 'Starting…' : 'Start session'}
          </button>
        }
      >
        <HeaderLine status tone={trouble ? 'warning' : 'faint'}>
          {trouble ?? 'Start one to track this map again.'}
        </HeaderLine>
      </SessionHeader>
      <SessionContext mapId={context.mapId}>
        {inAbyss && <ArtifactsSeen context={context} now={now} />}
      </SessionContext>
      {inAbyss && <Artifacts context={context} now={now} />}
    </div>
  );
}

/** What is kept of a session that is over. */
function FinishedSession({ session }: { session: PvpSession }) {
  // No `now` is passed on, so the duration rests on the session's own endedAt.
  return (
    <>
      <SessionTotals session={session} />
      <SessionContext mapId={session.mapId} session={session} />
      <p className="text-muted text-xs">{NO_PLAYERS_SAVED}</p>
    </>
  );
}

interface SavedProps {
  session: PvpSession;
  /** Under which the account has shared it. */
  shared?: SharedPvpSession;
  /** The account can be reached. */
  connected: boolean;
}

export function SavedPvpSessionDetail({ session, shared, connected }: SavedProps) {
  const { name, serverId } = session.character;
  // The character is asked about once the account is connected. Until then sharing() returns
  // before it looks at the choices.
  const choices = useAnswer(pvp.sharingChoices, connected ? { name, serverId } : null);
  // What was done here counts at once, whatever the list of shares still says.
  const [change, setChange] = useState<PvpShare | 'stopped' | null>(null);
  // Once the list tells the same, it is right again: other computers can share and stop too.
  if (change && shared?._id === (change === 'stopped' ? undefined : change.id)) setChange(null);
  const share = useMutation({
    // Resolves to the new share, which setChange keeps until the list has it as well.
    mutationFn: (characterId: string) => window.bvOverlay.shareAion2Pvp(session.id, characterId),
    onSuccess: setChange,
  });
  const stop = useStopSharing(() => setChange('stopped'));
  // One request at a time: the buttons for sharing and stopping are blocked while either is under
  // way.
  const busy = share.isPending || stop.isPending;

  /** A failure is told until the next attempt, whichever that is. */
  function attempt(next: () => void) {
    // A new request clears just its own error. Without both resets, an old failed share would be
    // told again once a later stop leaves nothing shared.
    share.reset();
    stop.reset();
    next();
  }

  // The list says what is shared, and a newer change made here overrules it. After a stop the list
  // may still hold the share: `current` is null at once, and `change` goes back to null when the
  // share is gone from the list.
  let current: PvpShare | null = shared ? { id: shared._id, guildId: shared.guildId } : null;
  if (change) current = change === 'stopped' ? null : change;

  // The order of the cases matters: an existing share comes before the choices, so it can be
  // stopped even while they load or after they failed.
  function sharing(): { note: string; actions?: ReactNode } {
    if (!connected) return { note: 'Connecting your account…' };
    if (current) {
      const { id, guildId } = current;
      // The name is looked up in the choices, which may not be there yet or may lack this guild.
      // The note then says 'your guild'.
      const guild = choices.value?.find((choice) => choice.guildId === guildId);
      return {
        note: `Shared with ${guild?.guildName ?? 'your guild'}`,
        actions: (
          <StopSharingButton
            pending={stop.isPending}
            disabled={busy}
            onStop={() => attempt(() => stop.mutate(id))}
          />
        ),
      };
    }
    // Past this block the answer is there, so `choices.value` can be read without `?.`.
    if (!choices.known) {
      if (!choices.failed) return { note: 'Checking your linked character…' };
      return {
        note: 'Couldn’t check your linked character.',
        actions: (
          <button type="button" className={COMBAT_ACTION_QUIET} onClick={choices.retry}>
            Retry
          </button>
        ),
      };
    }
    // An answer with no choices differs from having no answer: a retry isn't offered, and neither
    // is a share button.
    if (choices.value.length === 0) {
      return {
        note: 'Sharing PvP sessions with your guild is turned off for now. This session stays on this PC.',
      };
    }
    // One button for each choice, since the request names a character while the label names its
    // guild.
    return {
      note: SHARE_CONSEQUENCE,
      actions: choices.value.map(({ characterId, guildName }) => (
        <button
          key={characterId}
          type="button"
          disabled={busy}
          className={COMBAT_ACTION_PRIMARY}
          onClick={() => attempt(() => share.mutate(characterId))}
        >
          {share.isPending ? 'Sharing…' : `Share with ${guildName}`}
        </button>
      )),
    };
  }

  const { note, actions } = sharing();
  return (
    <div className={COLUMN}>
      <SessionHeader title={calendarDateTime(session.startedAt)} actions={actions}>
        <HeaderLine tone="faint">{note}</HeaderLine>
        {/* What the live list tells is newer than what came of a request. */}
        {share.isError && !current && (
          <HeaderLine tone="error">
            Couldn’t share. If it’s shared with another guild, stop sharing there first.
          </HeaderLine>
        )}
        {stop.isError && current && (
          <HeaderLine tone="error">Couldn’t stop sharing. Try again.</HeaderLine>
        )}
        {session.partial && <PartialTotals />}
      </SessionHeader>
      <FinishedSession session={session} />
    </div>
  );
}

/**
 * Works from the shared entry alone, without asking for choices, so stopping is the one action
 * here.
 */
export function SharedPvpSessionDetail({ entry }: { entry: SharedPvpSession }) {
  // No callback is needed: isSuccess changes the text and keeps the button blocked, so the same
  // share isn't stopped twice from here.
  const stop = useStopSharing();
  const { _id, sharedAt, session } = entry;
  return (
    <div className={COLUMN}>
      <SessionHeader
        title={calendarDateTime(session.startedAt)}
        actions={
          <StopSharingButton
            pending={stop.isPending}
            disabled={stop.isPending || stop.isSuccess}
            onStop={() => stop.mutate(_id)}
          />
        }
      >
        <HeaderLine status tone="faint">
          {stop.isSuccess
            ? 'Your guild can no longer see this session.'
            : `Shared ${calendarDateTime(sharedAt)}`}
        </HeaderLine>
        {stop.isError && <HeaderLine tone="error">Couldn’t stop sharing. Try again.</HeaderLine>}
        {session.partial && <PartialTotals />}
      </SessionHeader>
      <FinishedSession session={session} />
    </div>
  );
}
