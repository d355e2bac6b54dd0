const pending = new Set<() => void>();

/** Runs a write once the parts that are being bound have their elements. */
export function afterBind(write: () => void) {
  if (pending.has(write)) return;
  pending.add(write);
  queueMicrotask(() => {
    if (pending.delete(write)) write();
  });
}

/** Runs all waiting writes now, with those that they queue. */
export function runBindWrites() {
  for (const write of pending) {
    pending.delete(write);
    write();
  }
}
