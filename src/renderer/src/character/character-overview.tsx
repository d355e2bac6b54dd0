import { ChevronRight, IdCard, ListChecks, TriangleAlert } from 'lucide-react';
import { characterGameFeatures } from '@/shared/game-features';
import type { Read } from '@/shared/readers';
import { records } from '../backend/functions/characters';
import { useAnswer } from '../backend/use-answer';
import { belowTarget } from '../player/attendance';
import type { CharacterPage } from '../player/character-pages';
import { type FollowedCharacter, useFollowedCharacter } from '../player/followed-character';
import { attendanceQueryNow } from '../player/use-player-dashboard';
import { cn } from '../ui/cn';
import { ContentRow } from '../ui/content-row';
import { Button } from '../ui/flat/button';
import { SectionSkeleton, Skeleton, TilesSkeleton } from '../ui/flat/skeleton';
import { LoadFailure } from '../ui/load-failure';
import { Notice } from '../ui/notice';
import { Section } from '../ui/section';
import { CharacterGlance } from './character-glance';
import { HistoryEventRows, type OpenLoot } from './history-event-row';
import { attendancePercentage, metricValue, signedAmount } from './metric-format';
import { itemCount } from './record-pages';

type OpenPage = (page: CharacterPage | 'details') => void;

interface CharacterOverviewProps {
  onOpenPage: OpenPage;
  onOpenLoot: OpenLoot;
}

/** The followed character on one screen, and the way into its records. */
export function CharacterOverview(props: CharacterOverviewProps) {
  const followed = useFollowedCharacter();
  if (followed) return <Overview key={followed.characterId} followed={followed} {...props} />;
  return (
    <Notice icon={<IdCard className="size-5" />} title="No character to show">
      Follow a character in an active guild from the menu.
    </Notice>
  );
}

function Overview({
  followed,
  onOpenPage,
  onOpenLoot,
}: CharacterOverviewProps & { followed: FollowedCharacter }) {
  const { characterId } = followed;
  const overview = useAnswer(
    records.overview,
    { characterId, now: attendanceQueryNow() },
    // A new hour is no reason to take the page away.
    { keepFormer: true },
  );
  const wishlist = useAnswer(records.wishlist, {
    characterId,
    includePending: true,
    limit: 1,
    page: 1,
  });
  if (!overview.known && overview.failed) {
    return <LoadFailure title="Couldn't load your character" />;
  }
  if (!overview.known || !(wishlist.known || wishlist.failed)) return <OverviewSkeleton />;

  const { identity, attendance, metrics, primaryMetricChange30Days, recentHistory } =
    overview.value;
  const [metric] = metrics;
  const { attended, total, attendanceTargetPercentage: target } = attendance;
  return (
    <div className="flex flex-col gap-6">
      {followed.gameSlug === 'wow-forever' ? (
        <CharacterGlance followed={followed} onOpen={() => onOpenPage('details')} />
      ) : (
        <Section title="Profile">
          <ContentRow
            icon={<IdCard className="size-5" />}
            title={identity.characterName}
            detail={`${identity.guildName} · ${identity.gameName}`}
            onOpen={
              characterGameFeatures(followed.gameSlug).guides
                ? () => onOpenPage('details')
                : undefined
            }
          />
        </Section>
      )}
      <Section title="Your progress">
        <div className="flex divide-x divide-border">
          <ProgressTile
            label="Attendance"
            value={attendancePercentage(attendance)}
            hint={`${attended} of ${total} · target ${target}%`}
            color={belowTarget(attendance) ? 'text-destructive' : undefined}
            onOpen={() => onOpenPage('attendance')}
          />
          {metric && (
            <ProgressTile
              label={metric.name}
              value={metricValue(metric, metric.balance)}
              hint={
                primaryMetricChange30Days
                  ? `${signedAmount(primaryMetricChange30Days)} recently`
                  : 'No recent change'
              }
              onOpen={() => onOpenPage('rewards')}
            />
          )}
        </div>
      </Section>
      <Section title="Wishlist">
        <WishlistRow wishlist={wishlist.value} onOpen={() => onOpenPage('wishlist')} />
      </Section>
      <Section
        title="Recent history"
        action={
          <Button variant="ghost" size="sm" className="-mr-3" onClick={() => onOpenPage('history')}>
            See all
          </Button>
        }
      >
        <HistoryEventRows
          events={recentHistory}
          empty="Attendance, rewards and loot will show up here."
          onOpenLoot={onOpenLoot}
        />
      </Section>
    </div>
  );
}

interface ProgressTileProps {
  label: string;
  value: string;
  hint: string;
  color?: 'text-destructive';
  onOpen: () => void;
}

/** One figure, and the way to what it is made of. */
export function ProgressTile({ label, value, hint, color, onOpen }: ProgressTileProps) {
  return (
    <button
      type="button"
      className="flex min-w-0 flex-1 flex-col px-4 py-3 text-left -outline-offset-2 transition-colors hover:bg-control-hover/60"
      onClick={onOpen}
    >
      <span className="flex w-full items-center gap-2 text-faint text-xs">
        <span className="min-w-0 flex-1 truncate">{label}</span>
        <ChevronRight aria-hidden className="size-4 shrink-0" />
      </span>
      <span className={cn('max-w-full truncate font-semibold text-2xl tabular-nums', color)}>
        {value}
      </span>
      <span className="max-w-full truncate text-faint text-xs">{hint}</span>
    </button>
  );
}

interface WishlistRowProps {
  /** Missing when it couldn't be read. */
  wishlist: Read<typeof records.wishlist.read> | undefined;
  onOpen: () => void;
}

function WishlistRow({ wishlist, onOpen }: WishlistRowProps) {
  if (!wishlist) {
    return (
      <ContentRow
        tone="warning"
        icon={<TriangleAlert className="size-5" />}
        title="Your wishlist"
        detail="Couldn't load your wishlist"
        onOpen={onOpen}
      />
    );
  }
  const { total, pendingApprovals } = wishlist;
  const pending = pendingApprovals.length;
  const counts = [itemCount(total), pending > 0 && `${pending} pending`];
  return (
    <ContentRow
      tone="info"
      icon={<ListChecks className="size-5" />}
      title={total > 0 ? 'Your wishlist' : 'No wishlist yet'}
      detail={total > 0 ? counts.filter(Boolean).join(' · ') : 'Build your wishlist on Brevane'}
      onOpen={onOpen}
    />
  );
}

function OverviewSkeleton() {
  return (
    <div role="status" aria-label="Loading your character" className="flex flex-col gap-6">
      <div className="flex flex-col gap-2.5">
        <Skeleton className="h-4 w-28" />
        <TilesSkeleton />
      </div>
      <SectionSkeleton rows={1} />
      <SectionSkeleton rows={3} />
    </div>
  );
}
