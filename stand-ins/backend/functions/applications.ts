/*
 * Runs a guild's recruitment inbox: listing and reading applications, writing messages, deciding
 * and deleting. Handlers pair a permission check through member with a lookup through known, which
 * ties the application to the guild in the request. Both review mutations end in decide, which
 * holds the rules for a change of status and calls admit on approval. Approval therefore writes to
 * the characters, accounts and memberships tables before the application itself is updated.
 */
import { z } from 'zod';
import type { GuildPermissionKey } from '@/lib/permissions';
import { member } from '../access';
import {
  type MutationContext,
  mutation,
  pageArgs,
  type QueryContext,
  query,
  refuse,
} from '../define';
import { accounts } from '../world/accounts';
import {
  APPLICATION_QUESTIONS,
  type Application,
  applicationMessages,
  applications,
  recruitment,
  waitlist,
} from '../world/applications';
import { characters } from '../world/characters';
import { classLabel } from '../world/classes';
import { guilds, memberships } from '../world/guilds';

const VIEW: GuildPermissionKey[] = [
  'view_applications',
  'manage_applications',
  'review_applications',
];
const REVIEW: GuildPermissionKey[] = ['manage_applications', 'review_applications'];
const DELETE: GuildPermissionKey[] = ['manage_applications', 'delete_applications'];

/**
 * A missing application and one of another guild get the same refusal. Without the guild
 * comparison, a permission held in one guild would reach the applications of every other.
 */
function known(ctx: QueryContext, guildId: string, applicationId: string) {
  const application = ctx.table(applications).get(applicationId);
  if (application?.guildId !== guildId) refuse('NOT_FOUND', 'This application was deleted.');
  return application;
}

function summary(ctx: QueryContext, row: Application) {
  const { id, guildId, status, submittedAt, applicantName, discordId, character } = row;
  const { gameSlug } = ctx.table(guilds).get(guildId)!;
  // indexOf gives -1 for a row that isn't waiting, so the rank becomes 0 and is left out below;
  // the first in line gets 1. It compares by reference, so row has to be the object from the
  // table, not a copy.
  const rank = waitlist(ctx.table(applications).all(), guildId).indexOf(row) + 1;
  const entries = [
    { label: 'Class', value: classLabel(gameSlug, character.classId) },
    { label: 'Level', value: `${character.level}` },
    { label: 'Item level', value: `${character.itemLevel}` },
  ];
  return {
    id,
    status,
    submittedAt,
    applicant: { displayName: applicantName, ...(discordId && { discordId }) },
    character: { name: character.name },
    characterPresentations: [{ entries }],
    ...(rank > 0 && { waitlistRank: rank }),
  };
}

const status = z.enum(['pending', 'under_review', 'waitlisted', 'approved', 'rejected']);

export const guildApplicationsPage = query({
  args: {
    guildId: z.string(),
    status: status.optional(),
    search: z.string().min(1).max(100).optional(),
    sortBy: z.literal('submittedAt'),
    sortOrder: z.literal('desc'),
    paginationOpts: pageArgs,
  },
  handler(ctx, { guildId, status: wanted, search, paginationOpts }) {
    member(ctx, guildId, VIEW);
    // Without a search this is the empty string, which every name includes, so the filter below
    // lets all rows through.
    const words = search?.toLowerCase() ?? '';
    const rows = ctx
      .table(applications)
      .where((row) => row.guildId === guildId && (!wanted || row.status === wanted))
      .filter(({ applicantName, character }) =>
        [applicantName, character.name].some((name) => name.toLowerCase().includes(words)),
      )
      .sort((one, other) => other.submittedAt - one.submittedAt);
    // Only the rows of the requested page are turned into summaries, while totalCount counts all
    // rows that match the filters.
    const { page, ...place } = ctx.page(rows, paginationOpts, (row) => summary(ctx, row));
    return { applications: page, totalCount: rows.length, ...place };
  },
});

export const applicationDetails = query({
  args: { guildId: z.string(), applicationId: z.string() },
  handler(ctx, { guildId, applicationId }) {
    member(ctx, guildId, VIEW);
    const row = known(ctx, guildId, applicationId);
    // Drops the fields that are null, so the caller sees only what has happened to the application
    // so far. A null conflict makes membershipReview null as well, and it drops out the same way.
    const shown = Object.fromEntries(
      Object.entries({
        discordThreadId: row.discordThreadId,
        reviewerName: row.reviewerName,
        waitlistedAt: row.waitlistedAt,
        reviewedAt: row.reviewedAt,
        reviewNotes: row.reviewNotes,
        rejectionReason: row.rejectionReason,
        membershipReview: row.conflict && { kind: row.conflict },
      }).filter(([, value]) => value !== null),
    );
    // The applicant's user id is built from the application id, in the same form that admit uses
    // for the new account. Messages stored without an accountId are credited to that id, so they
    // match applicantUserId.
    return {
      ...summary(ctx, row),
      ...shown,
      expiresAt: row.expiresAt,
      answers: row.answers,
      template: { questions: APPLICATION_QUESTIONS, settings: {}, discordSettings: {} },
      applicantUserId: `applicant-${row.id}`,
      messages: ctx
        .table(applicationMessages)
        .where({ applicationId })
        .map(({ id, accountId, authorName, message, isInternal, createdAt }) => ({
          id,
          message,
          isInternal,
          createdAt,
          user: { displayName: authorName },
          userId: accountId ?? `applicant-${row.id}`,
        })),
    };
  },
});

export const applicationStatistics = query({
  args: { guildId: z.string(), now: z.number() },
  handler(ctx, { guildId }) {
    member(ctx, guildId, VIEW);
    const ofGuild = ctx.table(applications).where({ guildId });
    // Waitlisted applications aren't counted, since somebody has already looked at them and made a
    // decision.
    const waiting = ofGuild.filter(({ status }) => ['pending', 'under_review'].includes(status));
    return { pendingReview: waiting.length };
  },
});

export const addMessage = mutation({
  args: {
    guildId: z.string(),
    applicationId: z.string(),
    message: z.string().trim().min(1).max(2000),
    isInternal: z.boolean(),
  },
  handler(ctx, { guildId, applicationId, message, isInternal }) {
    member(ctx, guildId, VIEW);
    known(ctx, guildId, applicationId);
    // A guild without a recruitment row counts as turned off too. Reading stays possible in that
    // state; only new messages and decisions are refused.
    if (!ctx.table(recruitment).get(guildId)?.module) {
      refuse('PRECONDITION_FAILED', 'Recruitment is turned off.');
    }
    const { id: accountId, name: authorName } = ctx.user;
    const createdAt = ctx.now;
    const row = { applicationId, accountId, authorName, message, isInternal, createdAt };
    ctx.table(applicationMessages).insert(row);
  },
});

/** The applicant's character joins the guild, with an account that nobody signs in with. */
function admit(ctx: MutationContext, { id, guildId, applicantName, character }: Application) {
  const { gameSlug, serverId, realm } = ctx.table(guilds).get(guildId)!;
  const accountId = `applicant-${id}`;
  // The character goes in first because the account needs its id as followedCharacterId. The
  // applicant's own fields are spread last, so they win over the values above them.
  const { id: characterId } = ctx.table(characters).insert({
    accountId,
    gameSlug,
    serverId,
    realm,
    combatPower: null,
    createdAt: ctx.now,
    ...character,
  });
  ctx.table(accounts).insert({
    id: accountId,
    name: applicantName,
    email: `${accountId}@example.com`,
    image: null,
    role: 'user',
    followedCharacterId: characterId,
  });
  // The rank id follows a naming pattern: in a guild with the id g1 the newcomer gets g1-recruit.
  // The membership is active at once and this character is the main one.
  ctx.table(memberships).insert({
    guildId,
    characterId,
    accountId,
    rankId: `${guildId}-recruit`,
    status: 'active',
    isMain: true,
    joinedAt: ctx.now,
    lastActiveAt: ctx.now,
  });
}

/**
 * Any application fields may change along with the status, but the status itself is required and
 * limited to the three outcomes.
 */
type Decision = Partial<Application> & { status: 'approved' | 'waitlisted' | 'rejected' };

/**
 * All refusals come before the first write, so a refused decision leaves no half-admitted
 * applicant behind.
 */
function decide(ctx: MutationContext, guildId: string, applicationId: string, change: Decision) {
  member(ctx, guildId, REVIEW);
  const row = known(ctx, guildId, applicationId);
  // Approved and rejected are final. A waitlisted application can still be approved or rejected,
  // but waitlisting it again is refused, which keeps its waitlistedAt and thus the original date.
  const open = ['pending', 'under_review', 'waitlisted'].includes(row.status);
  if (!open || row.status === change.status) {
    refuse('CONFLICT', 'Somebody decided on this application already.');
  }
  if (!ctx.table(recruitment).get(guildId)?.module) {
    refuse('PRECONDITION_FAILED', 'Recruitment is turned off.');
  }
  // A conflict blocks approval only; such an application can still be waitlisted or rejected.
  if (change.status === 'approved') {
    if (row.conflict) {
      refuse('PRECONDITION_FAILED', 'This character has to leave its other guild first.');
    }
    admit(ctx, row);
  }
  const waits = change.status === 'waitlisted';
  // Waitlisting stamps waitlistedAt and the other outcomes stamp reviewedAt, so a waiting
  // application doesn't look finally reviewed. The change is spread last and brings the new
  // status.
  ctx.table(applications).update(applicationId, {
    ...(waits ? { waitlistedAt: ctx.now } : { reviewedAt: ctx.now }),
    reviewerName: ctx.user.name,
    ...change,
  });
}

const note = z.string().min(1).max(1000).optional();

export const reviewApplication = mutation({
  args: {
    guildId: z.string(),
    applicationId: z.string(),
    action: z.enum(['approve', 'waitlist', 'reject']),
    notes: note,
    rejectionReason: note,
  },
  // Notes and reason default to null, not undefined, and both are written. Leaving them out
  // therefore clears what an earlier decision stored.
  handler(ctx, { guildId, applicationId, action, notes = null, rejectionReason = null }) {
    const status = { approve: 'approved', waitlist: 'waitlisted', reject: 'rejected' } as const;
    const change = { status: status[action], reviewNotes: notes, rejectionReason };
    decide(ctx, guildId, applicationId, change);
  },
});

export const promoteWaitlistedApplication = mutation({
  args: { guildId: z.string(), applicationId: z.string(), notes: note },
  handler(ctx, { guildId, applicationId, notes = null }) {
    // decide would approve a pending application too, so this test is what limits the mutation to
    // the waitlist. No rejectionReason is passed on, unlike in reviewApplication.
    if (known(ctx, guildId, applicationId).status !== 'waitlisted') {
      refuse('CONFLICT', "This application isn't on the waitlist.");
    }
    decide(ctx, guildId, applicationId, { status: 'approved', reviewNotes: notes });
  },
});

export const hardDeleteApplication = mutation({
  args: {
    guildId: z.string(),
    applicationId: z.string(),
    reason: z.string().min(1).max(500).optional(),
  },
  handler(ctx, { guildId, applicationId }) {
    member(ctx, guildId, DELETE);
    known(ctx, guildId, applicationId);
    ctx.table(applications).remove(applicationId);
    // Messages refer to the application by id and would be left without a parent. A character,
    // account and membership created by an earlier approval are not touched.
    for (const { id } of ctx.table(applicationMessages).where({ applicationId })) {
      ctx.table(applicationMessages).remove(id);
    }
  },
});
