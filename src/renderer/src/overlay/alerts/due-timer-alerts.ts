import { aion2FieldBosses } from '@/shared/aion2-combat/field-bosses';
import type { Aion2ScheduleRegion } from '@/shared/aion2-schedules/regions';
import {
  type Aion2EventId,
  type Aion2EventWindow,
  aion2EventWindows,
} from '@/shared/aion2-schedules/schedule';
import { MINUTE_MS } from '@/shared/clock';
import { EVENT_NAMES } from '../../timers/event-timer-texts';
import { type FieldBossReport, reportedRespawn } from '../../timers/field-bosses/field-bosses';
import {
  fieldBossAlertOptions,
  type TimerAlertOptions,
  type TimerAlertPreferences,
  type TimerAlertSound,
  timerAlertsSnoozed,
} from '../../timers/timer-alert-preferences';

/** After a longer gap the computer has slept: what fell due meanwhile is old news. */
export const STALE_CHECK_MS = 120_000;

const WINDOWS = 3;

interface DueAlert {
  id: string;
  title: string;
  /** The moment that the alert is about, in epoch milliseconds. */
  start: number;
  /** 0 when the moment has come. */
  leadMinutes: number;
}

export interface DueTimerAlert extends DueAlert, Aion2EventWindow {
  event: Aion2EventId;
  timing: string;
}

export interface DueFieldBossAlert extends DueAlert {
  bossCode: number;
  killedAt: number | null;
  sound: TimerAlertSound;
}

/** The last respawn that was alerted, for each boss of a server and each lead. */
export type RespawnMemory = Map<string, number>;

const ANNOUNCEMENTS: Readonly<Record<Aion2EventId, readonly [ahead: string, started: string]>> = {
  'shugo-festival': ['Starts in', 'Has started'],
  'spacetime-rift': ['Opens in', 'Is open'],
  'watcher-kaira': ['Spawns in', 'Has spawned'],
  'argo-spirit-king': ['Spawns in', 'Has spawned'],
  'artifact-siege': ['Starts in', 'Has started'],
  'siege-bosses': ['Spawn in', 'Have spawned'],
  'guardian-lord-nahma': ['Spawns in', 'Has spawned'],
  'daily-reset': ['In', 'Just happened'],
  'weekly-reset': ['In', 'Just happened'],
};

export function timerAlertTiming(event: Aion2EventId, leadMinutes: number): string {
  const [ahead, started] = ANNOUNCEMENTS[event];
  return leadMinutes === 0 ? started : `${ahead} ${leadMinutes} min`;
}

export function leadTimes({
  leadMinutes,
  atStart,
}: Pick<TimerAlertOptions, 'leadMinutes' | 'atStart'>): readonly number[] {
  return atStart ? [...leadMinutes, 0] : leadMinutes;
}

/** Whether an alert falls between two checks. What fell due during a snooze stays skipped. */
function dueBetween(preferences: TimerAlertPreferences, since: number, now: number) {
  const { enabled, snoozedUntil } = preferences;
  const checks = enabled && !timerAlertsSnoozed(preferences, now) && now - since <= STALE_CHECK_MS;
  return ({ start, leadMinutes }: Pick<DueAlert, 'start' | 'leadMinutes'>) => {
    const moment = start - leadMinutes * MINUTE_MS;
    return checks && moment > since && moment <= now && moment >= (snoozedUntil ?? 0);
  };
}

const byStart = (one: DueAlert, other: DueAlert) => one.start - other.start;

export function dueTimerAlerts(
  preferences: TimerAlertPreferences,
  region: Aion2ScheduleRegion,
  since: number,
  now: number,
): DueTimerAlert[] {
  const isDue = dueBetween(preferences, since, now);
  const leads = leadTimes(preferences);
  return preferences.events
    .flatMap((event) =>
      aion2EventWindows(region, event, since, WINDOWS).flatMap((window) =>
        leads
          .map((leadMinutes) => ({ ...window, leadMinutes }))
          .filter(isDue)
          .map(({ leadMinutes }) => ({
            ...window,
            id: `timer:${region}:${event}:${window.start}:${leadMinutes}`,
            event,
            leadMinutes,
            timing: timerAlertTiming(event, leadMinutes),
            title: EVENT_NAMES[event].title,
          })),
      ),
    )
    .sort(byStart);
}

export function dueFieldBossAlerts(
  preferences: TimerAlertPreferences,
  serverId: number,
  reports: readonly FieldBossReport[],
  since: number,
  now: number,
  alerted: RespawnMemory = new Map(),
): DueFieldBossAlert[] {
  const isDue = dueBetween(preferences, since, now);
  const due: DueFieldBossAlert[] = [];
  for (const report of reports) {
    const { bossCode } = report;
    const boss = aion2FieldBosses.get(bossCode);
    if (!boss || !preferences.fieldBosses.includes(bossCode)) continue;
    const { respawnAt: start, killedAt } = reportedRespawn(boss, report);
    const options = fieldBossAlertOptions(preferences, bossCode);
    for (const leadMinutes of leadTimes(options)) {
      if (!isDue({ start, leadMinutes })) continue;
      // A better estimate of the same respawn is no other respawn.
      const cycle = `${serverId}:${bossCode}:${leadMinutes}`;
      const last = alerted.get(cycle);
      const halfInterval = (boss.respawnMinutes * MINUTE_MS) / 2;
      if (last !== undefined && Math.abs(start - last) < halfInterval) continue;
      alerted.set(cycle, start);
      due.push({
        id: `timer:field-boss:${serverId}:${bossCode}:${start}:${leadMinutes}`,
        bossCode,
        killedAt,
        start,
        leadMinutes,
        sound: options.sound,
        title: boss.name,
      });
    }
  }
  return due.sort(byStart);
}
