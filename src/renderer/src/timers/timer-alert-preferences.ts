import { aion2FieldBosses } from '@/shared/aion2-combat/field-bosses';
import { AION2_EVENT_IDS, type Aion2EventId } from '@/shared/aion2-schedules/schedule';
import { backendNow, HOUR_MS } from '@/shared/clock';
import { ALERT_SOUNDS } from '@/shared/overlay/overlay';
import {
  array,
  boolean,
  dictionary,
  forgiving,
  json,
  made,
  maybe,
  number,
  oneOf,
  or,
  type Read,
  type Reader,
  record,
} from '@/shared/readers';
import { storedValue } from '../ui/hooks/stored-value';
import { useStore } from '../ui/hooks/use-store';

/** Minutes before a moment at which an alert can come. */
export const TIMER_ALERT_LEADS = [1, 5, 10, 15, 30] as const;
/** "default" is the sound that the overlay's other alerts have. */
export const TIMER_ALERT_SOUNDS = ['default', ...ALERT_SOUNDS] as const;
export const FIELD_BOSS_CODES: readonly number[] = [...aion2FieldBosses.keys()];

export type TimerAlertLead = (typeof TIMER_ALERT_LEADS)[number];
export type TimerAlertSound = (typeof TIMER_ALERT_SOUNDS)[number];

export interface TimerAlertOptions {
  /** Another alert when the time has come. */
  atStart: boolean;
  leadMinutes: readonly TimerAlertLead[];
  sound: TimerAlertSound;
}

const NOTABLE_LEVEL = 48;

/** Those of the choices that a list holds, in the order of the choices. */
export const someOf = <Choice>(choices: readonly Choice[]) =>
  made(array, (chosen): readonly Choice[] => choices.filter((choice) => chosen.includes(choice)));

const sound = oneOf(...TIMER_ALERT_SOUNDS);

/** Takes over what is right; everything else is as in `base`. */
export const timerAlertOptions = (base: TimerAlertOptions): Reader<TimerAlertOptions> =>
  record({
    atStart: or(boolean, base.atStart),
    leadMinutes: or(someOf(TIMER_ALERT_LEADS), base.leadMinutes),
    sound: or(sound, base.sound),
  });

const DEFAULT_OPTIONS: TimerAlertOptions = { atStart: false, leadMinutes: [10], sound: 'default' };
const sharedOptions = or(timerAlertOptions(DEFAULT_OPTIONS), DEFAULT_OPTIONS);

const otherPreferences = (shared: TimerAlertOptions) =>
  forgiving({
    /** Hidden cubes have a switch of their own. */
    enabled: or(boolean, true),
    events: or(someOf(AION2_EVENT_IDS), [
      'watcher-kaira',
      'argo-spirit-king',
      'artifact-siege',
      'siege-bosses',
      'guardian-lord-nahma',
    ]),
    fieldBosses: or(
      someOf(FIELD_BOSS_CODES),
      FIELD_BOSS_CODES.filter((code) => aion2FieldBosses.get(code)!.level >= NOTABLE_LEVEL),
    ),
    /** Of the field bosses that don't follow the shared options, by their codes. */
    fieldBossOverrides: made(
      dictionary(timerAlertOptions(shared)),
      (overrides): Readonly<Partial<Record<number, TimerAlertOptions>>> =>
        Object.fromEntries(
          Object.entries(overrides).filter(([code]) => aion2FieldBosses.has(Number(code))),
        ),
    ),
    hiddenCubes: or(boolean, true),
    hiddenCubeSound: or(sound, 'default'),
    /** Epoch milliseconds. It stays when it has passed: what fell due before is still skipped. */
    snoozedUntil: maybe(number),
  });

/** Lists are always in the order of what can be chosen. */
export type TimerAlertPreferences = TimerAlertOptions & Read<ReturnType<typeof otherPreferences>>;

/** Reads what was stored or put together; what can't be used is the default. */
export const timerAlertPreferences: Reader<TimerAlertPreferences> = (stored, at) => {
  const shared = sharedOptions(stored, at);
  return { ...shared, ...otherPreferences(shared)(stored, at) };
};
export const DEFAULT_TIMER_ALERT_PREFERENCES = timerAlertPreferences(null);

function toggled<Choice>(
  choices: readonly Choice[],
  chosen: readonly Choice[],
  toggle: Choice,
): readonly Choice[] {
  return choices.filter((choice) => chosen.includes(choice) !== (choice === toggle));
}

const store = storedValue('bv-overlay:timer-alerts', json(timerAlertPreferences));

export const currentTimerAlertPreferences = store.current;

export function useTimerAlertPreferences(): TimerAlertPreferences {
  return useStore(store);
}

export function updateTimerAlertPreferences(changes: Partial<TimerAlertPreferences>) {
  store.update((latest) => timerAlertPreferences({ ...latest, ...changes }));
}

/** The boss's own options, or else the shared ones. */
export function fieldBossAlertOptions(
  preferences: TimerAlertPreferences,
  bossCode: number,
): TimerAlertOptions {
  const { atStart, leadMinutes, sound, fieldBossOverrides } = preferences;
  return fieldBossOverrides[bossCode] ?? { atStart, leadMinutes, sound };
}

/** From its first change on, a boss no longer follows the shared options. */
export function updateFieldBossAlertPreferences(
  bossCode: number,
  changes: Partial<TimerAlertOptions>,
) {
  const preferences = store.current();
  const options = { ...fieldBossAlertOptions(preferences, bossCode), ...changes };
  updateTimerAlertPreferences({
    fieldBossOverrides: { ...preferences.fieldBossOverrides, [bossCode]: options },
  });
}

export function restoreFieldBossAlertPreferences(bossCode: number) {
  const { [bossCode]: _own, ...fieldBossOverrides } = store.current().fieldBossOverrides;
  updateTimerAlertPreferences({ fieldBossOverrides });
}

export function toggleTimerAlertEvent(event: Aion2EventId) {
  updateTimerAlertPreferences({ events: toggled(AION2_EVENT_IDS, store.current().events, event) });
}

export function toggleFieldBossAlert(bossCode: number) {
  const { fieldBosses } = store.current();
  updateTimerAlertPreferences({ fieldBosses: toggled(FIELD_BOSS_CODES, fieldBosses, bossCode) });
}

export function toggledLead(chosen: readonly TimerAlertLead[], lead: TimerAlertLead) {
  return toggled(TIMER_ALERT_LEADS, chosen, lead);
}

export function toggleTimerAlertLead(lead: TimerAlertLead) {
  updateTimerAlertPreferences({ leadMinutes: toggledLead(store.current().leadMinutes, lead) });
}

export function timerAlertsSnoozed(
  { snoozedUntil }: Pick<TimerAlertPreferences, 'snoozedUntil'>,
  now: number,
): boolean {
  return snoozedUntil !== null && snoozedUntil > now;
}

export function snoozeTimerAlerts(milliseconds = HOUR_MS) {
  updateTimerAlertPreferences({ snoozedUntil: backendNow() + milliseconds });
}

export function resumeTimerAlerts() {
  updateTimerAlertPreferences({ snoozedUntil: null });
}
