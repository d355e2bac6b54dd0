import { pushedStore } from '../ui/hooks/pushed-store';
import { useStore } from '../ui/hooks/use-store';

const session = pushedStore(
  () => window.bvVantor.wowForeverSession(),
  (listener) => window.bvVantor.onWowForeverSession(listener),
);

/** Who plays WoW Forever at this moment; null while nobody does, or nobody can tell. */
export function useWowForeverSession() {
  return useStore(session);
}
