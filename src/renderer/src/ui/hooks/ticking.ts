const STALE_MS = 1000;

/** The time, told at every tick. Its clock, which `run` starts, stands still while nobody listens. */
export function ticking(run: (tick: () => void) => () => void, time = () => Date.now()) {
  const listeners = new Set<() => void>();
  let stop: (() => void) | null = null;
  let last = time();

  function tick() {
    last = time();
    for (const listener of [...listeners]) listener();
  }

  return {
    /** As of the last tick, so that everything on screen shows the same moment. */
    now() {
      if (!stop && Math.abs(time() - last) >= STALE_MS) last = time();
      return last;
    },
    subscribe(listener: () => void): () => void {
      listeners.add(listener);
      if (!stop) {
        last = time();
        stop = run(tick);
      }
      return () => {
        listeners.delete(listener);
        if (listeners.size > 0) return;
        stop?.();
        stop = null;
      };
    },
  };
}

export const every = (periodMs: number) => (tick: () => void) => {
  const timer = setInterval(tick, periodMs);
  return () => clearInterval(timer);
};
