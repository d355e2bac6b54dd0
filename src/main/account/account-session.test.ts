import { beforeEach, expect, test, vi } from 'vitest';
import { type AccountSession, SIGNED_OUT } from '@/shared/sign-in';
import {
  account,
  accountToken,
  checkSession,
  openAccount,
  requireSession,
  updateSession,
} from './account-session';

const signedIn = (userId: string): AccountSession => ({
  signedIn: true,
  userId,
  displayName: null,
  email: null,
  imageUrl: null,
  admin: false,
});

const steps: string[] = [];
let answerRead: (session: AccountSession) => void;
let isCurrent = () => false;
const readSession = vi.fn(
  () =>
    new Promise<AccountSession>((resolve) => {
      answerRead = resolve;
    }),
);
const token = vi.fn(async (): Promise<string | null> => null);

beforeEach(() => {
  steps.length = 0;
  readSession.mockClear();
  openAccount({
    readSession,
    token,
    forgetToken: () => steps.push('forget token'),
    switchAccount(user, current) {
      isCurrent = current;
      steps.push(`${account.user}: open ${user}`);
    },
    accountSwitched: () => steps.push(`in force: ${account.user}`),
    sessionApplied: (_session, switched) => steps.push(`applied ${switched}`),
    packaged: true,
  });
});

test('an account changes hands while nobody is signed in, and only when it is another', () => {
  updateSession(signedIn('a'));
  const firstIsCurrent = isCurrent;
  expect(firstIsCurrent()).toBe(true);
  updateSession(signedIn('a'));
  updateSession(signedIn('b'));
  expect(firstIsCurrent()).toBe(false);
  updateSession(signedIn('a'));
  expect(firstIsCurrent()).toBe(false);
  updateSession(SIGNED_OUT);

  const switchedTo = (user: string | null) => [
    'forget token',
    `null: open ${user}`,
    `in force: ${user}`,
    'applied true',
  ];
  expect(steps).toEqual([
    ...switchedTo('a'),
    'applied false',
    ...switchedTo('b'),
    ...switchedTo('a'),
    ...switchedTo(null),
  ]);
  expect(requireSession).toThrow('Sign in to Brevane to use your damage HUD.');
});

test('two pages that ask at once cause one read', async () => {
  const answers = Promise.all([checkSession(), checkSession()]);
  answerRead(signedIn('a'));
  expect(await answers).toEqual([signedIn('a'), signedIn('a')]);
  expect(readSession).toHaveBeenCalledTimes(1);
  expect(steps.filter((step) => step === 'forget token')).toHaveLength(1);
});

test('a session read before a sign-out is not applied after it', async () => {
  const answer = checkSession();
  account.generation += 1;
  answerRead(signedIn('a'));
  expect(await answer).toEqual(SIGNED_OUT);
  expect(steps).toEqual([]);
});

test('a session read before the sign-in completed does not undo it', async () => {
  const answer = checkSession();
  updateSession(signedIn('a'));
  answerRead(SIGNED_OUT);
  expect(await answer).toEqual(signedIn('a'));
  expect(account.user).toBe('a');
});

test('a session that ended on the web side is noticed by the next token', async () => {
  updateSession(signedIn('a'));
  expect(await accountToken()).toBeNull();
  answerRead(SIGNED_OUT);
  await vi.waitFor(() => expect(account.user).toBeNull());
});

test('late work of an account is dropped while it signs out', () => {
  updateSession(signedIn('a'));
  account.signingOut = true;
  expect(isCurrent()).toBe(false);
});
