import { useRef, useState } from 'react';
import { type AccountSession, SIGNED_OUT } from '@/shared/sign-in';
import { removeAccountQueries } from '../backend/account-queries';
import { backendTokens } from '../backend/backend-tokens';
import { backendClient } from '../backend/page-clients';

type BackendConnection = 'loading' | 'ready' | 'failed';

/** Longer than the web app may take to give a token. */
const CONNECT_PATIENCE_MS = 15_000;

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
    // The client goes on trying, but says nothing while it can't reach the backend.
    setTimeout(() => {
      if (isCurrent()) setConnection((known) => (known === 'loading' ? 'failed' : known));
    }, CONNECT_PATIENCE_MS);
  }

  function disconnect() {
    generation.current += 1;
    backendClient.clearAuth();
  }

  function handleSession(next: AccountSession) {
    if (owner.current !== undefined && owner.current !== next.userId) {
      // What the last account left on its way would go out as the new one's.
      if (next.signedIn && backendClient.connectionState().hasInflightRequests) {
        return location.reload();
      }
      removeAccountQueries();
    }
    owner.current = next.userId;
    setConnection('loading');
    if (next.signedIn) connect();
    else disconnect();
    setSession(next);
  }

  return { session, connection, handleSession };
}
