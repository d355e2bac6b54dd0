import { unscaledRoom } from '@/shared/overlay/overlay-appearance';
import { dictionary, json, maybe, type Read, record } from '@/shared/readers';
import { storedRecord } from '../ui/hooks/stored-value';
import { useStorePart } from '../ui/hooks/use-store';
import { displayKey, type PositionMemory, type Size, savedSize, validPoint } from './hud-geometry';

/** Where a window was put and how large it was made, for displays of each size. */
export interface PlacementMemory {
  position: PositionMemory;
  minSize(display: Size, scale?: number): Size;
  useSize(display: Size, scale?: number): Size;
  resize(display: Size, size: Size): void;
}

export const validSize = maybe(savedSize);

const placement = record({ point: validPoint, size: validSize });
type Placement = Read<typeof placement>;

export const savedPlacements = json(dictionary(placement));

const smaller = (one: Size, other: Size): Size => ({
  width: Math.min(one.width, other.width),
  height: Math.min(one.height, other.height),
});

const larger = (one: Size, other: Size): Size => ({
  width: Math.max(one.width, other.width),
  height: Math.max(one.height, other.height),
});

export function windowPlacement(
  storageKey: string,
  defaultSize: Size,
  minimumSize: Size,
): PlacementMemory {
  const placements = storedRecord(storageKey, savedPlacements);

  const remembered = (display: Size): Placement =>
    placements.current()[displayKey(display)] ?? { point: null, size: null };

  const remember = (display: Size, change: Partial<Placement>) =>
    placements.change({ [displayKey(display)]: { ...remembered(display), ...change } });

  const minSize = (display: Size, scale = 1) => smaller(minimumSize, unscaledRoom(display, scale));

  return {
    position: {
      saved: (display) => remembered(display).point,
      save: ({ x, y }, display) => remember(display, { point: { x, y } }),
    },
    minSize,
    useSize(display, scale = 1) {
      const size = useStorePart(placements, () => remembered(display).size);
      const fitting = smaller(size ?? defaultSize, unscaledRoom(display, scale));
      return larger(fitting, minSize(display, scale));
    },
    resize: (display, { width, height }) => remember(display, { size: { width, height } }),
  };
}

export const FIGHTS_DEFAULT_SIZE: Size = { width: 1120, height: 720 };
export const FIGHTS_EXPANDED_SIZE: Size = { width: 1280, height: 820 };

/** The overlay's dialog, which began as a list of fights. */
export const fightsPlacement = windowPlacement('bv-overlay:fights-placement', FIGHTS_DEFAULT_SIZE, {
  width: 480,
  height: 320,
});
export const { useSize: useFightsSize, resize: resizeFights } = fightsPlacement;
