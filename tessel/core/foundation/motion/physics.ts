export interface SheetPhysics {
  /** Period of the undamped spring, in seconds. */
  response: number;
  dampingRatio: number;
  /** For a spring that starts at the speed of a flick. */
  momentumDampingRatio: number;
  /** Share of the velocity that a released sheet would keep per ms. */
  projectionRate: number;
  /** The slowest release that is a flick, in px per ms. */
  minFlingVelocity: number;
  /** A flick may pass snap points. */
  skipSnapPoints: boolean;
  rubberBand: number;
  /** How far the sheet can be pulled beyond its limits; as far as its container when absent. */
  rubberBandDimension?: number | null | undefined;
  /** How far a finger or pen moves before that is a gesture, in px. */
  touchSlop: number;
  mouseSlop: number;
  /** Share by which the page's theme colour darkens. */
  dim: number;
  /** How old the samples may be that a release is judged by, in ms. */
  velocityHorizon: number;
}

export const sheetPhysics = {
  ios: {
    response: 0.34,
    dampingRatio: 1,
    momentumDampingRatio: 0.88,
    projectionRate: 0.99,
    minFlingVelocity: 0.5,
    skipSnapPoints: true,
    rubberBand: 1.9,
    rubberBandDimension: 24,
    touchSlop: 8,
    mouseSlop: 4,
    dim: 0.2,
    velocityHorizon: 70,
  },
} satisfies Record<string, SheetPhysics>;
