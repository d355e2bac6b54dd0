/*
 * Looks up an Armory profile by region, server and name.
 */
import { z } from 'zod';
import { query } from '../../define';
import { armoryProfiles } from '../../world/armory';

/** What the game's public Armory says of a character. */
export const profileByAddress = query({
  args: { region: z.enum(['naw', 'nae', 'eu', 'la', 'as']), server: z.string(), name: z.string() },
  handler(ctx, { region, server, name }) {
    // The server arrives as text and is stored as a number, so '1001' has to become 1001 to match.
    const found = ctx.table(armoryProfiles).find({ region, name, serverId: Number(server) });
    if (!found) return { profile: null };
    // An unknown combat power is left out, not sent as null.
    const { itemLevel, combatPower } = found;
    return { profile: { itemLevel, ...(combatPower !== null && { combatPower }) } };
  },
});
