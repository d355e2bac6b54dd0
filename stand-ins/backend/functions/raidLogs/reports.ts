/*
 * Connects recorded raid reports with a guild's activities, so that attendance and loot can be
 * looked over before a report is marked as recorded. The list of reports needs only membership,
 * while the other handlers go through officerReport. The review matches the names in the log to
 * guild characters, sign-ups and reservation participants, then adds what lootResults finds.
 * Recording finally stores the chosen activity and the time on the report.
 */
import { z } from 'zod';
import { raidLogLocalName, raidLogNameKey } from '@/lib/raid-reservations/character-name';
import { member, permissionsOf, RECORD_ATTENDANCE } from '../../access';
import { mutation, type QueryContext, query, refuse } from '../../define';
import { logsOf, pickupsOf, reportDetail } from '../../raid-reports';
import { activities, signUps } from '../../world/activities';
import { characters, WOW_REALM } from '../../world/characters';
import { memberships } from '../../world/guilds';
import { type RaidReport, raidReports } from '../../world/raid-logs';
import { type RaidReservation, raidAwards, raidReservations } from '../../world/raid-reservations';

const ofGuild = { guildId: z.string(), characterId: z.string().optional() };

/** The guild's report, for those who record attendance. */
function officerReport(
  ctx: QueryContext,
  { guildId, characterId }: { guildId: string; characterId?: string },
  reportId: string,
) {
  const rights = permissionsOf(ctx, member(ctx, guildId, RECORD_ATTENDANCE, characterId));
  const report = ctx.table(raidReports).get(reportId);
  // Another guild's report becomes null just like a missing one. The callers decide what that
  // means: raidReport answers null, the review and the recording refuse. The rights go along so
  // the review can look for manage_loot without a second membership check.
  return { rights, report: report?.guildId === guildId ? report : null };
}

export const guildRaidReports = query({
  args: ofGuild,
  handler(ctx, { guildId, characterId }) {
    member(ctx, guildId, undefined, characterId);
    return ctx
      .table(raidReports)
      .where({ guildId })
      .sort((one, other) => other.startedAt - one.startedAt)
      .map((report) => {
        const uploadCount = logsOf(ctx, report).length;
        const { id, instanceName, startedAt, recordedAt } = report;
        // A report with no logs left is shown as having expired evidence.
        const evidenceExpired = uploadCount === 0;
        return { id, instanceName, startedAt, uploadCount, recordedAt, evidenceExpired };
      });
  },
});

export const raidReport = query({
  args: { ...ofGuild, reportId: z.string() },
  // The rest, officer, holds guildId and characterId, just what officerReport expects.
  handler(ctx, { reportId, ...officer }) {
    const { report } = officerReport(ctx, officer, reportId);
    if (!report) return null;
    return {
      id: report.id,
      activityId: report.activityId,
      uploadCount: logsOf(ctx, report).length,
      recordedAt: report.recordedAt,
      detail: reportDetail(ctx, report),
    };
  },
});

function dropReviews(ctx: QueryContext, report: RaidReport, session: RaidReservation) {
  // Collects what participants reserved together with the hard reserves, as either kind can verify
  // a pickup.
  const reserved = new Set([
    ...session.participants.flatMap(({ itemIds }) => itemIds),
    ...session.hardReserves.map(({ itemId }) => itemId),
  ]);
  const logs = logsOf(ctx, report).map(({ log }) => log);
  // The index is the pickup's place in this list. lootResults uses it to look into the loot of
  // reportDetail, so both must keep the same order.
  return pickupsOf(logs).map(({ pickup, log }, index) => {
    const { reservationRaidId: raidId, reservationRevision: revision } = log;
    // A log that names no reservation isn't held to be from a different one.
    const elsewhere = raidId !== null && raidId !== session.raidToken;
    // The first reason that applies wins, so a wrong reservation hides an unknown revision. The
    // two results are separate: a reserved item from a log with neither raid id nor revision is
    // unavailable as unknown_revision and still verified.
    return {
      index,
      revision,
      unavailable:
        (elsewhere && 'wrong_reservation') || (revision === null && 'unknown_revision') || null,
      verified: !elsewhere && reserved.has(pickup.itemId),
    };
  });
}

/** Where the raid's loot results go, or why they go nowhere. */
function lootResults(ctx: QueryContext, report: RaidReport, activityId: string, allowed: boolean) {
  const session = ctx.table(raidReservations).find({ activityId });
  const none = (lootUnavailable: string) => ({ reservation: null, lootUnavailable });
  // The order decides which reason is shown. Someone without access to loot still learns that
  // there is no reservation or that it isn't locked; only a locked one leads to no_access.
  if (!session) return none('no_reservation');
  if (session.status === 'open') return none('not_locked');
  if (!allowed) return none('no_access');
  const { id: sessionId, title, revision } = session;
  const items = dropReviews(ctx, report, session);
  // Managed loot gets its items for review, but no reservation to award from.
  if (session.managed) return { ...none('managed_loot'), managedLootReview: { sessionId, items } };
  const existingAwards = ctx
    .table(raidAwards)
    .where({ sessionId })
    .map(({ sourceId, itemId, participantId, awardedAt, ...award }) => ({
      sourceId,
      itemId,
      participantId,
      revision: award.revision,
      awardedAt,
    }));
  const known = { sessionId, title, existingAwards };
  // Keeps positions, not item ids, since the ids are read from the report's loot further down.
  const verified = items.filter((item) => item.verified).map(({ index }) => index);
  const loot = reportDetail(ctx, report)?.loot ?? [];
  // An item picked up twice appears twice in items but once in verifiedItemIds, because the set
  // drops the repeat.
  return {
    lootReview: { ...known, items },
    reservation: {
      ...known,
      revision,
      revisionFromGame: true,
      verifiedItemIds: [...new Set(verified.map((index) => loot[index]!.itemId))],
    },
    lootUnavailable: null,
  };
}

export const raidReportReview = query({
  args: { ...ofGuild, reportId: z.string(), activityId: z.string() },
  handler(ctx, { reportId, activityId, ...officer }) {
    const { report, rights } = officerReport(ctx, officer, reportId);
    const activity = ctx.table(activities).get(activityId);
    // The activity must belong to the guild as well, or another guild's sign-ups would end up in
    // the answer.
    if (!report || activity?.guildId !== officer.guildId) {
      refuse('NOT_FOUND', 'This raid or its activity no longer exists.');
    }
    // Every membership must point to an existing character, whose name is compared below.
    const people = ctx
      .table(memberships)
      .where({ guildId: officer.guildId })
      .map(({ characterId }) => ctx.table(characters).get(characterId)!);
    const answers = ctx.table(signUps).where({ activityId });
    const session = ctx.table(raidReservations).find({ activityId });
    const members = (reportDetail(ctx, report)?.members ?? []).map(({ name }) => {
      const local = raidLogLocalName(name, WOW_REALM);
      // Both names pass through raidLogNameKey, so they are compared by key and not by their exact
      // spelling.
      const found = people.filter((row) => raidLogNameKey(row.name) === raidLogNameKey(local));
      // One hit is a match and several are ambiguous. With none, a dash still in the local name
      // points to another realm, and otherwise the name isn't a member's.
      const match =
        (found.length === 1 && 'matched') ||
        (found.length > 1 && 'ambiguous') ||
        (local.includes('-') ? 'other_realm' : 'not_member');
      // An ambiguous name gets no id, so no character is picked by chance.
      const characterId = found.length === 1 ? found[0]!.id : null;
      const participant = session?.participants.find((row) => row.characterId === characterId);
      return {
        loggedName: name,
        characterId,
        match,
        participantStatus: answers.find((row) => row.characterId === characterId)?.status ?? null,
        reservationParticipantId: participant?.id ?? null,
      };
    });
    // Holds only ids that were matched for certain. Characters behind an ambiguous name are
    // therefore still listed as absent if they signed up and didn't decline.
    const seen = new Set(members.map(({ characterId }) => characterId));
    return {
      activity: {
        scheduledAt: activity.scheduledAt,
        durationMinutes: activity.durationMinutes,
      },
      members,
      absentSignups: answers
        .filter(({ characterId, status }) => !seen.has(characterId) && status !== 'declined')
        .map(({ characterId, status }) => ({
          characterId,
          name: ctx.table(characters).get(characterId)!.name,
          status,
        })),
      ...lootResults(ctx, report, activityId, rights.includes('manage_loot')),
    };
  },
});

export const recordRaidReport = mutation({
  args: {
    ...ofGuild,
    reportId: z.string(),
    activityId: z.string(),
    attendanceCount: z.number().int().min(0),
    lootCount: z.number().int().min(0),
  },
  handler(ctx, { reportId, activityId, guildId, characterId }) {
    const { report } = officerReport(ctx, { guildId, characterId }, reportId);
    if (!report) refuse('NOT_FOUND', 'This raid report no longer exists.');
    // Recording again replaces the earlier activity and time.
    ctx.table(raidReports).update(reportId, { activityId, recordedAt: ctx.now });
  },
});
