import { beforeEach, expect, test, vi } from 'vitest';
import { testChannels } from '@/main/system/channel-tester';
import { type AccountSession, DiscordSignInError, SIGNED_OUT } from '@/shared/sign-in';
import { account, openAccount, updateSession } from './account-session';
import { registerAuthChannels } from './auth-channels';
import { signInWithBrowser, signOut } from './auth-controller';

vi.mock('./auth-controller', () => ({
  cancelSignIn: vi.fn(),
  signInWithBrowser: vi.fn(),
  signOut: vi.fn(async () => {}),
}));

const MIRA: AccountSession = {
  signedIn: true,
  userId: 'u1',
  displayName: 'Mira',
  email: null,
  imageUrl: null,
  admin: false,
};

let channels: ReturnType<typeof testChannels>;
let told: AccountSession[];
let token: (value: string) => void;
const showMainWindow = vi.fn();

beforeEach(() => {
  told = [];
  channels = testChannels();
  openAccount({
    readSession: async () => MIRA,
    token: () =>
      new Promise((resolve) => {
        token = resolve;
      }),
    forgetToken() {},
    switchAccount() {},
    accountSwitched: (session) => void told.push(session),
    sessionApplied() {},
    packaged: true,
  });
  registerAuthChannels({
    showMainWindow,
    log() {},
    recordFeatureUse() {},
    identifyUsageUser() {},
  });
});

test('signing in opens the account and brings the app back to the front', async () => {
  vi.mocked(signInWithBrowser).mockResolvedValueOnce(MIRA);
  expect(await channels.request('main', 'auth:sign-in')).toEqual({
    status: 'signed-in',
    session: MIRA,
  });
  expect(account.user).toBe('u1');
  expect(showMainWindow).toHaveBeenCalled();

  vi.mocked(signInWithBrowser).mockRejectedValueOnce(new DiscordSignInError('timed-out'));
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
  vi.mocked(signInWithBrowser).mockReturnValueOnce(
    new Promise((resolve) => {
      complete = resolve;
    }),
  );
  const outcome = channels.request('main', 'auth:sign-in');
  await channels.request('main', 'auth:cancel-sign-in');
  complete(MIRA);
  expect(await outcome).toEqual({ status: 'failed', reason: 'cancelled' });
  expect(account.user).toBeNull();
});

test('the page hears of a sign-out before the web app does', async () => {
  updateSession(MIRA);
  told = [];
  vi.mocked(signOut).mockImplementationOnce(async () => {
    expect(told).toEqual([SIGNED_OUT]);
    expect(await channels.request('main', 'auth:get-session')).toEqual(SIGNED_OUT);
    throw new Error('cookies are locked');
  });
  await expect(channels.request('main', 'auth:sign-out')).rejects.toThrow('cookies are locked');
  expect(account.signingOut).toBe(false);
});

test('a token that arrives after the account changed reaches no page', async () => {
  expect(await channels.request('main', 'auth:get-convex-token', false)).toBeNull();
  updateSession(MIRA);
  const asked = channels.request('main', 'auth:get-convex-token', false);
  updateSession({ ...MIRA, userId: 'u2' });
  token('of u1');
  expect(await asked).toBeNull();
});
