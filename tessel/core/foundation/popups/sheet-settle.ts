import type { SettleEffect } from '../motion/machine';
import { settleTime, solveSpring, springLinearEasing } from '../motion/spring';

/** How a sheet moves from one extent to another by itself. */
interface Settle {
  from: number;
  to: number;
  /** In ms. */
  duration: number;
  easing: string;
  extentAt(elapsed: number): number;
}

type Spring = Omit<SettleEffect, 'type'>;

const EASE_OUT = 'cubic-bezier(0.33, 1, 0.68, 1)';

/** Without a swing at its end, for people who prefer less motion. */
export function easedSettle(from: number, to: number, duration: number): Settle {
  return {
    from,
    to,
    duration,
    easing: EASE_OUT,
    extentAt(elapsed) {
      const left = 1 - Math.min(1, elapsed / duration);
      return from + (to - from) * (1 - left ** 3);
    },
  };
}

export function springSettle({ from, to, velocity, response, dampingRatio }: Spring): Settle {
  const spring = solveSpring(response, dampingRatio, from - to, velocity);
  const duration = settleTime(spring);
  return {
    from,
    to,
    duration,
    easing: springLinearEasing(spring, from, to, duration),
    extentAt: (elapsed) => to + spring.position(elapsed),
  };
}
