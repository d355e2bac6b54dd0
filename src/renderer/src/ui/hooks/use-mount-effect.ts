import { type EffectCallback, useEffect, useEffectEvent } from 'react';

/** Runs the effect once, when the view first shows, and its clean-up when the view goes away. */
export function useMountEffect(effect: EffectCallback) {
  const run = useEffectEvent(effect);
  useEffect(() => run(), []);
}
