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

test('tells once of a page that changed, and never of one that stayed as it was read', async () => {
  const first = await client.query(inbox, args(null));
  const second = await client.query(inbox, args(first.continueCursor));
  const onChange = vi.fn();
  onTestFinished(
    subscribeToConvexInfinitePageChanges(
      [client.watchQuery(inbox, args(null)), client.watchQuery(inbox, args(first.continueCursor))],
      [first, second] as never[],
      onChange,
    ),
  );
  await client.query(inbox, args(second.continueCursor));
  expect(onChange).not.toHaveBeenCalled();
  local.world.table(notifications).update(second.page[0]!.id, { readAt: 1 });
  await vi.waitFor(() => expect(onChange).toHaveBeenCalledOnce());
});
