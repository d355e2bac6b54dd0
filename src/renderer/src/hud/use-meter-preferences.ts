import { RATE_BASES } from '@/shared/fights/aion2-rate-basis';
import {
  boolean,
  flag,
  forgiving,
  json,
  made,
  number,
  oneOf,
  optional,
  or,
  type Read,
} from '@/shared/readers';
import { storedRecord } from '../ui/hooks/stored-value';
import { useStore } from '../ui/hooks/use-store';

/** Seconds after a fight until the meter hides or fades; with 0 it stays. */
export const AUTO_HIDE_DELAYS = [0, 5, 10, 30] as const;
export const AFTER_COMBAT = ['hide', 'fade'] as const;
/** "outline" draws a class-coloured edge around a see-through bar. */
export const BAR_COLORS = ['class', 'accent', 'outline'] as const;
/** A bar is measured by the strongest player's, or by the whole party's damage. */
export const BAR_LENGTHS = ['top', 'share'] as const;
export const NAME_SCORES = ['off', 'combatPower', 'itemLevel'] as const;
export const NUMBER_STYLES = ['compact', 'full'] as const;
export const ROW_DENSITIES = ['standard', 'compact'] as const;
/** How much is left to see of a faded meter, in percent. */
export const FADED_OPACITY = { min: 10, max: 80, step: 5, default: 25 } as const;

export type AutoHideDelay = (typeof AUTO_HIDE_DELAYS)[number];
export type AfterCombat = (typeof AFTER_COMBAT)[number];
export type BarColor = (typeof BAR_COLORS)[number];
export type BarLength = (typeof BAR_LENGTHS)[number];
export type NameScore = (typeof NAME_SCORES)[number];
export type NumberStyle = (typeof NUMBER_STYLES)[number];
export type RowDensity = (typeof ROW_DENSITIES)[number];

const PREFERENCES_KEY = 'bv-overlay:damage-meter-preferences';

const { min, max, step } = FADED_OPACITY;

export const offeredFadedOpacity = or(
  made(number, (percent) => Math.min(Math.max(Math.round(percent / step) * step, min), max)),
  FADED_OPACITY.default,
);

const stored = forgiving({
  /** The switch that `score` has taken the place of. */
  showCombatPower: or(boolean, true),
  showShare: or(boolean, true),
  showTotal: or(boolean, true),
  showClassIcons: or(boolean, true),
  showDeaths: or(boolean, true),
  showResources: or(boolean, true),
  autoHideSeconds: or(oneOf(...AUTO_HIDE_DELAYS), 0),
  afterCombat: or(oneOf(...AFTER_COMBAT), 'hide'),
  fadedOpacity: offeredFadedOpacity,
  /** During a fight, only the players' rows show. */
  focusMode: flag,
  hideOtherNames: flag,
  barColor: or(oneOf(...BAR_COLORS), 'class'),
  numbers: or(oneOf(...NUMBER_STYLES), 'compact'),
  rowDensity: or(oneOf(...ROW_DENSITIES), 'standard'),
  /** A hidden meter comes back while the pointer is over its place. */
  hoverToShow: flag,
  rateBasis: or(oneOf(...RATE_BASES), 'edps'),
  barLength: or(oneOf(...BAR_LENGTHS), 'top'),
  score: optional(oneOf(...NAME_SCORES)),
  positionLocked: flag,
  /** Healing has a window of its own, which is open. */
  healingWindow: flag,
});

/** Reads what any version of the app has stored; what can't be used is the default. */
export const savedMeterPreferences = json(
  made(stored, ({ score, ...others }) => ({
    ...others,
    score: score ?? (others.showCombatPower ? 'combatPower' : 'off'),
  })),
);
export type MeterPreferences = Read<typeof savedMeterPreferences>;

export const DEFAULT_METER_PREFERENCES: Readonly<MeterPreferences> = savedMeterPreferences(null);

/** Whether the meter's time on screen after a fight is over. */
export function autoHidden({
  phase,
  endedAt,
  now,
  delaySeconds,
}: {
  phase: string;
  endedAt: number | null;
  now: number;
  delaySeconds: number;
}) {
  if (delaySeconds <= 0 || phase !== 'ended' || endedAt === null) return false;
  return now - endedAt >= delaySeconds * 1000;
}

function preferencesStore() {
  const record = storedRecord(PREFERENCES_KEY, savedMeterPreferences);
  let told: boolean | undefined;

  /** Also when another window has changed it: a page that starts then may have told otherwise. */
  function tellHealingWindow() {
    const { healingWindow } = record.current();
    if (healingWindow === told) return;
    told = healingWindow;
    // Only an overlay's page can open the window.
    window.bvOverlay?.setHealingWindow?.(healingWindow);
  }
  tellHealingWindow();
  record.subscribe(tellHealingWindow);
  return record;
}

let store: ReturnType<typeof preferencesStore> | undefined;

export function useMeterPreferences() {
  store ??= preferencesStore();
  return { preferences: useStore(store), change: store.change };
}
