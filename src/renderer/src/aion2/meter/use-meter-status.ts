import { usePushedState } from '../../hooks/use-pushed-state';

/** The live meter's state in the main window; null until known. */
export function useMeterStatus() {
  return usePushedState(window.bvVantor.getAion2Meter, window.bvVantor.onAion2Meter);
}
