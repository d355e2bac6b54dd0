import { ticking } from '../../../ui/hooks/ticking';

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
  return ticking((tick) => timer.every(TEXT_TICK_MS, tick), timer.now);
}

/** The one beat of all live views of the page. */
export const meterTicker = createMeterTicker();
