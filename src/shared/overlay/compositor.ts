/** Tells a widget's page who places its window. */
export const COMPOSITOR_PLACEMENT_SWITCH = '--bv-compositor-placement';
