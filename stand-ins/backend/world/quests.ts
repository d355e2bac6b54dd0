/*
 * Builds the quests of each guild and a history of members working on them. Quests come from the
 * guilds; completions and contributions are then derived from the memberships and those quests.
 * Asking for another table's rows starts that table first if need be, so the order of declaration
 * is free, but two tables must not ask for each other. Completions are for quests a member
 * finishes, contributions for amounts given towards a goal of a shared quest. A completion is tied
 * to its day, week or month by the start of that period.
 */
import { guilds, memberships } from './guilds';
import { defineTable, type Entry } from './store';
import { DAY, HOUR } from './time';

export type QuestType = 'daily' | 'weekly' | 'monthly' | 'one_time' | 'guild_coop' | 'buy_order';
export type QuestStatus = 'pending' | 'approved' | 'rejected';

export interface QuestGoal {
  id: string;
  name: string;
  currentValue: number;
  targetValue: number;
  unit: string;
}

export interface Quest extends Entry {
  guildId: string;
  title: string;
  description: string | null;
  type: QuestType;
  /** Points of the guild's own kind. */
  reward: number;
  requiresEvidence: boolean;
  autoApprove: boolean;
  /** Of a buy order: how many orders the whole guild fills. */
  maxCompletions: number;
  goals: QuestGoal[];
}

export interface QuestCompletion extends Entry {
  questId: string;
  characterId: string;
  completedAt: number;
  /** When the period began that it counts for. */
  period: number;
  status: QuestStatus;
  notes: string | null;
  storageId: string | null;
  rejectionReason: string | null;
  /** Null for those of before. */
  requestId: string | null;
}

/**
 * Has no period, unlike a completion: a contribution counts towards one goal of the quest,
 * whenever it was made.
 */
export interface QuestContribution extends Omit<QuestCompletion, 'completedAt' | 'period'> {
  contributedAt: number;
  goalId: string;
  amount: number;
  /**
   * How much of the amount counts, which can be less than was given. In the start data it is null
   * unless the contribution is approved.
   */
  creditedAmount: number | null;
}

/** A screenshot that somebody sent. */
export interface QuestEvidence extends Entry {
  guildId: string;
  accountId: string;
  fileName: string;
  contentType: string;
  bytes: number;
}

export const questEvidence = defineTable<QuestEvidence>('questEvidence');

/** When the period of a quest began that lies `offset` periods back. Others know only one. */
export function periodStart(type: QuestType, now: number, offset = 0): number {
  const date = new Date(now);
  // Midnight in the time zone of the process, not in UTC. The day, week and month branches all
  // start from here, so the same moment can give another period on a machine set to another zone.
  date.setHours(0, 0, 0, 0);
  // The setters return the new time in milliseconds, which is what gets returned. A day below 1
  // rolls into the month before: on 2 March with an offset of 3 the day is -1, which is 27
  // February in a common year.
  if (type === 'daily') return date.setDate(date.getDate() - offset);
  if (type === 'weekly') {
    // Weeks begin on Monday. Sunday is day 0, so (0 + 6) % 7 goes 6 days back, while Monday goes
    // back 0. A Wednesday with an offset of 1 goes back 2 + 7 = 9 days, to the Monday of the week
    // before.
    return date.setDate(date.getDate() - ((date.getDay() + 6) % 7) - 7 * offset);
  }
  // Month and day are set in one call. Setting the month alone on 31 March with an offset of 1
  // would ask for 31 February and roll over into March again. The remaining types return 0
  // whatever the offset, so their completions all share one period.
  return type === 'monthly' ? date.setMonth(date.getMonth() - offset, 1) : 0;
}

/**
 * Title, type and reward have to be given; whatever else is left out gets its default when the
 * quests are built.
 */
type Start = Pick<Quest, 'title' | 'type' | 'reward'> & Partial<Quest>;

const goal = (
  id: string,
  name: string,
  currentValue: number,
  targetValue: number,
  unit: string,
) => ({
  id,
  name,
  currentValue,
  targetValue,
  unit,
});

const COMMON: Start[] = [
  {
    title: 'Lend a hand',
    type: 'daily',
    reward: 5,
    maxCompletions: 3,
    autoApprove: true,
    description: 'Help a guildmate with a dungeon, a quest or a long way.',
  },
  {
    title: 'Bring someone along',
    type: 'weekly',
    reward: 25,
    requiresEvidence: true,
    description:
      'Finish a group activity with at least one member who joined the guild this month.\nA screenshot of the group is enough.\nWhoever is new counts twice in the next raffle.',
  },
  { title: 'Write a guide for newcomers', type: 'one_time', reward: 60, maxCompletions: 2 },
  { title: 'Keep the calendar', type: 'monthly', reward: 40 },
];

/**
 * Keyed by guild id. A guild without an entry here begins with the common quests alone.
 */
const OWN: Record<string, Start[]> = {
  lanterns: [
    {
      title: 'Fill the siege stores',
      type: 'guild_coop',
      reward: 30,
      description: 'Whatever is in the stores on siege night decides how long we last.',
      goals: [
        goal('ore', 'Orichalcum Ore', 3400, 5000, 'ore'),
        goal('draughts', "Traveller's Healing Draught", 600, 600, 'draughts'),
        goal('logs', 'Asvata Log', 120, 12_000, 'logs'),
      ],
    },
    {
      title: 'Odyle for the artisans',
      type: 'buy_order',
      reward: 8,
      maxCompletions: 1200,
    },
  ],
  longway: [
    {
      title: 'Frostpetal for the raid',
      type: 'guild_coop',
      reward: 10,
      autoApprove: true,
      goals: [goal('frostpetal', 'Frostpetal', 740, 1000, 'petals')],
    },
    { title: 'Bags for newcomers', type: 'buy_order', reward: 4, maxCompletions: 60 },
  ],
};

/** Enough of them for a second page. */
const PLACES = [
  'Deus Research Base',
  'Fire Temple',
  'Draupnir Cavern',
  'the western obelisk',
  'the salt road',
  'the lower market',
  'the old lighthouse',
  'the ferry landing',
];

export const quests = defineTable<Quest>('quests', ({ rows }) =>
  rows(guilds).flatMap(({ id: guildId }) => {
    // Two quests for each place, so 8 places give 16 rows. Only one guild gets them.
    const patrols = PLACES.flatMap((place): Start[] => [
      { title: `Watch over ${place}`, type: 'weekly', reward: 10 },
      { title: `Clear ${place}`, type: 'daily', reward: 3 },
    ]);
    // The position in this list becomes part of the quest's id, so inserting a quest in the middle
    // renames those behind it. For lanterns the list has 2 + 4 + 16 = 22 quests, for longway 2 + 4
    // = 6.
    const starts = [...(OWN[guildId] ?? []), ...COMMON, ...(guildId === 'lanterns' ? patrols : [])];
    // The defaults stand before the spread, so that a field given in the list wins over them.
    // Behind it they would wipe out goals and descriptions.
    return starts.map(
      (start, index): Quest => ({
        id: `${guildId}-quest${index}`,
        guildId,
        description: null,
        requiresEvidence: false,
        autoApprove: false,
        maxCompletions: 1,
        goals: [],
        ...start,
      }),
    );
  }),
);

const REASON = 'The screenshot shows another week. Send the right one and it counts.';

export const questCompletions = defineTable<QuestCompletion>(
  'questCompletions',
  ({ now, random, rows }) =>
    rows(memberships)
      .filter(({ accountId }) => accountId)
      .flatMap(({ guildId, characterId }) => {
        // Shared quests with goals are left out because their progress is kept as contributions.
        // The common quests keep this list from being empty, which the modulo below relies on.
        const done = rows(quests).filter((quest) => {
          return quest.guildId === guildId && quest.type !== 'guild_coop';
        });
        return Array.from({ length: 5 }, (_, index): QuestCompletion => {
          // Wraps around when a guild has fewer than five such quests: with only the four common
          // ones, the fifth completion is for the first quest again.
          const quest = done[index % done.length]!;
          // Lies 1, 9, 17, 25 and 33 days back, plus 1 to 20 hours. The period below is taken from
          // this moment and not from now, so that an old completion counts for its own day, week
          // or month.
          const completedAt = now - (index * 8 + 1) * DAY - random.int(1, 20) * HOUR;
          // The newest one waits for a decision and the third is rejected, with a reason and a
          // screenshot. The other three are approved.
          const status = index === 0 ? 'pending' : index === 2 ? 'rejected' : 'approved';
          return {
            id: `${characterId}-completion${index}`,
            questId: quest.id,
            characterId,
            completedAt,
            period: periodStart(quest.type, completedAt),
            status,
            notes: null,
            storageId: index === 2 ? 'screenshot' : null,
            rejectionReason: status === 'rejected' ? REASON : null,
            requestId: null,
          };
        });
      }),
);

export const questContributions = defineTable<QuestContribution>(
  'questContributions',
  ({ now, rows }) =>
    rows(memberships)
      .filter(({ accountId }) => accountId)
      .flatMap(({ guildId, characterId }) => {
        // The first quest of the guild that has goals. A guild without one gets no contributions.
        const quest = rows(quests).find((row) => row.guildId === guildId && row.goals.length > 0);
        if (!quest) return [];
        // One contribution for each status, by position: 40 is pending, 500 approved and 25
        // rejected. Only the approved one is credited, with 500 - 200 = 300, so a smaller amount
        // in the second place could turn negative.
        return [0, 1, 2].map((index): QuestContribution => {
          const amount = [40, 500, 25][index]!;
          const status = (['pending', 'approved', 'rejected'] as const)[index]!;
          return {
            id: `${characterId}-contribution${index}`,
            questId: quest.id,
            characterId,
            contributedAt: now - (index * 3 + 1) * DAY,
            goalId: quest.goals[0]!.id,
            amount,
            creditedAmount: status === 'approved' ? amount - 200 : null,
            status,
            notes: null,
            storageId: null,
            rejectionReason: status === 'rejected' ? 'Nothing of it arrived in the stores.' : null,
            requestId: null,
          };
        });
      }),
);
