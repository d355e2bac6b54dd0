import { raidAwardBatches } from '@/lib/raid-reservations/report-awards';
import { send } from '../../backend/door';
import { raidReports } from '../../backend/functions/raid-reports';
import { Offline } from '../../backend/prompt-writes';
import { ATTENDANCE_LABELS, type AttendanceStatus } from './raid-attendance';
import type { LootRow } from './raid-loot-rows';
import { errorMessage, plural } from './raid-report-format';

/** How many characters one write takes. */
export const ATTENDANCE_BATCH_SIZE = 100;

interface Recording {
  guildId: string;
  characterId?: string | null;
  reportId: string;
  activityId: string;
  /** Where the loot results go; null when nothing takes any. */
  sessionId: string | null;
  recorderNames: readonly string[];
  statuses: ReadonlyMap<string, AttendanceStatus>;
  loot: readonly LootRow[];
  /** How many loot results got through before, without the report counting as recorded since. */
  unmarkedLoot: number;
  /** Hears whose has been saved, once the report counts as recorded: until then, it can go again. */
  onAttendanceSaved: (characterIds: readonly string[]) => void;
}

/** The characters of each status, few enough for one write. */
function attendanceBatches(statuses: Recording['statuses']) {
  return [...new Set(statuses.values())].flatMap((status) => {
    const ids = [...statuses].filter(([, chosen]) => chosen === status).map(([id]) => id);
    const batches = Math.ceil(ids.length / ATTENDANCE_BATCH_SIZE);
    return Array.from({ length: batches }, (_, batch) => {
      const start = batch * ATTENDANCE_BATCH_SIZE;
      return { status, characterIds: ids.slice(start, start + ATTENDANCE_BATCH_SIZE) };
    });
  });
}

/** Writes a raid's attendance and loot. What fails doesn't keep the rest from being saved. */
export async function recordRaid(
  recording: Recording,
): Promise<{ tone: 'success' | 'destructive'; message: string }> {
  const { guildId, characterId, activityId, sessionId, loot } = recording;
  const officer = characterId ? { characterId } : {};
  const problems: string[] = [];
  let offline = false;
  let attendanceCount = 0;
  let lootCount = recording.unmarkedLoot;
  const savedIds: string[] = [];

  async function attempt(what: string, write: () => Promise<unknown>) {
    if (offline) return false;
    try {
      await write();
      return true;
    } catch (cause) {
      offline = cause instanceof Offline;
      problems.push(`${what}: ${errorMessage(cause)}`);
      return false;
    }
  }

  for (const { status, characterIds } of attendanceBatches(recording.statuses)) {
    const label = ATTENDANCE_LABELS[status];
    await attempt(label, async () => {
      const change = { guildId, ...officer, activityId, characterIds, status };
      const saved = await send(raidReports.recordAttendance, change);
      attendanceCount += saved?.count ?? characterIds.length;
      for (const text of saved?.errors ?? []) problems.push(`Reward for ${label}: ${text}`);
      savedIds.push(...characterIds);
    });
  }

  for (const { revision, awards } of sessionId ? raidAwardBatches(loot) : []) {
    await attempt(`Loot revision ${revision}`, async () => {
      const saved = await send(raidReports.recordLoot, {
        ...officer,
        sessionId: sessionId!,
        revision,
        reason: `Recorded from the in-game raid report (${recording.recorderNames.join(', ')})`,
        awards: awards.map(({ sourceId, pickup, choice, participantId }) => ({
          sourceId,
          itemId: pickup.itemId,
          recipientName: pickup.recipient,
          awardedAt: Math.min(pickup.at, Date.now()),
          classification: choice.classification,
          ...(participantId && { participantId }),
          delivered: false,
          reversed: false,
        })),
      });
      if (!saved?.duplicate) lootCount += saved?.accepted ?? awards.length;
    });
  }

  const report = { guildId, ...officer, reportId: recording.reportId, activityId };
  const recorded =
    attendanceCount + lootCount === 0 ||
    (await attempt('Report', () =>
      send(raidReports.markRecorded, { ...report, attendanceCount, lootCount }),
    ));
  if (recorded) recording.onAttendanceSaved(savedIds);

  const attendance = plural(attendanceCount, 'character', 'characters');
  const results = plural(lootCount, 'loot result', 'loot results');
  const saved = `Saved attendance for ${attendance} and ${results}.`;
  if (problems.length > 0) {
    return { tone: 'destructive', message: `${saved} Not saved: ${problems.join(' ')}` };
  }
  const delivery = lootCount > 0 ? " Confirm delivery on the raid's reservation page." : '';
  return { tone: 'success', message: `${saved}${delivery}` };
}
