import { createHash, randomBytes } from 'node:crypto';
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http';
import { stopwatch } from '@/shared/clock';
import { type AccountSession, DiscordSignInError, type SignInFailure } from '@/shared/sign-in';
import { isOwnConnection } from './own-connection';

export const SIGN_IN_TIMEOUT_MS = 300_000;

export interface SignInDiagnostic {
  phase: 'started' | 'browser-opened' | 'callback' | 'session-check' | 'completed';
  state: 'waiting' | 'ok' | 'failed' | 'signed-in' | 'signed-out';
  httpStatus?: number;
  reason?: string;
  durationMs?: number;
}

export type SignInRecorder = (diagnostic: SignInDiagnostic) => void;

interface SignInServices {
  /** The checked origin of the web app that signs the user in. */
  origin: string;
  openBrowser(address: string): Promise<void>;
  /**
   * Trades the one-time code for a session; null when that gives no signed-in user, and "refused"
   * when the web app knows no such code.
   */
  redeem(
    code: string,
    verifier: string,
    signal: AbortSignal,
    record: SignInRecorder,
  ): Promise<AccountSession | 'refused' | null>;
}

export interface SignInAttempt {
  session: Promise<AccountSession>;
  fail(reason: SignInFailure): void;
}

/** RFC 7636 with S256: the code alone is worth nothing to whoever else sees the callback. */
function pkcePair(): { verifier: string; challenge: string } {
  const verifier = randomBytes(32).toString('base64url');
  return { verifier, challenge: createHash('sha256').update(verifier).digest('base64url') };
}

function callbackPage(signedIn: boolean): string {
  const text = signedIn
    ? "You're signed in to Brevane. You can close this tab."
    : "Sign-in didn't finish. Go back to Brevane and try again.";
  return `<!doctype html>
<html lang="en">
<meta charset="utf-8">
<meta name="viewport" content="width=device-width">
<title>Brevane</title>
<style>
  body { display: grid; place-items: center; min-height: 100vh; margin: 0;
    background: #111318; color: #e3e5e8; font: 18px/1.5 system-ui, sans-serif; }
  p { max-width: 32ch; text-align: center; }
</style>
<p>${text}</p>
</html>`;
}

/** One road through the system browser and back to a server that listens for it alone. */
export function startSignIn(services: SignInServices, recorder?: SignInRecorder): SignInAttempt {
  const { verifier, challenge } = pkcePair();
  const running = stopwatch();
  const abort = new AbortController();
  let resolve!: (session: AccountSession) => void;
  let reject!: (error: DiscordSignInError) => void;
  const session = new Promise<AccountSession>((...settle) => {
    [resolve, reject] = settle;
  });
  let open = true;
  /** One code after the other: somebody else's must not keep out the one that is waited for. */
  let turn: Promise<void> = Promise.resolve();

  const record: SignInRecorder = (diagnostic) => {
    if (!open) return;
    try {
      recorder?.(diagnostic);
    } catch {
      // A diagnostic must not decide whether someone can sign in.
    }
  };

  const close = () => {
    open = false;
    abort.abort();
    clearTimeout(deadline);
    server.close();
    server.closeIdleConnections();
  };
  const fail = (reason: SignInFailure) => {
    if (!open) return;
    record({ phase: 'completed', state: 'failed', reason, durationMs: Math.round(running()) });
    close();
    reject(new DiscordSignInError(reason));
  };

  const answer = (response: ServerResponse, status: number, signedIn: boolean) => {
    response.writeHead(status, {
      'content-type': 'text/html; charset=utf-8',
      'cache-control': 'no-store',
      connection: 'close',
    });
    response.end(callbackPage(signedIn));
  };
  const receive = async (request: IncomingMessage, response: ServerResponse) => {
    const [path, query] = (request.url ?? '').split('?');
    const code = path === '/callback' && new URLSearchParams(query).get('code');
    if (request.method !== 'GET' || !code || !(await isOwnConnection(request.socket))) {
      response.writeHead(404).end();
      return;
    }
    turn = turn.then(() => tryCode(code, response));
  };
  const tryCode = async (code: string, response: ServerResponse) => {
    if (!open) {
      answer(response, 409, false);
      return;
    }
    const signedIn = await services
      .redeem(code, verifier, abort.signal, record)
      .catch((error: unknown) => {
        console.warn('[auth] redemption failed', error);
        return null;
      });
    if (!open || !signedIn || signedIn === 'refused') {
      answer(response, 400, false);
      // Any page and program can come up with a code. The one that is waited for may still arrive.
      if (signedIn !== 'refused') fail('unavailable');
      return;
    }
    answer(response, 200, true);
    record({ phase: 'completed', state: 'signed-in', durationMs: Math.round(running()) });
    close();
    resolve(signedIn);
  };

  const server = createServer((request, response) => void receive(request, response));
  const deadline = setTimeout(() => fail('timed-out'), SIGN_IN_TIMEOUT_MS);
  record({ phase: 'started', state: 'waiting' });
  server.on('error', () => fail('load-failed'));
  server.listen(0, '127.0.0.1', () => {
    if (!open) return;
    const bound = server.address();
    if (!bound || typeof bound === 'string') {
      fail('load-failed');
      return;
    }
    const page = new URL('/desktop-sign-in', services.origin);
    page.searchParams.set('port', String(bound.port));
    page.searchParams.set('challenge', challenge);
    services.openBrowser(page.href).then(
      () => record({ phase: 'browser-opened', state: 'ok' }),
      () => fail('load-failed'),
    );
  });
  return { session, fail };
}
