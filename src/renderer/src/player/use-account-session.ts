import { useRef, useState } from 'react';
import { type AccountSession, SIGNED_OUT } from '@/shared/sign-in';
import { connectPage, leaveAccount } from '../backend/page-account';

type BackendConnection = 'loading' | 'ready' | 'failed';

/** Longer than the web app may take to give a token. */
const CONNECT_PATIENCE_MS = 15_000;

/** The signed-in account, with the page's backend client signed in as the same one. */
export function useAccountSession() {
  const [session, setSession] = useState<AccountSession>(SIGNED_OUT);
  const [connection, setConnection] = useState<BackendConnection>('loading');
  const owner = useRef<string>(null);
  const patience = useRef<ReturnType<typeof setTimeout>>(undefined);

  function handleSession(next: AccountSession) {
    if (owner.current !== null && owner.current !== next.userId) return leaveAccount();
    owner.current = next.userId;
    setSession(next);
    if (!next.signedIn) return;
    setConnection('loading');
    connectPage(window.bvVantor, (authenticated) => {
      clearTimeout(patience.current);
      setConnection(authenticated ? 'ready' : 'failed');
    });
    // The client goes on trying, but says nothing while it can't reach the backend.
    clearTimeout(patience.current);
    patience.current = setTimeout(() => setConnection('failed'), CONNECT_PATIENCE_MS);
  }

  return { session, connection, handleSession };
}
