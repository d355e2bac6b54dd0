import { isRecord } from '@/shared/value-rules';
import { storedRecord, storePerKey } from '../ui/hooks/stored-value';
import { useStore } from '../ui/hooks/use-store';

export const HUD_WIDTH = { min: 260, max: 480, default: 320 } as const;
/** In percent, like the bars' opacity. */
export const HUD_OPACITY = { min: 0, max: 100, default: 35 } as const;
export const HUD_BARS = { min: 20, max: 95, default: 70 } as const;

export interface HudAppearance {
  width: number;
  opacity: number;
  /** Null for the same as the rest of the window. */
  titleOpacity: number | null;
  barOpacity: number;
  /** Whether the meter has a window of its own. The toolbar's record says so. */
  meterDock: 'floating' | 'docked';
  /** Of the toolbar, nothing shows but the button that unfolds it. */
  collapsed: boolean;
}

export const DEFAULT_HUD_APPEARANCE: Readonly<HudAppearance> = {
  width: HUD_WIDTH.default,
  opacity: HUD_OPACITY.default,
  titleOpacity: null,
  barOpacity: HUD_BARS.default,
  meterDock: 'floating',
  collapsed: false,
};

export const TOOLBAR_APPEARANCE_KEY = 'bv-overlay:toolbar-appearance';
export const METER_APPEARANCE_KEY = 'bv-overlay:damage-meter-appearance';
export const FARMING_APPEARANCE_KEY = 'bv-overlay:farming-appearance';

/** The bars' strength once went to 250, and was drawn at this part of it. */
const SAVED_BARS_FILL = 0.28;

function within(value: unknown, { min, max }: { min: number; max: number }): number | null {
  if (typeof value !== 'number' || !Number.isFinite(value)) return null;
  return Math.min(Math.max(value, min), max);
}

function savedAppearance(serialized: string | null): HudAppearance {
  const stored: unknown = JSON.parse(serialized ?? 'null');
  if (!isRecord(stored)) return DEFAULT_HUD_APPEARANCE;
  const { bars } = stored;
  const barOpacity =
    stored.barOpacity ?? (typeof bars === 'number' ? Math.round(bars * SAVED_BARS_FILL) : null);
  return {
    width: within(stored.width, HUD_WIDTH) ?? HUD_WIDTH.default,
    opacity: within(stored.opacity, HUD_OPACITY) ?? HUD_OPACITY.default,
    titleOpacity: within(stored.titleOpacity, HUD_OPACITY),
    barOpacity: within(barOpacity, HUD_BARS) ?? HUD_BARS.default,
    meterDock: stored.meterDock === 'docked' ? 'docked' : 'floating',
    collapsed: stored.collapsed === true,
  };
}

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
