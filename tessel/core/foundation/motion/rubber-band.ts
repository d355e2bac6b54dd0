export const iosRubberBandCoefficient = 0.55;

/** How far something shows beyond its limit when it is pulled there; never as far as `dimension`. */
export function rubberBand(
  overshoot: number,
  dimension: number,
  coefficient = iosRubberBandCoefficient,
) {
  if (overshoot <= 0) return 0;
  return (1 - 1 / ((overshoot * coefficient) / dimension + 1)) * dimension;
}

/** How far it was pulled to show that far beyond its limit. */
export function rubberBandInverse(
  shown: number,
  dimension: number,
  coefficient = iosRubberBandCoefficient,
) {
  if (shown <= 0) return 0;
  const share = Math.min(shown / dimension, 0.999999);
  return ((1 / (1 - share) - 1) * dimension) / coefficient;
}

/** How much faster or slower than the pull it moves. */
export function rubberBandSlope(
  overshoot: number,
  dimension: number,
  coefficient = iosRubberBandCoefficient,
) {
  if (overshoot <= 0) return 1;
  return coefficient / ((overshoot * coefficient) / dimension + 1) ** 2;
}
