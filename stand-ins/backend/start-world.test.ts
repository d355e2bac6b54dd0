/*
 * Runs a whole local world and checks it through Convex's own clients, raw sockets and plain HTTP.
 * A fresh world starts before each test and stops after it; tests that need other options stop it
 * and start their own. Most go the same way: connect as an account, wait for the first answer,
 * change something by a mutation or straight in a table, then look at what the client was told.
 * They rest on the rows the world starts with, such as the account `mira`.
 */
import { ConvexClient, ConvexHttpClient } from 'convex/browser';
import { ConvexReactClient } from 'convex/react';
import { makeFunctionReference } from 'convex/server';
import { ConvexError } from 'convex/values';
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { WebSocket } from 'ws';
import { startWorld, type World, type WorldOptions } from './start-world';
import { activities } from './world/activities';
import { notifications } from './world/notifications';
import { MINUTE } from './world/time';

const preferences = makeFunctionReference<
  'query',
  Record<string, never>,
  { publishBossFights: boolean }
>('userPreferences:preferences');
const update = makeFunctionReference<'mutation', { publishBossFights: boolean }>(
  'userPreferences:update',
);
const shell = makeFunctionReference<
  'query',
  Record<string, never>,
  { activeCharacter: { name: string } } | null
>('playerDashboard:dashboardShell');
const follow = makeFunctionReference<'mutation', { characterId: string }>(
  'characters/following:follow',
);
const inbox = makeFunctionReference<
  'query',
  { paginationOpts: { cursor: string | null; numItems: number } },
  { page: { id: string }[]; isDone: boolean; continueCursor: string }
>('notifications/inbox:list');

/**
 * The world of the running test. `start` replaces it, so a test that calls `start` itself must
 * stop the earlier world first; `afterEach` stops only the latest.
 */
let local: World;

async function start(options?: WorldOptions) {
  local = await startWorld(options);
}

beforeEach(() => start());
afterEach(() => local.stop());

/**
 * The default reads `local` when a token is asked for, not when the client is made, so a spy put
 * on `tokenFor` later still sees the calls. `signedIn` records what the client reports about its
 * sign-in.
 */
function connect(fetchToken: () => string | null = () => local.world.tokenFor('mira')) {
  const client = new ConvexClient(local.url, { logger: false });
  onTestFinished(() => client.close());
  const signedIn = vi.fn<(state: boolean) => void>();
  client.setAuth(async () => fetchToken(), signedIn);
  return { client, signedIn };
}

test('a mutation settles after its own subscriber and others have its effect', async () => {
  const { client } = connect();
  const { client: other } = connect();
  const seen: boolean[] = [];
  const seenByOther: boolean[] = [];
  client.onUpdate(preferences, {}, (value) => seen.push(value.publishBossFights));
  other.onUpdate(preferences, {}, (value) => seenByOther.push(value.publishBossFights));
  // Both subscriptions must have their first answer before the change, or the lists could start
  // with the new value.
  await vi.waitFor(() => expect([seen, seenByOther]).toEqual([[true], [true]]));

  await client.mutation(update, { publishBossFights: false });
  // No waiting here: the mutation's promise must settle after its own client has shown the change.
  // The other client has no such promise and is waited for.
  expect(seen).toEqual([true, false]);
  await vi.waitFor(() => expect(seenByOther).toEqual([true, false]));
});

test('a change that a query never read leaves it alone', async () => {
  const { client } = connect();
  const seen = vi.fn();
  client.onUpdate(shell, {}, seen);
  await vi.waitFor(() => expect(seen).toHaveBeenCalledOnce());
  await client.mutation(update, { publishBossFights: false });
  // The mutation still brings this client a Transition, but one without changes for the query, so
  // the listener stays quiet. Following a character does touch what `shell` reads, and the count
  // goes to 2.
  expect(seen).toHaveBeenCalledOnce();
  await client.mutation(follow, { characterId: 'wow0' });
  expect(seen).toHaveBeenCalledTimes(2);
  expect(seen.mock.lastCall?.[0].guild).toEqual({ id: 'longway', name: 'The Long Way Home' });
});

test('the client for React pages watches, too', async () => {
  const client = new ConvexReactClient(local.url, {
    webSocketConstructor: WebSocket as never,
    logger: false,
  });
  onTestFinished(() => client.close());
  client.setAuth(async () => local.world.tokenFor('tamsin'));
  const watch = client.watchQuery(shell, {});
  // A watch subscribes once it has a listener, so even an empty one is needed for a result to
  // arrive.
  onTestFinished(watch.onUpdate(() => {}));
  await vi.waitFor(() => expect(watch.localQueryResult()?.activeCharacter.name).toBe('Tamsin'));
});

test('application errors keep their data on every road', async () => {
  const refused = { code: 'NOT_FOUND', message: 'You have no such character.' };
  const { client } = connect();
  // The rejection is turned into a value, so that its class and its data can both be checked.
  const failure = await client.mutation(follow, { characterId: 'aion5' }).catch((error) => error);
  expect(failure).toBeInstanceOf(ConvexError);
  expect(failure.data).toEqual(refused);

  const statuses: number[] = [];
  const http = new ConvexHttpClient(local.url, {
    auth: local.world.tokenFor('mira'),
    logger: false,
    // The client hides the HTTP status, so the wrapped `fetch` notes it on the way. The failed
    // mutation must give 560 and the query 200.
    fetch: async (...request) => {
      const response = await fetch(...request);
      statuses.push(response.status);
      return response;
    },
  });
  await expect(http.mutation(follow, { characterId: 'aion5' })).rejects.toMatchObject({
    data: refused,
  });
  await expect(http.query(preferences, {})).resolves.toEqual({ publishBossFights: true });
  expect(statuses).toEqual([560, 200]);
});

// Each row is a path, its arguments and a part of the expected message. The second has a dot in
// place of the colon, and its text stops before the closing quote, which leaves open how the name
// is shown.
test.each([
  ['quests:missing', {}, 'The backend has no function "quests:missing".'],
  ['userPreferences.preferences', {}, 'no function "userPreferences.preferences'],
  ['userPreferences:update', {}, 'is a mutation, not a query'],
  ['userPreferences:preferences', { extra: 1 }, 'Unrecognized key'],
])('a call of %s with %o says what is wrong', async (path, args, message) => {
  const http = new ConvexHttpClient(local.url, { auth: local.world.tokenFor('mira') });
  const call = http.query(makeFunctionReference<'query'>(path), args);
  await expect(call).rejects.toThrow(message);
});

test('a refused token makes the client fetch another one', async () => {
  // The header and signature come from one token and the payload from another. Since the signature
  // covers the payload as well, the mix must be refused though each part is genuine.
  const forged = () => {
    const [header, , signature] = local.world.tokenFor('mira').split('.');
    const payload = local.world.tokenFor('tamsin').split('.')[1];
    return `${header}.${payload}.${signature}`;
  };
  // Only the first fetch gives the forged token. The query must end up with the character of
  // `mira`, not of `tamsin`, whose payload was slipped in.
  const source = vi.fn(() => local.world.tokenFor('mira')).mockImplementationOnce(forged);
  const { client, signedIn } = connect(source);
  await expect(client.query(shell, {})).resolves.toMatchObject({
    activeCharacter: { name: 'Miravel' },
  });
  expect(source.mock.calls.length).toBeGreaterThan(1);
  expect(signedIn).toHaveBeenLastCalledWith(true);
});

test('an expired token is replaced before anything runs with it', async () => {
  let now = Date.now();
  // The clock is an option of the start, so the world from `beforeEach` has to make way for one
  // whose time the test can move.
  await local.stop();
  await start({ clock: () => now });
  const { client } = connect();
  const seen = vi.fn();
  client.onUpdate(preferences, {}, seen);
  await vi.waitFor(() => expect(seen).toHaveBeenCalledOnce());
  // The spy comes after the first sign-in, so any call it sees is for a replacement.
  const tokenFor = vi.spyOn(local.world, 'tokenFor');
  // Tokens last 900 seconds, a quarter of this hour, so the one in use is now long expired. Only
  // the world's clock moves; the client's doesn't.
  now += 60 * MINUTE;
  await client.mutation(update, { publishBossFights: false });
  expect(tokenFor).toHaveBeenCalled();
  expect(seen.mock.lastCall?.[0]).toEqual({ publishBossFights: false });
});

test('without a token the client reports that nobody is signed in', async () => {
  const { client, signedIn } = connect(() => null);
  await vi.waitFor(() => expect(signedIn).toHaveBeenLastCalledWith(false));
  // Nobody being signed in is a normal answer for `shell`, which gives null, but an error for
  // `preferences`.
  await expect(client.query(shell, {})).resolves.toBeNull();
  await expect(client.query(preferences, {})).rejects.toMatchObject({
    data: { code: 'UNAUTHORIZED' },
  });
});

test('a client that was cut off resumes its queries and sends open calls once', async () => {
  const { client } = connect();
  const seen: boolean[] = [];
  client.onUpdate(preferences, {}, (value) => seen.push(value.publishBossFights));
  await vi.waitFor(() => expect(seen).toEqual([true]));

  local.world.setOnline(false);
  await vi.waitFor(() => expect(client.connectionState().isWebSocketConnected).toBe(false));
  // Sent while the connection is down, so the call stays open in the client. It isn't awaited yet,
  // since it can't settle before the world is back.
  const call = client.mutation(update, { publishBossFights: false });
  // Shows that new connections fail too, not just that the old one was dropped.
  await expect(fetch(local.url)).rejects.toThrow();
  local.world.setOnline(true);
  await call;
  expect(seen.at(-1)).toBe(false);
});

test('a mutation whose answer was lost is not carried out again', async () => {
  const socket = () => new WebSocket(`${local.url.replace('http', 'ws')}/api/1.48.0/sync`);
  // Speaks the protocol by hand, because the same messages must go out twice over two connections.
  // Returns the mutation's response, or undefined if none came.
  const send = async (message: object[]) => {
    const connection = socket();
    onTestFinished(() => connection.close());
    await new Promise((resolve) => connection.once('open', resolve));
    const answers: { type: string; success?: boolean }[] = [];
    connection.on('message', (data) => answers.push(JSON.parse(String(data))));
    for (const part of message) connection.send(JSON.stringify(part));
    await vi.waitFor(() => expect(answers.at(-1)?.type).toBe('Transition'));
    return answers.find(({ type }) => type === 'MutationResponse');
  };
  const count = () => local.world.table(notifications).where({ readAt: null }).length;
  const value = local.world.tokenFor('mira');
  // The session id and the request id stay the same in both rounds, and by these two the server
  // knows the mutation again.
  const messages = [
    { type: 'Connect', sessionId: 'one', connectionCount: 0, clientTs: 0 },
    { type: 'Authenticate', tokenType: 'User', value, baseVersion: 0 },
    { type: 'Mutation', requestId: 0, udfPath: 'notifications/inbox:markAllRead', args: [{}] },
  ];
  const first = await send(messages);
  expect(first?.success).toBe(true);
  // One notification is made unread again between the rounds. A second run would mark it read and
  // leave a count of 0, so 1 shows that only the stored answer came back.
  local.world.table(notifications).update('notice0', { readAt: null });
  expect(await send(messages)).toEqual(first);
  expect(count()).toBe(1);
});

test('pages follow one another without gaps while rows come and go', async () => {
  const http = new ConvexHttpClient(local.url, { auth: local.world.tokenFor('mira') });
  const page = (cursor: string | null) =>
    http.query(inbox, { paginationOpts: { cursor, numItems: 4 } });
  const table = local.world.table(notifications);
  const all = table.where({ accountId: 'mira' }).map(({ id }) => id);

  const first = await page(null);
  expect(first.page.map(({ id }) => id)).toEqual(all.slice(0, 4));
  // The fourth row is the last on the first page. The cursor names all four rows and is searched
  // from its end, so the third is found instead and the next page begins at the old fifth row.
  table.remove(all[3]!);
  const read = [...all.slice(0, 4)];
  let next = first;
  while (!next.isDone) {
    next = await page(next.continueCursor);
    read.push(...next.page.map(({ id }) => id));
  }
  expect(read).toEqual(all);

  // With all four rows gone the cursor has no place left. The fourth was removed above, hence the
  // check before removing.
  for (const id of all.slice(0, 4)) if (table.get(id)) table.remove(id);
  await expect(page(first.continueCursor)).rejects.toMatchObject({
    data: { paginationError: 'InvalidCursor' },
  });
});

test('live pages neither repeat nor lose a row when one is added above them', async () => {
  const { client } = connect();
  const seen = vi.fn();
  client.onPaginatedUpdate_experimental(inbox, {} as never, { initialNumItems: 3 }, seen);
  const shown = () => seen.mock.lastCall?.[0].results.map(({ id }: { id: string }) => id);
  const table = local.world.table(notifications);
  const all = table.where({ accountId: 'mira' }).map(({ id }) => id);
  await vi.waitFor(() => expect(shown()).toEqual(all.slice(0, 3)));

  // A copy of a row with the present time goes to the top. The first page keeps its end, so it
  // grows from three rows to four and none slips off.
  table.insert({ ...table.get('notice0')!, id: 'new', createdAt: Date.now() });
  await vi.waitFor(() => expect(shown()).toEqual(['new', ...all.slice(0, 3)]));
  seen.mock.lastCall?.[0].loadMore(4);
  // Four more rows follow the three first shown, which makes seven of the old ones below the new
  // one.
  await vi.waitFor(() => expect(shown()).toEqual(['new', ...all.slice(0, 7)]));
});

test('an error undoes everything that a mutation did', async () => {
  const [activity] = local.world.table(activities).where({ status: 'cancelled' });
  // Kept as text, so that later changes to the rows can't alter what is compared.
  const before = JSON.stringify(local.world.named('signUps')?.all());
  const answer = local.world.run(
    'activities/lifecycle:updateActivityResponse',
    {
      guildId: activity!.guildId,
      activityId: activity!.id,
      targetCharacterId: activity!.guildId === 'lanterns' ? 'aion0' : 'wow0',
      input: '{"responseType":"signed_up"}',
      requestId: 'one',
    },
    'mira',
  );
  // The activity picked above is cancelled, so signing up must fail, and the sign-ups must then
  // read exactly as before.
  await expect(answer).rejects.toMatchObject({ data: { message: 'This activity is closed.' } });
  expect(JSON.stringify(local.world.named('signUps')?.all())).toBe(before);
});

test('other processes steer the world only when it was started for that', async () => {
  const post = (path: string, body: object) =>
    fetch(`${local.url}/_world/${path}`, {
      method: 'POST',
      headers: { 'content-type': 'application/json' },
      body: JSON.stringify(body),
    });
  // Without the `control` option the route must not exist, hence 404 and not a refusal of the
  // body.
  expect((await post('run', {})).status).toBe(404);
  await local.stop();
  await start({ control: true });
  const call = { path: 'userPreferences:preferences', account: 'mira' };
  expect(await (await post('run', call)).json()).toEqual({ publishBossFights: true });
  expect((await post('network', { online: false })).status).toBe(200);
  await expect(fetch(local.url)).rejects.toThrow();
  // The way back online leads through the server that was just cut off, so this route must answer
  // while other requests fail.
  expect((await post('network', { online: true })).status).toBe(200);
  expect((await fetch(local.url)).status).toBe(200);
  const guilds = await (await fetch(`${local.url}/_world/tables/guilds`)).json();
  expect(guilds).toContainEqual(expect.objectContaining({ id: 'lanterns' }));
});
