import { ConvexReactClient } from 'convex/react';
import { makeFunctionReference } from 'convex/server';
import { startWorld } from 'stand-ins/backend/start-world';
import { accounts } from 'stand-ins/backend/world/accounts';
import { afterEach, expect, test, vi } from 'vitest';
import { WebSocket } from 'ws';
import { Offline, promptSocket, promptWrites, Unanswered } from './prompt-writes';

const follow = makeFunctionReference<'mutation', { characterId: string }>(
  'characters/following:follow',
);

const markAllRead = makeFunctionReference<'mutation'>('notifications/inbox:markAllRead');

const stops: (() => Promise<unknown>)[] = [];
afterEach(async () => {
  vi.restoreAllMocks();
  for (const stop of stops.splice(0).reverse()) await stop();
});

async function connect() {
  const { world, url, stop } = await startWorld();
  stops.push(stop);
  const client = promptWrites(
    new ConvexReactClient(url, {
      webSocketConstructor: promptSocket(WebSocket as unknown as typeof globalThis.WebSocket),
      unsavedChangesWarning: false,
      logger: false,
    }),
  );
  stops.push(() => client.close());
  client.setAuth(async () => world.tokenFor('mira'));
  await client.mutation(follow, { characterId: 'aion0' });
  const connected = (on: boolean) =>
    vi.waitFor(() => expect(client.connectionState().isWebSocketConnected).toBe(on), 10_000);
  const followed = () => world.table(accounts).get('mira')?.followedCharacterId;
  return { world, client, connected, followed };
}

test('what is ordered without a connection is refused, and never sent', async () => {
  const { world, client, connected, followed } = await connect();
  world.setOnline(false);
  await connected(false);
  await expect(client.mutation(follow, { characterId: 'wow0' })).rejects.toThrow(Offline);
  world.setOnline(true);
  await connected(true);
  await client.mutation(markAllRead, {});
  expect(followed()).toBe('aion0');
});

test.each([
  ['soon', performance, 0, 'wow0'],
  ['an hour later', performance, 3_600_000, 'aion0'],
  ['after an hour asleep', Date, 3_600_000, 'aion0'],
])(
  'what was on its way when the connection broke, back %s',
  async (_when, clock, passes, follows) => {
    const { world, client, connected, followed } = await connect();
    world.setOnline(false);
    // The client has yet to notice.
    const outcome = client.mutation(follow, { characterId: 'wow0' }).then(
      () => 'sent',
      (cause) => cause,
    );
    await connected(false);
    const { now } = clock;
    vi.spyOn(clock, 'now').mockImplementation(() => now.call(clock) + passes);
    world.setOnline(true);
    if (passes) expect(await outcome).toBeInstanceOf(Unanswered);
    else expect(await outcome).toBe('sent');
    expect(followed()).toBe(follows);
  },
);
