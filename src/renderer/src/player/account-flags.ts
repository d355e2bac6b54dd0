const DONE = 'done';

function keyOf(name: string, userId: string) {
  return `bv-vantor:${name}:${userId}`;
}

/** Whether this account has once seen or acknowledged something on this computer. */
export function accountFlag(name: string, userId: string | null): boolean {
  if (userId === null) return false;
  try {
    return localStorage.getItem(keyOf(name, userId)) === DONE;
  } catch {
    return false;
  }
}

export function setAccountFlag(name: string, userId: string | null): void {
  if (userId === null) return;
  try {
    localStorage.setItem(keyOf(name, userId), DONE);
  } catch {
    // Then it is asked again the next time.
  }
}
