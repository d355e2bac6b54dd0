import { useOverlayStatus } from '../../hud/overlay-state';
import { useMeterDock } from '../../hud/use-hud-appearance';

/** Where the damage meter is drawn now: a toolbar inside the game can't always hold it. */
export function useDrawnDock() {
  const { meterDetachedFromPanel } = useOverlayStatus();
  const chosen = useMeterDock();
  return meterDetachedFromPanel ? 'floating' : chosen;
}
