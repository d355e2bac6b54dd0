import type { AddonIntent, AddonIntentResult } from '@/shared/addon/addon-intents';
import type { IntentScope } from './apply-addon-intents';

/** Requests that the bridge has handed out, which it does only once. */
interface ClaimedRequests {
  scope: IntentScope;
  intents: AddonIntent[];
  /** The request that was sent last. */
  begun: string | null;
  results: AddonIntentResult[];
}

/** An account's claimed requests, where a page that replaces this one finds them. */
export function claimedRequests(accountId: string) {
  const key = `bvVantor.claimedRequests:${accountId}`;
  return {
    read(): ClaimedRequests | null {
      try {
        return JSON.parse(localStorage.getItem(key) ?? 'null');
      } catch {
        return null;
      }
    },
    write(claimed: ClaimedRequests | null) {
      try {
        if (claimed) localStorage.setItem(key, JSON.stringify(claimed));
        else localStorage.removeItem(key);
      } catch {
        // Then the bridge reports what this page can't finish.
      }
    },
  };
}
