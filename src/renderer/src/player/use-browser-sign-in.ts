import { useRef, useState } from 'react';
import { extractErrorMessage } from '@/lib/error-message-utils';
import { type AccountSession, SIGN_IN_FAILURE_MESSAGES } from '@/shared/sign-in';

/**
 * A failure crosses from the main process as an error whose message is one of the four texts;
 * anything else is not meant for users.
 */
export function signInErrorMessage(cause: unknown): string {
  const message = extractErrorMessage(cause);
  const known = Object.values(SIGN_IN_FAILURE_MESSAGES).find((text) => text === message);
  return known ?? SIGN_IN_FAILURE_MESSAGES.unavailable;
}

export function useBrowserSignIn(onSession: (session: AccountSession) => void) {
  const [status, setStatus] = useState<'idle' | 'waiting' | 'cancelling'>('idle');
  const [error, setError] = useState<string | null>(null);
  /** Only the latest attempt may still report how it ended. */
  const latest = useRef(0);

  async function signIn() {
    const attempt = ++latest.current;
    setStatus('waiting');
    setError(null);
    try {
      const session = await window.bvVantor.signIn();
      if (attempt !== latest.current) return;
      onSession(session);
    } catch (cause) {
      if (attempt !== latest.current) return;
      setError(signInErrorMessage(cause));
    }
    setStatus('idle');
  }

  async function cancel() {
    latest.current += 1;
    setStatus('cancelling');
    try {
      await window.bvVantor.cancelSignIn();
      setError(null);
    } catch {
      setError('Could not cancel sign-in. Try Discord again.');
    }
    setStatus('idle');
  }

  return { status, error, signIn, cancel };
}
