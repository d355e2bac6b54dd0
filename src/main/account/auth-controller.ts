import { type Session, session, shell } from 'electron';
import { boundedJson } from '@/main/system/bounded-reads';
import { inUserData } from '@/main/system/in-user-data';
import { keptFile } from '@/main/system/kept-file';
import { type AccountSession, SIGNED_OUT } from '@/shared/sign-in';
import { backendTokens } from './backend-token';
import { type SignInAttempt, type SignInRecorder, startSignIn } from './browser-sign-in';
import { webAppOrigin } from './web-app-origin';

/** Keeps the web app's session apart from everything else that pages load, and across restarts. */
export const AUTH_PARTITION = 'persist:bv-auth';

const REQUEST_TIMEOUT_MS = 10_000;

export function authSession(): Session {
  return session.fromPartition(AUTH_PARTITION);
}

/** Whose sign-in was there last: what the tools have stored is theirs. */
const lastUser = keptFile(inUserData('last-user.json'), (stored) => stored, { replaceable: true });

/** A session may end without a sign-out, and the tools' pages are the same for the next account. */
async function forgetFormerUser(userId: string | null) {
  if (lastUser.current() === userId) return;
  await authSession().clearStorageData({
    // All but the cookies, which are the new sign-in.
    storages: ['cachestorage', 'filesystem', 'indexdb', 'localstorage', 'serviceworkers'],
  });
  lastUser.change(() => userId);
}

/** Asks the web app as the signed-in user; null when no answer came. */
export async function partitionFetch(path: string, init?: RequestInit): Promise<Response | null> {
  try {
    return await authSession().fetch(new URL(path, webAppOrigin()).href, init);
  } catch (error) {
    console.warn(`[auth] fetch ${path} threw:`, error);
    return null;
  }
}

/** By hand: Node may forget a timeout that was combined with another signal, and nothing would end. */
function within(signal?: AbortSignal) {
  const ending = new AbortController();
  const end = () => ending.abort();
  if (signal?.aborted) end();
  signal?.addEventListener('abort', end, { once: true });
  setTimeout(end, REQUEST_TIMEOUT_MS).unref();
  return ending.signal;
}

function textOr<Fallback>(value: unknown, fallback: Fallback): string | Fallback {
  return typeof value === 'string' ? value : fallback;
}

function accountSession(body: unknown): AccountSession {
  const user = Object(Object(body).user) as Record<string, unknown>;
  const userId = textOr(user.userId, '') || textOr(user.id, '');
  if (!userId) return SIGNED_OUT;
  const image = textOr(user.image, null);
  return {
    signedIn: true,
    userId,
    displayName: textOr(user.name, null),
    email: textOr(user.email, null),
    imageUrl: image?.startsWith('https://') ? image : null,
    admin: user.role === 'admin',
  };
}

/** Undefined when it isn't the web app's: a hotel's network has a page of its own for everything. */
async function answerOf(response: Response | null): Promise<unknown> {
  return response?.ok ? boundedJson(response).catch(() => undefined) : undefined;
}

const requestSession = (signal?: AbortSignal) =>
  partitionFetch('/api/auth/get-session', { signal: within(signal) });

export async function getAuthSession(): Promise<AccountSession> {
  const response = await requestSession();
  if (response?.status === 401) return SIGNED_OUT;
  const body = await answerOf(response);
  if (body !== undefined) {
    const found = accountSession(body);
    // Signed in by a version of the app that noted nobody, they still own what the tools have stored.
    lastUser.change((known) => known ?? found.userId);
    return found;
  }
  // Without a cookie there is no sign-in that could come back with the connection.
  const cookies = await authSession().cookies.get({ url: webAppOrigin() });
  if (cookies.length === 0) return SIGNED_OUT;
  throw new Error('Could not check the saved sign-in session.');
}

async function sessionAfterSignIn(
  signal: AbortSignal,
  record: SignInRecorder,
): Promise<AccountSession | null> {
  const response = await requestSession(signal);
  if (signal.aborted) return null;
  if (!response) {
    record({ phase: 'session-check', state: 'failed', reason: 'network' });
    return null;
  }
  const httpStatus = response.status;
  if (!response.ok) {
    const state = httpStatus === 401 ? 'signed-out' : 'failed';
    record({ phase: 'session-check', state, httpStatus });
    return null;
  }
  try {
    const found = accountSession(await boundedJson(response));
    const state = found.signedIn ? 'signed-in' : 'signed-out';
    record({ phase: 'session-check', state, httpStatus });
    return found.signedIn ? found : null;
  } catch {
    record({ phase: 'session-check', state: 'failed', reason: 'invalid-response' });
    return null;
  }
}

async function redeem(
  code: string,
  verifier: string,
  signal: AbortSignal,
  record: SignInRecorder,
): Promise<AccountSession | 'refused' | null> {
  // The new session's cookies would go with those of the account before.
  await finishSignOut();
  const response = await partitionFetch('/api/auth/desktop-sign-in/redeem', {
    method: 'POST',
    headers: { 'content-type': 'application/json', origin: webAppOrigin() },
    body: JSON.stringify({ code, verifier }),
    signal: within(signal),
  });
  if (!response) {
    record({ phase: 'callback', state: 'failed', reason: 'network' });
    return null;
  }
  const httpStatus = response.status;
  record({ phase: 'callback', state: response.ok ? 'ok' : 'failed', httpStatus });
  if (!response.ok) return httpStatus < 500 ? 'refused' : null;
  // Written by itself only half a minute later, the sign-in would not outlive a crash.
  await authSession().cookies.flushStore();
  forgetConvexToken();
  const found = await sessionAfterSignIn(signal, record);
  if (found) await forgetFormerUser(found.userId);
  if (found && !signal.aborted) return found;
  // Nobody expects the next start to be signed in after a sign-in that failed or was cancelled.
  void signOut().catch(() => {});
  return null;
}

let active: SignInAttempt | null = null;

/** Signs in through the system browser; fails with a `DiscordSignInError`. */
export async function signInWithBrowser(recorder?: SignInRecorder): Promise<AccountSession> {
  cancelSignIn();
  const attempt = startSignIn(
    {
      origin: webAppOrigin(),
      openBrowser: (address) => shell.openExternal(address),
      redeem,
    },
    recorder,
  );
  active = attempt;
  try {
    return await attempt.session;
  } finally {
    if (active === attempt) active = null;
  }
}

export function cancelSignIn(): void {
  active?.fail('cancelled');
}

async function exchangeConvexToken(): Promise<string | null> {
  const response = await partitionFetch('/api/auth/convex/token', { signal: within() });
  if (response && !response.ok) {
    console.warn(`[auth] convex/token -> ${response.status}`);
    // Asked too often, it says nothing of the session either.
    if (response.status < 500 && response.status !== 429) return null;
  }
  const body = await answerOf(response);
  // Without a token players are told to sign in again, which doesn't help here.
  if (body === undefined)
    throw new Error("Brevane can't be reached. Check your connection and try again.");
  const token = textOr(Object(body).token, '');
  if (token) return token;
  const [cookie] = await authSession().cookies.get({ name: 'convex_jwt' });
  return cookie?.value || null;
}

const tokens = backendTokens(exchangeConvexToken);

/** A token for the hosted backend; null when the web app gives none. */
export const getConvexToken = tokens.get;
export const forgetConvexToken = tokens.forget;

let signingOut: { hurry: AbortController; done: Promise<void> } | null = null;

async function endSession(signal: AbortSignal): Promise<void> {
  // Still with the cookies, so that the web app can end its own session.
  await partitionFetch('/api/auth/sign-out', { method: 'POST', signal: within(signal) });
  // Also what the tools have stored: their pages are the same for the next account.
  await authSession().clearStorageData();
  await authSession().cookies.flushStore();
}

export async function signOut(): Promise<void> {
  forgetConvexToken();
  const hurry = new AbortController();
  signingOut = { hurry, done: endSession(hurry.signal) };
  await signingOut.done;
}

/** Lets a sign-out wait for the web app no longer. Settles when the cookies are gone. */
export async function finishSignOut(): Promise<void> {
  signingOut?.hurry.abort();
  await signingOut?.done.catch(() => {});
}
