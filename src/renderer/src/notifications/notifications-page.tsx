import { keepPreviousData, useInfiniteQuery } from '@tanstack/react-query';
import { BellOff, TriangleAlert } from 'lucide-react';
import { useState } from 'react';
import { backendNow } from '@/shared/clock';
import {
  type InboxNotification,
  isCraftingPage,
  notificationContext,
} from '@/shared/overlay/overlay-alerts';
import { ask, send } from '../backend/door';
import type { LootKind } from '../backend/functions/loot';
import { inbox } from '../backend/functions/notifications';
import { useAnswer } from '../backend/use-answer';
import { cn } from '../ui/cn';
import { Button } from '../ui/flat/button';
import { PageSkeleton } from '../ui/flat/skeleton';
import { IconTile } from '../ui/icon-tile';
import { LoadMore } from '../ui/load-more';
import { Notice } from '../ui/notice';
import { Panel } from '../ui/section';
import { timeAgo } from '../ui/time';
import { alertCategoryIcon } from './alert-category-icon';
import { markNotificationRead } from './system-alerts';

const PAGE_SIZE = 24;

const pageArgs = (cursor: string | null) => ({
  paginationOpts: { numItems: PAGE_SIZE, cursor },
});

export function useUnreadNotifications(): number {
  return useAnswer(inbox.unread, {}).value?.count ?? 0;
}

/** The newest notifications, kept live, and the older ones as they were when they were asked for. */
export function useInbox() {
  const [wantsOlder, setWantsOlder] = useState(false);
  const newest = useAnswer(inbox.list, pageArgs(null));
  const olderCursor = newest.value?.next ?? null;
  const older = useInfiniteQuery({
    queryKey: ['vantor', 'notifications-older', olderCursor],
    enabled: wantsOlder && olderCursor !== null,
    initialPageParam: olderCursor,
    queryFn: ({ pageParam }) => ask(inbox.list, pageArgs(pageParam)),
    getNextPageParam: (last) => last.next,
    staleTime: Number.POSITIVE_INFINITY,
    // They aren't live: a page that is opened again begins with the newest.
    gcTime: 0,
    // A new notification moves the place where the older ones begin.
    placeholderData: olderCursor ? keepPreviousData : undefined,
  });

  const notifications = new Map<string, InboxNotification>();
  for (const page of [newest.value, ...(older.data?.pages ?? [])]) {
    for (const notification of page?.rows ?? []) {
      if (!notifications.has(notification.id)) notifications.set(notification.id, notification);
    }
  }
  return {
    notifications: [...notifications.values()],
    loading: !newest.known && !newest.failed,
    failed: !newest.known && newest.failed,
    hasMore: wantsOlder && older.data ? older.hasNextPage : olderCursor !== null,
    loadingMore: older.isFetching,
    loadMore() {
      if (!wantsOlder) setWantsOlder(true);
      else void older.fetchNextPage();
    },
  };
}

interface NotificationsPageProps {
  onOpenActivity: (activityId: string) => void;
  /** The guild may be another than the followed character's. */
  onOpenLoot: (kind: LootKind, id: string, guildId?: string) => void;
  onOpenCraftingRequests: (guildId: string) => void;
}

export function NotificationsPage({
  onOpenActivity,
  onOpenLoot,
  onOpenCraftingRequests,
}: NotificationsPageProps) {
  const { notifications, loading, failed, ...older } = useInbox();
  const unread = useUnreadNotifications();
  const now = backendNow();

  function open({ id, readAt, destination }: InboxNotification) {
    if (readAt === null) markNotificationRead(id);
    const { activityId, auctionId, lootRollId, guildId } = destination;
    if (activityId) onOpenActivity(activityId);
    else if (auctionId) onOpenLoot('auction', auctionId, guildId);
    else if (lootRollId) onOpenLoot('roll', lootRollId, guildId);
    else if (guildId && isCraftingPage(destination)) onOpenCraftingRequests(guildId);
  }

  if (loading) return <PageSkeleton label="Loading notifications" sections={[6]} />;
  if (failed) {
    return (
      <Notice
        tone="warning"
        icon={<TriangleAlert className="size-5" />}
        title="Couldn't load your notifications"
      >
        They show up here as soon as your guild data answers again.
      </Notice>
    );
  }
  if (notifications.length === 0) {
    return (
      <Notice tone="success" icon={<BellOff className="size-5" />} title="You're all caught up">
        New activity, loot and guild updates will show up here.
      </Notice>
    );
  }
  return (
    <div className="flex max-w-190 flex-col gap-3">
      {unread > 0 && (
        <div className="flex h-8 items-center justify-between gap-3">
          <p className="text-muted text-xs">{unread} unread</p>
          <Button
            size="sm"
            variant="ghost"
            className="-mr-2"
            onClick={() => void send(inbox.markAllRead, {}).catch(() => {})}
          >
            Mark all as read
          </Button>
        </div>
      )}
      <Panel>
        {notifications.map((notification) => (
          <NotificationRow
            key={notification.id}
            notification={notification}
            now={now}
            onOpen={() => open(notification)}
          />
        ))}
      </Panel>
      <LoadMore hasMore={older.hasMore} loading={older.loadingMore} onLoadMore={older.loadMore} />
    </div>
  );
}

interface NotificationRowProps {
  notification: InboxNotification;
  now: number;
  onOpen: () => void;
}

function NotificationRow({ notification, now, onOpen }: NotificationRowProps) {
  const { title, body, createdAt, readAt } = notification;
  const { Icon, tone } = alertCategoryIcon(notification);
  const context = notificationContext(notification);
  const unread = readAt === null;
  return (
    <button
      type="button"
      className="flex w-full items-start gap-3 px-3.5 py-3 text-left -outline-offset-2 transition-colors [contain-intrinsic-height:auto_76px] [content-visibility:auto] hover:bg-control-hover/60"
      onClick={onOpen}
    >
      <IconTile tone={tone}>
        <Icon className="size-4.5" />
      </IconTile>
      <span className="min-w-0 flex-1">
        <span className="flex items-baseline gap-3">
          <span
            className={cn(
              'min-w-0 flex-1 truncate text-sm',
              unread ? 'font-bold' : 'font-medium text-muted',
            )}
          >
            {title}
          </span>
          <span className="shrink-0 text-faint text-xs">{timeAgo(createdAt, now)}</span>
        </span>
        <span className="line-clamp-2 text-muted text-xs">{body}</span>
        {context && !body.includes(context) && (
          <span className="block truncate text-faint text-xs">{context}</span>
        )}
      </span>
      <span className="mt-1.5 flex w-2 shrink-0 justify-end">
        {unread && (
          <span className="size-2 rounded-full bg-primary">
            <span className="sr-only">Unread</span>
          </span>
        )}
      </span>
    </button>
  );
}
