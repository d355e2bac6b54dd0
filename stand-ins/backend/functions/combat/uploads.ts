/*
 * Stores fights as backups of the signed-in account, singly or in a small batch, and lets the
 * owner mark or remove a backup later. Both upload paths pass the raw input through checkedFight
 * before keepFight, so nothing is stored that the check refused. The single upload turns a refusal
 * into an error, while the batch writes it into the answer for that fight. Later edits look the
 * row up through ownUpload, which ties it to the calling account.
 */
import { z } from 'zod';
import { type MutationContext, mutation, refuse } from '../../define';
import { checkedFight, keepFight, listFight } from '../../fight-uploads';
import { preferences } from '../../world/accounts';
import { fightBackups } from '../../world/fights';

const game = z.literal('aion-2');

export const uploadFight = mutation({
  args: { game, fight: z.unknown() },
  handler(ctx, { fight }) {
    const checked = checkedFight(fight);
    if ('refusal' in checked) {
      refuse('BAD_REQUEST', 'This fight was refused.', { reason: checked.refusal });
    }
    const kept = keepFight(ctx, checked.fight);
    if (!('refusal' in kept)) return { uploadId: kept.backup.id, replaced: kept.replaced };
    if (kept.refusal === 'conflict') {
      refuse('CONFLICT', 'Another fight is already backed up under this key.');
    }
    return refuse('BAD_REQUEST', 'Every backup is a favourite.', { reason: kept.refusal });
  },
});

export const uploadFights = mutation({
  args: { game, fights: z.array(z.unknown()).min(1).max(5) },
  handler(ctx, { fights }) {
    // Read once for the whole batch. An account without a preferences row gives undefined, so its
    // fights are backed up but not listed.
    const publish = ctx.table(preferences).get(ctx.user.id)?.publishBossFights;
    return {
      fights: fights.map((fight) => {
        // The entry is still unvalidated here. Object() makes even null safe to destructure, and
        // sourceKey is then undefined.
        const { sourceKey } = Object(fight);
        const refused = (refusal: string) => ({
          sourceKey,
          backup: null,
          published: null,
          refusal,
        });
        const checked = checkedFight(fight);
        // Returning the refusal instead of throwing lets the remaining fights of the batch go
        // through.
        if ('refusal' in checked) return refused(checked.refusal);
        const kept = keepFight(ctx, checked.fight);
        if ('refusal' in kept) return refused(kept.refusal);
        const listed = publish ? listFight(ctx, kept.backup, null) : {};
        const published = ('listing' in listed && listed.listing) || null;
        return { sourceKey, backup: { uploadId: kept.backup.id }, published, refusal: null };
      }),
    };
  },
});

function ownUpload(ctx: MutationContext, uploadId: string) {
  return ctx.table(fightBackups).find({ id: uploadId, accountId: ctx.user.id });
}

export const updateFightFavorite = mutation({
  args: { uploadId: z.string(), favorite: z.boolean() },
  handler(ctx, { uploadId, favorite }) {
    const upload = ownUpload(ctx, uploadId);
    if (upload) ctx.table(fightBackups).update(upload.id, { favorite });
    // An unknown id and one of another account both answer false, without an error.
    return { updated: upload !== undefined };
  },
});

export const deleteUpload = mutation({
  args: { uploadId: z.string() },
  handler(ctx, { uploadId }) {
    const upload = ownUpload(ctx, uploadId);
    if (upload) ctx.table(fightBackups).remove(upload.id);
  },
});
