import type { AddonIntent, AddonIntentResult } from '@/shared/addon/addon-intents';
import { elapsed } from '@/shared/clock';
import type { IntentScope } from './apply-addon-intents';

/** By then the bridge has told the player that a request came to nothing. */
const GIVEN_UP_MS = 300_000;

/** Requests that the bridge has handed out, which it does only once. */
interface ClaimedRequests {
  scope: IntentScope;
  intents: AddonIntent[];
  /** The request that was sent last. */
  begun: string | null;
  results: AddonIntentResult[];
  claimedAt: number;
}

/** An account's claimed requests, where a page that replaces this one finds them. */
export function claimedRequests(accountId: string) {
  const key = `bvVantor.claimedRequests:${accountId}`;
  return {
    read(): ClaimedRequests | null {
      try {
        const claimed: ClaimedRequests | null = JSON.parse(localStorage.getItem(key) ?? 'null');
        const isOpen = claimed && elapsed(claimed.claimedAt) < GIVEN_UP_MS;
        return claimed && { ...claimed, intents: isOpen ? claimed.intents : [] };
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
