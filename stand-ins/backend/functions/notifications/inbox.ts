/*
 * Lists the user's notifications, newest first, counts the unread ones and marks them read. A null
 * readAt is what unread means throughout, so setting it takes a row out of the count.
 */
import { z } from 'zod';
import { mutation, pageArgs, query } from '../../define';
import { notifications } from '../../world/notifications';

export const list = query({
  args: { paginationOpts: pageArgs },
  handler(ctx, { paginationOpts }) {
    const rows = ctx
      .table(notifications)
      .where({ accountId: ctx.user.id })
      .sort((one, other) => other.createdAt - one.createdAt);
    // Takes accountId off each row before it goes out.
    return ctx.page(rows, paginationOpts, ({ accountId: _, ...notification }) => notification);
  },
});

export const unread = query({
  handler: (ctx) => ({
    count: ctx.table(notifications).where({ accountId: ctx.user.id, readAt: null }).length,
  }),
});

export const markOneRead = mutation({
  args: { notificationId: z.string() },
  handler(ctx, { notificationId }) {
    const found = ctx.table(notifications).get(notificationId);
    // Unknown ids, other accounts' notifications and ones already read end quietly, so a repeated
    // call keeps the first readAt.
    if (found?.accountId !== ctx.user.id || found.readAt !== null) return;
    ctx.table(notifications).update(notificationId, { readAt: ctx.now });
  },
});

export const markAllRead = mutation({
  handler(ctx) {
    const table = ctx.table(notifications);
    for (const { id } of table.where({ accountId: ctx.user.id, readAt: null })) {
      table.update(id, { readAt: ctx.now });
    }
  },
});
