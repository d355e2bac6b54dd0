import { makeFunctionReference } from 'convex/server';
import type { InboxNotification } from '@/shared/overlay/overlay-alerts';

type NoArgs = Record<string, never>;

export const dashboardShell = makeFunctionReference<'query', NoArgs>(
  'playerDashboard:dashboardShell',
);

export const inboxList = makeFunctionReference<
  'query',
  { paginationOpts: { numItems: number; cursor: string | null } },
  { page: InboxNotification[]; isDone: boolean; continueCursor: string }
>('notifications/inbox:list');

export const markOneRead = makeFunctionReference<'mutation', { notificationId: string }>(
  'notifications/inbox:markOneRead',
);
