import { vi } from 'vitest';

/** Counts the listeners that components have at work outside of their own elements. */
export function watchListeners() {
  const known = new Map<string, number>();
  const count = (by: number) =>
    function (this: EventTarget, args: unknown[]) {
      if (this !== window && this !== document) return;
      const key = `${this === window ? 'window' : 'document'} ${args[0]}`;
      known.set(key, (known.get(key) ?? 0) + by);
    };
  const [added, removed] = [count(1), count(-1)];
  const { addEventListener, removeEventListener } = EventTarget.prototype;
  const add = vi.spyOn(EventTarget.prototype, 'addEventListener').mockImplementation(function (
    this: EventTarget,
    ...args
  ) {
    added.call(this, args);
    addEventListener.apply(this ?? window, args);
  });
  const remove = vi
    .spyOn(EventTarget.prototype, 'removeEventListener')
    .mockImplementation(function (this: EventTarget, ...args) {
      removed.call(this, args);
      removeEventListener.apply(this ?? window, args);
    });
  return {
    left: () => [...known].filter(([, left]) => left !== 0),
    stop() {
      add.mockRestore();
      remove.mockRestore();
    },
  };
}
