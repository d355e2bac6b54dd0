/*
 * Saves a guide code for the account and returns the guide's key with its snapshot.
 */
import { z } from 'zod';
import { DAEVANION_REGIONS } from '@/shared/aion2-guides/snapshot';
import { ownGuide } from '../../daevanion-sessions';
import { action } from '../../define';
import { savedGuides } from '../../world/daevanion-guides';

export const prepare = action({
  args: {
    region: z.enum(DAEVANION_REGIONS),
    code: z.string().regex(/^[\w-]{1,8192}$/),
    sourceBuildId: z.string().optional(),
    sourceVersion: z.number().int().positive().optional(),
  },
  handler(ctx, { region, code }) {
    const own = { accountId: ctx.user.id, region, code };
    // The same region and code find the row saved before, so preparing a guide twice gives the
    // same key.
    const guide = ctx.table(savedGuides).find(own) ?? ctx.table(savedGuides).insert(own);
    return ownGuide(ctx, guide.id);
  },
});
