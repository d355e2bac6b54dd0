import { isRecord } from '@/shared/value-rules';
import { storedValue } from '../ui/hooks/stored-value';

/** Nodes confirmed or taken back on this computer that the backend doesn't know of yet. */
export type PendingConfirmation = {
  nodeIds: string[];
  /** False takes the nodes back. */
  completed: boolean;
  /** The version of the session that the change was made to. */
  expectedVersion: number;
};

/** The main window and the overlay each have a queue of their own. */
type WindowKind = 'app' | 'overlay';

const MAX_ITEMS = 1800;
const MAX_NODES = 225;

export function pendingConfirmationsKey(
  accountId: string,
  sessionId: string,
  windowKind: WindowKind,
) {
  return `bv-guide:pending:${accountId}:${sessionId}:${windowKind}`;
}

function isPendingConfirmation(value: unknown): value is PendingConfirmation {
  if (!isRecord(value)) return false;
  const { nodeIds, completed, expectedVersion } = value;
  return (
    Array.isArray(nodeIds) &&
    nodeIds.length >= 1 &&
    nodeIds.length <= MAX_NODES &&
    nodeIds.every((id) => typeof id === 'string') &&
    typeof completed === 'boolean' &&
    Number.isInteger(expectedVersion)
  );
}

function usableConfirmations(stored: unknown): PendingConfirmation[] {
  if (!Array.isArray(stored) || stored.length > MAX_ITEMS) return [];
  return stored.filter(isPendingConfirmation);
}

export function pendingConfirmations(key: string): PendingConfirmation[] {
  try {
    return usableConfirmations(JSON.parse(localStorage.getItem(key) ?? 'null'));
  } catch {
    return [];
  }
}

/** The queue that a window adds to and saves from, one for all of its screens. */
export function confirmationQueue(key: string) {
  return storedValue(key, usableConfirmations);
}

export function forgetPendingConfirmations(accountId: string, sessionId: string) {
  for (const kind of ['app', 'overlay'] as const) {
    try {
      localStorage.removeItem(pendingConfirmationsKey(accountId, sessionId, kind));
    } catch {
      return;
    }
  }
}
