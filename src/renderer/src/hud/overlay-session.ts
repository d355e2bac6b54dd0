import { useState } from 'react';
import type { AccountSession } from '@/shared/sign-in';
import { connectPage, leaveAccount } from '../backend/page-account';
import { externalValue } from '../ui/hooks/external-value';
import { useMountEffect } from '../ui/hooks/use-mount-effect';
import { useStore, useStorePart } from '../ui/hooks/use-store';

const RETRY_MS = 5000;
const MAX_RETRY_MS = 60_000;

interface OverlaySession {
  signedIn: boolean;
  sessionUserId: string | null;
  /** The same id, once the backend has accepted this page. */
  connectedUserId: string | null;
}

const SIGNED_OUT: OverlaySession = { signedIn: false, sessionUserId: null, connectedUserId: null };

/** The page's one reading of the account. */
function pageSession() {
  const { current, set, subscribe } = externalValue(SIGNED_OUT);
  /** As whom the page has signed in at the backend: it stays so when the views go. */
  let owner: string | null = null;
  let readers = 0;
  let connectors = 0;
  let attempt = 0;
  let failures = 0;
  let retry: ReturnType<typeof setTimeout> | undefined;
  let stopListening = () => {};

  const change = (fields: Partial<OverlaySession>) => set({ ...current(), ...fields });

  function readLater() {
    clearTimeout(retry);
    retry = setTimeout(read, Math.min(RETRY_MS * 2 ** failures, MAX_RETRY_MS));
    failures += 1;
  }

  function connect(userId: string) {
    const asked = attempt;
    owner = userId;
    connectPage(window.bvOverlay, (accepted) => {
      if (asked !== attempt) return;
      if (!accepted) return readLater();
      failures = 0;
      change({ connectedUserId: userId });
    });
  }

  function receive({ userId }: AccountSession) {
    if (owner !== null && owner !== userId) return leaveAccount();
    change({ signedIn: userId !== null, sessionUserId: userId });
  }

  async function read() {
    clearTimeout(retry);
    attempt += 1;
    const asked = attempt;
    const { getKnownSession, getAuthSession } = window.bvOverlay;
    // The app itself knows at once. The web app has the last word, but it may be away.
    getKnownSession().then(
      (session) => asked === attempt && receive(session),
      () => {},
    );
    if (connectors === 0) return;
    try {
      const session = await getAuthSession();
      if (asked !== attempt) return;
      receive(session);
      const { sessionUserId } = current();
      if (sessionUserId !== null && sessionUserId === session.userId) connect(sessionUserId);
    } catch {
      if (asked === attempt) readLater();
    }
  }

  function stopReading() {
    attempt += 1;
    failures = 0;
    clearTimeout(retry);
    stopListening();
    set(SIGNED_OUT);
  }

  return {
    current,
    subscribe,
    /** Reads the account until it is stopped, with `connects` also signing in to the backend. */
    follow(connects: boolean) {
      if (readers === 0) stopListening = window.bvOverlay.onSessionChanged(read);
      readers += 1;
      if (connects) connectors += 1;
      void read();
      return () => {
        readers -= 1;
        if (connects) connectors -= 1;
        if (readers === 0) stopReading();
      };
    },
  };
}

const session = pageSession();

/** The account, with this page's backend client signed in as the same one. */
export function useOverlaySession() {
  useMountEffect(() => session.follow(true));
  return useStore(session);
}

/** For windows that need nothing of the backend. */
export function useSignedIn() {
  useMountEffect(() => session.follow(false));
  return useStorePart(session, ({ signedIn }) => signedIn);
}

/** While the main process runs its test of the meter, some windows work without an account. */
export type OverlayFlavor = 'loading' | 'account' | 'local';

export function useOverlayFlavor() {
  const [flavor, setFlavor] = useState<OverlayFlavor>('loading');
  useMountEffect(() => {
    let shown = true;
    window.bvOverlay
      .getAion2Meter()
      .then(({ localTest }) => localTest === true)
      .catch(() => false)
      .then((local) => shown && setFlavor(local ? 'local' : 'account'));
    return () => {
      shown = false;
    };
  });
  return flavor;
}
