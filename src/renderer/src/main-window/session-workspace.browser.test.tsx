import { QueryClientProvider } from '@tanstack/react-query';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import type { VantorBridge } from '@/bridge/api';
import { type AccountSession, SIGN_IN_FAILURE_MESSAGES, SIGNED_OUT } from '@/shared/sign-in';

const ADA = account('ada');
const BEN = account('ben');

function account(userId: string): AccountSession {
  return { signedIn: true, userId, displayName: userId, email: null, imageUrl: null, admin: false };
}

const bridge = {
  platform: 'win32' as const,
  getVersion: vi.fn(async () => '1.2.3'),
  getAuthSession: vi.fn(async () => SIGNED_OUT),
  onSessionChanged: vi.fn((_listener: (session: AccountSession) => void) => () => {}),
  getConvexToken: vi.fn(async (_fresh: boolean): Promise<string | null> => 'token'),
  signIn: vi.fn(async () => ADA),
  cancelSignIn: vi.fn(async () => {}),
  signOut: vi.fn(async () => {}),
  getAppUpdateState: vi.fn(async () => ({ status: 'unavailable', reason: 'development' }) as const),
  onAppUpdateState: vi.fn(() => () => {}),
};

window.bvVantor = bridge as unknown as VantorBridge;
vi.mock('./local-tools', () => ({ LocalTools: () => null }));
vi.mock('../backend/page-account', { spy: true });
vi.mock('./player-workspace', () => ({
  PlayerWorkspace(workspace: { auth: { displayName: string }; onSignedOut: () => void }) {
    return (
      <>
        <p>Welcome back, {workspace.auth.displayName}</p>
        <button type="button" onClick={workspace.onSignedOut}>
          Sign out
        </button>
      </>
    );
  },
}));
// These read the bridge when they load.
const { SessionWorkspace } = await import('./session-workspace');
const { backendClient, queryClient } = await import('../backend/page-clients');
const leaveAccount = vi.mocked((await import('../backend/page-account')).leaveAccount);

type Report = (authenticated: boolean) => void;

const setAuth = vi.spyOn(backendClient, 'setAuth');

beforeEach(() => {
  vi.clearAllMocks();
  queryClient.clear();
  bridge.getAuthSession.mockResolvedValue(SIGNED_OUT);
  leaveAccount.mockReturnValue();
  setAuth.mockImplementation((_token, report) => report?.(true));
});

function show() {
  return render(
    <QueryClientProvider client={queryClient}>
      <SessionWorkspace />
    </QueryClientProvider>,
  );
}

function push(session: AccountSession) {
  const [listener] = bridge.onSessionChanged.mock.lastCall!;
  listener(session);
}

/** Answers of the bridge's sign-in, in the hands of the test. */
function heldSignIn() {
  let resolve: (session: AccountSession) => void = () => {};
  const promise = new Promise<AccountSession>((settle) => {
    resolve = settle;
  });
  bridge.signIn.mockReturnValueOnce(promise);
  return { promise, resolve };
}

const discord = page.getByRole('button', { name: 'Continue with Discord' });
const connecting = page.getByRole('status', { name: 'Connecting to your guild data' });
const greeting = (session: AccountSession) => page.getByText(`Welcome back, ${session.userId}`);

test('waits for the main process, and goes on when asked to', async () => {
  bridge.getAuthSession.mockRejectedValue(new Error('away'));
  await show();
  await expect.element(page.getByText('Waiting for Brevane…')).toBeVisible();
  // In one go, as the page also tries again by itself.
  bridge.getAuthSession.mockReset().mockResolvedValue(SIGNED_OUT);
  (page.getByRole('button', { name: 'Try now' }).element() as HTMLElement).click();
  expect(bridge.getAuthSession).toHaveBeenCalledOnce();
  await expect.element(discord).toBeVisible();
});

test('signs in through the browser', async () => {
  const signIn = heldSignIn();
  await show();
  await discord.click();
  await expect
    .element(page.getByRole('button', { name: 'Waiting for your browser…' }))
    .toBeDisabled();
  signIn.resolve(ADA);
  await expect.element(greeting(ADA)).toBeVisible();
});

test.each([
  [SIGN_IN_FAILURE_MESSAGES['timed-out'], SIGN_IN_FAILURE_MESSAGES['timed-out']],
  ['net::ERR_FAILED at 0x1f', SIGN_IN_FAILURE_MESSAGES.unavailable],
])('a sign-in that fails with "%s" says so and can be repeated', async (message, shown) => {
  bridge.signIn.mockRejectedValueOnce(new Error(message));
  await show();
  await discord.click();
  await expect.element(page.getByRole('alert')).toHaveTextContent(shown);
  await expect.element(discord).toBeEnabled();
});

test('a cancelled sign-in changes nothing when it ends after all', async () => {
  const [cancelled, second] = [heldSignIn(), heldSignIn()];
  await show();
  await discord.click();
  await page.getByRole('button', { name: 'Cancel sign-in' }).click();
  await discord.click();

  cancelled.resolve(BEN);
  await cancelled.promise;
  await expect.element(page.getByText('Finish signing in in your browser')).toBeVisible();
  second.resolve(ADA);
  await expect.element(greeting(ADA)).toBeVisible();
  expect(setAuth).toHaveBeenCalledOnce();
});

test('a page ends with its account, whoever is next', async () => {
  bridge.getAuthSession.mockResolvedValue(ADA);
  await show();
  await expect.element(greeting(ADA)).toBeVisible();
  push(ADA);
  await expect.element(greeting(ADA)).toBeVisible();
  expect(leaveAccount).not.toHaveBeenCalled();
  push(BEN);
  expect(leaveAccount).toHaveBeenCalledOnce();
  await page.getByRole('button', { name: 'Sign out' }).click();
  expect(leaveAccount).toHaveBeenCalledTimes(2);
  expect(setAuth).toHaveBeenCalledTimes(2);
});

test('only the latest session hears how its connection went', async () => {
  const reports: Report[] = [];
  setAuth.mockImplementation((_token, report) => void reports.push(report!));
  bridge.getAuthSession.mockResolvedValue(ADA);
  await show();
  await expect.element(connecting).toBeInTheDocument();

  push(ADA);
  reports[0]!(true);
  await expect.element(connecting).toBeInTheDocument();
  reports[1]!(false);
  await expect.element(page.getByText('Could not connect to guild data')).toBeVisible();

  await page.getByRole('button', { name: 'Try again' }).click();
  await vi.waitFor(() => expect(reports).toHaveLength(3));
  reports[2]!(true);
  await expect.element(greeting(ADA)).toBeVisible();
});

test('a backend that cannot be reached is told of, until it can', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  let report: Report = () => {};
  setAuth.mockImplementation((_token, listener) => {
    report = listener!;
  });
  bridge.getAuthSession.mockResolvedValue(ADA);
  await show();
  await expect.element(connecting).toBeInTheDocument();
  vi.advanceTimersByTime(15_000);
  await expect.element(page.getByText('Could not connect to guild data')).toBeVisible();
  report(true);
  await expect.element(greeting(ADA)).toBeVisible();
});

test('a token that cannot be fetched counts as none', async () => {
  bridge.getAuthSession.mockResolvedValue(ADA);
  bridge.getConvexToken.mockRejectedValue(new Error('offline'));
  await show();
  await expect.element(greeting(ADA)).toBeVisible();
  const [fetchToken] = setAuth.mock.lastCall!;
  expect(await fetchToken({ forceRefreshToken: true })).toBeNull();
  expect(bridge.getConvexToken).toHaveBeenCalledWith(true);
});
