/*
 * Takes quest completions and contributions to shared goals. Both mutations run openQuest for the
 * common checks, then look for the requestId so that a repeated call gets an answer instead of a
 * second row. After that they store the submission. An autoApprove quest grants its reward in the
 * same call, and any other leaves the row pending with nothing granted.
 */
import { z } from 'zod';
import { member } from '../../access';
import { type MutationContext, mutation, refuse } from '../../define';
import { progressOf } from '../../quest-progress';
import { metricChanges } from '../../world/loot';
import {
  periodStart,
  type Quest,
  questCompletions,
  questContributions,
  questEvidence,
  quests,
} from '../../world/quests';

const submission = {
  guildId: z.string(),
  characterId: z.string(),
  questId: z.string(),
  requestId: z.uuid(),
  notes: z.string().min(1).max(1000).optional(),
  storageId: z.string().optional(),
};

function openQuest(
  ctx: MutationContext,
  call: { guildId: string; characterId: string; questId: string; storageId?: string },
) {
  const { guildId, characterId, questId, storageId } = call;
  member(ctx, guildId, 'view_quests', characterId);
  const quest = ctx.table(quests).get(questId);
  if (quest?.guildId !== guildId) refuse('NOT_FOUND', 'This quest is gone.');
  const evidence = ctx.table(questEvidence).get(storageId);
  // A storageId with no row behind it fails here too, because undefined never equals the user's
  // id.
  if (storageId && evidence?.accountId !== ctx.user.id) {
    refuse('NOT_FOUND', 'The screenshot is gone. Send it again.');
  }
  if (quest.requiresEvidence && !evidence) refuse('BAD_REQUEST', 'This quest needs a screenshot.');
  return quest;
}

/** Grants what an approved submission earns. */
function reward(ctx: MutationContext, quest: Quest, characterId: string) {
  // Returns how many rewards were granted, 0 or 1, which the callers pass on. A quest without a
  // reward gets no empty change.
  if (quest.reward === 0) return 0;
  ctx.table(metricChanges).insert({
    guildId: quest.guildId,
    characterId,
    amount: quest.reward,
    reason: quest.title,
    at: ctx.now,
  });
  return 1;
}

export const completeQuest = mutation({
  args: { ...submission, periodOffset: z.number().int().min(0).max(12) },
  handler(ctx, call) {
    const { characterId, questId, requestId, notes = null, storageId = null } = call;
    const quest = openQuest(ctx, call);
    const known = ctx.table(questCompletions).find({ requestId });
    // Must come before the check for an open quest. The first call may have used up the period,
    // and its retry would then be refused instead of answered. The status is the stored one, so it
    // reflects a later decision.
    if (known) return { status: known.status, rewardsDistributed: quest.autoApprove ? 1 : 0 };
    const period = periodStart(quest.type, ctx.now, call.periodOffset);
    // Shared quests never complete this way; they advance through contributeToQuest.
    if (quest.type === 'guild_coop' || !progressOf(ctx, quest, characterId, period).isOpen) {
      refuse('CONFLICT', 'You have done this quest for that period.');
    }
    const status = quest.autoApprove ? 'approved' : 'pending';
    ctx.table(questCompletions).insert({
      questId,
      characterId,
      completedAt: ctx.now,
      period,
      status,
      notes,
      storageId,
      rejectionReason: null,
      requestId,
    });
    const rewardsDistributed = quest.autoApprove ? reward(ctx, quest, characterId) : 0;
    return { status, rewardsDistributed };
  },
});

export const contributeToQuest = mutation({
  args: {
    ...submission,
    goalId: z.string(),
    amount: z.number().int().min(1).max(1_000_000_000),
  },
  handler(ctx, call) {
    const { characterId, questId, requestId, goalId, amount } = call;
    const quest = openQuest(ctx, call);
    const status = quest.autoApprove ? 'approved' : 'pending';
    const known = ctx.table(questContributions).find({ requestId });
    if (known) return { status: known.status, rewardsGrantedCount: quest.autoApprove ? 1 : 0 };
    const goal = quest.goals.find(({ id }) => id === goalId);
    // An unknown goal counts as nothing missing and so gets the same refusal as one already
    // reached.
    const missing = goal ? goal.targetValue - goal.currentValue : 0;
    if (missing <= 0) refuse('CONFLICT', 'This goal is reached. Choose another one.');
    // Credits no more than the goal still needs: with a target of 100, 90 reached and 25 given, 10
    // is credited while the row keeps the amount of 25. Null marks a contribution not credited
    // yet.
    const creditedAmount = quest.autoApprove ? Math.min(amount, missing) : null;
    ctx.table(questContributions).insert({
      questId,
      characterId,
      contributedAt: ctx.now,
      goalId,
      amount,
      creditedAmount,
      status,
      notes: call.notes ?? null,
      storageId: call.storageId ?? null,
      rejectionReason: null,
      requestId,
    });
    // A pending contribution stops here, leaving both the goal's value and the character's points
    // as they were.
    if (creditedAmount === null) return { status, rewardsGrantedCount: 0 };
    // Goals live inside the quest row, so the whole list is written back with one entry replaced.
    // Adding creditedAmount instead of amount keeps currentValue from passing targetValue.
    ctx.table(quests).update(questId, {
      goals: quest.goals.map((each) =>
        each.id === goalId ? { ...each, currentValue: each.currentValue + creditedAmount } : each,
      ),
    });
    return { status, rewardsGrantedCount: reward(ctx, quest, characterId) };
  },
});
