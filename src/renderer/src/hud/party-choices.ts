import { flag, json, list, text } from '@/shared/readers';
import { storedValue } from '../ui/hooks/stored-value';
import { useStore } from '../ui/hooks/use-store';

const MAX_CLOSED_PARTIES = 20;

/** The activities whose party card the player has closed, the latest first. */
const closed = storedValue('bv-overlay:closed-parties', json(list(text)));

const collapsed = storedValue('bv-overlay:party-collapsed', json(flag));

const without = (ids: readonly string[], activityId: string) =>
  ids.filter((id) => id !== activityId);

export function closeParty(activityId: string) {
  closed.update((ids) => [activityId, ...without(ids, activityId)].slice(0, MAX_CLOSED_PARTIES));
}

export function reopenParty(activityId: string) {
  closed.update((ids) => without(ids, activityId));
}

export function usePartyClosed(activityId: string | null) {
  const ids = useStore(closed);
  return activityId !== null && ids.includes(activityId);
}

export function togglePartyCollapsed() {
  collapsed.set(!collapsed.current());
}

/** Whether the party card shows its title only. */
export function usePartyCollapsed() {
  return useStore(collapsed);
}
