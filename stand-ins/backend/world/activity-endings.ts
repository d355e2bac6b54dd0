import { type Activity, activities, checkInWindow, partyRevealAt, signUps } from './activities';
import { ATTENDANCE_REWARD as amount, metricChanges } from './loot';
import type { Store } from './store';
import { MINUTE } from './time';

const endsAt = ({ scheduledAt, durationMinutes }: Activity) =>
  scheduledAt + durationMinutes * MINUTE;

/**
 * Does what time alone does to activities: once one is over, whoever signed up has been there. Who
 * looks on hears of its other moments too, such as when its parties are shown.
 */
export function passActivityTime(
  { table, transact }: Pick<Store, 'table' | 'transact'>,
  since: number,
  now: number,
) {
  function comes(activity: Activity) {
    const { opensAt, closesAt } = checkInWindow(activity);
    const moments = [partyRevealAt(activity), opensAt, closesAt];
    return moments.some((moment) => moment > since && moment <= now);
  }
  const running = table(activities).where({ status: 'scheduled' });
  const over = running.filter((activity) => endsAt(activity) <= now);
  const due = running.filter((activity) => !over.includes(activity) && comes(activity));
  if (over.length + due.length === 0) return;
  transact(() => {
    for (const { id } of due) table(activities).update(id, {});
    for (const activity of over) {
      const { id: activityId, guildId } = activity;
      table(activities).update(activityId, { status: 'completed' });
      for (const { id, characterId } of table(signUps).where({ activityId, status: 'signed_up' })) {
        table(signUps).update(id, { status: 'attended' });
        const reward = { guildId, characterId, amount, reason: 'Attendance', at: endsAt(activity) };
        table(metricChanges).insert(reward);
      }
    }
  });
}
