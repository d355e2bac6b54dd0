const CONVEX_TOKEN_REFRESH_MARGIN_MS = 60_000;

export interface TokenRequest {
  /** Asks for a token that this requester hasn't been given yet. */
  fresh?: boolean;
  /** The id of the asking page; absent for the main process itself. */
  requester?: number;
}

/**
 * When to replace a token that was just issued, by the local clock: its own times are the
 * server's, and a player's clock may be off by hours. Null for a token not worth keeping.
 */
function convexTokenRefreshAt(token: string, now: number): number | null {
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
  const lifetime = (claims.exp - claims.iat) * 1000;
  return lifetime > CONVEX_TOKEN_REFRESH_MARGIN_MS
    ? now + lifetime - CONVEX_TOKEN_REFRESH_MARGIN_MS
    : null;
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
    const started = exchange()
      .then((token) => {
        if (startedIn !== generation) return token;
        const refreshAt = token && convexTokenRefreshAt(token, now());
        cached = token && refreshAt ? { token, refreshAt } : null;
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
