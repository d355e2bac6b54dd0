import { isRecord } from '@/shared/value-rules';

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

export function pendingConfirmations(key: string): PendingConfirmation[] {
  try {
    const stored: unknown = JSON.parse(localStorage.getItem(key) ?? '[]');
    if (!Array.isArray(stored) || stored.length > MAX_ITEMS) return [];
    return stored.filter(isPendingConfirmation);
  } catch {
    return [];
  }
}

export function storePendingConfirmations(key: string, queue: readonly PendingConfirmation[]) {
  try {
    localStorage.setItem(key, JSON.stringify(queue));
  } catch {
    // Then the changes wait in this window alone.
  }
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
