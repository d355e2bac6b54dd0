import { beforeEach, expect, test, vi } from 'vitest';
import { shutDown, stayOpen } from '@/main/system/shutdown';
import { type AccountSession, SIGNED_OUT } from '@/shared/sign-in';
import { sessionOf, testAccount } from '../../../tests/support/account';

const steps: string[] = [];
let answerRead: (session: AccountSession) => void;
const readSession = vi.fn(
  () =>
    new Promise<AccountSession>((resolve) => {
      answerRead = resolve;
    }),
);

beforeEach(() => {
  steps.length = 0;
  readSession.mockClear();
});

const open = () => testAccount({ readSession, forgetToken: () => steps.push('forget token') });

test('what belongs to an account comes and goes with it, while nobody is signed in', () => {
  const account = open();
  const checks: (() => boolean)[] = [];
  const fights = account.perAccount(
    (user, isCurrent) => {
      checks.push(isCurrent);
      steps.push(`${account.meterUser()}: fights of ${user}`);
      return `fights of ${user}`;
    },
    (kept) => steps.push(`close ${kept}`),
  );
  account.onLeave(() => steps.push(`${account.meterUser()}: the last of ${fights()}`));
  account.onSession((_session, switched) => steps.push(`${account.meterUser()} ${switched}`));
  expect(fights()).toBeNull();

  account.updateSession(sessionOf('a'));
  account.updateSession(sessionOf('a'));
  expect(fights()).toBe('fights of a');
  account.updateSession(sessionOf('b'));
  account.updateSession(sessionOf('a'));
  expect(checks.map((isCurrent) => isCurrent())).toEqual([false, false, true]);
  account.updateSession(SIGNED_OUT);
  expect(fights()).toBeNull();
  expect(account.requireSession).toThrow('Sign in to Brevane to use your damage HUD.');

  const opening = (user: string) => [`null: fights of ${user}`, `${user} true`];
  const closing = (user: string) => [
    'forget token',
    `null: the last of fights of ${user}`,
    `close fights of ${user}`,
  ];
  expect(steps).toEqual([
    'forget token',
    ...opening('a'),
    'a false',
    ...closing('a'),
    ...opening('b'),
    ...closing('b'),
    ...opening('a'),
    ...closing('a'),
    'null true',
  ]);
});

test('two pages that ask at once cause one read', async () => {
  const { checkSession } = open();
  const answers = Promise.all([checkSession(), checkSession()]);
  answerRead(sessionOf('a'));
  expect(await answers).toEqual([sessionOf('a'), sessionOf('a')]);
  expect(readSession).toHaveBeenCalledTimes(1);
  expect(steps).toEqual(['forget token']);
});

test('a session read before a sign-out is not applied after it', async () => {
  const account = open();
  const answer = account.checkSession();
  await account.signOut();
  answerRead(sessionOf('a'));
  expect(await answer).toEqual(SIGNED_OUT);
  expect(steps).toEqual([]);
});

test('a session read before the sign-in completed does not undo it', async () => {
  const account = open();
  const answer = account.checkSession();
  account.updateSession(sessionOf('a'));
  answerRead(SIGNED_OUT);
  expect(await answer).toEqual(sessionOf('a'));
  expect(account.meterUser()).toBe('a');
});

test('a session that ended on the web side is noticed by the next token', async () => {
  const account = open();
  account.updateSession(sessionOf('a'));
  expect(await account.accountToken()).toBeNull();
  answerRead(SIGNED_OUT);
  await vi.waitFor(() => expect(account.meterUser()).toBeNull());
});

test('the app waits for a sign-out under way before it ends', async () => {
  let gone = () => {};
  const signedOut = new Promise<void>((resolve) => {
    gone = resolve;
  });
  const account = testAccount({ signOut: () => signedOut, finishSignOut: () => signedOut });
  account.updateSession(sessionOf('a'));
  expect(shutDown({ final: true })).toBeNull();
  const leaving = account.signOut();
  const ended = vi.fn();
  void shutDown({ final: true })?.then(ended);
  await new Promise(setImmediate);
  expect(ended).not.toHaveBeenCalled();
  gone();
  await leaving;
  await vi.waitFor(() => expect(ended).toHaveBeenCalled());
  stayOpen();
});
