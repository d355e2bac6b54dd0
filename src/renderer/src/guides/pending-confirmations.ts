import {
  array,
  boolean,
  json,
  list,
  made,
  number,
  or,
  type Read,
  record,
  some,
  text,
  where,
} from '@/shared/readers';
import { readStored, storedValue, storePerKey, storeText } from '../ui/hooks/stored-value';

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

/** Nodes confirmed or taken back on this computer that the backend doesn't know of yet. */
const pendingConfirmation = record({
  nodeIds: some(text, MAX_NODES),
  /** False takes the nodes back. */
  completed: boolean,
  /** The version of the session that the change was made to. */
  expectedVersion: where(number, Number.isInteger),
});
export type PendingConfirmation = Read<typeof pendingConfirmation>;

const savedQueue = json(
  or(
    made(
      where(array, ({ length }) => length <= MAX_ITEMS),
      list(pendingConfirmation),
    ),
    [],
  ),
);

export const pendingConfirmations = (key: string) => readStored(key, savedQueue);

/** The queue that a window adds to and saves from, one for all of its screens. */
export const confirmationQueue = storePerKey((key) => storedValue(key, savedQueue));

export function forgetPendingConfirmations(accountId: string, sessionId: string) {
  for (const kind of ['app', 'overlay'] as const) {
    storeText(pendingConfirmationsKey(accountId, sessionId, kind), null);
  }
}
