import { Users } from 'lucide-react';
import { type ComponentProps, useState } from 'react';
import { Awaiting } from '../../backend/awaiting';
import { type MemberStatus, members, type StatusCounts } from '../../backend/functions/members';
import { useAnswer } from '../../backend/use-answer';
import { usePages } from '../../backend/use-pages';
import { type FollowedCharacter, useFollowedCharacter } from '../../player/followed-character';
import { useGuildPermissions } from '../../player/use-guild-permissions';
import { DataTableSearchField } from '../../ui/data-table-workspace';
import { Button } from '../../ui/flat/button';
import { useShownEntry } from '../../ui/hooks/use-shown-entry';
import { FillPage, ListDetail } from '../../ui/list-detail';
import { LoadMore } from '../../ui/load-more';
import { Notice } from '../../ui/notice';
import { NativeSelect } from '../../ui/raised/form-field';
import { Section } from '../../ui/section';
import { SegmentedControl } from '../../ui/segmented-control';
import { StatusBadge } from '../../ui/status-badge';
import { TipArea } from '../../ui/tip-area';
import { memberClass, useGameClasses } from '../game-classes';
import { MemberDetail } from './member-detail';
import { MEMBER_STATUS, ROSTER_SORTS, type RosterSort } from './roster-entries';
import { RosterRow } from './roster-row';

type StatusFilter = 'all' | MemberStatus;

const FIRST_PAGE_SIZE = 50;
const NEXT_PAGE_SIZE = 30;
const SEARCH_LIMIT = 100;
const SIX_ROWS = [6];

const STATUS_FILTERS: readonly StatusFilter[] = [
  'all',
  'active',
  'inactive',
  'pending',
  'unlinked',
];

const people = <Users className="size-5" />;

export function RosterPage() {
  const character = useFollowedCharacter();
  return (
    <FillPage>
      {character ? (
        <ViewableRoster character={character} />
      ) : (
        <Notice icon={people} title="No guild to show">
          Follow a character in a guild to see its members.
        </Notice>
      )}
    </FillPage>
  );
}

function ViewableRoster({ character }: { character: FollowedCharacter }) {
  const { guildId, guildName, characterId } = character;
  const { answer, can } = useGuildPermissions(guildId);
  if (!answer.known) return <AwaitedMembers answer={answer} />;
  if (!can('view_members')) {
    return (
      <Notice icon={people} title="Your rank can't see the roster">
        An officer of {guildName || 'your guild'} can change what your rank sees.
      </Notice>
    );
  }
  return (
    <GuildRoster
      key={guildId}
      guildId={guildId}
      guildName={guildName}
      viewerCharacterId={characterId}
    />
  );
}

function AwaitedMembers({ answer }: Pick<ComponentProps<typeof Awaiting>, 'answer'>) {
  return (
    <Awaiting
      answer={answer}
      label="Loading members"
      sections={SIX_ROWS}
      failure="Couldn't load members"
      again
    />
  );
}

function useRoster(guildId: string, status: StatusFilter, search: string, sort: RosterSort) {
  const { sortKey, sortDirection } = sort;
  return usePages(
    members.page,
    { guildId, status, ...(search && { searchQuery: search }), sortKey, sortDirection },
    { firstSize: FIRST_PAGE_SIZE, size: NEXT_PAGE_SIZE, idOf: ({ membershipId }) => membershipId },
  );
}

type Roster = Extract<ReturnType<typeof useRoster>, { known: true }>;

type GuildRosterProps = { guildId: string; guildName: string; viewerCharacterId: string };

function GuildRoster({ guildId, guildName, viewerCharacterId }: GuildRosterProps) {
  const [status, setStatus] = useState<StatusFilter>('all');
  const [search, setSearch] = useState('');
  const [sort, setSort] = useState<RosterSort>(ROSTER_SORTS[0]);
  const counts = useAnswer(members.counts, { guildId }).value ?? null;
  const roster = useRoster(guildId, status, search, sort);
  const hasItemLevels = roster.value?.some(({ itemLevel }) => itemLevel !== null);

  function body() {
    if (!roster.known) return <AwaitedMembers answer={roster} />;
    if (roster.value.length === 0) {
      return (
        <EmptyRoster
          roster={roster}
          guildName={guildName || 'your guild'}
          status={status}
          search={search}
          onClearSearch={() => setSearch('')}
        />
      );
    }
    return (
      <Members
        guildId={guildId}
        guildName={guildName}
        viewerCharacterId={viewerCharacterId}
        roster={roster}
        count={search ? null : (counts?.[status] ?? roster.value.length)}
      />
    );
  }

  return (
    <>
      <div className="flex flex-wrap items-center gap-3">
        <SegmentedControl
          label="Member status"
          value={status}
          options={statusOptions(status, counts)}
          onChange={setStatus}
        />
        <DataTableSearchField
          value={search}
          placeholder="Search members"
          maxLength={SEARCH_LIMIT}
          containerClassName="min-w-40 max-w-72 flex-1"
          onValueChange={setSearch}
        />
        <NativeSelect
          aria-label="Sort members"
          value={sort.value}
          onChange={({ target }) =>
            setSort(ROSTER_SORTS.find(({ value }) => value === target.value) ?? sort)
          }
        >
          {ROSTER_SORTS.filter(
            ({ value }) => value !== 'itemLevel' || value === sort.value || hasItemLevels,
          ).map(({ value, label }) => (
            <option key={value} value={value}>
              {label}
            </option>
          ))}
        </NativeSelect>
      </div>
      {body()}
    </>
  );
}

/** Pending and unlinked members are rare, and only offered where there are any. */
function statusOptions(current: StatusFilter, counts: StatusCounts | null) {
  const rare = (status: StatusFilter) => status === 'pending' || status === 'unlinked';
  return STATUS_FILTERS.filter(
    (status) => !rare(status) || status === current || (counts?.[status] ?? 0) > 0,
  ).map((value) => {
    const label = value === 'all' ? 'All' : MEMBER_STATUS[value].label;
    return { value, label: counts ? `${label} · ${counts[value]}` : label };
  });
}

type MembersProps = GuildRosterProps & {
  roster: Roster;
  /** Null while a search makes it meaningless. */
  count: number | null;
};

function Members({ guildId, guildName, viewerCharacterId, roster, count }: MembersProps) {
  const { value: entries, hasMore, loadingMore, loadMore } = roster;
  const { can } = useGuildPermissions(guildId);
  const classes = useGameClasses(entries[0]?.gameSlug);
  const { shownId, choose } = useShownEntry(
    entries.map(({ membershipId }) => membershipId),
    { list: roster.list },
  );
  const shown = entries.find(({ membershipId }) => membershipId === shownId);
  return (
    <ListDetail
      detailLabel="Member"
      detailKey={shownId}
      listClassName="flex flex-col gap-4"
      list={
        <>
          <TipArea>
            <Section title="Members" badge={count !== null && <StatusBadge>{count}</StatusBadge>}>
              {entries.map((entry) => (
                <RosterRow
                  key={entry.membershipId}
                  entry={entry}
                  gameClass={memberClass(classes, entry.characterClass)}
                  selected={entry === shown}
                  onOpen={() => choose(entry.membershipId)}
                />
              ))}
            </Section>
          </TipArea>
          <LoadMore hasMore={hasMore} loading={loadingMore} onLoadMore={loadMore} />
        </>
      }
      detail={
        shown && (
          <MemberDetail
            guildId={guildId}
            guildName={guildName}
            viewerCharacterId={viewerCharacterId}
            entry={shown}
            gameClass={memberClass(classes, shown.characterClass)}
            canManage={can('manage_members')}
            canKick={can('kick_members')}
          />
        )
      }
    />
  );
}

type EmptyRosterProps = {
  roster: Roster;
  guildName: string;
  status: StatusFilter;
  search: string;
  onClearSearch: () => void;
};

function EmptyRoster({ roster, guildName, status, search, onClearSearch }: EmptyRosterProps) {
  const { hasMore, loadingMore, loadMore } = roster;
  if (search) {
    return (
      <Notice
        icon={people}
        title={hasMore ? 'No matches yet' : 'No members match'}
        action={
          <div className="flex gap-2">
            {hasMore && (
              <Button size="sm" disabled={loadingMore} onClick={loadMore}>
                {loadingMore ? 'Looking…' : 'Keep looking'}
              </Button>
            )}
            <Button size="sm" variant="ghost" onClick={onClearSearch}>
              Clear search
            </Button>
          </div>
        }
      >
        {hasMore
          ? `Nothing for "${search}" among the first members.`
          : // With a status chosen, only members of that status were looked through.
            status === 'all' && `Nobody in ${guildName} matches "${search}".`}
      </Notice>
    );
  }
  if (status !== 'all') {
    return (
      <Notice icon={people} title="Nobody here">
        No {MEMBER_STATUS[status].label.toLowerCase()} members right now.
      </Notice>
    );
  }
  return (
    <Notice icon={people} title="No members yet">
      Members show up here once they join {guildName}.
    </Notice>
  );
}
