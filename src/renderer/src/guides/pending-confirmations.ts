import { isRecord } from '@/shared/value-rules';
import { storedJson, storedValue, storePerKey, storeText } from '../ui/hooks/stored-value';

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
  return usableConfirmations(storedJson(key));
}

/** The queue that a window adds to and saves from, one for all of its screens. */
export const confirmationQueue = storePerKey((key) =>
  storedValue(key, (serialized) => usableConfirmations(JSON.parse(serialized ?? 'null'))),
);

export function forgetPendingConfirmations(accountId: string, sessionId: string) {
  for (const kind of ['app', 'overlay'] as const) {
    storeText(pendingConfirmationsKey(accountId, sessionId, kind), null);
  }
}
