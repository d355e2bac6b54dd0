import { useRef, useState } from 'react';
import { useMountEffect } from './use-mount-effect';

/** A state that can be shown for a while only, after which it is what it was at first. */
export function usePassingState<State>(rest: State) {
  const [state, setState] = useState(rest);
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  useMountEffect(() => () => clearTimeout(timer.current));

  /** Without a time, it stays until the next one. */
  function show(next: State, forMs?: number) {
    clearTimeout(timer.current);
    setState(next);
    if (forMs !== undefined) timer.current = setTimeout(setState, forMs, rest);
  }

  return [state, show] as const;
}
