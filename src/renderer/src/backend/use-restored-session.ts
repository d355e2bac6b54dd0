import { useRef, useState } from 'react';
import type { AccountSession } from '@/shared/sign-in';
import { useMountEffect } from '../ui/hooks/use-mount-effect';

/** The last one serves every further failure. */
export const RETRY_DELAYS_MS = [1000, 2000, 4000, 8000, 15_000] as const;

type RestoreState = 'restoring' | 'ready' | 'waiting';

type SessionSource = {
  read: () => Promise<AccountSession>;
  follow: (listener: (session: AccountSession) => void) => () => void;
};

/** Reads the session until it is known, and follows it from then on. */
export function restoreSession(
  source: SessionSource,
  onSession: (session: AccountSession) => void,
  onState: (state: RestoreState) => void,
) {
  let failures = 0;
  let pushes = 0;
  let reading = false;
  let stopped = false;
  let retry: ReturnType<typeof setTimeout> | undefined;

  function receive(session: AccountSession) {
    onSession(session);
    onState('ready');
  }

  async function attempt() {
    clearTimeout(retry);
    if (reading || stopped) return;
    reading = true;
    const pushesBefore = pushes;
    try {
      const session = await source.read();
      if (!stopped) receive(session);
    } catch {
      if (stopped || pushes !== pushesBefore) return;
      onState('waiting');
      retry = setTimeout(attempt, RETRY_DELAYS_MS[failures] ?? RETRY_DELAYS_MS.at(-1));
      failures += 1;
    } finally {
      reading = false;
    }
  }

  const unfollow = source.follow((session) => {
    pushes += 1;
    failures = 0;
    clearTimeout(retry);
    receive(session);
  });
  void attempt();

  return {
    retryNow: () => void attempt(),
    stop() {
      stopped = true;
      unfollow();
      clearTimeout(retry);
    },
  };
}

export function useRestoredSession(onSession: (session: AccountSession) => void) {
  const [restore, setRestore] = useState<RestoreState>('restoring');
  const running = useRef<ReturnType<typeof restoreSession>>(null);

  useMountEffect(() => {
    const { getAuthSession, onSessionChanged } = window.bvVantor;
    const source = { read: getAuthSession, follow: onSessionChanged };
    running.current = restoreSession(source, onSession, setRestore);
    return running.current.stop;
  });

  return { restore, retryNow: () => running.current?.retryNow() };
}
