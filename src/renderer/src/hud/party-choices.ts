import { useSyncExternalStore } from 'react';
import { externalValue } from '../ui/hooks/external-value';

const CLOSED_KEY = 'bv-overlay:closed-parties';
const COLLAPSED_KEY = 'bv-overlay:party-collapsed';
const MAX_CLOSED_PARTIES = 20;

function stored(key: string) {
  try {
    return localStorage.getItem(key);
  } catch {
    return null;
  }
}

function store(key: string, text: string) {
  try {
    localStorage.setItem(key, text);
  } catch {
    // Then it holds in this window, for as long as it lives.
  }
}

function savedClosed(): string[] {
  try {
    const saved: unknown = JSON.parse(stored(CLOSED_KEY) ?? '[]');
    return Array.isArray(saved) ? saved.filter((id) => typeof id === 'string') : [];
  } catch {
    return [];
  }
}

/** The activities whose party card the player has closed, the latest first. */
const closed = externalValue<readonly string[]>(savedClosed());
const collapsed = externalValue(stored(COLLAPSED_KEY) === 'true');

// The panel's party tab lives in another window than the party card.
window.addEventListener('storage', ({ key }) => {
  if (key !== CLOSED_KEY && key !== null) return;
  const next = savedClosed();
  if (next.join('\0') !== closed.current().join('\0')) closed.set(next);
});

function setClosed(ids: string[]) {
  closed.set(ids);
  store(CLOSED_KEY, JSON.stringify(ids));
}

const closedWithout = (activityId: string) => closed.current().filter((id) => id !== activityId);

export function closeParty(activityId: string) {
  setClosed([activityId, ...closedWithout(activityId)].slice(0, MAX_CLOSED_PARTIES));
}

export function reopenParty(activityId: string) {
  setClosed(closedWithout(activityId));
}

export function usePartyClosed(activityId: string | null) {
  const ids = useSyncExternalStore(closed.subscribe, closed.current);
  return activityId !== null && ids.includes(activityId);
}

export function togglePartyCollapsed() {
  collapsed.set(!collapsed.current());
  store(COLLAPSED_KEY, String(collapsed.current()));
}

/** Whether the party card shows its title only. */
export function usePartyCollapsed() {
  return useSyncExternalStore(collapsed.subscribe, collapsed.current);
}
