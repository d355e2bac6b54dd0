import { externalValue } from './external-value';

/** What the main process last told of something, for all of the page; null until it has. */
export function pushedStore<State>(
  ask: () => Promise<State>,
  follow: (listener: (state: State) => void) => unknown,
) {
  const { current, set, subscribe } = externalValue<State | null>(null);
  let following = false;

  function start() {
    following = true;
    let pushed = false;
    follow((state) => {
      pushed = true;
      set(state);
    });
    ask().then(
      // A state pushed in the meantime is the newer one.
      (first) => pushed || current() || set(first),
      () => {},
    );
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
