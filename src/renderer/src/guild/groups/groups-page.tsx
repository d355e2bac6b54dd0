import { Users } from 'lucide-react';
import { refusalCode } from '@/lib/error-message-utils';
import { Awaiting } from '../../backend/awaiting';
import type { LfgGroup } from '../../backend/functions/guild-panel';
import { useFollowedCharacter } from '../../player/followed-character';
import { useGuildPermissions } from '../../player/use-guild-permissions';
import { CharacterAvatar } from '../../ui/character-avatar';
import { ContentRow } from '../../ui/content-row';
import { Button } from '../../ui/flat/button';
import { Tip } from '../../ui/flat/tooltip';
import { useNowMinute } from '../../ui/hooks/use-now';
import { useOpening } from '../../ui/hooks/use-opening';
import { useShownEntry } from '../../ui/hooks/use-shown-entry';
import { FillPage, ListDetail } from '../../ui/list-detail';
import { Notice } from '../../ui/notice';
import { Section } from '../../ui/section';
import { useGuildData } from '../use-guild-data';
import { CreateGroupDialog } from './create-group-dialog';
import { GroupBadge, GroupDetail } from './group-detail';
import { groupName, type LfgBoard, lfgBoard, seatsSummary, startsText } from './lfg-board';

export function GroupsPage() {
  const character = useFollowedCharacter();
  return (
    <FillPage>
      {character ? (
        <GuildGroups
          key={`${character.guildId} ${character.characterId}`}
          guildId={character.guildId}
          characterId={character.characterId}
        />
      ) : (
        <Notice icon={<Users className="size-5" />} title="No guild to group with">
          Follow a character in a WoW Forever guild from the menu.
        </Notice>
      )}
    </FillPage>
  );
}

const THREE_ROWS = [3];

type GuildGroupsProps = { guildId: string; characterId: string };

export function GuildGroups({ guildId, characterId }: GuildGroupsProps) {
  const panel = useGuildData({ guildId, characterId });
  const board = panel.known ? lfgBoard(panel.value) : null;
  const listed = listedGroups(board?.groups ?? []);
  // Whoever has just posted a group wants to see who joins it.
  const hosted = listed.ownGroup?.mine ? listed.ownGroup.id : undefined;
  const { shownId, choose } = useShownEntry(
    listed.groups.map(({ id }) => id),
    { list: hosted },
  );
  const dialog = useOpening<LfgBoard>();

  function content() {
    if (panel.known) {
      return (
        board && (
          <OpenGroups
            guildId={guildId}
            board={board}
            {...listed}
            shownId={shownId}
            onShow={choose}
            onNewGroup={() => dialog.open(board)}
          />
        )
      );
    }
    if (refusalCode(panel.cause) === 'BAD_REQUEST') {
      return (
        <Notice icon={<Users className="size-5" />} title="Groups are for WoW Forever guilds">
          This guild plays another game, so it has no group finder here.
        </Notice>
      );
    }
    return (
      <Awaiting
        answer={panel}
        label="Loading groups"
        sections={THREE_ROWS}
        failure="Couldn't load groups"
        again
      />
    );
  }

  return (
    <>
      {content()}
      {/* Whatever happens to the board behind it, what is being written stays. */}
      {dialog.opened && (
        <CreateGroupDialog
          board={board ?? dialog.opened}
          guildId={guildId}
          onClose={dialog.close}
        />
      )}
    </>
  );
}

type OpenGroupsProps = ReturnType<typeof listedGroups> & {
  guildId: string;
  board: LfgBoard;
  shownId: string | null;
  onShow: (groupId: string) => void;
  onNewGroup: () => void;
};

function OpenGroups(props: OpenGroupsProps) {
  const { guildId, board, groups, ownGroup, shownId, onShow, onNewGroup } = props;
  const { can } = useGuildPermissions(guildId);
  const now = useNowMinute();
  const shown = groups.find(({ id }) => id === shownId);

  if (board.activities.length === 0) {
    return (
      <Notice icon={<Users className="size-5" />} title="Looking for group is off">
        An officer can turn it on in the guild's settings.
      </Notice>
    );
  }
  const newGroup = <NewGroupButton blocker={postingBlocker(board)} onOpen={onNewGroup} />;
  if (!shown) {
    return (
      <Notice icon={<Users className="size-5" />} title="No open groups" action={newGroup}>
        Post one and the guild sees it here{board.channel ? ' and on Discord.' : '.'}
      </Notice>
    );
  }
  return (
    <ListDetail
      detailLabel="Group"
      detailKey={shown.id}
      list={
        <Section title="Open groups" action={newGroup}>
          {groups.map((group) => (
            <GroupRow
              key={group.id}
              group={group}
              board={board}
              own={group === ownGroup}
              now={now}
              selected={group === shown}
              onOpen={() => onShow(group.id)}
            />
          ))}
        </Section>
      }
      detail={
        <GroupDetail
          group={shown}
          board={board}
          guildId={guildId}
          now={now}
          canClose={can('manage_activities')}
        />
      }
    />
  );
}

/** The viewer's own first, then whatever starts next. */
function listedGroups(all: readonly LfgGroup[]) {
  const ownGroup = all.find(({ mine }) => mine) ?? all.find(({ joined }) => joined) ?? null;
  const others = all
    .filter((group) => group !== ownGroup)
    .sort((one, other) => one.startTime - other.startTime || other.createdAt - one.createdAt);
  return { ownGroup, groups: ownGroup ? [ownGroup, ...others] : others };
}

function postingBlocker({ characterId, groups }: LfgBoard) {
  if (characterId === null) return 'Follow your own character to post a group.';
  return groups.some(({ mine }) => mine)
    ? 'You already host an open group. Close it before starting another.'
    : null;
}

type GroupRowProps = {
  group: LfgGroup;
  board: LfgBoard;
  /** It stands first. */
  own: boolean;
  now: number;
  selected: boolean;
  onOpen: () => void;
};

function GroupRow({ group, board, own, now, selected, onOpen }: GroupRowProps) {
  const starts = startsText(group.startTime, now);
  const players = `${group.members.length}/${group.maxSize}`;
  return (
    <ContentRow
      icon={<CharacterAvatar name={group.host} />}
      eyebrow={own ? `Your group · ${starts}` : starts}
      badge={<GroupBadge group={group} />}
      title={groupName(group, board)}
      detail={[group.host, players, seatsSummary(group, board.roles)].join(' · ')}
      selected={selected}
      onOpen={onOpen}
    />
  );
}

export function NewGroupButton({
  blocker,
  onOpen,
}: {
  blocker: string | null;
  onOpen: () => void;
}) {
  const button = (
    <Button size="sm" disabled={blocker !== null} onClick={onOpen}>
      New group
    </Button>
  );
  if (!blocker) return button;
  return (
    <Tip content={blocker}>
      {/* biome-ignore lint/a11y/noNoninteractiveTabindex: a disabled button can't tell why */}
      <span tabIndex={0} className="inline-flex rounded-lg">
        {button}
      </span>
    </Tip>
  );
}
