import { makeFunctionReference } from 'convex/server';
import { Users } from 'lucide-react';
import { useState } from 'react';
import { useConvexCursorInfiniteQuery } from '../../backend/use-convex-infinite-query';
import { useLiveQuery } from '../../backend/use-live-query';
import { type FollowedCharacter, useFollowedCharacter } from '../../player/followed-character';
import { useGuildPermissions } from '../../player/use-guild-permissions';
import { DataTableSearchField } from '../../ui/data-table-workspace';
import { Button } from '../../ui/flat/button';
import { PageSkeleton } from '../../ui/flat/skeleton';
import { useShownEntry } from '../../ui/hooks/use-shown-entry';
import { FillPage, ListDetail } from '../../ui/list-detail';
import { LoadFailure } from '../../ui/load-failure';
import { LoadMore } from '../../ui/load-more';
import { Notice } from '../../ui/notice';
import { NativeSelect } from '../../ui/raised/form-field';
import { Section } from '../../ui/section';
import { SegmentedControl } from '../../ui/segmented-control';
import { StatusBadge } from '../../ui/status-badge';
import { TipArea } from '../../ui/tip-area';
import { memberClass, useGameClasses } from '../game-classes';
import { MemberDetail } from './member-detail';
import {
  MEMBER_STATUS,
  type MemberStatus,
  memberDirectoryEntries,
  ROSTER_SORTS,
  type RosterSort,
  type StatusCounts,
  statusCounts,
} from './roster-entries';
import { RosterRow } from './roster-row';

type StatusFilter = 'all' | MemberStatus;
type Cursor = string | null;

interface DirectoryPage {
  page: unknown[];
  isDone: boolean;
  continueCursor: string;
}

const memberDirectoryPage = makeFunctionReference<
  'query',
  {
    guildId: string;
    status: StatusFilter;
    searchQuery?: string;
    sortKey: RosterSort['sortKey'];
    sortDirection: RosterSort['sortDirection'];
    paginationOpts: { cursor: Cursor; numItems: number };
  },
  DirectoryPage
>('memberDirectory:memberDirectoryPage');

const getStatusCounts = makeFunctionReference<'query', { guildId: string }, unknown>(
  'memberDirectory:getStatusCountsQuery',
);

const INITIAL_CURSOR: Cursor = null;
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
  const { loaded, can } = useGuildPermissions(guildId);
  if (!loaded) return <LoadingMembers />;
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

function LoadingMembers() {
  return <PageSkeleton label="Loading members" sections={SIX_ROWS} />;
}

interface ListChoice {
  status: StatusFilter;
  search: string;
  sort: RosterSort;
}

function useRoster(guildId: string, { status, search, sort }: ListChoice) {
  const { sortKey, sortDirection } = sort;
  const queryKey = ['vantor', 'roster', guildId, status, search, sort.value];
  const list = useConvexCursorInfiniteQuery({
    query: memberDirectoryPage,
    queryKey,
    initialPageParam: INITIAL_CURSOR,
    getPageArgs: (cursor) => ({
      guildId,
      status,
      ...(search && { searchQuery: search }),
      sortKey,
      sortDirection,
      paginationOpts: {
        cursor,
        numItems: cursor === INITIAL_CURSOR ? FIRST_PAGE_SIZE : NEXT_PAGE_SIZE,
      },
    }),
    getNextPageParam: ({ isDone, continueCursor }) => (isDone ? undefined : continueCursor),
  });
  // Until another list is there, the former one stays on screen, and stays what it was.
  const key = queryKey.join('\n');
  const [shownKey, setShownKey] = useState(key);
  if (!list.isPlaceholderData && shownKey !== key) setShownKey(key);
  return {
    key: shownKey,
    members: memberDirectoryEntries(list.data?.pages),
    loading: list.isPending || list.isPlaceholderData,
    failed: list.isError && !list.data,
    hasMore: list.hasNextPage && !list.isPlaceholderData,
    loadingMore: list.isFetchingNextPage,
    loadMore: () => void list.fetchNextPage(),
    reload: () => void list.refetch(),
  };
}

type Roster = ReturnType<typeof useRoster>;

type GuildRosterProps = { guildId: string; guildName: string; viewerCharacterId: string };

function GuildRoster({ guildId, guildName, viewerCharacterId }: GuildRosterProps) {
  const [status, setStatus] = useState<StatusFilter>('all');
  const [search, setSearch] = useState('');
  const [sort, setSort] = useState<RosterSort>(ROSTER_SORTS[0]);
  const counts = statusCounts(useLiveQuery(getStatusCounts, { guildId }).data);
  const roster = useRoster(guildId, { status, search, sort });
  const { members } = roster;
  const hasItemLevels = members.some(({ itemLevel }) => itemLevel !== null);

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
      {members.length > 0 ? (
        <Members
          guildId={guildId}
          guildName={guildName}
          viewerCharacterId={viewerCharacterId}
          roster={roster}
          count={search ? null : (counts?.[status] ?? members.length)}
        />
      ) : (
        <NoMembers
          roster={roster}
          guildName={guildName || 'your guild'}
          status={status}
          search={search}
          onClearSearch={() => setSearch('')}
        />
      )}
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
  const { members, hasMore, loadingMore, loadMore } = roster;
  const { can } = useGuildPermissions(guildId);
  const classes = useGameClasses(members[0]?.gameSlug);
  const { shownId, choose } = useShownEntry(
    members.map(({ membershipId }) => membershipId),
    { list: roster.key },
  );
  const shown = members.find(({ membershipId }) => membershipId === shownId);
  return (
    <ListDetail
      detailLabel="Member"
      detailKey={shownId}
      listClassName="flex flex-col gap-4"
      list={
        <>
          <TipArea>
            <Section title="Members" badge={count !== null && <StatusBadge>{count}</StatusBadge>}>
              {members.map((entry) => (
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

type NoMembersProps = {
  roster: Roster;
  guildName: string;
  status: StatusFilter;
  search: string;
  onClearSearch: () => void;
};

function NoMembers(props: NoMembersProps) {
  const { loading, failed, reload } = props.roster;
  if (failed) {
    return <LoadFailure title="Couldn't load members" onRetry={reload} />;
  }
  return loading ? <LoadingMembers /> : <EmptyRoster {...props} />;
}

function EmptyRoster({ roster, guildName, status, search, onClearSearch }: NoMembersProps) {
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
          : `Nobody in ${guildName} matches "${search}".`}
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
