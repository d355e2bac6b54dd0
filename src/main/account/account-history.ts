import { Aion2CombatHistory } from '@/main/fights/aion2-combat-history';
import type { StoredCombat } from '@/shared/aion2-combat-summary';
import { account } from './account-session';

/** The open history and those of earlier accounts that still write. */
const writing = new Set<Aion2CombatHistory>();

/** Opens the fights of the next account; the previous one's finish their writes by themselves. */
export function switchHistory(
  directory: string,
  appVersion: string,
  userId: string | null,
  onKept?: (combat: StoredCombat) => void,
): void {
  const previous = account.history;
  if (previous) void previous.flush().then(() => writing.delete(previous));
  account.history = userId
    ? new Aion2CombatHistory(directory, appVersion, userId, undefined, undefined, onKept)
    : null;
  if (account.history) writing.add(account.history);
}

export function isHistorySaving(): boolean {
  return [...writing].some((history) => history.saving());
}

export async function flushHistories(): Promise<void> {
  await Promise.all([...writing].map((history) => history.flush()));
}
