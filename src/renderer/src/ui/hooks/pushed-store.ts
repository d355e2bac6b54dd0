import { externalValue } from './external-value';
import { followState } from './follow-state';

/** What the main process last told of something, for all of the page; null until it has. */
export function pushedStore<State>(
  ask: () => Promise<State>,
  follow: (listener: (state: State) => void) => () => void,
) {
  const { current, set, subscribe } = externalValue<State | null>(null);
  let following = false;

  function start() {
    following = true;
    // What somebody has set in the meantime is newer than the answer, too.
    followState(() => ask().then((first) => current() ?? first), follow, set);
  }

  return {
    current,
    set,
    /** The first listener starts to follow the main process, which then lasts as long as the page. */
    subscribe(listener: () => void) {
      const stop = subscribe(listener);
      if (!following) start();
      return stop;
    },
  };
}
