import type { SettleEffect } from '../../motion/machine';
import { settleTime, solveSpring, springLinearEasing } from '../../motion/spring';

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
function easedSettle(from: number, to: number, duration: number): Settle {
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

function springSettle({ from, to, velocity, response, dampingRatio }: Spring): Settle {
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

/** How a sheet moves; people who prefer less motion see it fade when it opens or closes. */
export function settleMotion(spring: Spring, closed: number, lessMotion: boolean) {
  const { from, to } = spring;
  const fades = lessMotion && (from === closed || to === closed);
  const settle = lessMotion ? easedSettle(from, to, fades ? 150 : 200) : springSettle(spring);
  return { ...settle, fades };
}

/** A sheet fades where it stands, or will stand, and is out of sight when it has closed. */
export function fadeFrames(
  { from, to }: Pick<Settle, 'from' | 'to'>,
  closed: number,
  translate: (extent: number) => string,
): Keyframe[] {
  const closes = to === closed;
  const stands = { translate: translate(closes ? from : to) };
  const [before, after] = closes ? [1, 0] : [0, 1];
  return [
    { ...stands, opacity: before },
    { ...stands, opacity: after, offset: 1 },
    { translate: translate(to), opacity: after },
  ];
}
