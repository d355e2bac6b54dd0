import { boolean, flag, forgiving, json, list, made, or, type Read, whole } from '@/shared/readers';
import type { TimerGroup } from '@/shared/readings/aion2-own-timers';
import { storedRecord } from '../../ui/hooks/stored-value';
import { useStore } from '../../ui/hooks/use-store';
import { savedTimerLayout, timerStackHosts } from './timer-layout';

export const BUFF_TIMER_PREFERENCES_KEY = 'bv-overlay:buff-timers-preferences';

const MAX_CODE = 4_294_967_295;
const MAX_CODES = 256;

const savedCodes = made(list(whole(1, MAX_CODE), MAX_CODES), (codes): readonly number[] => [
  ...new Set(codes),
]);

/** Reads what was stored; what can't be used is the default. */
export const savedBuffTimerPreferences = json(
  forgiving({
    enabled: flag,
    layout: savedTimerLayout,
    showBuffs: or(boolean, true),
    showDebuffs: or(boolean, true),
    showCooldowns: or(boolean, true),
    showEndless: flag,
    hiddenEffects: savedCodes,
    /** The codes of cooldown groups. */
    hiddenCooldowns: savedCodes,
  }),
);
export type BuffTimerPreferences = Read<typeof savedBuffTimerPreferences>;

export const DEFAULT_BUFF_TIMER_PREFERENCES = savedBuffTimerPreferences(null);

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
