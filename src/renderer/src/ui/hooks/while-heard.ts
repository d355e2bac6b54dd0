type Subscribe = (listener: () => void) => () => void;

/** Follows what a store tells of for as long as anybody listens to the store. */
export function whileHeard(subscribe: Subscribe, follow: () => () => void): Subscribe {
  let listeners = 0;
  let stop = () => {};
  return (listener) => {
    const leave = subscribe(listener);
    if (listeners === 0) stop = follow();
    listeners += 1;
    return () => {
      leave();
      listeners -= 1;
      if (listeners === 0) stop();
    };
  };
}
