import {
  flag,
  forgiving,
  json,
  made,
  maybe,
  number,
  oneOf,
  optional,
  or,
  type Read,
} from '@/shared/readers';
import { storedRecord, storePerKey } from '../ui/hooks/stored-value';
import { useStore } from '../ui/hooks/use-store';

export const HUD_WIDTH = { min: 260, max: 480, default: 320 } as const;
/** In percent, like the bars' opacity. */
export const HUD_OPACITY = { min: 0, max: 100, default: 35 } as const;
export const HUD_BARS = { min: 20, max: 95, default: 70 } as const;

export const TOOLBAR_APPEARANCE_KEY = 'bv-overlay:toolbar-appearance';
export const METER_APPEARANCE_KEY = 'bv-overlay:damage-meter-appearance';
export const FARMING_APPEARANCE_KEY = 'bv-overlay:farming-appearance';

/** The bars' strength once went to 250, and was drawn at this part of it. */
const SAVED_BARS_FILL = 0.28;

const within = ({ min, max }: { min: number; max: number }) =>
  made(number, (value) => Math.min(Math.max(value, min), max));

const stored = forgiving({
  width: or(within(HUD_WIDTH), HUD_WIDTH.default),
  opacity: or(within(HUD_OPACITY), HUD_OPACITY.default),
  /** Null for the same as the rest of the window. */
  titleOpacity: maybe(within(HUD_OPACITY)),
  barOpacity: optional(or(within(HUD_BARS), HUD_BARS.default)),
  bars: optional(
    made(
      made(number, (bars) => Math.round(bars * SAVED_BARS_FILL)),
      within(HUD_BARS),
    ),
  ),
  /** Whether the meter has a window of its own. The toolbar's record says so. */
  meterDock: or(oneOf('floating', 'docked'), 'floating'),
  /** Of the toolbar, nothing shows but the button that unfolds it. */
  collapsed: flag,
});

const savedAppearance = json(
  made(stored, ({ bars = HUD_BARS.default, barOpacity = bars, ...others }) => ({
    ...others,
    barOpacity,
  })),
);
export type HudAppearance = Read<typeof savedAppearance>;

export const DEFAULT_HUD_APPEARANCE: Readonly<HudAppearance> = savedAppearance(null);

const storeOf = storePerKey((key) => storedRecord(key, savedAppearance));

export function useHudAppearance(storageKey: string) {
  const store = storeOf(storageKey);
  return { appearance: useStore(store), changeAppearance: store.change };
}

export function useMeterDock() {
  return useHudAppearance(TOOLBAR_APPEARANCE_KEY).appearance.meterDock;
}

export function expandToolbar() {
  const { current, change } = storeOf(TOOLBAR_APPEARANCE_KEY);
  if (current().collapsed) change({ collapsed: false });
}
