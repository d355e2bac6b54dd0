import type { AddonIntent, AddonIntentResult } from '@/shared/addon/addon-intents';
import { elapsed } from '@/shared/clock';
import { json } from '@/shared/readers';
import { readStored, storeText } from '../../ui/hooks/stored-value';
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

const readClaimed = json((claimed) => claimed as ClaimedRequests | null);

/** An account's claimed requests, where a page that replaces this one finds them. */
export function claimedRequests(accountId: string) {
  const key = `bvVantor.claimedRequests:${accountId}`;
  return {
    read(): ClaimedRequests | null {
      const claimed = readStored(key, readClaimed);
      const isOpen = claimed && elapsed(claimed.claimedAt) < GIVEN_UP_MS;
      return claimed && { ...claimed, intents: isOpen ? claimed.intents : [] };
    },
    write: (claimed: ClaimedRequests | null) => storeText(key, claimed && JSON.stringify(claimed)),
  };
}
