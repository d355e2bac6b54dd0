export type Domain = [lowest: number, highest: number];

const ROUND = [1, 2, 2.5, 5, 10];

/** Along a fight people read 1:00 and 1:30, not 0:50 and 1:40. */
const CLOCK = [1, 2, 5, 10, 15, 30, 60, 120, 300, 600, 900, 1800, 3600];

/** The round number that parts a span into about this many steps. */
export function roundStep(span: number, count: number) {
  const wanted = span / count;
  const power = 10 ** Math.floor(Math.log10(wanted));
  const near = (step: number) => Math.abs(Math.log(step / wanted));
  return ROUND.map((step) => step * power).reduce((best, step) =>
    near(step) < near(best) ? step : best,
  );
}

/** The shortest step in seconds that keeps at most this many in the span. */
export function clockStep(span: number, most: number) {
  const wanted = span / most;
  return CLOCK.find((step) => step >= wanted) ?? roundStep(span, most);
}

/** Widens a domain to the round numbers around it. */
export function roundedDomain([lowest, highest]: Domain): Domain {
  const step = roundStep(highest - lowest, 10);
  return [exact(Math.floor(lowest / step) * step), exact(Math.ceil(highest / step) * step)];
}

/** The multiples of a step within a domain. */
export function ticks([lowest, highest]: Domain, step: number) {
  const first = Math.ceil(lowest / step - 1e-9);
  const count = Math.floor(highest / step + 1e-9) - first + 1;
  return Array.from({ length: Math.max(0, count) }, (_, i) => exact((first + i) * step));
}

/** 3 × 0.1 is 0.3. */
function exact(value: number) {
  return Number(value.toPrecision(12));
}

/** Where each value lies between two places; values beyond the domain stay at its ends. */
export function linearScale([lowest, highest]: Domain, from: number, to: number) {
  if (lowest === highest) return () => (from + to) / 2;
  const perUnit = (to - from) / (highest - lowest);
  return (value: number) => from + (Math.min(Math.max(value, lowest), highest) - lowest) * perUnit;
}
