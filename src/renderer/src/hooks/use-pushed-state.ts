import { useState } from 'react';
import { useMountEffect } from './use-mount-effect';

/** What the main process last told of something; null until it has. */
export function usePushedState<State>(
  ask: () => Promise<State>,
  follow: (listener: (state: State) => void) => () => void,
): State | null {
  const [state, setState] = useState<State | null>(null);
  useMountEffect(() => {
    const stop = follow(setState);
    ask().then(
      // A state pushed in the meantime is the newer one.
      (first) => setState((pushed) => pushed ?? first),
      () => {},
    );
    return stop;
  });
  return state;
}
