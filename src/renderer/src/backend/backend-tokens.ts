import { tellClockAhead } from '@/shared/clock';
import type { AccountSession } from '@/shared/sign-in';
import { RETRY_DELAYS_MS } from './use-restored-session';

export interface AccountBridge {
  getConvexToken(fresh: boolean): Promise<string | null>;
  getClockAhead(): Promise<number>;
  /** Fails when the web app can't be reached, which a missing token doesn't tell. */
  getAuthSession(): Promise<AccountSession>;
}

const pause = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms));

/**
 * Where the backend's client gets its tokens for one session. Told that there is none, it signs
 * out, and every screen with it. So once it was signed in, it waits out what keeps the web app from
 * answering: a token is due every few minutes, also in a tunnel.
 */
export function backendTokens(bridge: AccountBridge, isCurrent: () => boolean) {
  let signedIn = false;

  /** Undefined without an answer, which says nothing of the session. */
  const ask = (fresh: boolean) => bridge.getConvexToken(fresh).catch(() => undefined);
  const reachable = () =>
    bridge.getAuthSession().then(
      () => true,
      () => false,
    );

  async function askUntilAnswered(fresh: boolean) {
    for (let failures = 0; isCurrent(); failures += 1) {
      const token = await ask(fresh);
      if (token) return token;
      const latest = (await reachable()) ? await ask(fresh) : undefined;
      if (latest !== undefined) return latest;
      await pause(RETRY_DELAYS_MS[failures] ?? RETRY_DELAYS_MS.at(-1)!);
    }
    return null;
  }

  return async ({ forceRefreshToken }: { forceRefreshToken: boolean }) => {
    const token = await (signedIn ? askUntilAnswered : ask)(forceRefreshToken);
    if (!token) return null;
    signedIn = true;
    // Whatever this token brings is to find the right time here.
    await bridge.getClockAhead().then(tellClockAhead, () => {});
    return token;
  };
}
