import { z } from 'zod';
import { member, permissionsOf } from '../access';
import { type MutationContext, mutation, refuse } from '../define';
import { craftingRequests } from '../world/crafting';

const call = { guildId: z.string(), characterId: z.string().optional(), requestId: z.string() };

function knownRequest(ctx: MutationContext, guildId: string, requestId: string) {
  const request = ctx.table(craftingRequests).get(requestId);
  if (request?.guildId !== guildId) refuse('NOT_FOUND', 'This request is no longer open.');
  return request;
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
    const { characterId: requesterId } = member(ctx, guildId, undefined, characterId);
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
    ctx.table(craftingRequests).update(requestId, {
      crafterId: crafter.characterId,
      status: materialsSuppliedBy === 'crafter' ? 'materials_ready' : 'waiting_materials',
    });
  },
});

export const cancelRequest = mutation({
  args: call,
  handler(ctx, { guildId, characterId, requestId }) {
    const viewer = member(ctx, guildId, undefined, characterId);
    const { requesterId } = knownRequest(ctx, guildId, requestId);
    const officer = permissionsOf(ctx, viewer).includes('manage_members');
    if (requesterId !== viewer.characterId && !officer) {
      refuse('FORBIDDEN', 'Only who asked for it can cancel this.');
    }
    ctx.table(craftingRequests).remove(requestId);
  },
});
