type Subscribe = (listener: () => void) => () => void;

/** Has a store followed only as long as the page can be seen, which then first catches up. */
export function whileSeen(subscribe: Subscribe): Subscribe {
  return (listener) => {
    let stop = document.hidden ? undefined : subscribe(listener);
    function change() {
      stop?.();
      stop = document.hidden ? undefined : subscribe(listener);
      if (stop) listener();
    }
    document.addEventListener('visibilitychange', change);
    return () => {
      document.removeEventListener('visibilitychange', change);
      stop?.();
    };
  };
}
