import {
  type ApplicationStatus,
  applications,
  recruitment,
} from '../../backend/functions/applications';
import { useAnswer } from '../../backend/use-answer';
import { usePages } from '../../backend/use-pages';
import { APPLICATION_STATUS } from './application-records';

const PAGE_SIZE = 25;

const FILTERED = ['pending', 'under_review', 'waitlisted', 'approved', 'rejected'] as const;

export type StatusFilter = Extract<ApplicationStatus, (typeof FILTERED)[number]> | 'all';

export const STATUS_FILTERS: readonly { value: StatusFilter; label: string }[] = [
  ...FILTERED.map((value) => ({ value, label: APPLICATION_STATUS[value].label })),
  { value: 'all', label: 'All' },
];

/** Whether the guild takes applications at all; nothing while that isn't known. */
export function useRecruitmentModule(guildId: string): boolean | undefined {
  const answer = useAnswer(recruitment.modules, { guildId });
  if (!answer.known) return answer.failed || undefined;
  const { availability, hasSelection, enabled } = answer.value;
  if (availability?.recruitment === 'unavailable') return false;
  return !hasSelection || enabled.includes('recruitment');
}

/** The applications to a guild, the newest first. */
export function useInbox(guildId: string, filter: StatusFilter, search: string) {
  return usePages(
    applications.page,
    {
      guildId,
      ...(filter !== 'all' && { status: filter }),
      ...(search && { search }),
      sortBy: 'submittedAt',
      sortOrder: 'desc',
    },
    { size: PAGE_SIZE, idOf: ({ id }) => id },
  );
}

export type Inbox = ReturnType<typeof useInbox>;
