import { useRef, useState } from 'react';
import { type AccountSession, SIGNED_OUT } from '@/shared/sign-in';
import { removeAccountQueries } from '../../account-queries';
import { backendClient } from '../../page-clients';
import { backendTokens } from './backend-tokens';

type BackendConnection = 'loading' | 'ready' | 'failed';

/** The signed-in account, with the page's backend client signed in as the same one. */
export function useAccountSession() {
  const [session, setSession] = useState<AccountSession>(SIGNED_OUT);
  const [connection, setConnection] = useState<BackendConnection>('loading');
  const owner = useRef<string | null>(undefined);
  const generation = useRef(0);

  function connect() {
    const started = ++generation.current;
    const isCurrent = () => started === generation.current;
    backendClient.setAuth(backendTokens(window.bvVantor, isCurrent), (authenticated) => {
      if (isCurrent()) setConnection(authenticated ? 'ready' : 'failed');
    });
  }

  function disconnect() {
    generation.current += 1;
    backendClient.clearAuth();
  }

  function handleSession(next: AccountSession) {
    if (owner.current !== undefined && owner.current !== next.userId) removeAccountQueries();
    owner.current = next.userId;
    setConnection('loading');
    if (next.signedIn) connect();
    else disconnect();
    setSession(next);
  }

  return { session, connection, handleSession };
}
