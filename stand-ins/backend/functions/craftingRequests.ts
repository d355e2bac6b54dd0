/*
 * Runs the life of a crafting request, from being asked for to being collected or cancelled. A
 * request starts as open or pending, gets a crafter through claimRequest, and then moves on
 * through stepAsCrafter, which compares the stored crafter and status before it writes. Collecting
 * and cancelling remove the row, so an ended request has no status of its own. Each handler first
 * resolves the acting character with member and only then touches the request.
 */
import { z } from 'zod';
import { member, permissionsOf } from '../access';
import { type MutationContext, mutation, refuse } from '../define';
import { type CraftingRequest, craftingRequests } from '../world/crafting';
import { gameGuilds } from '../world/game-guilds';

const call = { guildId: z.string(), characterId: z.string().optional(), requestId: z.string() };

function knownRequest(ctx: MutationContext, guildId: string, requestId: string) {
  const request = ctx.table(craftingRequests).get(requestId);
  // A request of another guild gets the same answer as one that doesn't exist, so the caller can't
  // tell the two apart.
  if (request?.guildId !== guildId) refuse('NOT_FOUND', 'This request is no longer open.');
  return request;
}

type Status = CraftingRequest['status'];

/** What only the crafter may do with a request, and only while it has one of these statuses. */
function crafterStep(from: readonly Status[], change: Partial<CraftingRequest>) {
  return mutation({
    args: call,
    handler: (ctx, args) => stepAsCrafter(ctx, args, from, change),
  });
}

function stepAsCrafter(
  ctx: MutationContext,
  { guildId, characterId, requestId }: z.infer<z.ZodObject<typeof call>>,
  from: readonly Status[],
  change: Partial<CraftingRequest>,
) {
  // No permission is named here, because being the stored crafter is what allows the step. Someone
  // else is therefore turned away before the status is even compared.
  const crafter = member(ctx, guildId, undefined, characterId);
  const { crafterId, status } = knownRequest(ctx, guildId, requestId);
  if (crafterId !== crafter.characterId) refuse('FORBIDDEN', 'Somebody else is making it.');
  if (!from.includes(status)) refuse('CONFLICT', 'This request has moved on.');
  ctx.table(craftingRequests).update(requestId, change);
}

export const createRequest = mutation({
  args: {
    guildId: z.string(),
    characterId: z.string().optional(),
    itemName: z.string().trim().min(1).max(255),
    itemId: z.string().regex(/^\d+$/).optional(),
    quantity: z.number().int().min(1).max(999),
    requiredProfession: z.string().optional(),
    notes: z.string().max(1000).optional(),
    askedCrafterId: z.string().optional(),
    materialsSuppliedBy: z.enum(['requester', 'crafter']).optional(),
  },
  handler(ctx, { guildId, characterId, itemId, requiredProfession, notes, ...request }) {
    const { characterId: requesterId } = member(
      ctx,
      guildId,
      'create_crafting_requests',
      characterId,
    );
    // Only an explicit false closes crafting; an undefined setting lets the request through.
    if (ctx.table(gameGuilds).get(guildId)?.craftingUsable === false) {
      refuse('PRECONDITION_FAILED', 'Crafting requests are off in this guild.');
    }
    // Asking a certain crafter makes the request start as pending, otherwise it starts as open
    // with askedId null. The item id arrives as digits only, so "42" is stored as the number 42.
    const { askedCrafterId: askedId = null, itemName, quantity } = request;
    ctx.table(craftingRequests).insert({
      guildId,
      itemName,
      itemId: itemId ? Number(itemId) : null,
      quantity,
      profession: requiredProfession ?? null,
      note: notes ?? null,
      status: askedId ? 'pending' : 'open',
      requesterId,
      crafterId: null,
      askedId,
      materialsSuppliedBy: request.materialsSuppliedBy ?? 'requester',
      finishStep: 'pickup',
      finishesOnWeb: false,
      at: ctx.now,
    });
  },
});

export const claimRequest = mutation({
  args: call,
  handler(ctx, { guildId, characterId, requestId }) {
    const crafter = member(ctx, guildId, 'claim_crafting_requests', characterId);
    const { crafterId, requesterId, materialsSuppliedBy } = knownRequest(ctx, guildId, requestId);
    if (crafterId) refuse('CONFLICT', 'Somebody else is making it.');
    if (requesterId === crafter.characterId) refuse('BAD_REQUEST', 'This is your own request.');
    // Crafter and status change in one update, since the later steps check both. If the crafter
    // supplies the materials there is nothing to wait for, and the request goes straight to
    // materials_ready.
    ctx.table(craftingRequests).update(requestId, {
      crafterId: crafter.characterId,
      status: materialsSuppliedBy === 'crafter' ? 'materials_ready' : 'waiting_materials',
    });
  },
});

/**
 * These are the two statuses that a claim can lead to, and work may start from either.
 */
const BEFORE_CRAFTING: readonly Status[] = ['waiting_materials', 'materials_ready'];

/**
 * crafterId has to be cleared along with the status, because claimRequest refuses a request that
 * still has a crafter.
 */
export const unclaimRequest = crafterStep([...BEFORE_CRAFTING, 'in_progress'], {
  crafterId: null,
  status: 'open',
});

/**
 * The literal keeps the caller from choosing another status, so a request can't skip ahead through
 * this call.
 */
export const updateClaimedRequestStatus = mutation({
  args: { ...call, status: z.literal('in_progress') },
  handler: (ctx, { status, ...args }) => stepAsCrafter(ctx, args, BEFORE_CRAFTING, { status }),
});

/**
 * pending_review is not among the starting statuses of any crafter step here, so after this the
 * crafter can no longer unclaim.
 */
export const completeRequest = crafterStep(['in_progress'], { status: 'pending_review' });

export const markReadyToCollect = crafterStep(['in_progress'], { status: 'ready_to_collect' });

export const confirmCollection = mutation({
  args: call,
  handler(ctx, { guildId, characterId, requestId }) {
    const viewer = member(ctx, guildId, undefined, characterId);
    const { requesterId, status } = knownRequest(ctx, guildId, requestId);
    if (requesterId !== viewer.characterId) {
      refuse('FORBIDDEN', 'Only who asked for it can collect this.');
    }
    // Collecting removes the row, so a second call is answered with NOT_FOUND and not with this
    // conflict.
    if (status !== 'ready_to_collect') refuse('CONFLICT', "It isn't ready yet.");
    ctx.table(craftingRequests).remove(requestId);
  },
});

export const cancelRequest = mutation({
  args: call,
  handler(ctx, { guildId, characterId, requestId }) {
    const viewer = member(ctx, guildId, undefined, characterId);
    const { requesterId } = knownRequest(ctx, guildId, requestId);
    // The requester may cancel without this permission; anyone else in the guild needs it.
    const officer = permissionsOf(ctx, viewer).includes('manage_crafting');
    if (requesterId !== viewer.characterId && !officer) {
      refuse('FORBIDDEN', 'Only who asked for it can cancel this.');
    }
    ctx.table(craftingRequests).remove(requestId);
  },
});
