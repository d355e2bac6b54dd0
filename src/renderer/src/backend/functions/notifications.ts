import type { InboxNotification } from '@/shared/overlay/overlay-alerts';
import { maybe, number, optional, or, pageOf, record, text } from '@/shared/readers';
import { order, question } from '../door';

const notification = record<InboxNotification>({
  id: text,
  category: or(text, 'system'),
  kind: or(text, ''),
  title: or(text, ''),
  body: or(text, ''),
  createdAt: number,
  readAt: maybe(number),
  destination: or(
    record<InboxNotification['destination']>({
      kind: or(text, ''),
      activityId: optional(text),
      auctionId: optional(text),
      lootRollId: optional(text),
      guildId: optional(text),
      page: optional(text),
    }),
    { kind: '' },
  ),
  scope: or(
    record<InboxNotification['scope']>({
      characterId: optional(text),
      characterName: optional(text),
      guildName: optional(text),
    }),
    {},
  ),
});

export const inbox = {
  list: question<{ paginationOpts: { numItems: number; cursor: string | null } }>(
    'notifications/inbox:list',
  ).answers(pageOf(notification)),

  unread: question('notifications/inbox:unread').answers(record({ count: or(number, 0) })),

  markOneRead: order<{ notificationId: string }>('notifications/inbox:markOneRead'),

  markAllRead: order('notifications/inbox:markAllRead'),
};
