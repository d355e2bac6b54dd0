import { execFile } from 'node:child_process';
import { createHash } from 'node:crypto';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { promisify } from 'node:util';
import { afterAll, afterEach, beforeEach, expect, test, vi } from 'vitest';
import {
  cancelSignIn,
  getAuthSession,
  getConvexToken,
  signInWithBrowser,
  signOut,
} from './auth-controller';
import { SIGN_IN_TIMEOUT_MS, type SignInDiagnostic } from './browser-sign-in';

const USER = { user: { id: 'u1', name: 'Mira', image: 'http://cdn/a.png', role: 'admin' } };
const MIRA = {
  signedIn: true,
  userId: 'u1',
  displayName: 'Mira',
  email: null,
  imageUrl: null,
  admin: true,
};

const outside = vi.hoisted(() => ({
  answers: {} as Record<string, (init: RequestInit) => Response | Promise<Response>>,
  cookies: [] as { name: string; value: string }[],
  /** Whether the tools have something of the last player's. */
  toolsKnow: false,
  /** Those that the next start finds, if the app doesn't live to write the others. */
  written: [] as { name: string; value: string }[],
  openBrowser: async (_address: string) => {},
  folder: '',
}));

vi.mock('electron', () => ({
  shell: { openExternal: (address: string) => outside.openBrowser(address) },
  session: {
    fromPartition: () => ({
      fetch: async (address: string, init: RequestInit) => {
        const answer = outside.answers[new URL(address).pathname];
        return answer ? answer(init) : new Response('', { status: 500 });
      },
      cookies: {
        get: async ({ name }: { name?: string }) =>
          outside.cookies.filter((cookie) => !name || cookie.name === name),
        flushStore: async () => {
          outside.written = outside.cookies;
        },
      },
      clearStorageData: async ({ storages }: { storages?: string[] } = {}) => {
        outside.toolsKnow = false;
        if (!storages) outside.cookies = [];
      },
    }),
  },
  app: { getPath: () => outside.folder },
}));

outside.folder = mkdtempSync(join(tmpdir(), 'account-'));
afterAll(() => rmSync(outside.folder, { recursive: true }));

/** Waits for the browser to be opened and answers how its pages reach the app. */
function openedBrowser() {
  return new Promise<{
    challenge: string | null;
    back: string;
    visit: (path: string, init?: RequestInit) => Promise<Response>;
  }>((resolve) => {
    outside.openBrowser = async (address) => {
      const { searchParams } = new URL(address);
      const back = `http://127.0.0.1:${searchParams.get('port')}`;
      resolve({
        challenge: searchParams.get('challenge'),
        back,
        visit: (path, init) => fetch(back + path, init),
      });
    };
  });
}

function waitsForAbort(init: RequestInit) {
  return new Promise<Response>((_, reject) => {
    init.signal?.addEventListener('abort', () => reject(new Error('aborted')));
  });
}

beforeEach(() => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  vi.spyOn(console, 'info').mockImplementation(() => {});
  outside.cookies = [];
  outside.answers = {
    '/api/auth/desktop-sign-in/redeem': () => new Response('{}'),
    '/api/auth/get-session': () => Response.json(USER),
  };
});

afterEach(() => {
  cancelSignIn();
  vi.useRealTimers();
});

test('the browser comes back with a code that only this attempt can redeem', async () => {
  const seen: SignInDiagnostic[] = [];
  let redeemed: { code?: string; verifier?: string } = {};
  outside.answers['/api/auth/desktop-sign-in/redeem'] = (init) => {
    redeemed = JSON.parse(String(init.body));
    return new Response('{}');
  };
  const browser = openedBrowser();
  const signedIn = signInWithBrowser((diagnostic) => {
    seen.push(diagnostic);
    throw new Error('a broken recorder');
  });
  const { challenge, visit } = await browser;

  expect((await visit('/callback')).status).toBe(404);
  expect((await visit('/other?code=c')).status).toBe(404);
  expect((await visit('/callback?code=c', { method: 'POST' })).status).toBe(404);
  const page = await visit('/callback?code=once');

  expect(page.status).toBe(200);
  expect(await page.text()).toContain("You're signed in to Brevane.");
  expect(await signedIn).toEqual(MIRA);
  expect(redeemed.code).toBe('once');
  expect(createHash('sha256').update(redeemed.verifier!).digest('base64url')).toBe(challenge);
  expect(seen.map(({ phase, state }) => `${phase} ${state}`)).toEqual([
    'started waiting',
    'browser-opened ok',
    'callback ok',
    'session-check signed-in',
    'completed signed-in',
  ]);
  await expect(visit('/callback?code=late')).rejects.toThrow();
});

test('codes that others have made up keep nobody from signing in', async () => {
  let own = Promise.resolve(new Response());
  const browser = openedBrowser();
  const signedIn = signInWithBrowser();
  const { visit } = await browser;
  outside.answers['/api/auth/desktop-sign-in/redeem'] = async () => {
    outside.answers['/api/auth/desktop-sign-in/redeem'] = () => new Response('{}');
    own = visit('/callback?code=once');
    // Time enough for it to come in the middle of this.
    await new Promise((resolve) => setTimeout(resolve, 50));
    return new Response('', { status: 400 });
  };
  expect((await visit('/callback?code=x')).status).toBe(400);
  expect((await own).status).toBe(200);
  expect(await signedIn).toEqual(MIRA);
});

test.runIf(process.platform === 'linux' && process.getuid?.() === 0)(
  'another user of the machine signs nobody in',
  async () => {
    const browser = openedBrowser();
    const signedIn = signInWithBrowser();
    const { visit, back } = await browser;
    const script = `fetch('${back}/callback?code=his').then(({ status }) => console.log(status))`;
    const stranger = promisify(execFile)(process.execPath, ['-e', script], { uid: 65_534 });
    expect((await stranger).stdout).toBe('404\n');
    expect((await visit('/callback?code=c')).status).toBe(200);
    expect(await signedIn).toEqual(MIRA);
  },
);

test.each([
  [
    'the web app fails',
    '/api/auth/desktop-sign-in/redeem',
    () => new Response('', { status: 503 }),
  ],
  ['the session is signed out', '/api/auth/get-session', () => new Response('', { status: 401 })],
  ['the session is unreadable', '/api/auth/get-session', () => new Response('<html>')],
])('sign-in is unavailable when %s', async (_, path, answer) => {
  outside.answers[path] = answer;
  const browser = openedBrowser();
  const outcome = expect(signInWithBrowser()).rejects.toMatchObject({ reason: 'unavailable' });
  const page = await (await browser).visit('/callback?code=wrong');
  expect(page.status).toBe(400);
  expect(await page.text()).toContain("Sign-in didn't finish.");
  await outcome;
});

test.each([
  ['unavailable', 503],
  ['cancelled', 200],
])(
  'a sign-in that is %s after the code was redeemed leaves nobody signed in',
  async (reason, status) => {
    outside.cookies = [{ name: 'session', value: 's' }];
    outside.answers['/api/auth/get-session'] = () => Response.json(USER, { status });
    const browser = openedBrowser();
    const cancelAtLast = ({ state }: SignInDiagnostic) => {
      if (state === 'signed-in') cancelSignIn();
    };
    const outcome = expect(signInWithBrowser(cancelAtLast)).rejects.toMatchObject({ reason });
    await (await browser).visit('/callback?code=c');
    await outcome;
    await vi.waitFor(() => expect(outside.cookies).toEqual([]));
  },
);

test('cancelling ends a redemption under way', async () => {
  outside.answers['/api/auth/desktop-sign-in/redeem'] = (init) => {
    setTimeout(cancelSignIn);
    return waitsForAbort(init);
  };
  const browser = openedBrowser();
  const outcome = expect(signInWithBrowser()).rejects.toMatchObject({ reason: 'cancelled' });
  expect((await (await browser).visit('/callback?code=c')).status).toBe(400);
  await outcome;
});

test('a web app that never answers holds a sign-in up for seconds only', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  const asked = vi.fn(waitsForAbort);
  outside.answers['/api/auth/desktop-sign-in/redeem'] = asked;
  const browser = openedBrowser();
  const outcome = expect(signInWithBrowser()).rejects.toMatchObject({ reason: 'unavailable' });
  const visit = (await browser).visit('/callback?code=c');
  await vi.waitFor(() => expect(asked).toHaveBeenCalled());
  vi.advanceTimersByTime(10_000);
  await outcome;
  expect((await visit).status).toBe(400);
});

test('a second attempt replaces the first', async () => {
  const firstBrowser = openedBrowser();
  const first = expect(signInWithBrowser()).rejects.toMatchObject({ reason: 'cancelled' });
  await firstBrowser;
  const browser = openedBrowser();
  const second = signInWithBrowser();
  await first;
  await (await browser).visit('/callback?code=c');
  expect(await second).toEqual(MIRA);
});

test('nobody comes back, or no browser opens', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  const browser = openedBrowser();
  const abandoned = expect(signInWithBrowser()).rejects.toMatchObject({ reason: 'timed-out' });
  await browser;
  vi.advanceTimersByTime(SIGN_IN_TIMEOUT_MS);
  await abandoned;

  outside.openBrowser = () => Promise.reject(new Error('no browser'));
  await expect(signInWithBrowser()).rejects.toMatchObject({ reason: 'load-failed' });
});

test('only a clear answer tells whether someone is signed in', async () => {
  const asked = (response: Response) => {
    outside.answers['/api/auth/get-session'] = () => response;
    return getAuthSession();
  };
  expect(await asked(Response.json(null))).toMatchObject({ signedIn: false, userId: null });
  expect(await asked(new Response('', { status: 401 }))).toMatchObject({ signedIn: false });
  const failures = [
    () => asked(new Response('', { status: 503 })),
    () => asked(new Response('<h1>Grand Hotel</h1>')),
  ];
  for (const failed of failures) expect(await failed()).toMatchObject({ signedIn: false });
  outside.cookies = [{ name: 'session', value: 'kept' }];
  for (const failed of failures)
    await expect(failed()).rejects.toThrow('Could not check the saved sign-in session.');
});

test('who can’t reach the web app is not told to sign in again', async () => {
  const busy = [429, 503].map((status) => new Response('', { status }));
  for (const response of [...busy, new Response('<h1>Hotel</h1>')]) {
    outside.answers['/api/auth/convex/token'] = () => response;
    await expect(getConvexToken()).rejects.toThrow('Check your connection');
  }
  outside.answers['/api/auth/convex/token'] = () => new Response('', { status: 401 });
  expect(await getConvexToken()).toBeNull();
});

test('a token may come as a cookie, and signing out leaves none', async () => {
  outside.cookies = [{ name: 'convex_jwt', value: 'token' }];
  outside.written = outside.cookies;
  outside.answers['/api/auth/convex/token'] = () => new Response('{}');
  expect(await getConvexToken()).toBe('token');
  await signOut();
  expect([outside.cookies, outside.written]).toEqual([[], []]);
});

test('signing in ends a sign-out that the web app never answers', async () => {
  outside.cookies = [{ name: 'session', value: 'old' }];
  outside.answers['/api/auth/sign-out'] = waitsForAbort;
  outside.answers['/api/auth/desktop-sign-in/redeem'] = () => {
    // Removed later, they would take the new session along.
    expect(outside.cookies).toEqual([]);
    return new Response('{}');
  };
  const signedOut = signOut();
  const browser = openedBrowser();
  const signedIn = signInWithBrowser();
  await (await browser).visit('/callback?code=c');
  expect(await signedIn).toEqual(MIRA);
  await signedOut;
});

test('what the tools have stored stays with its player', async () => {
  const knownAfter = async (id: string, signIn = signInWithBrowser) => {
    outside.answers['/api/auth/get-session'] = () => Response.json({ user: { id } });
    const browser = openedBrowser();
    const signedIn = signIn();
    await (await browser).visit('/callback?code=c');
    await signedIn;
    return outside.toolsKnow;
  };
  await knownAfter('u1');
  outside.toolsKnow = true;
  expect([await knownAfter('u1'), await knownAfter('u2')]).toEqual([true, false]);

  // An older version of the app has signed them in, and noted nothing.
  rmSync(join(outside.folder, 'last-user.json'));
  vi.resetModules();
  const updated = await import('./auth-controller');
  outside.toolsKnow = true;
  await updated.getAuthSession();
  expect(await knownAfter('u2', updated.signInWithBrowser)).toBe(true);
});
