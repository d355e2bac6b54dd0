import {
  dictionary,
  flag,
  list,
  made,
  maybe,
  maybeWords,
  number,
  oneOf,
  or,
  type Read,
  type Reader,
  record,
  text,
  words,
} from '@/shared/readers';
import { order, question } from '../door';

/** Applications to a guild. */

const status = oneOf(
  'pending',
  'under_review',
  'waitlisted',
  'approved',
  'rejected',
  'withdrawn',
  'expired',
  'deleted',
);
export type ApplicationStatus = Read<typeof status>;

const user = record({
  displayName: maybeWords,
  name: maybeWords,
  discordId: maybeWords,
});
export type ApplicationUser = Read<typeof user>;

/** Whatever was filled in, as texts: a number, "true", or the values of the chosen options. */
const filledIn: Reader<string[]> = (value) => {
  if (typeof value === 'number' || typeof value === 'boolean') return [`${value}`];
  return Array.isArray(value) ? list(text)(value) : [words(value)];
};

const summary = {
  id: words,
  status,
  submittedAt: number,
  applicant: maybe(user),
  applicantName: maybeWords,
  character: maybe(record({ name: maybeWords })),
  characterName: maybeWords,
  characterData: maybe(record({ name: maybeWords, fields: dictionary(filledIn) })),
  /** Only the first one counts. */
  characterPresentations: list(record({ entries: list(record({ label: words, value: words })) })),
  waitlistRank: maybe(number),
};
const listedApplication = record(summary);
export type ListedApplication = Read<typeof listedApplication>;

const unlessOff: Reader<boolean> = (value) => value !== false;
const settings = record({ notifyOnStatusChange: unlessOff });
const discordSettings = record({ dmApplicant: unlessOff });

const template = record({
  questions: list(
    record({
      id: words,
      type: maybe(text),
      question: maybeWords,
      displayOrder: or(number, 0),
      options: list(record({ value: text, label: text })),
    }),
  ),
  settings: or(settings, settings({})),
  discordSettings: or(discordSettings, discordSettings({})),
});

const message = record({
  id: words,
  message: text,
  createdAt: number,
  deletedAt: maybe(number),
  user: maybe(user),
  userId: maybe(text),
  isInternal: flag,
});

const application = record({
  ...summary,
  applicantUserId: maybeWords,
  answers: dictionary(filledIn),
  template: or(template, template({})),
  messages: list(message),
  reviewerName: maybeWords,
  reviewer: maybe(user),
  waitlistedAt: maybe(number),
  reviewedAt: maybe(number),
  expiresAt: maybe(number),
  reviewNotes: maybeWords,
  rejectionReason: maybeWords,
  membershipReview: maybe(record({ kind: maybeWords })),
  discordThreadId: maybeWords,
  discordAdminThreadId: maybeWords,
  discordTicketChannelId: maybeWords,
});
export type Application = Read<typeof application>;

const page = record({
  applications: list(listedApplication),
  totalCount: or(number, 0),
  isDone: flag,
  continueCursor: maybe(text),
});

type OneApplication = { guildId: string; applicationId: string };

export const applications = {
  page: question<{
    guildId: string;
    status?: ApplicationStatus;
    search?: string;
    sortBy: 'submittedAt';
    sortOrder: 'desc';
    paginationOpts: { numItems: number; cursor: string | null };
  }>('applications:guildApplicationsPage').answers(
    made(page, ({ applications: rows, totalCount, isDone, continueCursor }) => ({
      rows,
      next: isDone ? null : continueCursor,
      /** Of all that match. */
      totalCount,
    })),
  ),

  /** Null for one that can't be read. */
  details: question<OneApplication>('applications:applicationDetails').answers(maybe(application)),

  /** `now` is the start of a day in UTC. */
  statistics: question<{ guildId: string; now: number }>(
    'applications:applicationStatistics',
  ).answers(record({ pendingReview: maybe(number) })),

  addMessage: order<OneApplication & { message: string; isInternal: boolean }>(
    'applications:addMessage',
  ),

  review: order<
    OneApplication & {
      action: 'approve' | 'waitlist' | 'reject';
      notes?: string;
      rejectionReason?: string;
    }
  >('applications:reviewApplication'),

  promote: order<OneApplication & { notes?: string }>('applications:promoteWaitlistedApplication'),

  remove: order<OneApplication & { reason?: string }>('applications:hardDeleteApplication'),
};

export const recruitment = {
  modules: question<{ guildId: string }>('guildModules/selection:guildModuleCatalog').answers(
    record({
      availability: maybe(record({ recruitment: maybe(text) })),
      /** A guild that never chose its modules has them all. */
      hasSelection: flag,
      enabled: list(text),
    }),
  ),

  settings: question<{ guildId: string }>('guilds:getSettings').answers(
    record({ settings: maybe(record({ recruitmentEnabled: flag })) }),
  ),

  setEnabled: order<{ guildId: string; recruitmentEnabled: boolean }>(
    'guilds:setRecruitmentEnabled',
  ),
};
