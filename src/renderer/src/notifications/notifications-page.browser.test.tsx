import { notifications } from 'stand-ins/backend/world/notifications';
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import type { InboxNotification } from '@/shared/overlay/overlay-alerts';
import { openPageBackend } from '../../../../tests/support/page-backend';
import '../ui/ui.css';
import { NotificationsPage } from './notifications-page';

const HOUR = 3_600_000;

/** An inbox of numbered notifications, the newest first. */
async function showInbox(
  count: number,
  first: Partial<InboxNotification> = {},
  backend = openPageBackend(),
) {
  const table = backend.table(notifications);
  for (const { id } of table.all()) table.remove(id);
  const add = (number: number, fields: Partial<InboxNotification> = {}) =>
    table.insert({
      id: `n${number}`,
      accountId: 'mira',
      // Unknown to this version, though every object has it.
      category: 'constructor',
      kind: 'news',
      title: `Notice ${number}`,
      body: 'Read me.',
      createdAt: Date.now() - number * HOUR,
      readAt: 1,
      destination: { kind: 'guild_page' },
      scope: {},
      ...fields,
    });
  for (let number = 1; number <= count; number += 1) add(number, number === 1 ? first : {});
  const open = {
    onOpenActivity: vi.fn(),
    onOpenLoot: vi.fn(),
    onOpenCraftingRequests: vi.fn(),
  };
  const inbox = backend.around(<NotificationsPage {...open} />);
  const { unmount } = await render(inbox);
  async function reopen() {
    await unmount();
    await render(inbox);
  }
  return { backend, add, reopen, ...open };
}

const rows = () => page.getByRole('button', { name: /^Notice/ });
const more = () => page.getByRole('button', { name: 'Show more' });

test('older notifications come a page at a time, and new ones by themselves', async () => {
  const { add, reopen } = await showInbox(50);
  await expect.element(rows().nth(23)).toBeVisible();
  expect(rows().all()).toHaveLength(24);
  await more().click();
  await expect.poll(() => rows().all().length).toBe(48);
  await more().click();
  await expect.poll(() => rows().all().length).toBe(50);
  await expect.element(more()).not.toBeInTheDocument();

  add(0);
  await expect.element(rows().first()).toHaveTextContent('Notice 0');
  expect(
    new Set(
      rows()
        .all()
        .map((row) => row.element().textContent),
    ).size,
  ).toBe(rows().all().length);

  await reopen();
  await expect.poll(() => rows().all().length).toBe(24);
  await more().click();
  await expect.poll(() => rows().all().length).toBe(48);
});

test('an inbox that fits on one page offers no more', async () => {
  await showInbox(24);
  await expect.element(rows().nth(23)).toBeVisible();
  await expect.element(more()).not.toBeInTheDocument();
});

test.each([
  [{ kind: 'x', activityId: 'a1', guildId: 'g1' }, 'onOpenActivity', ['a1']],
  [{ kind: 'auction', auctionId: 'b1', guildId: 'g1' }, 'onOpenLoot', ['auction', 'b1', 'g1']],
  [{ kind: 'loot_roll', lootRollId: 'c1' }, 'onOpenLoot', ['roll', 'c1', undefined]],
  [{ kind: 'guild_page', page: 'crafting', guildId: 'g1' }, 'onOpenCraftingRequests', ['g1']],
  [{ kind: 'guild_page', page: 'crafting' }, null, []],
] as const)('opening %j marks it read and leads there', async (destination, opened, args) => {
  const inbox = await showInbox(1, { readAt: null, destination });
  const row = page.getByRole('button', { name: /Notice 1.*Unread/ });
  await expect.element(page.getByText('1 unread')).toBeVisible();
  // The way there doesn't wait for the backend.
  const recover = inbox.backend.fail('notifications/inbox:markOneRead');
  await row.click();
  for (const name of ['onOpenActivity', 'onOpenLoot', 'onOpenCraftingRequests'] as const) {
    expect(inbox[name].mock.calls).toEqual(name === opened ? [args] : []);
  }
  recover();
  await row.click();
  await expect.element(row).not.toBeInTheDocument();
  await expect.element(page.getByText('1 unread')).not.toBeInTheDocument();
  await rows().click();
  expect(inbox.backend.sent).toHaveLength(2);
});

test('all of them are read at once', async () => {
  const { add } = await showInbox(1, { readAt: null });
  add(2, { readAt: null });
  await expect.element(page.getByText('2 unread')).toBeVisible();
  await page.getByRole('button', { name: 'Mark all as read' }).click();
  await expect.element(page.getByText('2 unread')).not.toBeInTheDocument();
});

test('a notification names its character unless its text does', async () => {
  const scope = { characterName: 'Miravel', guildName: 'Ashen Lanterns' };
  const { add } = await showInbox(1, { scope });
  await expect.element(rows().first()).toHaveTextContent('Read me.Miravel · Ashen Lanterns');
  add(0, { scope, body: 'For Miravel · Ashen Lanterns.' });
  await expect.element(rows().first()).toHaveTextContent(/Lanterns\.$/);
});

test('an inbox that could not load is not an empty one', async () => {
  const backend = openPageBackend();
  const recover = backend.fail('notifications/inbox:list');
  await showInbox(0, {}, backend);
  await expect.element(page.getByText("Couldn't load your notifications")).toBeVisible();
  recover();
  await expect.element(page.getByText("You're all caught up")).toBeVisible();
});
