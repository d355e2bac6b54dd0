import { Users } from 'lucide-react';
import { useState } from 'react';
import { ownEntry } from '@/lib/own-entry';
import { PATIENCE_MS } from '../../backend/door';
import { groups } from '../../backend/functions/groups';
import type { LfgGroup } from '../../backend/functions/guild-panel';
import { useOrder, WORD_FOR_WORD } from '../../backend/use-order';
import { CharacterAvatar } from '../../ui/character-avatar';
import { cn } from '../../ui/cn';
import { ContentRow } from '../../ui/content-row';
import { DetailHeading } from '../../ui/detail-heading';
import { Failure } from '../../ui/failure';
import { Button } from '../../ui/flat/button';
import { useArmedPress } from '../../ui/hooks/use-armed-press';
import { LiveText } from '../../ui/live-text';
import { PressTwice } from '../../ui/press-twice';
import { Panel } from '../../ui/section';
import { StatusBadge, TONE_LEAD_CLASS } from '../../ui/status-badge';
import {
  groupName,
  isFull,
  isOwn,
  joinBlocker,
  joinRoles,
  type LfgBoard,
  roleLabel,
  roleSeats,
  seatsSummary,
  startsText,
} from './lfg-board';

interface GroupProps {
  group: LfgGroup;
  board: LfgBoard;
  guildId: string;
  /** The viewer may close the groups of others. */
  canClose: boolean;
}

export function GroupBadge({ group }: Pick<GroupProps, 'group'>) {
  if (group.mine) return <StatusBadge tone="primary">Hosting</StatusBadge>;
  if (group.joined) return <StatusBadge tone="success">Joined</StatusBadge>;
  return isFull(group) ? <StatusBadge>Full</StatusBadge> : null;
}

export function GroupDetail({ now, ...props }: GroupProps & { now: number }) {
  const { group, board, guildId, canClose } = props;
  const name = groupName(group, board);
  const activity = board.activities.find(({ id }) => id === group.activityId)?.name;
  const players = `${group.members.length}/${group.maxSize} players`;
  const tone = isOwn(group) ? 'primary' : 'info';
  return (
    <section aria-label={name} className="flex flex-col gap-2.5">
      <DetailHeading title={name} badge={<GroupBadge group={group} />} />
      <Panel>
        <div className={cn('bv-lead', TONE_LEAD_CLASS[tone])}>
          <ContentRow
            icon={<Users className="size-5" />}
            tone={tone}
            eyebrow={startsText(group.startTime, now)}
            title={`Hosted by ${group.host}`}
            detail={[activity !== name && activity, players, seatsSummary(group, board.roles)]
              .filter(Boolean)
              .join(' · ')}
          />
        </div>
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
  const free = Math.max(0, maxSize - members.length);
  const open = roleSeats(group, board.roles).flatMap(({ label, filled, wanted }) =>
    Array<string>(Math.min(free, wanted - filled)).fill(label),
  );
  const openSeats = Array.from({ length: free }, (_, seat) => open[seat] ?? 'Any role');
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
  const [status, setStatus] = useState<string | null>(null);
  const { busy, failure, run } = useOrder(groups.postToDiscord, {
    about: `${groupId} on Discord`,
    ...WORD_FOR_WORD,
    onDone: (answer) => setStatus(answer?.status ?? null),
  });

  function send() {
    setStatus(null);
    void run({ guildId, groupId });
  }

  const problem =
    status === 'needsDiscordChannel' ? 'Pick an LFG channel in Settings → Discord first.' : failure;
  const posted = status && ownEntry(POSTED, status);
  return (
    <div className="flex flex-wrap items-center gap-x-3 gap-y-2 px-3.5 py-3 text-xs">
      <div className="min-w-40 flex-1 leading-5">
        <p className="text-muted">
          Not posted to Discord yet.
          {!hasChannel && ' An officer can pick an LFG channel in Settings → Discord.'}
        </p>
        <LiveText className="text-success-text">{posted}</LiveText>
        <Failure>{problem}</Failure>
      </div>
      {hasChannel && (
        <Button size="sm" disabled={busy} onClick={send}>
          {busy ? 'Posting…' : 'Post to Discord'}
        </Button>
      )}
    </div>
  );
}

export function GroupFooter({ group, board, guildId, canClose }: GroupProps) {
  const { id: groupId, mine, joined, discordLinked } = group;
  // One can be in one group only, so whatever is done about any of them comes after the other.
  const about = `groups in ${guildId} for ${board.characterId}`;
  const options = { about, ...WORD_FOR_WORD };
  const join = useOrder(groups.join, options);
  const leave = useOrder(groups.leave, options);
  const close = useOrder(groups.close, { ...options, otherwise: "Couldn't close this group." });
  const closeButton = useArmedPress(() => close.run({ guildId, groupId }), PATIENCE_MS);

  const blocker = joinBlocker(group, board, board.groups.some(isOwn));
  const roles = isOwn(group) || blocker ? [] : joinRoles(group, board.roles);
  const leaves = joined && !mine;
  const closes = mine || canClose;
  const { busy } = join;
  const joining = join.running?.groupId === groupId ? join.running.roleType : null;
  const failure = join.failure ?? leave.failure ?? close.failure;

  function joinAs(roleType: string) {
    const { characterId } = board;
    if (characterId !== null) void join.run({ guildId, groupId, characterId, roleType });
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
              {joining === role ? 'Joining…' : roleLabel(board.roles, role)}
            </Button>
          ))}
          {leaves && (
            <Button size="sm" disabled={busy} onClick={() => void leave.run({ guildId, groupId })}>
              {leave.running?.groupId === groupId ? 'Leaving…' : 'Leave'}
            </Button>
          )}
          {closes && (
            <PressTwice
              variant="outline"
              press={closeButton}
              disabled={busy}
              label="Close group"
              armed="Press again to close"
              sending="Closing…"
              className="ml-auto"
            />
          )}
        </div>
      )}
    </footer>
  );
}
