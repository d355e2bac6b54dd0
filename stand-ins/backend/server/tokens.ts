import { createHmac, randomBytes, timingSafeEqual } from 'node:crypto';
import type { Identity } from './calls';

/** The app keeps a token only when it lasts over a minute. */
const LIFE_SECONDS = 900;

export class TokenError extends Error {}

function encoded(value: unknown) {
  return Buffer.from(JSON.stringify(value)).toString('base64url');
}

export type Tokens = ReturnType<typeof createTokens>;

/** Backend tokens, signed with a key that lives and dies with this server. */
export function createTokens(clock: () => number) {
  const key = randomBytes(32);

  function signature(content: string) {
    return createHmac('sha256', key).update(content).digest();
  }

  return {
    issue(accountId: string, sessionId: string | null = null): string {
      const iat = Math.floor(clock() / 1000);
      const claims = {
        iss: 'brevane-local',
        aud: 'convex',
        sub: accountId,
        ...(sessionId && { sid: sessionId }),
        iat,
        exp: iat + LIFE_SECONDS,
        jti: randomBytes(6).toString('base64url'),
      };
      const content = `${encoded({ alg: 'HS256', typ: 'JWT' })}.${encoded(claims)}`;
      return `${content}.${signature(content).toString('base64url')}`;
    },

    /** Who a token speaks for; throws when it is not ours or no longer valid. */
    verify(token: string): Identity {
      const [header, payload, given, ...rest] = token.split('.');
      if (!header || !payload || !given || rest.length > 0) throw new TokenError('Not a token.');
      const expected = signature(`${header}.${payload}`);
      const actual = Buffer.from(given, 'base64url');
      if (actual.length !== expected.length || !timingSafeEqual(actual, expected)) {
        throw new TokenError("The token wasn't signed by this backend.");
      }
      const claims = JSON.parse(Buffer.from(payload, 'base64url').toString());
      const expiresAt = claims.exp * 1000;
      if (expiresAt <= clock()) throw new TokenError('The token has expired.');
      return { accountId: claims.sub, sessionId: claims.sid ?? null, expiresAt };
    },
  };
}
