import type { ConvexReactClient } from 'convex/react';
import { makeFunctionReference } from 'convex/server';
import { raidAwardBatches } from '@/lib/raid-reservations/report-awards';
import { ATTENDANCE_LABELS, type AttendanceStatus } from './raid-attendance';
import type { AwardClassification, LootRow } from './raid-loot-rows';
import { errorMessage, plural } from './raid-report-format';

/** How many characters one write takes. */
export const ATTENDANCE_BATCH_SIZE = 100;

const bulkUpdateParticipantStatus = makeFunctionReference<
  'mutation',
  {
    guildId: string;
    characterId?: string;
    activityId: string;
    characterIds: string[];
    status: AttendanceStatus;
  },
  { count: number; errors?: string[] }
>('activities:bulkUpdateParticipantStatus');

const acceptResults = makeFunctionReference<
  'mutation',
  {
    characterId?: string;
    sessionId: string;
    revision: number;
    reason: string;
    awards: {
      sourceId: string;
      itemId: number;
      recipientName: string;
      awardedAt: number;
      classification: AwardClassification;
      participantId?: string;
      delivered: false;
      reversed: false;
    }[];
  },
  { accepted: number; duplicate: boolean }
>('raidReservations/sessions:acceptResults');

const recordReport = makeFunctionReference<
  'mutation',
  {
    guildId: string;
    characterId?: string;
    reportId: string;
    activityId: string;
    attendanceCount: number;
    lootCount: number;
  }
>('raidLogs/reports:recordRaidReport');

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
  /** Hear what has been saved, as soon as it has. */
  onAttendanceSaved: (characterIds: readonly string[]) => void;
  onLootSaved: (rows: readonly LootRow[]) => void;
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
  backend: Pick<ConvexReactClient, 'mutation'>,
  recording: Recording,
): Promise<{ tone: 'success' | 'destructive'; message: string }> {
  const { guildId, characterId, activityId, sessionId, loot } = recording;
  const officer = characterId ? { characterId } : {};
  const problems: string[] = [];
  let attendanceCount = 0;
  let lootCount = 0;

  for (const { status, characterIds } of attendanceBatches(recording.statuses)) {
    const label = ATTENDANCE_LABELS[status];
    try {
      const { count, errors = [] } = await backend.mutation(bulkUpdateParticipantStatus, {
        guildId,
        ...officer,
        activityId,
        characterIds,
        status,
      });
      attendanceCount += count;
      problems.push(...errors.map((text) => `Reward for ${label}: ${text}`));
      recording.onAttendanceSaved(characterIds);
    } catch (cause) {
      problems.push(`${label}: ${errorMessage(cause)}`);
    }
  }

  for (const { revision, awards } of sessionId ? raidAwardBatches(loot) : []) {
    try {
      const { accepted, duplicate } = await backend.mutation(acceptResults, {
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
          delivered: false as const,
          reversed: false as const,
        })),
      });
      if (!duplicate) lootCount += accepted;
      recording.onLootSaved(awards);
    } catch (cause) {
      problems.push(`Loot revision ${revision}: ${errorMessage(cause)}`);
    }
  }

  if (attendanceCount > 0 || lootCount > 0) {
    const counts = { attendanceCount, lootCount };
    const report = { guildId, ...officer, reportId: recording.reportId, activityId, ...counts };
    await backend
      .mutation(recordReport, report)
      .catch((cause) => problems.push(`Report: ${errorMessage(cause)}`));
  }

  const attendance = plural(attendanceCount, 'character', 'characters');
  const results = plural(lootCount, 'loot result', 'loot results');
  const saved = `Saved attendance for ${attendance} and ${results}.`;
  if (problems.length > 0) {
    return { tone: 'destructive', message: `${saved} Not saved: ${problems.join(' ')}` };
  }
  const delivery = lootCount > 0 ? " Confirm delivery on the raid's reservation page." : '';
  return { tone: 'success', message: `${saved}${delivery}` };
}
