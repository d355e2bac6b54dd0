/** A damped spring on its way to rest. Times are ms since its start. */
export interface Spring {
  /** Distance from the point of rest, in px. */
  position(time: number): number;
  /** In px per ms. */
  velocity(time: number): number;
}

interface SettleTolerances {
  positionTolerance?: number;
  velocityTolerance?: number;
  step?: number;
  limit?: number;
}

function criticallyDamped(omega: number, displacement: number, velocity: number): Spring {
  const b = velocity + omega * displacement;
  return {
    position: (time) => Math.exp(-omega * time) * (displacement + b * time),
    velocity: (time) => Math.exp(-omega * time) * (b - omega * (displacement + b * time)),
  };
}

function underdamped(omega: number, ratio: number, displacement: number, velocity: number): Spring {
  const decay = ratio * omega;
  const damped = omega * Math.sqrt(1 - ratio ** 2);
  const b = (velocity + decay * displacement) / damped;
  return {
    position: (time) =>
      Math.exp(-decay * time) *
      (displacement * Math.cos(damped * time) + b * Math.sin(damped * time)),
    velocity: (time) =>
      Math.exp(-decay * time) *
      ((b * damped - decay * displacement) * Math.cos(damped * time) -
        (displacement * damped + decay * b) * Math.sin(damped * time)),
  };
}

function overdamped(omega: number, ratio: number, displacement: number, velocity: number): Spring {
  const root = Math.sqrt(ratio ** 2 - 1);
  const fast = -omega * (ratio + root);
  const slow = -omega * (ratio - root);
  const a = (velocity - fast * displacement) / (slow - fast);
  const b = displacement - a;
  return {
    position: (time) => a * Math.exp(slow * time) + b * Math.exp(fast * time),
    velocity: (time) => a * slow * Math.exp(slow * time) + b * fast * Math.exp(fast * time),
  };
}

/** `response` is the period of the undamped spring, in seconds. */
export function solveSpring(
  response: number,
  dampingRatio: number,
  displacement: number,
  velocity: number,
): Spring {
  const omega = (2 * Math.PI) / (response * 1000);
  if (Math.abs(dampingRatio - 1) < 1e-6) return criticallyDamped(omega, displacement, velocity);
  const solve = dampingRatio < 1 ? underdamped : overdamped;
  return solve(omega, dampingRatio, displacement, velocity);
}

/** How many ms a spring takes until nobody sees it move. */
export function settleTime(
  { position, velocity }: Spring,
  {
    positionTolerance = 0.5,
    velocityTolerance = 0.02,
    step = 1,
    limit = 10_000,
  }: SettleTolerances = {},
) {
  for (let time = 0; time <= limit; time += step) {
    const isClose = Math.abs(position(time)) <= positionTolerance;
    if (isClose && Math.abs(velocity(time)) <= velocityTolerance) return time;
  }
  return limit;
}

/** The spring as an easing, so that the browser can play it without a script. */
export function springLinearEasing(
  { position }: Spring,
  from: number,
  to: number,
  duration: number,
  step = 1000 / 120,
) {
  const distance = to - from;
  if (Math.abs(distance) < 1e-6) return 'linear';
  const stops: number[] = [];
  for (let time = 0; time < duration; time += step) {
    stops.push(Math.round((1 + position(time) / distance) * 10_000) / 10_000);
  }
  return `linear(${[...stops, 1].join(', ')})`;
}
