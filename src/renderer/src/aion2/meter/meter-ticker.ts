/** How often the texts of live meter views change, in milliseconds. */
export const TEXT_TICK_MS = 250;

interface TimerSource {
  /** Epoch milliseconds. */
  now(): number;
  /** Gives the function that stops it. */
  every(periodMs: number, tick: () => void): () => void;
}

/** Stands still while nobody can see the page, and catches up as soon as it shows again. */
const realTimer: TimerSource = {
  now: () => Date.now(),
  every(periodMs, tick) {
    let interval: ReturnType<typeof setInterval> | undefined;
    function follow() {
      clearInterval(interval);
      interval = document.hidden ? undefined : setInterval(tick, periodMs);
    }
    function change() {
      follow();
      if (!document.hidden) tick();
    }
    follow();
    document.addEventListener('visibilitychange', change);
    return () => {
      clearInterval(interval);
      document.removeEventListener('visibilitychange', change);
    };
  },
};

export type MeterTicker = ReturnType<typeof createMeterTicker>;

export function createMeterTicker(timer = realTimer) {
  const listeners = new Set<() => void>();
  let stop: (() => void) | undefined;
  let now = timer.now();

  function tick() {
    now = timer.now();
    for (const listener of [...listeners]) listener();
  }

  return {
    /** The time of the last tick, so that everything on screen shows the same moment. */
    now: () => now,
    subscribe(listener: () => void) {
      listeners.add(listener);
      if (!stop) {
        now = timer.now();
        stop = timer.every(TEXT_TICK_MS, tick);
      }
      return () => {
        listeners.delete(listener);
        if (listeners.size > 0) return;
        stop?.();
        stop = undefined;
      };
    },
  };
}

/** The one beat of all live views of the page. */
export const meterTicker = createMeterTicker();
