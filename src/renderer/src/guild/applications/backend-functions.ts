import { makeFunctionReference } from 'convex/server';

/** Functions of the hosted backend for applications. Their answers are read by the record readers. */

type OneApplication = { guildId: string; applicationId: string };

export const guildApplicationsPage = makeFunctionReference<
  'query',
  {
    guildId: string;
    status?: string;
    search?: string;
    sortBy: 'submittedAt';
    sortOrder: 'desc';
    paginationOpts: { numItems: number; cursor: string | null };
  },
  unknown
>('applications:guildApplicationsPage');

export const applicationDetails = makeFunctionReference<'query', OneApplication, unknown>(
  'applications:applicationDetails',
);

/** `now` is the start of a day in UTC. */
export const applicationStatistics = makeFunctionReference<
  'query',
  { guildId: string; now: number },
  { pendingReview?: unknown } | null
>('applications:applicationStatistics');

export const addMessage = makeFunctionReference<
  'mutation',
  OneApplication & { message: string; isInternal: boolean }
>('applications:addMessage');

export const reviewApplication = makeFunctionReference<
  'mutation',
  OneApplication & {
    action: 'approve' | 'waitlist' | 'reject';
    notes?: string;
    rejectionReason?: string;
  }
>('applications:reviewApplication');

export const promoteWaitlistedApplication = makeFunctionReference<
  'mutation',
  OneApplication & { notes?: string }
>('applications:promoteWaitlistedApplication');

export const hardDeleteApplication = makeFunctionReference<
  'mutation',
  OneApplication & { reason?: string }
>('applications:hardDeleteApplication');

export const guildModuleCatalog = makeFunctionReference<'query', { guildId: string }, unknown>(
  'guildModules/selection:guildModuleCatalog',
);

export const getSettings = makeFunctionReference<
  'query',
  { guildId: string },
  { settings?: { recruitmentEnabled?: boolean } | null } | null
>('guilds:getSettings');

export const setRecruitmentEnabled = makeFunctionReference<
  'mutation',
  { guildId: string; recruitmentEnabled: boolean }
>('guilds:setRecruitmentEnabled');
