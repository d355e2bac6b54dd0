/**
 * Tells a state of the main process, as it is now and after every change, until it is stopped. One
 * that is pushed before the answer is the newer one.
 */
export function followState<State>(
  ask: () => Promise<State>,
  follow: (listener: (state: State) => void) => () => void,
  onState: (state: State) => void,
  onFailure: (cause: unknown) => void = () => {},
): () => void {
  let awaited = true;
  const stop = follow((state) => {
    awaited = false;
    onState(state);
  });
  ask().then(
    (state) => {
      if (awaited) onState(state);
    },
    (cause) => {
      if (awaited) onFailure(cause);
    },
  );
  return () => {
    awaited = false;
    stop();
  };
}
