import { RATE_BASES, type RateBasis } from '@/shared/fights/aion2-rate-basis';
import { isRecord } from '@/shared/value-rules';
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

export interface MeterPreferences {
  /** The switch that `score` has taken the place of. */
  showCombatPower: boolean;
  showShare: boolean;
  showTotal: boolean;
  showClassIcons: boolean;
  showDeaths: boolean;
  showResources: boolean;
  autoHideSeconds: AutoHideDelay;
  afterCombat: AfterCombat;
  fadedOpacity: number;
  /** During a fight, only the players' rows show. */
  focusMode: boolean;
  hideOtherNames: boolean;
  barColor: BarColor;
  numbers: NumberStyle;
  rowDensity: RowDensity;
  /** A hidden meter comes back while the pointer is over its place. */
  hoverToShow: boolean;
  rateBasis: RateBasis;
  barLength: BarLength;
  score: NameScore;
  positionLocked: boolean;
  /** Healing has a window of its own, which is open. */
  healingWindow: boolean;
}

export const DEFAULT_METER_PREFERENCES: Readonly<MeterPreferences> = {
  showCombatPower: true,
  showShare: true,
  showTotal: true,
  showClassIcons: true,
  showDeaths: true,
  showResources: true,
  autoHideSeconds: 0,
  afterCombat: 'hide',
  fadedOpacity: FADED_OPACITY.default,
  focusMode: false,
  hideOtherNames: false,
  barColor: 'class',
  numbers: 'compact',
  rowDensity: 'standard',
  hoverToShow: false,
  rateBasis: 'edps',
  barLength: 'top',
  score: 'combatPower',
  positionLocked: false,
  healingWindow: false,
};

const PREFERENCES_KEY = 'bv-overlay:damage-meter-preferences';

const SWITCH_FIELDS = [
  'showCombatPower',
  'showShare',
  'showTotal',
  'showClassIcons',
  'showDeaths',
  'showResources',
  'focusMode',
  'hideOtherNames',
  'hoverToShow',
  'positionLocked',
  'healingWindow',
] as const;

/** The choice that the value is, if any. */
export function offered<Choice>(choices: readonly Choice[], value: unknown): Choice | undefined {
  return choices.find((choice) => choice === value);
}

export function offeredFadedOpacity(value: unknown): number | undefined {
  if (typeof value !== 'number' || !Number.isFinite(value)) return undefined;
  const { min, max, step } = FADED_OPACITY;
  return Math.min(Math.max(Math.round(value / step) * step, min), max);
}

function parsed(serialized: string | null): unknown {
  try {
    return JSON.parse(serialized ?? 'null');
  } catch {
    return null;
  }
}

/** Reads what any version of the app has stored; what can't be used is the default. */
export function savedMeterPreferences(serialized: string | null): MeterPreferences {
  const preferences = { ...DEFAULT_METER_PREFERENCES };
  const stored = parsed(serialized);
  if (!isRecord(stored)) return preferences;
  for (const field of SWITCH_FIELDS) {
    const value = stored[field];
    if (typeof value === 'boolean') preferences[field] = value;
  }
  const kept = preferences;
  return {
    ...kept,
    autoHideSeconds: offered(AUTO_HIDE_DELAYS, stored.autoHideSeconds) ?? kept.autoHideSeconds,
    afterCombat: offered(AFTER_COMBAT, stored.afterCombat) ?? kept.afterCombat,
    fadedOpacity: offeredFadedOpacity(stored.fadedOpacity) ?? kept.fadedOpacity,
    barColor: offered(BAR_COLORS, stored.barColor) ?? kept.barColor,
    numbers: offered(NUMBER_STYLES, stored.numbers) ?? kept.numbers,
    rowDensity: offered(ROW_DENSITIES, stored.rowDensity) ?? kept.rowDensity,
    rateBasis: offered(RATE_BASES, stored.rateBasis) ?? kept.rateBasis,
    barLength: offered(BAR_LENGTHS, stored.barLength) ?? kept.barLength,
    score: offered(NAME_SCORES, stored.score) ?? (kept.showCombatPower ? kept.score : 'off'),
  };
}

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
