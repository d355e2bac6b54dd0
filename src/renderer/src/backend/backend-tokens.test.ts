import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { SIGNED_OUT } from '@/shared/sign-in';
import { backendTokens } from './backend-tokens';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

async function signedInSource(isCurrent = () => true) {
  const bridge = {
    getConvexToken: vi.fn(async (_fresh: boolean): Promise<string | null> => 'first'),
    getClockAhead: async () => 0,
    getAuthSession: vi.fn(async () => SIGNED_OUT),
  };
  const next = backendTokens(bridge, isCurrent);
  expect(await next({ forceRefreshToken: false })).toBe('first');
  return { bridge, next: () => next({ forceRefreshToken: true }) };
}

test('an outage holds the next token up, and does not end the session', async () => {
  const { bridge, next } = await signedInSource();
  bridge.getConvexToken.mockResolvedValue(null);
  bridge.getAuthSession.mockRejectedValue(new Error('away'));
  const token = next();
  await vi.advanceTimersByTimeAsync(60_000);

  bridge.getConvexToken.mockResolvedValue('second');
  await vi.advanceTimersByTimeAsync(15_000);
  expect(await token).toBe('second');
});

test('tokens that fail by themselves are asked for until one comes', async () => {
  const { bridge, next } = await signedInSource();
  bridge.getConvexToken.mockRejectedValue(new Error('busy'));
  const token = next();
  await vi.advanceTimersByTimeAsync(4000);

  bridge.getConvexToken.mockResolvedValue('second');
  await vi.advanceTimersByTimeAsync(15_000);
  expect(await token).toBe('second');
});

test('a web app that answers and gives no token has ended the session', async () => {
  const { bridge, next } = await signedInSource();
  bridge.getConvexToken.mockResolvedValue(null);
  expect(await next()).toBeNull();
});

test('nobody waits for the token of a session that was replaced', async () => {
  let current = true;
  const { bridge, next } = await signedInSource(() => current);
  bridge.getConvexToken.mockResolvedValue(null);
  bridge.getAuthSession.mockRejectedValue(new Error('away'));
  const token = next();
  current = false;
  await vi.advanceTimersByTimeAsync(15_000);
  expect(await token).toBeNull();
});
