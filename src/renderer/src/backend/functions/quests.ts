import {
  flag,
  list,
  made,
  maybe,
  maybeWords,
  number,
  or,
  type Page,
  pageOf,
  type Read,
  type Reader,
  record,
  text,
} from '@/shared/readers';
import { action, order, type Question, question } from '../door';

export type QuestType = 'daily' | 'weekly' | 'monthly' | 'one_time' | 'guild_coop' | 'buy_order';
export type QuestStatus = 'pending' | 'approved' | 'rejected';

/** In whose name quests are done. */
export type QuestScope = { guildId: string; characterId: string };

const reward = record({ amount: number, metricName: text });
export type QuestReward = Read<typeof reward>;

const goal = record({
  id: text,
  name: text,
  currentValue: or(number, 0),
  targetValue: number,
  unit: or(text, ''),
});
export type QuestGoal = Read<typeof goal>;

const progress = record({
  currentCompletions: or(number, 0),
  maxCompletions: or(number, 0),
  completions: list(record({ status: text })),
  canComplete: flag,
});

const quest = record({
  id: text,
  title: text,
  description: maybeWords,
  /** A `QuestType`, or one that this version has no words for. The same goes for every status. */
  type: text,
  rewards: list(reward),
  requiresEvidence: flag,
  autoApprove: flag,
  /** Only of co-op quests. */
  coopGoals: list(goal),
  /** Of a buy order: how many orders there are to fill. */
  maxCompletionsPerPeriod: or(number, 0),
  buyOrderSettings: maybe(record({ totalCompletions: number })),
  /** The character's, in the period that was asked for. */
  memberProgress: or(progress, progress({})),
});
export type GuildQuest = Read<typeof quest>;

const submitted = {
  id: text,
  questTitle: text,
  status: text,
  hasEvidence: flag,
  rejectionReason: maybeWords,
};

const completion = record({
  ...submitted,
  questType: text,
  completedAt: number,
  rewards: list(reward),
});
export type QuestCompletion = Read<typeof completion>;

const contribution = record({
  ...submitted,
  contributedAt: number,
  amount: ((value) => number(typeof value === 'bigint' ? Number(value) : value)) as Reader<number>,
  /** None while nothing was credited. */
  creditedAmount: maybe(number),
  goalName: text,
  goalUnit: or(text, ''),
});
export type QuestContribution = Read<typeof contribution>;

/** Each way to submit counts the rewards in a field of its own. */
const submission = made(
  record({
    status: text,
    rewardsDistributed: or(number, 0),
    rewardsGrantedCount: or(number, 0),
  }),
  ({ status, ...rewards }) => ({
    status,
    rewarded: Object.values(rewards).some((count) => count > 0),
  }),
);
export type QuestSubmission = Read<typeof submission>;

type OfList = QuestScope & {
  search?: string;
  paginationOpts: { cursor: string | null; numItems: number };
};

type Submitting = QuestScope & {
  questId: string;
  requestId: string;
  notes?: string;
  storageId?: string;
};

/** What a character has submitted so far. */
export type QuestHistory<Entry> = Question<OfList & { status?: QuestStatus }, Page<Entry>>;

export const quests = {
  available: question<OfList & { type?: QuestType; periodOffset: number }>(
    'quests:available',
  ).answers(pageOf(quest)),
  completions: question<OfList & { status?: QuestStatus }>('quests:memberActivity').answers(
    pageOf(completion),
  ),
  contributions: question<OfList & { status?: QuestStatus }>('quests:memberCoopActivity').answers(
    pageOf(contribution),
  ),

  uploadEvidence: action<
    QuestScope & {
      questId: string;
      imageBytes: ArrayBuffer;
      contentType: string;
      fileName: string;
    }
  >('quests/evidence:uploadEvidence').answers(record({ storageId: text })),

  complete: order<Submitting & { periodOffset: number }>('quests/lifecycle:completeQuest')
    .knownBy('requestId')
    .answers(submission),
  contribute: order<Submitting & { goalId: string; amount: number }>(
    'quests/lifecycle:contributeToQuest',
  )
    .knownBy('requestId')
    .answers(submission),
};
