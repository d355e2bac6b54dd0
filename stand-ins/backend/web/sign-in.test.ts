/*
 * Follows a sign-in over real HTTP, from the account page through the redirect and the code to a
 * session cookie. The helpers build on each other: choose submits the form, codeFor takes the code
 * out of the redirect, redeem trades it, and signIn returns a function that sends the resulting
 * cookie. Each test gets its own world, whose clock reads the shared variable now, so a test
 * passes time by adding to it.
 */
import { createHash, randomBytes } from 'node:crypto';
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { ConvexClient } from 'convex/browser';
import { makeFunctionReference } from 'convex/server';
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { startWorld, type World } from '../start-world';
import { sessions } from '../world/sessions';
import { DAY } from '../world/time';

let local: World;
/**
 * This isn't set back between tests; a later world simply starts at the time an earlier test
 * reached.
 */
let now = Date.now();

beforeEach(async () => {
  local = await startWorld({ clock: () => now });
});
afterEach(() => local.stop());

/**
 * 32 bytes make 43 base64url characters, and so does a SHA-256 digest. That is the length the
 * server demands of a challenge.
 */
const verifier = randomBytes(32).toString('base64url');
const challenge = createHash('sha256').update(verifier).digest('base64url');

/**
 * The defaults form a valid choice, and fields replaces single values of it. The redirect isn't
 * followed, as it leads to the port of an app that these tests don't run.
 */
function choose(fields: Record<string, string>) {
  return fetch(`${local.url}/desktop-sign-in`, {
    method: 'POST',
    redirect: 'manual',
    body: new URLSearchParams({ port: '5123', challenge, account: 'mira', ...fields }),
  });
}

async function codeFor(account: string) {
  const answer = await choose({ account });
  const callback = new URL(answer.headers.get('location')!);
  expect([answer.status, callback.origin, callback.pathname]).toEqual([
    303,
    'http://127.0.0.1:5123',
    '/callback',
  ]);
  return callback.searchParams.get('code')!;
}

/**
 * The origin is sent explicitly because the server refuses a code from any origin but its own.
 */
function redeem(body: object, origin = local.url) {
  return fetch(`${local.url}/api/auth/desktop-sign-in/redeem`, {
    method: 'POST',
    headers: { 'content-type': 'application/json', origin },
    body: JSON.stringify(body),
  });
}

async function signIn(account: string) {
  const answer = await redeem({ code: await codeFor(account), verifier });
  // Only the name and value before the first semicolon go back to the server; the attributes are
  // meant for a browser. The returned function reads local.url at each call, so it also reaches a
  // world started later.
  const cookie = answer.headers.getSetCookie()[0]!.split(';')[0]!;
  return (path: string, method = 'GET') =>
    fetch(`${local.url}/api/auth/${path}`, { method, headers: { cookie } });
}

test('the page offers to continue and hands the code to the waiting app alone', async () => {
  const link = `${local.url}/desktop-sign-in?port=5123&challenge=${challenge}`;
  const page = await (await fetch(link)).text();
  expect(page).toContain('Continue as Mira');
  expect(page).toContain('Use another account');
  await codeFor('mira');
});

// Each case spoils one field: the first port isn't a number, 0 and 70000 lie outside 1 to 65535,
// the challenge is too short and the account doesn't exist.
test.each<Record<string, string>>([
  { port: '5123@example.com' },
  { port: '0' },
  { port: '70000' },
  { challenge: 'short' },
  { account: 'nobody' },
])('%o is no sign-in', async (fields) => {
  expect((await choose(fields)).status).toBe(400);
});

test('a session gives a user and a token until it ends', async () => {
  const ask = await signIn('mira');
  expect(await (await ask('get-session')).json()).toEqual({
    user: expect.objectContaining({ userId: 'mira', name: 'Mira', role: 'user' }),
  });
  const { token } = await (await ask('convex/token')).json();
  // The middle part of a JWT is its payload, with times in seconds.
  const { iat, exp } = JSON.parse(Buffer.from(token.split('.')[1], 'base64url').toString());
  expect(exp - iat).toBeGreaterThan(60);

  const client = new ConvexClient(local.url, { logger: false });
  // Registered at once, so the client is closed even when an expectation below fails.
  onTestFinished(() => client.close());
  client.setAuth(async () => token);
  const shell = vi.fn();
  client.onUpdate(makeFunctionReference<'query'>('playerDashboard:dashboardShell'), {}, shell);
  // Results arrive over the sync connection some time after subscribing, hence the wait.
  await vi.waitFor(() => expect(shell.mock.lastCall?.[0].activeCharacter.name).toBe('Miravel'));

  await ask('sign-out', 'POST');
  expect((await ask('get-session')).status).toBe(401);
  expect((await ask('convex/token')).status).toBe(401);
  // The client still holds its token, yet the running query must turn to null once the session
  // behind it is gone.
  await vi.waitFor(() => expect(shell.mock.lastCall?.[0]).toBeNull());
});

test('two accounts are signed in side by side, and one can be ended', async () => {
  const [mira, tamsin] = [await signIn('mira'), await signIn('tamsin')];
  local.world.endSessions('mira');
  expect((await mira('get-session')).status).toBe(401);
  expect((await (await tamsin('get-session')).json()).user.name).toBe('Tamsin');
});

test('a code works once, for its verifier, for a minute, from the own origin', async () => {
  const spent = await codeFor('mira');
  expect((await redeem({ code: spent, verifier })).status).toBe(200);
  expect((await redeem({ code: spent, verifier })).status).toBe(400);

  const guessed = await codeFor('mira');
  // The wrong verifier uses up the code, so the right one fails on the next line as well.
  expect((await redeem({ code: guessed, verifier: 'another' })).status).toBe(400);
  expect((await redeem({ code: guessed, verifier })).status).toBe(400);

  const late = await codeFor('mira');
  // One second more than the 60 seconds that a code lives.
  now += 61_000;
  expect((await redeem({ code: late, verifier })).status).toBe(400);

  const code = await codeFor('mira');
  expect((await redeem({ code, verifier }, 'https://example.com')).status).toBe(403);
  // Of the six attempts only the first made a session; the refused ones must leave no row.
  expect(local.world.table(sessions).all()).toHaveLength(1);
});

test('someone who signed in is known after the world started again, for thirty days', async () => {
  const sessionsFile = join(mkdtempSync(join(tmpdir(), 'sessions-')), 'sessions.json');
  onTestFinished(() => rmSync(dirname(sessionsFile), { recursive: true }));
  // The old world stops before the next one reads the file. Assigning local also lets afterEach
  // stop the newest world.
  const restart = async () => {
    await local.stop();
    local = await startWorld({ clock: () => now, sessionsFile });
  };
  await restart();
  const [mira, tamsin] = [await signIn('mira'), await signIn('tamsin')];
  await tamsin('sign-out', 'POST');
  await restart();
  expect((await mira('get-session')).status).toBe(200);
  expect((await tamsin('get-session')).status).toBe(401);

  // One day past the limit, so the saved session is skipped when the file is read.
  now += 31 * DAY;
  await restart();
  expect((await mira('get-session')).status).toBe(401);

  // A file that can't be parsed must count as no sessions, not keep the world from starting.
  writeFileSync(sessionsFile, '[{}');
  await restart();
  expect((await (await signIn('mira'))('get-session')).status).toBe(200);
});
