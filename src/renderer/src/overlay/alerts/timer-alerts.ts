import { aion2ArmoryServer } from '@/shared/aion2-armory-servers';
import { RIFT_ENTRY_MS } from '@/shared/aion2-schedules/schedule';
import { backendNow } from '@/shared/clock';
import { gameFeatures } from '@/shared/overlay/overlay';
import type { OverlayAlert } from '@/shared/overlay/overlay-alerts';
import {
  currentCharacterObservation,
  followCharacterObservation,
} from '../../character/armory/character-observation';
import { overlayStatus } from '../../hud/overlay-state';
import { currentTimerRegion } from '../../timers/event-timer-choices';
import { localClockTime, REGION_LABELS } from '../../timers/event-timer-texts';
import { fieldBossReportWatch } from '../../timers/field-bosses/field-boss-report-watch';
import {
  fieldBossReportsWithOwnMap,
  ownFieldBossMapScope,
} from '../../timers/field-bosses/field-bosses';
import {
  currentOwnFieldBossMap,
  followOwnFieldBossMap,
} from '../../timers/field-bosses/own-field-boss-map';
import {
  currentTimerAlertPreferences,
  timerAlertsSnoozed,
} from '../../timers/timer-alert-preferences';
import { currentAlertFeed, dismiss, TIMER_ALERT_CATEGORY } from './alert-feed';
import { announce } from './announce-alerts';
import {
  type DueFieldBossAlert,
  type DueTimerAlert,
  dueFieldBossAlerts,
  dueTimerAlerts,
  type RespawnMemory,
} from './due-timer-alerts';

const TIMER_CHECK_MS = 1000;

export function timerAlertBody({ event, timing, start, end, leadMinutes }: DueTimerAlert): string {
  if (leadMinutes === 0 && event === 'spacetime-rift')
    return `${timing} · entry closes at ${localClockTime(start + RIFT_ENTRY_MS)}`;
  if (leadMinutes === 0 && end !== undefined) return `${timing} · until ${localClockTime(end)}`;
  return `${timing} · at ${localClockTime(start)}`;
}

export function fieldBossAlertBody({ killedAt, start, leadMinutes }: DueFieldBossAlert): string {
  if (leadMinutes > 0) {
    const precision = killedAt === null ? 'at' : 'around';
    return `Back in ${leadMinutes} min · ${precision} ${localClockTime(start)}`;
  }
  return killedAt === null ? 'Up now' : `Should be up · killed at ${localClockTime(killedAt)}`;
}

function timerAlert(
  { id, title }: Pick<OverlayAlert, 'id' | 'title'>,
  body: string,
  place: string | undefined,
  createdAt: number,
): OverlayAlert {
  return {
    id,
    category: TIMER_ALERT_CATEGORY,
    kind: 'aion2_event_timer',
    title,
    body,
    context: place ? `AION 2 · ${place}` : 'AION 2',
    createdAt,
    destination: { kind: 'timers' },
    scopeCharacterId: null,
    leaving: false,
    preview: false,
  };
}

/** Takes back those that still wait for a free place on screen. */
function withdrawWaiting() {
  for (const { id, category } of currentAlertFeed().waiting)
    if (category === TIMER_ALERT_CATEGORY) dismiss(id);
}

/** Raises alerts of events and respawns until it is stopped. */
export function followEventTimers(): () => void {
  const keepFollowing = () => {};
  const stops = [followCharacterObservation(keepFollowing), followOwnFieldBossMap(keepFollowing)];
  const shared = fieldBossReportWatch();
  const alerted: RespawnMemory = new Map();
  let checkedAt = backendNow();

  function check() {
    const since = checkedAt;
    const now = backendNow();
    checkedAt = now;
    const { settings, runningGameId } = overlayStatus.current();
    if (settings.mode === 'off' || !gameFeatures(runningGameId).eventTimers) return shared.stop();

    const preferences = currentTimerAlertPreferences();
    const observation = currentCharacterObservation();
    const serverId = observation?.identity.serverId ?? null;
    const listening = preferences.enabled && !timerAlertsSnoozed(preferences, now);
    if (!listening) withdrawWaiting();
    const reports = fieldBossReportsWithOwnMap(
      shared.reports(serverId, listening ? preferences.fieldBosses : []),
      currentOwnFieldBossMap(),
      ownFieldBossMapScope(observation),
      Date.now(),
    );

    const region = currentTimerRegion();
    const events = dueTimerAlerts(preferences, region, since, now).map((due) => ({
      alert: timerAlert(due, timerAlertBody(due), REGION_LABELS[region], now),
      sound: preferences.sound,
    }));
    const due = (from: number, own: boolean) =>
      serverId === null
        ? []
        : dueFieldBossAlerts(
            preferences,
            serverId,
            reports.filter((report) => 'seenAt' in report === own),
            from,
            now,
            alerted,
          );
    // Nobody knows whether what was due before the first reports was told already.
    const sharedSince = Math.max(since, shared.availableSince() ?? now);
    const respawns = [...due(since, true), ...due(sharedSince, false)].map((boss) => ({
      alert: timerAlert(boss, fieldBossAlertBody(boss), aion2ArmoryServer(serverId)?.name, now),
      sound: boss.sound,
    }));
    void announce([...events, ...respawns]);
  }

  const checking = setInterval(check, TIMER_CHECK_MS);
  return () => {
    clearInterval(checking);
    shared.stop();
    for (const stop of stops) stop();
  };
}
