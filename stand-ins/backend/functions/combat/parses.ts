/*
 * Lists an account's backed-up fight publicly or takes it off again, with the rules for listing
 * left to listFight.
 */
import { z } from 'zod';
import { type MutationContext, mutation, refuse } from '../../define';
import { listFight } from '../../fight-uploads';
import { fightBackups } from '../../world/fights';

/**
 * A missing backup and another account's get the same refusal, so the answer doesn't reveal which
 * ids exist.
 */
function ownBackup(ctx: MutationContext, uploadId: string) {
  const backup = ctx.table(fightBackups).get(uploadId);
  if (backup?.accountId !== ctx.user.id) {
    refuse('NOT_FOUND', 'This backup is gone.', { reason: 'uploadNotFound' });
  }
  return backup;
}

export const publishFight = mutation({
  args: { uploadId: z.string(), difficulty: z.string().optional() },
  handler(ctx, { uploadId, difficulty }) {
    const listed = listFight(ctx, ownBackup(ctx, uploadId), difficulty ?? null);
    if ('refusal' in listed) {
      refuse('PRECONDITION_FAILED', "This fight can't be listed.", { reason: listed.refusal! });
    }
    return { state: listed.listing.state };
  },
});

export const unpublishFight = mutation({
  args: { uploadId: z.string() },
  handler(ctx, { uploadId }) {
    const { id } = ownBackup(ctx, uploadId);
    // Only the listing is cleared; the backup stays, and withdrawing again gives the same answer.
    ctx.table(fightBackups).update(id, { listing: null });
    return { state: 'withdrawn' };
  },
});
