/*
 * Answers the quest pages: what a character can do, what it has completed and what it gave to
 * shared goals. Each query checks view_quests first, filters and orders its rows, and leaves it to
 * ctx.page to cut the page and apply the mapping. Completions and contributions store only a quest
 * id, so title and type are looked up from the quest, both for the search and for the answer.
 */
import { z } from 'zod';
import { member } from '../access';
import { pageArgs, type QueryContext, query } from '../define';
import { progressOf } from '../quest-progress';
import { guilds } from '../world/guilds';
import {
  periodStart,
  type Quest,
  questCompletions,
  questContributions,
  quests,
} from '../world/quests';

const list = {
  guildId: z.string(),
  characterId: z.string(),
  search: z.string().min(1).optional(),
  paginationOpts: pageArgs,
};
const status = z.enum(['pending', 'approved', 'rejected']).optional();
const PERIODIC = ['daily', 'weekly', 'monthly'];

/**
 * Both sides are lowercased, so a search for ORE finds "Iron ore".
 */
const fits = (title: string, search = '') => title.toLowerCase().includes(search.toLowerCase());

/**
 * The metric's name comes from the quest's own guild, which must exist. A quest without a reward
 * gives an empty list, not an entry of 0.
 */
function rewardsOf(ctx: QueryContext, { guildId, reward }: Quest) {
  const { displayName } = ctx.table(guilds).get(guildId)!.metric;
  return reward > 0 ? [{ amount: reward, metricName: displayName }] : [];
}

export const available = query({
  args: {
    ...list,
    type: z.enum(['daily', 'weekly', 'monthly', 'one_time', 'guild_coop', 'buy_order']).optional(),
    periodOffset: z.number().int().min(0).max(12),
  },
  handler(ctx, { guildId, characterId, search, type, periodOffset, paginationOpts }) {
    member(ctx, guildId, 'view_quests', characterId);
    // An offset above 0 looks at earlier periods, which only daily, weekly and monthly quests
    // have. With an offset of 1, one_time, guild_coop and buy_order quests drop out of the list.
    const rows = ctx.table(quests).where((quest) => {
      return (
        quest.guildId === guildId &&
        (!type || quest.type === type) &&
        (periodOffset === 0 || PERIODIC.includes(quest.type)) &&
        fits(quest.title, search)
      );
    });
    return ctx.page(rows, paginationOpts, (quest) => {
      // Worked out per quest because its type decides where a period starts, so one page can mix
      // several periods.
      const period = periodStart(quest.type, ctx.now, periodOffset);
      const { own, taken, isOpen } = progressOf(ctx, quest, characterId, period);
      // Spreading a falsy value adds no key, so description is absent when there is none, and
      // buyOrderSettings appears on buy orders alone.
      return {
        id: quest.id,
        title: quest.title,
        ...(quest.description && { description: quest.description }),
        type: quest.type,
        rewards: rewardsOf(ctx, quest),
        requiresEvidence: quest.requiresEvidence,
        autoApprove: quest.autoApprove,
        coopGoals: quest.goals,
        maxCompletionsPerPeriod: quest.maxCompletions,
        ...(quest.type === 'buy_order' && { buyOrderSettings: { totalCompletions: taken } }),
        memberProgress: {
          currentCompletions: own.length,
          maxCompletions: quest.maxCompletions,
          completions: own.map((row) => ({ status: row.status })),
          canComplete: isOpen,
        },
      };
    });
  },
});

export const memberActivity = query({
  args: { ...list, status },
  handler(ctx, { guildId, characterId, search, status, paginationOpts }) {
    member(ctx, guildId, 'view_quests', characterId);
    // A completion's quest must still exist, since its title is read without a check.
    const questOf = (id: string) => ctx.table(quests).get(id)!;
    // Without a status, completions in every state are returned. The search runs after the row
    // filter, so quests are looked up only for this character's rows.
    const rows = ctx
      .table(questCompletions)
      .where((row) => row.characterId === characterId && (!status || row.status === status))
      .filter(({ questId }) => fits(questOf(questId).title, search))
      .sort((one, other) => other.completedAt - one.completedAt);
    return ctx.page(rows, paginationOpts, (row) => {
      const quest = questOf(row.questId);
      // Tells only whether a screenshot is attached; the storageId itself stays out of the answer.
      return {
        id: row.id,
        questTitle: quest.title,
        questType: quest.type,
        completedAt: row.completedAt,
        status: row.status,
        hasEvidence: row.storageId !== null,
        rewards: rewardsOf(ctx, quest),
        ...(row.rejectionReason && { rejectionReason: row.rejectionReason }),
      };
    });
  },
});

export const memberCoopActivity = query({
  args: { ...list, status },
  handler(ctx, { guildId, characterId, search, status, paginationOpts }) {
    member(ctx, guildId, 'view_quests', characterId);
    const questOf = (id: string) => ctx.table(quests).get(id)!;
    // Filters like memberActivity, but over contributions to goals and ordered by contributedAt.
    const rows = ctx
      .table(questContributions)
      .where((row) => row.characterId === characterId && (!status || row.status === status))
      .filter(({ questId }) => fits(questOf(questId).title, search))
      .sort((one, other) => other.contributedAt - one.contributedAt);
    return ctx.page(rows, paginationOpts, (row) => {
      const quest = questOf(row.questId);
      // The goal is sought within its own quest and must still be there, because its name and unit
      // are read directly.
      const goal = quest.goals.find(({ id }) => id === row.goalId)!;
      // The amount is what the character handed in and creditedAmount what counted towards the
      // goal. The latter can be lower, or null where nothing has been credited.
      return {
        id: row.id,
        questTitle: quest.title,
        contributedAt: row.contributedAt,
        status: row.status,
        hasEvidence: row.storageId !== null,
        amount: row.amount,
        creditedAmount: row.creditedAmount,
        goalName: goal.name,
        goalUnit: goal.unit,
        ...(row.rejectionReason && { rejectionReason: row.rejectionReason }),
      };
    });
  },
});
