import { pushedStore } from '../../../ui/hooks/pushed-store';
import { useStore } from '../../../ui/hooks/use-store';
import { meterShape } from './meter-frames';

const status = pushedStore(
  () => window.bvVantor.getAion2Meter(),
  (listener) => {
    let known: string | undefined;
    return window.bvVantor.onAion2Meter((next) => {
      const shape = meterShape(next);
      if (shape !== known) listener(next);
      known = shape;
    });
  },
);

/** The live meter's state in the main window, without the latest figures; null until known. */
export function useMeterStatus() {
  return useStore(status);
}
