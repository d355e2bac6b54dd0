import { clockAhead, tellClockAhead } from '@/shared/clock';

const CONVEX_TOKEN_REFRESH_MARGIN_MS = 60_000;
const CLOCK_SLACK_MS = 5000;

export interface TokenRequest {
  /** Asks for a token that this requester hasn't been given yet. */
  fresh?: boolean;
  /** The id of the asking page; absent for the main process itself. */
  requester?: number;
}

interface TokenTimes {
  /** By the server's clock. */
  issuedAt: number;
  lifetime: number;
}

function tokenTimes(token: string): TokenTimes | null {
  const payload = token.split('.')[1];
  if (!payload) return null;
  let claims: Record<string, unknown>;
  try {
    claims = Object(JSON.parse(Buffer.from(payload, 'base64url').toString()));
  } catch {
    console.warn('[auth] jwt payload not decodable');
    return null;
  }
  console.info(`[auth] jwt iss=${claims.iss} aud=${JSON.stringify(claims.aud)}`);
  if (typeof claims.exp !== 'number' || typeof claims.iat !== 'number') return null;
  return { issuedAt: claims.iat * 1000, lifetime: (claims.exp - claims.iat) * 1000 };
}

/**
 * When to replace a token that was just issued, by the local clock, which may be off by hours. Null
 * for a token not worth keeping.
 */
function convexTokenRefreshAt({ lifetime }: TokenTimes, now: number): number | null {
  return lifetime > CONVEX_TOKEN_REFRESH_MARGIN_MS
    ? now + lifetime - CONVEX_TOKEN_REFRESH_MARGIN_MS
    : null;
}

/**
 * Compares the computer's clock with the server's: a token is issued while it is waited for. What is
 * known stays as it is unless it is clearly wrong, so that no countdown jumps.
 */
function compareClocks({ issuedAt }: TokenTimes, asked: number, arrived: number) {
  const known = clockAhead();
  // The time of issue is told in whole seconds.
  const ahead = Math.min(Math.max(known, asked - issuedAt - 1000), arrived - issuedAt);
  tellClockAhead(Math.abs(ahead - known) > CLOCK_SLACK_MS ? ahead : known);
}

/** Shares one backend token among all who need it, and one exchange among all who wait for it. */
export function backendTokens(exchange: () => Promise<string | null>, now = Date.now) {
  let cached: { token: string; refreshAt: number } | null = null;
  let pending: Promise<string | null> | null = null;
  let generation = 0;
  const issued = new Map<number, string>();

  const forget = () => {
    cached = null;
    pending = null;
    generation += 1;
  };

  const usable = () => (cached && now() < cached.refreshAt ? cached.token : null);

  const hasNewerFor = (requester?: number) => {
    if (requester === undefined) return false;
    const token = usable();
    return pending !== null || (token !== null && token !== issued.get(requester));
  };

  const start = () => {
    const startedIn = generation;
    const asked = now();
    const started = exchange()
      .then((token) => {
        if (startedIn !== generation) return token;
        const times = token && tokenTimes(token);
        const refreshAt = times && convexTokenRefreshAt(times, now());
        cached = token && refreshAt ? { token, refreshAt } : null;
        if (times) compareClocks(times, asked, now());
        return token;
      })
      .finally(() => {
        if (pending === started) pending = null;
      });
    pending = started;
    return started;
  };

  return {
    forget,
    async get({ fresh = false, requester }: TokenRequest = {}): Promise<string | null> {
      if (fresh && !hasNewerFor(requester)) forget();
      const token = usable() ?? (await (pending ?? start()));
      if (token && requester !== undefined) issued.set(requester, token);
      return token;
    },
  };
}
