import { maybe, text } from '@/shared/readers';
import { storedValue } from '../ui/hooks/stored-value';
import { useStore } from '../ui/hooks/use-store';

/** Shared with the overlay's windows: putting an update off in one of them holds in all. */
export const UPDATE_DISMISSED_KEY = 'bv-vantor:update-prompt-dismissed';

const store = storedValue(UPDATE_DISMISSED_KEY, maybe(text));

export function useUpdateDismissal() {
  return { dismissedVersion: useStore(store), dismissUpdate: store.set };
}
