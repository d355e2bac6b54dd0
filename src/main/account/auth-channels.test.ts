import { beforeEach, expect, test, vi } from 'vitest';
import { type AccountSession, DiscordSignInError, SIGNED_OUT } from '@/shared/sign-in';
import { testAccount } from '../../../tests/support/account';
import { testChannels } from '../../../tests/support/channel-tester';
import type { Account } from './account-session';
import { registerAuthChannels } from './auth-channels';

const signInWithBrowser = vi.fn<() => Promise<AccountSession>>();
const signOut = vi.fn(async () => {});

const MIRA: AccountSession = {
  signedIn: true,
  userId: 'u1',
  displayName: 'Mira',
  email: null,
  imageUrl: null,
  admin: false,
};

let account: Account;
let channels: ReturnType<typeof testChannels>;
let told: AccountSession[];
let token: (value: string) => void;
const showMainWindow = vi.fn();

beforeEach(() => {
  told = [];
  channels = testChannels();
  account = testAccount({
    readSession: async () => MIRA,
    token: () =>
      new Promise((resolve) => {
        token = resolve;
      }),
    signIn: signInWithBrowser,
    signOut,
  });
  account.onSession((session) => void told.push(session));
  registerAuthChannels(channels, {
    account,
    showMainWindow,
    log() {},
    recordFeatureUse() {},
    identifyUsageUser() {},
  });
});

test('signing in opens the account and brings the app back to the front', async () => {
  signInWithBrowser.mockResolvedValueOnce(MIRA);
  expect(await channels.request('main', 'auth:sign-in')).toEqual({
    status: 'signed-in',
    session: MIRA,
  });
  expect(account.meterUser()).toBe('u1');
  expect(showMainWindow).toHaveBeenCalled();

  signInWithBrowser.mockRejectedValueOnce(new DiscordSignInError('timed-out'));
  expect(await channels.request('main', 'auth:sign-in')).toEqual({
    status: 'failed',
    reason: 'timed-out',
  });
  await expect(channels.request('meter', 'auth:sign-in')).rejects.toThrow(
    'Authentication belongs to the local Brevane windows.',
  );
});

test('a sign-in that completes after it was cancelled signs nobody in', async () => {
  let complete = (_session: AccountSession) => {};
  signInWithBrowser.mockReturnValueOnce(
    new Promise((resolve) => {
      complete = resolve;
    }),
  );
  const outcome = channels.request('main', 'auth:sign-in');
  await channels.request('main', 'auth:cancel-sign-in');
  complete(MIRA);
  expect(await outcome).toEqual({ status: 'failed', reason: 'cancelled' });
  expect(account.meterUser()).toBeNull();
});

test('the page hears of a sign-out before the web app does', async () => {
  account.updateSession(MIRA);
  told = [];
  signOut.mockImplementationOnce(async () => {
    expect(told).toEqual([SIGNED_OUT]);
    expect(await channels.request('main', 'auth:get-session')).toEqual(SIGNED_OUT);
    throw new Error('cookies are locked');
  });
  await expect(channels.request('main', 'auth:sign-out')).rejects.toThrow('cookies are locked');
  expect(await channels.request('main', 'auth:get-session')).toEqual(MIRA);
});

test('a token that arrives after the account changed reaches no page', async () => {
  expect(await channels.request('main', 'auth:get-convex-token', false)).toBeNull();
  account.updateSession(MIRA);
  const asked = channels.request('main', 'auth:get-convex-token', false);
  account.updateSession({ ...MIRA, userId: 'u2' });
  token('of u1');
  expect(await asked).toBeNull();
});
