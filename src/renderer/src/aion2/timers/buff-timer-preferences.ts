import type { TimerGroup } from '@/shared/readings/aion2-own-timers';
import { isRecord, isWholeBetween } from '@/shared/value-rules';
import { storedRecord } from '../../ui/hooks/stored-value';
import { useStore } from '../../ui/hooks/use-store';
import {
  DEFAULT_TIMER_LAYOUT,
  savedTimerLayout,
  type TimerLayout,
  timerStackHosts,
} from './timer-layout';

export const BUFF_TIMER_PREFERENCES_KEY = 'bv-overlay:buff-timers-preferences';

const MAX_CODE = 4_294_967_295;
const MAX_CODES = 256;

const SWITCH_FIELDS = [
  'enabled',
  'showBuffs',
  'showDebuffs',
  'showCooldowns',
  'showEndless',
] as const;

export interface BuffTimerPreferences extends Record<(typeof SWITCH_FIELDS)[number], boolean> {
  layout: TimerLayout;
  hiddenEffects: readonly number[];
  /** The codes of cooldown groups. */
  hiddenCooldowns: readonly number[];
}

export const DEFAULT_BUFF_TIMER_PREFERENCES: Readonly<BuffTimerPreferences> = {
  enabled: false,
  layout: DEFAULT_TIMER_LAYOUT,
  showBuffs: true,
  showDebuffs: true,
  showCooldowns: true,
  showEndless: false,
  hiddenEffects: [],
  hiddenCooldowns: [],
};

function savedCodes(input: unknown): readonly number[] {
  if (!Array.isArray(input)) return [];
  const codes = input.slice(0, MAX_CODES).filter((code) => isWholeBetween(code, 1, MAX_CODE));
  return [...new Set(codes)];
}

/** Reads what was stored; what can't be used is the default. */
export function savedBuffTimerPreferences(serialized: string | null): BuffTimerPreferences {
  const preferences: BuffTimerPreferences = { ...DEFAULT_BUFF_TIMER_PREFERENCES };
  let stored: unknown = null;
  try {
    stored = JSON.parse(serialized ?? 'null');
  } catch {
    // Nothing of it can be used.
  }
  if (!isRecord(stored)) return preferences;
  for (const name of SWITCH_FIELDS) {
    const value = stored[name];
    if (typeof value === 'boolean') preferences[name] = value;
  }
  preferences.layout = savedTimerLayout(stored.layout);
  preferences.hiddenEffects = savedCodes(stored.hiddenEffects);
  preferences.hiddenCooldowns = savedCodes(stored.hiddenCooldowns);
  return preferences;
}

/** The stacks that need a window, by their hosts. */
export function timerWindows({ enabled, layout }: BuffTimerPreferences): TimerGroup[] {
  return enabled ? timerStackHosts(layout) : [];
}

function tellTimerWindows(groups: TimerGroup[]) {
  window.bvOverlay?.setTimerWindows?.(groups);
}

function createStore() {
  const stored = storedRecord(BUFF_TIMER_PREFERENCES_KEY, savedBuffTimerPreferences);
  const { current, subscribe } = stored;
  tellTimerWindows(timerWindows(current()));
  return {
    current,
    subscribe,
    change(fields: Partial<BuffTimerPreferences>) {
      const before = timerWindows(current());
      stored.change(fields);
      // Last of all: a join closes the very window that this may run in.
      const wanted = timerWindows(current());
      if (wanted.join() !== before.join()) tellTimerWindows(wanted);
    },
  };
}

let store: ReturnType<typeof createStore> | undefined;

/** The page's one store. The first to use it has the main process open the stacks' windows. */
export function preferencesStore() {
  store ??= createStore();
  return store;
}

export function useBuffTimerPreferences() {
  const preferred = preferencesStore();
  return { preferences: useStore(preferred), change: preferred.change };
}
