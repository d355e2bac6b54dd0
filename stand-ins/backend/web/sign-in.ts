/*
 * Signs a desktop app in through the browser. The page carries the app's port and challenge along
 * in its form; choosing an account stores a short-lived code and redirects the browser to the app
 * with it. The app then redeems the code with the verifier behind the challenge and gets a session
 * cookie, which the remaining routes look up. Pending codes live in memory and end with the
 * process, while sessions are rows in the store.
 */
import { createHash, randomBytes } from 'node:crypto';
import { type Call, jsonBody, Refusal, type Reply } from '../server/http';
import type { Tokens } from '../server/tokens';
import { type Account, accounts, SIGN_IN_ACCOUNTS } from '../world/accounts';
import { type Session, sessions } from '../world/sessions';
import type { Store } from '../world/store';
import { SESSION_DAYS } from './kept-sessions';
import { escaped, page } from './page';
import type { Routes } from './web-app';

const CODE_LIFE_MS = 60_000;
const COOKIE = 'bv_session';

interface Code {
  accountId: string;
  /**
   * The base64url SHA-256 digest of a verifier that only redeem gets to see.
   */
  challenge: string;
  expiresAt: number;
}

const digest = (text: string) => createHash('sha256').update(text).digest('base64url');
/**
 * The result has 43 letters, digits, hyphens or underscores, so it fits a URL or a cookie without
 * encoding.
 */
const secret = () => randomBytes(32).toString('base64url');

/**
 * maxAge is in seconds; 0 makes the browser drop the cookie, which is how sign-out uses it.
 */
function cookie(value: string, maxAge: number) {
  return { 'set-cookie': `${COOKIE}=${value}; Path=/; Max-Age=${maxAge}; HttpOnly; SameSite=Lax` };
}

/** Where the app waits for the browser. The browser is only ever sent to this very machine. */
function waitingApp(values: URLSearchParams) {
  const port = Number(values.get('port'));
  const challenge = values.get('challenge') ?? '';
  const valid = Number.isInteger(port) && port > 0 && port < 65_536;
  // 43 characters is the length of a SHA-256 digest in base64url. As only word characters and
  // hyphens pass, the challenge can stand in the page's markup unescaped.
  return valid && /^[\w-]{43}$/.test(challenge) ? { port, challenge } : null;
}

const INCOMPLETE = () =>
  page('This link is incomplete', '<p>Go back to Brevane and start the sign-in again.</p>', 400);

/** The road from the sign-in page to a web session, and what a session is good for. */
export function signInRoutes(options: {
  store: Store;
  tokens: Tokens;
  clock: () => number;
}): Routes {
  const { store, tokens, clock } = options;
  const codes = new Map<string, Code>();

  /** The session behind a call's cookie. Only its digest is kept, so that tables hold no secret. */
  function visitor(call: Call): { session: Session; account: Account } | null {
    const session = store.table(sessions).get(digest(call.cookies[COOKIE] ?? ''));
    const account = store.table(accounts).get(session?.accountId);
    // A session whose account no longer exists counts as no session.
    return session && account ? { session, account } : null;
  }

  function choice(id: string) {
    const { name } = store.table(accounts).get(id)!;
    return `<button name="account" value="${id}">Continue as ${escaped(name)}</button>`;
  }

  function signInPage(call: Call): Reply {
    const app = waitingApp(call.url.searchParams);
    if (!app) return INCOMPLETE();
    // The first account gets the prominent button; the others are folded away under it.
    const [first, ...others] = SIGN_IN_ACCOUNTS;
    return page(
      'Sign in to Brevane',
      `<p>The app is waiting for you.</p>
  <form method="post">
    <input type="hidden" name="port" value="${app.port}">
    <input type="hidden" name="challenge" value="${app.challenge}">
    ${choice(first)}
    <details><summary>Use another account</summary>${others.map(choice).join('')}</details>
  </form>`,
    );
  }

  function chooseAccount(call: Call): Reply {
    const form = new URLSearchParams(call.body.toString());
    // Port and challenge are checked again here, since they now come from the submitted form and
    // not from the link.
    const app = waitingApp(form);
    const accountId = form.get('account');
    if (!app || !accountId || !store.table(accounts).get(accountId)) return INCOMPLETE();
    const code = secret();
    codes.set(code, { accountId, challenge: app.challenge, expiresAt: clock() + CODE_LIFE_MS });
    const location = `http://127.0.0.1:${app.port}/callback?code=${code}`;
    // A 303 makes the browser fetch the app's address with GET, although it has just sent a POST.
    return { status: 303, headers: { location } };
  }

  function redeem(call: Call): Reply {
    // This comes before the code is touched, so a request from a wrong origin doesn't spend it.
    if (call.headers.origin !== call.url.origin) throw new Refusal(403, 'Wrong origin.');
    const { code, verifier } = jsonBody(call);
    const found = codes.get(String(code));
    // A code is spent by the first try, right or wrong.
    codes.delete(String(code));
    // The code must exist, be younger than 60,000 ms and match the digest of the verifier. All
    // three failures get the same answer, which doesn't tell them apart.
    const valid =
      found && found.expiresAt > clock() && digest(String(verifier)) === found.challenge;
    if (!valid) throw new Refusal(400, 'This sign-in code is not valid.');
    const value = secret();
    const { accountId } = found;
    store.table(sessions).insert({ id: digest(value), accountId, createdAt: clock() });
    // The browser gets the value itself, while the row above holds its digest. 30 days of 86,400
    // seconds make 2,592,000, the same span that kept sessions last.
    return { headers: cookie(value, SESSION_DAYS * 86_400), body: { success: true } };
  }

  return {
    'GET /desktop-sign-in': signInPage,
    'POST /desktop-sign-in': chooseAccount,
    'POST /api/auth/desktop-sign-in/redeem': redeem,
    'GET /api/auth/get-session'(call) {
      const found = visitor(call);
      if (!found) return { status: 401, body: null };
      const { id, name, email, image, role } = found.account;
      return { body: { user: { id, userId: id, name, email, image, role } } };
    },
    'GET /api/auth/convex/token'(call) {
      const found = visitor(call);
      if (!found) return { status: 401, body: null };
      // The token names the session as well as the account, which ties it to this one sign-in.
      return { body: { token: tokens.issue(found.account.id, found.session.id) } };
    },
    'POST /api/auth/sign-out'(call) {
      const found = visitor(call);
      // Signing out without a session succeeds too, and still clears the cookie.
      if (found) store.table(sessions).remove(found.session.id);
      return { headers: cookie('', 0), body: { success: true } };
    },
  };
}
