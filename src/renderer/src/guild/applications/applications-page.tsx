import { Inbox as InboxIcon, Search, Users } from 'lucide-react';
import { useState } from 'react';
import { refusalCode, refusalMessage } from '@/lib/error-message-utils';
import { Awaiting } from '../../backend/awaiting';
import { useFollowedCharacter } from '../../player/followed-character';
import { useGuildPermissions } from '../../player/use-guild-permissions';
import { CharacterAvatar } from '../../ui/character-avatar';
import { cn } from '../../ui/cn';
import { ContentRow } from '../../ui/content-row';
import { DataTableSearchField } from '../../ui/data-table-workspace';
import { Button } from '../../ui/flat/button';
import { useNowMinute } from '../../ui/hooks/use-now';
import { useShownEntry } from '../../ui/hooks/use-shown-entry';
import { FillPage, ListDetail } from '../../ui/list-detail';
import { LoadMore } from '../../ui/load-more';
import { Notice } from '../../ui/notice';
import { Section } from '../../ui/section';
import { SegmentedControl } from '../../ui/segmented-control';
import { StatusBadge } from '../../ui/status-badge';
import { timeAgo } from '../../ui/time';
import { ApplicationDetail } from './application-detail';
import { APPLICATION_STATUS, type ApplicationSummary, summary } from './application-records';
import { RecruitmentStrip } from './recruitment-strip';
import {
  type Inbox,
  STATUS_FILTERS,
  type StatusFilter,
  useInbox,
  useRecruitmentModule,
} from './use-applications-inbox';

const SEARCH_LIMIT = 100;
const FIVE_ROWS = [5];

export function ApplicationsPage() {
  const character = useFollowedCharacter();
  return (
    <FillPage className="gap-5">
      {character ? (
        <GuildApplications key={character.guildId} guildId={character.guildId} />
      ) : (
        <Notice icon={<Users className="size-5" />} title="No guild to recruit for">
          Follow a character in an active guild from the menu.
        </Notice>
      )}
    </FillPage>
  );
}

export function GuildApplications({ guildId }: { guildId: string }) {
  const { can } = useGuildPermissions(guildId);
  const moduleOn = useRecruitmentModule(guildId);
  const [filter, setFilter] = useState<StatusFilter>('pending');
  const [search, setSearch] = useState('');
  const inbox = useInbox(guildId, filter, search.trim());
  const { shownId, choose, leave } = useShownEntry(inbox.value?.map(({ id }) => id) ?? [], {
    keepChosen: true,
    list: inbox.list,
  });

  function changeFilter(next: StatusFilter) {
    setFilter(next);
    choose(null);
  }
  function changeSearch(next: string) {
    setSearch(next);
    choose(null);
  }

  if (!inbox.known && refusalCode(inbox.cause) === 'FORBIDDEN') {
    return (
      <Notice icon={<Users className="size-5" />} title="Applications are for officers">
        {refusalMessage(inbox.cause) ?? 'Something went wrong.'}
      </Notice>
    );
  }
  return (
    <>
      <RecruitmentStrip
        guildId={guildId}
        canChange={can('manage_guild', 'manage_settings')}
        moduleOn={moduleOn}
      />
      <div className="flex flex-wrap items-center gap-3">
        <SegmentedControl
          label="Application status"
          value={filter}
          options={STATUS_FILTERS}
          onChange={changeFilter}
        />
        <DataTableSearchField
          value={search}
          placeholder="Search applicants"
          maxLength={SEARCH_LIMIT}
          containerClassName="min-w-48 max-w-72 flex-1"
          onValueChange={changeSearch}
        />
      </div>
      <InboxBody
        guildId={guildId}
        inbox={inbox}
        filter={filter}
        search={search.trim()}
        shownId={shownId}
        canReview={can('manage_applications', 'review_applications')}
        canDelete={can('manage_applications', 'delete_applications')}
        recruitmentOn={moduleOn !== false}
        onChoose={choose}
        onLeave={leave}
        onClearSearch={() => changeSearch('')}
        onShowAll={() => changeFilter('all')}
      />
    </>
  );
}

interface InboxBodyProps {
  guildId: string;
  inbox: Inbox;
  filter: StatusFilter;
  search: string;
  shownId: string | null;
  canReview: boolean;
  canDelete: boolean;
  recruitmentOn: boolean;
  onChoose: (applicationId: string) => void;
  /** Goes back to the newest, unless another one was opened meanwhile. */
  onLeave: (applicationId: string) => void;
  onClearSearch: () => void;
  onShowAll: () => void;
}

function InboxBody(props: InboxBodyProps) {
  const { guildId, inbox, filter, shownId, onChoose, onLeave } = props;
  const { canReview, canDelete, recruitmentOn } = props;
  const now = useNowMinute();
  if (!inbox.known) {
    return (
      <Awaiting
        answer={inbox}
        label="Loading applications"
        sections={FIVE_ROWS}
        failure="Couldn't load applications"
        again
      />
    );
  }
  const empty = inbox.value.length === 0 && <EmptyInbox {...props} />;
  if (empty && !shownId) return empty;
  return (
    <ListDetail
      detailLabel="Application"
      detailKey={shownId}
      listClassName={cn('flex flex-col gap-4 transition-opacity', inbox.updating && 'opacity-60')}
      list={
        empty || (
          <>
            <Section
              title={filter === 'all' ? 'Applications' : APPLICATION_STATUS[filter].label}
              badge={<StatusBadge>{inbox.first?.totalCount}</StatusBadge>}
            >
              {inbox.value.map((application) => (
                <ApplicationRow
                  key={application.id}
                  application={summary(application)}
                  now={now}
                  filter={filter}
                  selected={application.id === shownId}
                  onOpen={() => onChoose(application.id)}
                />
              ))}
            </Section>
            <LoadMore
              hasMore={inbox.hasMore}
              loading={inbox.loadingMore}
              onLoadMore={inbox.loadMore}
            />
          </>
        )
      }
      detail={
        shownId && (
          // A colleague may decide meanwhile, and what is being written would be gone.
          <div className="contents" onInput={() => onChoose(shownId)}>
            <ApplicationDetail
              guildId={guildId}
              applicationId={shownId}
              canReview={canReview}
              canDelete={canDelete}
              recruitmentOn={recruitmentOn}
              onDeleted={() => onLeave(shownId)}
            />
          </div>
        )
      }
    />
  );
}

function EmptyInbox({ filter, search, onClearSearch, onShowAll }: InboxBodyProps) {
  if (search) {
    return (
      <Notice
        icon={<Search className="size-5" />}
        title={`No applicants match "${search}"`}
        action={
          <Button size="sm" onClick={onClearSearch}>
            Clear search
          </Button>
        }
      />
    );
  }
  if (filter !== 'all') {
    return (
      <Notice
        icon={<InboxIcon className="size-5" />}
        title={`No ${APPLICATION_STATUS[filter].label.toLowerCase()} applications`}
        action={
          <Button size="sm" onClick={onShowAll}>
            Show all
          </Button>
        }
      />
    );
  }
  return (
    <Notice icon={<InboxIcon className="size-5" />} title="No applications yet">
      When someone applies to join, their application shows up here.
    </Notice>
  );
}

interface ApplicationRowProps {
  application: ApplicationSummary;
  now: number;
  filter: StatusFilter;
  selected: boolean;
  onOpen: () => void;
}

function ApplicationRow({ application, now, filter, selected, onOpen }: ApplicationRowProps) {
  const { applicantName, characterName, characterClass, submittedAt } = application;
  return (
    <ContentRow
      icon={<CharacterAvatar name={applicantName} />}
      eyebrow={`Applied ${timeAgo(submittedAt, now).toLowerCase()}`}
      badge={statusBadge(application, filter)}
      title={applicantName}
      detail={[characterName, characterClass].filter(Boolean).join(' · ')}
      selected={selected}
      onOpen={onOpen}
    />
  );
}

/** The filter says the status already; a place on the waitlist is worth telling in any case. */
function statusBadge({ status, waitlistRank }: ApplicationSummary, filter: StatusFilter) {
  const { label, tone } = APPLICATION_STATUS[status];
  const rank = status === 'waitlisted' && waitlistRank ? `#${waitlistRank}` : null;
  const shown = [filter === 'all' && label, rank].filter(Boolean).join(' ');
  return shown && <StatusBadge tone={tone}>{shown}</StatusBadge>;
}
