import { subscribeSecond } from '../ui/hooks/use-overlay-second';
import { motionReduced } from './use-overlay-appearance';

const DIM = '0.5';

/**
 * Has a mark that may be on screen for hours pulse with the seconds: pass it as the mark's `ref`.
 * An endless animation would have the window painted sixty times a second, next to a game or over
 * it.
 */
export function pulse(mark: HTMLElement) {
  const stop = subscribeSecond(() => {
    mark.style.opacity = mark.style.opacity || motionReduced() ? '' : DIM;
  });
  return () => {
    stop();
    mark.style.opacity = '';
  };
}
