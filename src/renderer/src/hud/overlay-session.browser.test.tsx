import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { type AccountSession, SIGNED_OUT } from '@/shared/sign-in';
import { openOverlayBridge } from '../../../../tests/support/overlay-bridge';
import { backendClient, queryClient } from '../backend/page-clients';
import { useOverlaySession, useSignedIn } from './overlay-session';

const { bridge, push } = openOverlayBridge();
const getAuthSession = vi.mocked(bridge.getAuthSession);
const clearAuth = vi.spyOn(backendClient, 'clearAuth').mockReturnValue();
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
});

afterEach(() => {
  vi.useRealTimers();
  vi.clearAllMocks();
});

test('another account gets neither the answers nor the connection of the last', async () => {
  getAuthSession.mockResolvedValue(account('mira'));
  await render(<Session />);
  await expect.element(shown).toHaveTextContent('true mira null');
  accept();
  await expect.element(shown).toHaveTextContent('true mira mira');
  queryClient.setQueryData(['guild'], 'Mira’s');

  getAuthSession.mockResolvedValue(account('tamsin'));
  push('onSessionChanged');
  await expect.element(shown).toHaveTextContent('true tamsin null');
  expect(queryClient.getQueryData(['guild'])).toBeUndefined();

  getAuthSession.mockResolvedValue(SIGNED_OUT);
  push('onSessionChanged');
  await expect.element(shown).toHaveTextContent('false null null');
  expect(clearAuth).toHaveBeenCalledTimes(2);
});

test('signing out is heard although the view that connected goes with it', async () => {
  getAuthSession.mockResolvedValue(account('mira'));
  await render(<MeterWindow />);
  await expect.element(shown).toHaveTextContent('true mira null');
  accept();
  queryClient.setQueryData(['guild'], 'Mira’s');
  getAuthSession.mockResolvedValue(SIGNED_OUT);
  push('onSessionChanged');
  await expect.element(shown).toHaveTextContent('signed out');
  expect(clearAuth).toHaveBeenCalledOnce();
  expect(queryClient.getQueryData(['guild'])).toBeUndefined();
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
