import { type FunctionReference, makeFunctionReference } from 'convex/server';
import { UPLOAD_SIZE_LIMITS } from '@/lib/upload-size-limits';
import { localeNumber } from '../../ui/locale';

export type QuestType = 'daily' | 'weekly' | 'monthly' | 'one_time' | 'guild_coop' | 'buy_order';
export type QuestStatus = 'pending' | 'approved' | 'rejected';

/** In whose name quests are done. */
export type QuestScope = { guildId: string; characterId: string };

interface QuestReward {
  amount: number;
  metricName: string;
}

export interface QuestGoal {
  id: string;
  name: string;
  currentValue: number;
  targetValue: number;
  unit: string;
}

export interface GuildQuest {
  id: string;
  title: string;
  description?: string;
  type: QuestType;
  rewards: QuestReward[];
  requiresEvidence: boolean;
  autoApprove: boolean;
  /** Only of co-op quests. */
  coopGoals: QuestGoal[];
  /** Of a buy order: how many orders there are to fill. */
  maxCompletionsPerPeriod: number;
  buyOrderSettings?: { totalCompletions: number };
  /** The character's, in the period that was asked for. */
  memberProgress: {
    currentCompletions: number;
    maxCompletions: number;
    completions: { status: QuestStatus }[];
    canComplete: boolean;
  };
}

export interface QuestCompletionEntry {
  id: string;
  questTitle: string;
  questType: QuestType;
  completedAt: number;
  status: QuestStatus;
  hasEvidence: boolean;
  rewards: QuestReward[];
  rejectionReason?: string;
}

export interface QuestContributionEntry {
  id: string;
  questTitle: string;
  contributedAt: number;
  status: QuestStatus;
  hasEvidence: boolean;
  amount: number | bigint;
  /** Null while nothing was credited. */
  creditedAmount: number | null;
  goalName: string;
  goalUnit: string;
  rejectionReason?: string;
}

interface CursorPage<Entry> {
  page: Entry[];
  isDone: boolean;
  continueCursor: string;
}

type PageArgs = { paginationOpts: { cursor: string | null; numItems: number } };

export const PAGE_SIZE = 20;

export const availableQuests = makeFunctionReference<
  'query',
  QuestScope & PageArgs & { search?: string; type?: QuestType; periodOffset: number },
  CursorPage<GuildQuest>
>('quests:available');

export type QuestHistoryQuery<Entry> = FunctionReference<
  'query',
  'public',
  QuestScope & PageArgs & { search?: string; status?: QuestStatus },
  CursorPage<Entry>
>;

export const questCompletions: QuestHistoryQuery<QuestCompletionEntry> =
  makeFunctionReference('quests:memberActivity');

export const questContributions: QuestHistoryQuery<QuestContributionEntry> = makeFunctionReference(
  'quests:memberCoopActivity',
);

export const uploadQuestEvidence = makeFunctionReference<
  'action',
  QuestScope & {
    questId: string;
    imageBytes: ArrayBuffer;
    contentType: string;
    fileName: string;
  },
  { storageId: string }
>('quests/evidence:uploadEvidence');

type SubmissionArgs = QuestScope & {
  questId: string;
  /** A repeated one is the same submission. */
  requestId: string;
  notes?: string;
  storageId?: string;
};

export const completeQuest = makeFunctionReference<
  'mutation',
  SubmissionArgs & { periodOffset: number },
  { status: QuestStatus; rewardsDistributed: number }
>('quests/lifecycle:completeQuest');

export const contributeToQuest = makeFunctionReference<
  'mutation',
  SubmissionArgs & { goalId: string; amount: number },
  { status: QuestStatus; rewardsGrantedCount: number }
>('quests/lifecycle:contributeToQuest');

export const QUEST_TYPES: readonly { value: QuestType; label: string }[] = [
  { value: 'daily', label: 'Daily' },
  { value: 'weekly', label: 'Weekly' },
  { value: 'monthly', label: 'Monthly' },
  { value: 'one_time', label: 'One-time' },
  { value: 'guild_coop', label: 'Co-op' },
  { value: 'buy_order', label: 'Buy order' },
];

export function questTypeLabel(type: string): string {
  return QUEST_TYPES.find(({ value }) => value === type)?.label ?? type;
}

export const CURRENT_PERIOD: Partial<Record<QuestType, string>> = {
  daily: 'today',
  weekly: 'this week',
  monthly: 'this month',
};

/** How many periods back a quest may still be completed for; 0 is the current one. */
export const PAST_PERIOD_OFFSETS: readonly number[] = Array.from({ length: 13 }, (_, at) => at);

export function periodLabel(offset: number): string {
  if (offset === 0) return 'This period';
  return offset === 1 ? 'Last period' : `${offset} periods ago`;
}

export function rewardLabel(rewards: readonly QuestReward[]): string {
  return rewards
    .map(({ amount, metricName }) => `+${localeNumber(amount)} ${metricName}`)
    .join(' · ');
}

export const EVIDENCE_TYPES: readonly string[] = ['image/png', 'image/jpeg', 'image/webp'];
export const EVIDENCE_LIMIT_MIB = UPLOAD_SIZE_LIMITS.questEvidence / 1024 ** 2;

/** Why a file can't be sent as evidence. */
export function evidenceProblem({ type, size }: Pick<File, 'type' | 'size'>): string | null {
  if (!EVIDENCE_TYPES.includes(type)) return 'Choose a PNG, JPEG, or WebP screenshot.';
  if (size > UPLOAD_SIZE_LIMITS.questEvidence) {
    return `The screenshot must be ${EVIDENCE_LIMIT_MIB} MiB or smaller.`;
  }
  return size === 0 ? "Choose a screenshot that isn't empty." : null;
}
