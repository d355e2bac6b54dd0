/*
 * Takes raid logs in segments and gathers them into reports. A segment joins a report of the same
 * guild and instance that lies close in time, or starts a new one, and then widens that report's
 * span.
 */
import { z } from 'zod';
import { rosterNameKey } from '@/lib/backend-shared/rosterName';
import type { RaidLog } from '@/shared/addon/raid-logs';
import { isRecord } from '@/shared/value-rules';
import { member, RECORD_ATTENDANCE } from '../../access';
import { mutation, refuse } from '../../define';
import { guilds } from '../../world/guilds';
import { raidLogSegments, raidReports } from '../../world/raid-logs';
import { HOUR } from '../../world/time';

const raidLog = z.custom<RaidLog>(
  (log) => isRecord(log) && typeof log.recorderName === 'string' && Array.isArray(log.members),
);

export const submitRaidLogSegment = mutation({
  args: {
    guildId: z.string(),
    characterId: z.string().optional(),
    segmentId: z.string().min(1),
    startedAt: z.number(),
    endedAt: z.number(),
    log: raidLog,
  },
  handler(ctx, { guildId, characterId, segmentId, startedAt, endedAt, log }) {
    member(ctx, guildId, RECORD_ATTENDANCE, characterId);
    if (endedAt < startedAt) refuse('BAD_REQUEST', 'This raid log ends before it begins.');
    const { name } = ctx.table(guilds).get(guildId)!;
    // Names are compared by their roster key, and a log without a guild name skips this check.
    if (log.guildName && rosterNameKey(log.guildName) !== rosterNameKey(name)) {
      refuse('FORBIDDEN', `This raid was played with ${log.guildName}.`);
    }

    const segments = ctx.table(raidLogSegments);
    const reports = ctx.table(raidReports);
    const known = segments.get(segmentId);
    // A segment sent again counts only if it ends later than the stored one; the longer version
    // then replaces it.
    if (known && known.endedAt >= endedAt) return;
    const { instanceName } = log;
    // A known segment stays with its report. Otherwise an hour's gap is allowed on either side: a
    // report that ended at 21:00 takes a segment starting at 22:00, but not one at 22:01.
    const report =
      reports.get(known?.reportId) ??
      reports.find(
        (row) =>
          row.guildId === guildId &&
          row.instanceName === instanceName &&
          row.startedAt <= endedAt + HOUR &&
          row.endedAt >= startedAt - HOUR,
      ) ??
      reports.insert({
        guildId,
        instanceName,
        startedAt,
        endedAt,
        activityId: null,
        recordedAt: null,
      });
    // Min and max can only widen the span, so segments may arrive in any order.
    reports.update(report.id, {
      startedAt: Math.min(report.startedAt, startedAt),
      endedAt: Math.max(report.endedAt, endedAt),
    });
    const segment = { guildId, reportId: report.id, startedAt, endedAt, log };
    if (known) segments.update(segmentId, segment);
    else segments.insert({ id: segmentId, ...segment });
  },
});
