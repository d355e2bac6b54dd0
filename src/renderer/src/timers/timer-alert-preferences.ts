import { aion2FieldBosses } from '@/shared/aion2-combat/field-bosses';
import { AION2_EVENT_IDS, type Aion2EventId } from '@/shared/aion2-schedules/schedule';
import { backendNow } from '@/shared/clock';
import { ALERT_SOUNDS } from '@/shared/overlay/overlay';
import { isRecord } from '@/shared/value-rules';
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

/** Lists are always in the order of what can be chosen. */
export interface TimerAlertPreferences extends TimerAlertOptions {
  /** Hidden cubes have a switch of their own. */
  enabled: boolean;
  events: readonly Aion2EventId[];
  fieldBosses: readonly number[];
  /** Of the field bosses that don't follow the shared options, by their codes. */
  fieldBossOverrides: Readonly<Partial<Record<number, TimerAlertOptions>>>;
  hiddenCubes: boolean;
  hiddenCubeSound: TimerAlertSound;
  /** Epoch milliseconds. It stays when it has passed: what fell due before is still skipped. */
  snoozedUntil: number | null;
}

const NOTABLE_LEVEL = 48;
const HOUR_MS = 3_600_000;

export const DEFAULT_TIMER_ALERT_PREFERENCES: Readonly<TimerAlertPreferences> = {
  atStart: false,
  leadMinutes: [10],
  sound: 'default',
  enabled: true,
  events: [
    'watcher-kaira',
    'argo-spirit-king',
    'artifact-siege',
    'siege-bosses',
    'guardian-lord-nahma',
  ],
  fieldBosses: [...aion2FieldBosses]
    .filter(([, { level }]) => level >= NOTABLE_LEVEL)
    .map(([code]) => code),
  fieldBossOverrides: {},
  hiddenCubes: true,
  hiddenCubeSound: 'default',
  snoozedUntil: null,
};

function listed<Choice>(choices: readonly Choice[], value: unknown): readonly Choice[] | null {
  return Array.isArray(value) ? choices.filter((choice) => value.includes(choice)) : null;
}

function toggled<Choice>(
  choices: readonly Choice[],
  chosen: readonly Choice[],
  toggle: Choice,
): readonly Choice[] {
  return choices.filter((choice) => chosen.includes(choice) !== (choice === toggle));
}

function knownSound(value: unknown): TimerAlertSound | undefined {
  return TIMER_ALERT_SOUNDS.find((sound) => sound === value);
}

/** Takes over what is right in `fields`; everything else is as in `base`. */
export function timerAlertOptions(
  fields: Record<string, unknown>,
  base: TimerAlertOptions,
): TimerAlertOptions {
  return {
    atStart: typeof fields.atStart === 'boolean' ? fields.atStart : base.atStart,
    leadMinutes: listed(TIMER_ALERT_LEADS, fields.leadMinutes) ?? base.leadMinutes,
    sound: knownSound(fields.sound) ?? base.sound,
  };
}

function overrides(value: unknown, shared: TimerAlertOptions) {
  return Object.fromEntries(
    Object.entries(isRecord(value) ? value : {}).flatMap(([key, options]) => {
      const code = Number(key);
      if (!aion2FieldBosses.has(code) || !isRecord(options)) return [];
      return [[code, timerAlertOptions(options, shared)]];
    }),
  );
}

/** Reads what was stored or put together; what can't be used is the default. */
export function timerAlertPreferences(stored: unknown): TimerAlertPreferences {
  const defaults = DEFAULT_TIMER_ALERT_PREFERENCES;
  if (!isRecord(stored)) return { ...defaults };
  const flag = (name: 'enabled' | 'hiddenCubes') =>
    typeof stored[name] === 'boolean' ? stored[name] : defaults[name];
  const shared = timerAlertOptions(stored, defaults);
  return {
    ...shared,
    enabled: flag('enabled'),
    events: listed(AION2_EVENT_IDS, stored.events) ?? defaults.events,
    fieldBosses: listed(FIELD_BOSS_CODES, stored.fieldBosses) ?? defaults.fieldBosses,
    fieldBossOverrides: overrides(stored.fieldBossOverrides, shared),
    hiddenCubes: flag('hiddenCubes'),
    hiddenCubeSound: knownSound(stored.hiddenCubeSound) ?? defaults.hiddenCubeSound,
    snoozedUntil: Number.isFinite(stored.snoozedUntil) ? (stored.snoozedUntil as number) : null,
  };
}

const store = storedValue('bv-overlay:timer-alerts', (text) =>
  timerAlertPreferences(JSON.parse(text ?? 'null')),
);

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
