import { storedText, storeText } from '../ui/hooks/stored-value';

const DONE = 'done';

function keyOf(name: string, userId: string) {
  return `bv-vantor:${name}:${userId}`;
}

/** Whether this account has once seen or acknowledged something on this computer. */
export function accountFlag(name: string, userId: string | null): boolean {
  return userId !== null && storedText(keyOf(name, userId)) === DONE;
}

export function setAccountFlag(name: string, userId: string | null): void {
  if (userId !== null) storeText(keyOf(name, userId), DONE);
}
