type Subscribe = (listener: () => void) => () => void;

/** Has a store followed only as long as the page can be seen. */
export function whileSeen(subscribe: Subscribe): Subscribe {
  return (listener) => {
    let stop: (() => void) | undefined;
    function follow() {
      stop?.();
      stop = document.hidden ? undefined : subscribe(listener);
    }
    follow();
    document.addEventListener('visibilitychange', follow);
    return () => {
      document.removeEventListener('visibilitychange', follow);
      stop?.();
    };
  };
}
