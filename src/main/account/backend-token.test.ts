import { beforeEach, expect, test, vi } from 'vitest';
import { clockAhead, tellClockAhead } from '@/shared/clock';
import { backendTokens } from './backend-token';

beforeEach(() => void vi.spyOn(console, 'info').mockImplementation(() => {}));

const SECOND = 1000;

/** A source of numbered tokens that each live for the given seconds. */
function tokenSource(lifetime = 3600) {
  const clock = { now: 5_000_000 };
  const exchange = vi.fn(async () => {
    const claims = { iat: 0, exp: lifetime, id: exchange.mock.calls.length };
    return `head.${Buffer.from(JSON.stringify(claims)).toString('base64url')}.sign`;
  });
  return { clock, exchange, tokens: backendTokens(exchange, () => clock.now) };
}

test('a token serves until a minute before its lifetime ends, by the local clock', async () => {
  const { clock, exchange, tokens } = tokenSource();
  const [one, other] = await Promise.all([tokens.get(), tokens.get({ requester: 1 })]);
  expect(one).toBe(other);
  clock.now += 3540 * SECOND - 1;
  expect(await tokens.get()).toBe(one);
  expect(exchange).toHaveBeenCalledTimes(1);
  clock.now += 1;
  expect(await tokens.get()).not.toBe(one);
});

test('a token that lives a minute is handed out but not kept', async () => {
  const { exchange, tokens } = tokenSource(60);
  await tokens.get();
  await tokens.get();
  expect(exchange).toHaveBeenCalledTimes(2);
});

test('a page that asks for a fresh token gets the one that another page already brought', async () => {
  const { exchange, tokens } = tokenSource();
  const [first, second] = [{ requester: 1 }, { requester: 2 }];
  const stale = await tokens.get(first);
  await tokens.get(second);
  const renewed = await tokens.get({ ...first, fresh: true });
  expect(renewed).not.toBe(stale);
  expect(await tokens.get({ ...second, fresh: true })).toBe(renewed);
  expect(exchange).toHaveBeenCalledTimes(2);
  expect(await tokens.get({ ...second, fresh: true })).not.toBe(renewed);
  await tokens.get({ fresh: true });
  expect(exchange).toHaveBeenCalledTimes(4);
});

test('a token of the account before is not kept for the next one', async () => {
  const { exchange, tokens } = tokenSource();
  const issue = exchange.getMockImplementation()!;
  exchange.mockImplementationOnce(async () => {
    const token = await issue();
    await new Promise(setImmediate);
    return token;
  });
  const late = tokens.get();
  tokens.forget();
  const current = await tokens.get();
  expect(await late).not.toBe(current);
  expect(await tokens.get()).toBe(current);
  expect(exchange).toHaveBeenCalledTimes(2);
});

const MINUTE = 60 * SECOND;

test.each([
  ['is right, while the answer takes long', 0, 9 * SECOND, 0],
  ['is nearly right', 4 * SECOND, 0, 0],
  ['is ahead', 20 * MINUTE, 0, 20 * MINUTE - SECOND],
  ['is behind', -20 * MINUTE, 0, -20 * MINUTE],
])('what a new token tells of a clock that %s', async (_, off, takes, told) => {
  tellClockAhead(0);
  let now = 1_800_000_000_000;
  const tokens = backendTokens(
    async () => {
      const iat = Math.floor((now - off) / 1000);
      now += takes;
      return `head.${Buffer.from(JSON.stringify({ iat, exp: iat + 900 })).toString('base64url')}.`;
    },
    () => now,
  );
  await tokens.get();
  expect(clockAhead()).toBe(told);
});

test('a failed exchange leaves nothing behind', async () => {
  const answers = [Promise.reject(new Error('offline')), Promise.resolve('next')];
  const tokens = backendTokens(() => answers.shift()!);
  await expect(tokens.get()).rejects.toThrow('offline');
  expect(await tokens.get()).toBe('next');
});
