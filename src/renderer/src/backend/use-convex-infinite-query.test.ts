import { ConvexReactClient } from 'convex/react';
import { makeFunctionReference } from 'convex/server';
import { ConvexError } from 'convex/values';
import { startWorld, type World } from 'stand-ins/backend/start-world';
import { notifications } from 'stand-ins/backend/world/notifications';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { WebSocket } from 'ws';
import { convexFunctionName } from '@/lib/convex-function-reference';
import {
  convexFilterScope,
  isStaleCursorError,
  pageRestartingStaleCursor,
  subscribeToConvexInfinitePageChanges,
} from './use-convex-infinite-query';

interface Page {
  page: { id: string }[];
  isDone: boolean;
  continueCursor: string;
}

const inbox = makeFunctionReference<'query', Record<string, unknown>, Page>(
  'notifications/inbox:list',
);

let local: World;
let client: ConvexReactClient;

beforeEach(async () => {
  local = await startWorld();
  client = new ConvexReactClient(local.url, {
    webSocketConstructor: WebSocket as never,
    logger: false,
  });
  client.setAuth(async () => local.world.tokenFor('mira'));
  return async () => {
    await client.close();
    await local.stop();
  };
});

const args = (cursor: string | null, id?: number) => ({
  paginationOpts: { cursor, numItems: 3, ...(id && { id }) },
});

const second = (page: Page) => args(page.continueCursor);

test('tells once of a page that changed, and never of one that stayed as it was read', async () => {
  const pages = [await client.query(inbox, args(null))];
  pages.push(await client.query(inbox, second(pages[0]!)));
  const onChange = vi.fn();
  const watches = [args(null), second(pages[0]!)].map((page) => client.watchQuery(inbox, page));
  onTestFinished(subscribeToConvexInfinitePageChanges(watches, pages, onChange));

  await client.query(inbox, second(pages[1]!));
  expect(onChange).not.toHaveBeenCalled();
  local.world.table(notifications).update(pages[1]!.page[0]!.id, { readAt: 1 });
  await vi.waitFor(() => expect(onChange).toHaveBeenCalledOnce());
});

test('tells of a change that came before the watch, and of its undoing', async () => {
  const before = await client.query(inbox, args(null));
  const table = local.world.table(notifications);
  const changed = table.get(before.page[0]!.id)!;
  const watch = client.watchQuery(inbox, args(null));
  onTestFinished(watch.onUpdate(() => {}));
  table.update(changed.id, { readAt: 1 });
  await vi.waitFor(() => expect(watch.localQueryResult()).not.toEqual(before));

  const onChange = vi.fn();
  onTestFinished(subscribeToConvexInfinitePageChanges([watch], [before], onChange));
  expect(onChange).toHaveBeenCalledOnce();
  table.update(changed.id, { readAt: changed.readAt });
  await vi.waitFor(() => expect(onChange).toHaveBeenCalledTimes(2));
});

async function staleCursor() {
  const table = local.world.table(notifications);
  const { page, continueCursor } = await client.query(inbox, args(null));
  for (const { id } of page) table.remove(id);
  return continueCursor;
}

test('reads a first page again when its cursor is stale, and fails with any later one', async () => {
  const cursor = await staleCursor();
  const steps: string[] = [];
  const read = (isFirstPage: boolean) => {
    let id = 0;
    return pageRestartingStaleCursor(
      () => {
        steps.push(`read ${id}`);
        return client.query(inbox, args(id > 0 ? null : cursor, id));
      },
      { isFirstPage, renew: () => void id++, restart: () => steps.push('restart') },
    );
  };
  await expect(read(true)).resolves.toMatchObject({ isDone: false });
  expect(steps).toEqual(['read 0', 'read 1']);

  steps.length = 0;
  await expect(read(false)).rejects.toSatisfy(isStaleCursorError);
  await vi.waitFor(() => expect(steps).toEqual(['read 0', 'restart']));
});

test.each([
  [new ConvexError({ paginationError: 'InvalidCursor' }), true],
  [new Error('[Request 1] Server Error: InvalidCursor'), true],
  [new ConvexError({ paginationError: 'TooManyRows' }), false],
  [new ConvexError('gone'), false],
  ['InvalidCursor', false],
])('%o is a stale cursor: %s', (error, stale) => {
  expect(isStaleCursorError(error)).toBe(stale);
});

test('the scope of a list is whose it is, not how it is shown', () => {
  const scope = (changed: object, key?: string) =>
    convexFilterScope('quests:list', { guildId: 'a', search: 'x', ...changed }, key);
  expect(scope({ status: 'open', paginationOpts: { cursor: null } })).toBe(scope({ search: 'y' }));
  expect(scope({ filter: { season: 1, by: 'me' } })).toBe(scope({ filter: { by: 'me' } }));
  expect(scope({ filters: [{ role: 'tank', by: 'me' }] })).toBe(scope({ filters: [{ by: 'me' }] }));
  const others = [scope({}), scope({ guildId: 'b' }), scope({ filter: {} }), scope({}, 'mine')];
  expect(new Set(others).size).toBe(4);
});

test('a function is known by its name', () => {
  expect(convexFunctionName(inbox)).toBe('notifications/inbox:list');
  expect(convexFunctionName('quests:list')).toBe('quests:list');
  for (const nameless of ['', {}]) {
    expect(() => convexFunctionName(nameless as never)).toThrow('with a name.');
  }
});
