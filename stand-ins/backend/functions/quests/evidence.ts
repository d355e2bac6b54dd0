/*
 * Registers a quest screenshot and returns the storageId that a later submission passes along. The
 * stored row holds the file's name, type, size and owner.
 */
import { z } from 'zod';
import { UPLOAD_SIZE_LIMITS } from '@/lib/upload-size-limits';
import { member } from '../../access';
import { action, refuse } from '../../define';
import { questEvidence } from '../../world/quests';

export const uploadEvidence = action({
  args: {
    guildId: z.string(),
    characterId: z.string(),
    questId: z.string(),
    imageBytes: z.instanceof(ArrayBuffer),
    contentType: z.enum(['image/png', 'image/jpeg', 'image/webp']),
    fileName: z.string(),
  },
  handler(ctx, { guildId, characterId, imageBytes, contentType, fileName }) {
    member(ctx, guildId, 'view_quests', characterId);
    const bytes = imageBytes.byteLength;
    // A file of exactly the limit is accepted.
    if (bytes === 0 || bytes > UPLOAD_SIZE_LIMITS.questEvidence) {
      refuse('BAD_REQUEST', 'This screenshot is empty or too big.');
    }
    // The accountId matters later: openQuest accepts a screenshot only from the account that
    // uploaded it.
    const evidence = { guildId, accountId: ctx.user.id, fileName, contentType, bytes };
    return { storageId: ctx.table(questEvidence).insert(evidence).id };
  },
});
