import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { type AccountSession, SIGNED_OUT } from '@/shared/sign-in';
import { openOverlayBridge } from '../../../../tests/support/overlay-bridge';
import { leaveAccount } from '../backend/page-account';
import { backendClient } from '../backend/page-clients';
import { useOverlaySession, useSignedIn } from './overlay-session';

vi.mock('../backend/page-account', { spy: true });

const { bridge, push } = openOverlayBridge();
const getAuthSession = vi.mocked(bridge.getAuthSession);
const getKnownSession = vi.mocked(bridge.getKnownSession);
const setAuth = vi.spyOn(backendClient, 'setAuth');

const account = (userId: string): AccountSession => ({
  signedIn: true,
  userId,
  displayName: null,
  email: null,
  imageUrl: null,
  admin: false,
});
const accept = (accepted = true) => setAuth.mock.lastCall?.[1]?.(accepted);

function Session() {
  const { signedIn, sessionUserId, connectedUserId } = useOverlaySession();
  return <output>{`${signedIn} ${sessionUserId} ${connectedUserId}`}</output>;
}

/** As the meter's window does it: the reader outside takes the one inside away. */
function MeterWindow() {
  return useSignedIn() ? <Session /> : <output>signed out</output>;
}

const shown = page.getByRole('status');

beforeEach(() => {
  setAuth.mockReturnValue();
  vi.mocked(leaveAccount).mockReturnValue();
});

afterEach(() => {
  vi.useRealTimers();
  vi.clearAllMocks();
});

test('a page ends with the account that it has signed in at the backend', async () => {
  getKnownSession.mockResolvedValue(account('mira'));
  getAuthSession.mockResolvedValue(account('mira'));
  await render(<MeterWindow />);
  await expect.element(shown).toHaveTextContent('true mira null');
  accept();
  await expect.element(shown).toHaveTextContent('true mira mira');
  push('onSessionChanged');
  await vi.waitFor(() => expect(setAuth).toHaveBeenCalledTimes(2));
  expect(leaveAccount).not.toHaveBeenCalled();

  for (const next of [account('tamsin'), SIGNED_OUT]) {
    getAuthSession.mockResolvedValue(next);
    push('onSessionChanged');
    await vi.waitFor(() => expect(leaveAccount).toHaveBeenCalled());
    vi.mocked(leaveAccount).mockClear();
  }
});

test('while the web app is away, its windows stay open for whoever is signed in', async () => {
  getKnownSession.mockResolvedValue(account('mira'));
  getAuthSession.mockRejectedValue(new Error('away'));
  await render(<MeterWindow />);
  await expect.element(shown).toHaveTextContent('true mira null');
});

test('a failing session is read again ever more rarely, and at once when it changes', async () => {
  vi.useFakeTimers();
  getAuthSession.mockRejectedValue(new Error('gone'));
  await render(<Session />);
  const reads = () => getAuthSession.mock.calls.length;
  const pause = (ms: number) => vi.advanceTimersByTimeAsync(ms);
  await pause(0);
  expect(reads()).toBe(1);
  await pause(5000);
  expect(reads()).toBe(2);
  await pause(9999);
  expect(reads()).toBe(2);
  await pause(1);
  expect(reads()).toBe(3);
  push('onSessionChanged');
  expect(reads()).toBe(4);
  await pause(39_999);
  expect(reads()).toBe(4);
  getAuthSession.mockResolvedValue(account('mira'));
  await pause(1);
  accept(false);
  await pause(60_000);
  expect(reads()).toBe(6);
});
