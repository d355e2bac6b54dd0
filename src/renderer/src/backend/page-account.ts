import { type AccountBridge, backendTokens } from './backend-tokens';
import { backendClient } from './page-clients';

let latest = 0;

/** Signs this page in at the backend. Only the latest attempt tells how it went. */
export function connectPage(bridge: AccountBridge, onAnswer: (authenticated: boolean) => void) {
  const attempt = ++latest;
  const isCurrent = () => attempt === latest;
  backendClient.setAuth(backendTokens(bridge, isCurrent), (authenticated) => {
    if (isCurrent()) onAnswer(authenticated);
  });
}

/**
 * A page lives for one account: when that has gone, the page is loaded anew. So nothing that it knew
 * or had under way can reach the next account.
 */
export function leaveAccount() {
  latest += 1;
  location.reload();
}
