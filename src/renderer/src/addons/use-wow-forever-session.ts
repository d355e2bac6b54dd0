import { useSyncExternalStore } from 'react';
import { pushedStore } from '../ui/hooks/pushed-store';

const session = pushedStore(
  () => window.bvVantor.wowForeverSession(),
  (listener) => window.bvVantor.onWowForeverSession(listener),
);

/** Who plays WoW Forever at this moment; null while nobody does, or nobody can tell. */
export function useWowForeverSession() {
  return useSyncExternalStore(session.subscribe, session.current);
}
