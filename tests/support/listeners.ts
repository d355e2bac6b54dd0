import { onTestFinished, vi } from 'vitest';

/** Counts until the end of the test which listeners on the page and the window are still there. */
export function watchListeners() {
  const known = new Map<string, number>();

  function watch(method: 'addEventListener' | 'removeEventListener', by: 1 | -1) {
    const original = EventTarget.prototype[method];
    const spy = vi.spyOn(EventTarget.prototype, method);
    spy.mockImplementation(function (
      this: EventTarget | undefined,
      ...args: Parameters<EventTarget['addEventListener']>
    ) {
      const target = this ?? window;
      if (target === window || target === document) {
        const key = `${target === window ? 'window' : 'document'} ${args[0]}`;
        known.set(key, (known.get(key) ?? 0) + by);
      }
      original.apply(target, args);
    });
    onTestFinished(() => spy.mockRestore());
  }

  watch('addEventListener', 1);
  watch('removeEventListener', -1);
  return () => [...known].filter(([, left]) => left !== 0);
}
