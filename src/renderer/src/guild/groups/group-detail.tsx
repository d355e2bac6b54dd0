import { makeFunctionReference } from 'convex/server';
import { Users } from 'lucide-react';
import { useState } from 'react';
import { useSingleCall } from '../../backend/use-single-call';
import { CharacterAvatar } from '../../ui/character-avatar';
import { ContentRow } from '../../ui/content-row';
import { Button } from '../../ui/flat/button';
import { useArmedPress } from '../../ui/hooks/use-armed-press';
import { Panel } from '../../ui/section';
import { StatusBadge } from '../../ui/status-badge';
import { useGuildAction } from '../use-guild-action';
import {
  groupName,
  isFull,
  joinBlocker,
  joinRoles,
  type LfgBoard,
  type LfgGroup,
  requestId,
  roleLabel,
  roleSeats,
  seatsSummary,
  startsText,
} from './lfg-board';

type GroupCall = { guildId: string; groupId: string; requestId: string };

const joinGroup = makeFunctionReference<
  'mutation',
  GroupCall & { characterId: string; roleType: string }
>('gameAddon/lfg:joinGroup');
const leaveGroup = makeFunctionReference<'mutation', GroupCall>('gameAddon/lfg:leaveGroup');
const closeGroup = makeFunctionReference<'mutation', GroupCall>('gameAddon/lfg:closeGroup');
const postOpenGroupToDiscord = makeFunctionReference<
  'mutation',
  { guildId: string; groupId: string },
  { status?: string }
>('gameAddon/lfg:postOpenGroupToDiscord');

interface GroupProps {
  group: LfgGroup;
  board: LfgBoard;
  guildId: string;
  /** The group that the viewer hosts or is in. */
  ownGroup: LfgGroup | null;
  /** The viewer may close the groups of others. */
  canClose: boolean;
}

export function GroupBadge({ group, ownGroup }: Pick<GroupProps, 'group' | 'ownGroup'>) {
  if (group.id === ownGroup?.id) {
    return group.mine ? (
      <StatusBadge tone="primary">Hosting</StatusBadge>
    ) : (
      <StatusBadge tone="success">Joined</StatusBadge>
    );
  }
  return isFull(group) ? <StatusBadge>Full</StatusBadge> : null;
}

export function GroupDetail({ now, ...props }: GroupProps & { now: number }) {
  const { group, board, guildId, ownGroup, canClose } = props;
  const name = groupName(group, board);
  const activity = board.activities.find(({ id }) => id === group.activityId)?.name;
  const players = `${group.members.length}/${group.maxSize} players`;
  return (
    <section aria-label={name} className="flex flex-col gap-2.5">
      <div className="flex min-h-8 items-center gap-2">
        <h2 title={name} className="truncate font-semibold text-sm">
          {name}
        </h2>
        <GroupBadge group={group} ownGroup={ownGroup} />
      </div>
      <Panel>
        <ContentRow
          icon={<Users className="size-5" />}
          tone={group.id === ownGroup?.id ? 'primary' : 'info'}
          eyebrow={startsText(group.startTime, now)}
          title={`Hosted by ${group.host}`}
          detail={[activity !== name && activity, players, seatsSummary(group, board.roles)]
            .filter(Boolean)
            .join(' · ')}
        />
        <GroupMembers group={group} board={board} />
        {!group.discordLinked && (group.mine || canClose) && (
          <GroupDiscordNotice
            groupId={group.id}
            guildId={guildId}
            hasChannel={board.channel !== null}
          />
        )}
        <GroupFooter {...props} />
      </Panel>
    </section>
  );
}

const MEMBER = 'flex min-h-11 items-center gap-3 px-3.5 py-1.5 text-sm';

export function GroupMembers({ group, board }: Pick<GroupProps, 'group' | 'board'>) {
  const { members, maxSize, note } = group;
  const open = roleSeats(group, board.roles).flatMap(({ label, filled, wanted }) =>
    Array<string>(wanted - filled).fill(label),
  );
  const openSeats = Array.from(
    { length: Math.max(0, maxSize - members.length) },
    (_, seat) => open[seat] ?? 'Any role',
  );
  return (
    <>
      <ul aria-label="Members" className="divide-y divide-border">
        {members.map(({ name, roleType }, place) => (
          <li key={place} className={MEMBER}>
            <CharacterAvatar name={name} />
            <span className="min-w-0 flex-1 truncate">{name}</span>
            <span className="max-w-2/5 shrink-0 truncate text-muted text-xs">
              {roleLabel(board.roles, roleType)}
            </span>
          </li>
        ))}
        {openSeats.map((label, seat) => (
          <li key={seat} className={MEMBER}>
            <span
              aria-hidden
              className="size-8 shrink-0 rounded-full border border-faint/50 border-dashed"
            />
            <span className="min-w-0 flex-1 truncate text-faint">Open seat</span>
            <span className="max-w-2/5 shrink-0 truncate text-faint text-xs">{label}</span>
          </li>
        ))}
      </ul>
      {note && (
        <p className="wrap-anywhere select-text whitespace-pre-line px-3.5 py-3 text-muted text-sm">
          {note}
        </p>
      )}
    </>
  );
}

type DiscordNoticeProps = { groupId: string; guildId: string; hasChannel: boolean };

const POSTED: Readonly<Record<string, string>> = {
  queued: 'Sending to Discord…',
  alreadyPosted: 'Already posted to Discord.',
};

export function GroupDiscordNotice({ groupId, guildId, hasChannel }: DiscordNoticeProps) {
  const post = useGuildAction(postOpenGroupToDiscord);
  const { running, failure, run } = useSingleCall<'post'>(['lfg-discord', groupId]);
  const [status, setStatus] = useState<string | null>(null);

  function send() {
    setStatus(null);
    void run('post', async () => {
      const answer = await post({ guildId, groupId });
      setStatus(answer.status ?? null);
    });
  }

  const problem =
    status === 'needsDiscordChannel' ? 'Pick an LFG channel in Settings → Discord first.' : failure;
  const posted = status !== null && Object.hasOwn(POSTED, status) ? POSTED[status] : null;
  return (
    <div className="flex flex-wrap items-center gap-x-3 gap-y-2 px-3.5 py-3 text-xs">
      <div className="min-w-40 flex-1 leading-5">
        <p className="text-muted">
          Not posted to Discord yet.
          {!hasChannel && ' An officer can pick an LFG channel in Settings → Discord.'}
        </p>
        {posted && (
          <p role="status" className="text-success-text">
            {posted}
          </p>
        )}
        {problem && (
          <p role="alert" className="text-destructive">
            {problem}
          </p>
        )}
      </div>
      {hasChannel && (
        <Button size="sm" disabled={running !== null} onClick={send}>
          {running ? 'Posting…' : 'Post to Discord'}
        </Button>
      )}
    </div>
  );
}

export function GroupFooter({ group, board, guildId, ownGroup, canClose }: GroupProps) {
  const { id: groupId, mine, joined, discordLinked } = group;
  const join = useGuildAction(joinGroup);
  const leave = useGuildAction(leaveGroup);
  const close = useGuildAction(closeGroup);
  // One can be in one group only, so all groups share this.
  const seat = useSingleCall<string>(['lfg-seat', guildId]);
  const closing = useSingleCall<'close'>(['lfg-close', groupId]);
  const [latest, setLatest] = useState<'seat' | 'close'>('seat');
  const closeButton = useArmedPress(async () => {
    setLatest('close');
    const call = { guildId, groupId, requestId: requestId() };
    if (!(await closing.run('close', () => close(call)))) throw new Error('The group stays open.');
  });

  const own = groupId === ownGroup?.id;
  const blocker = own ? null : joinBlocker(group, board, ownGroup !== null);
  const roles = own || blocker ? [] : joinRoles(group, board.roles);
  const leaves = own && joined && !mine;
  const closes = mine || canClose;
  const busy = seat.running !== null || closeButton.phase === 'pending';
  const joining = (role: string) => `join ${groupId} ${role}`;
  const leaving = `leave ${groupId}`;

  function joinAs(roleType: string) {
    const { characterId } = board;
    if (characterId === null) return;
    const call = { guildId, groupId, characterId, roleType, requestId: requestId() };
    setLatest('seat');
    void seat.run(joining(roleType), () => join(call));
  }

  function leaveNow() {
    setLatest('seat');
    void seat.run(leaving, () => leave({ guildId, groupId, requestId: requestId() }));
  }

  function message() {
    if (discordLinked && closes && (mine || closeButton.phase === 'armed')) {
      return 'Closing deletes its Discord card and thread.';
    }
    if (blocker) return blocker;
    if (discordLinked && leaves) return "Leaving updates the group's card on Discord.";
    if (roles.length === 0) return null;
    return discordLinked
      ? "Joining updates the group's card on Discord."
      : "Pick the role you'll play.";
  }

  const failure =
    latest === 'seat'
      ? seat.failure
      : (closing.failure ?? (closeButton.failed ? "Couldn't close this group." : null));
  const text = failure ?? message();
  if (!text && roles.length === 0 && !leaves && !closes) return null;
  return (
    <footer className="flex flex-col gap-2.5 px-3.5 py-3">
      {failure ? (
        <p role="alert" className="text-destructive text-xs leading-5">
          {failure}
        </p>
      ) : (
        text && <p className="text-muted text-xs leading-5">{text}</p>
      )}
      {(roles.length > 0 || leaves || closes) && (
        <div className="flex flex-wrap items-center gap-2">
          {roles.length > 0 && <span className="text-muted text-xs">Join as</span>}
          {roles.map((role) => (
            <Button key={role} size="sm" disabled={busy} onClick={() => joinAs(role)}>
              {seat.running === joining(role) ? 'Joining…' : roleLabel(board.roles, role)}
            </Button>
          ))}
          {leaves && (
            <Button size="sm" disabled={busy} onClick={leaveNow}>
              {seat.running === leaving ? 'Leaving…' : 'Leave'}
            </Button>
          )}
          {closes && (
            <Button
              size="sm"
              variant={closeButton.phase === 'armed' ? 'destructive' : 'outline'}
              className="ml-auto"
              disabled={busy}
              onClick={closeButton.press}
            >
              {CLOSE_LABELS[closeButton.phase]}
            </Button>
          )}
        </div>
      )}
    </footer>
  );
}

const CLOSE_LABELS = {
  idle: 'Close group',
  armed: 'Press again to close',
  pending: 'Closing…',
  done: 'Close group',
} as const;
