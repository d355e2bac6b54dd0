import { z } from 'zod';
import { query } from '../../define';
import { characters } from '../../world/characters';

/** What the game's public Armory says of a character. */
export const profileByAddress = query({
  args: { region: z.enum(['naw', 'nae', 'eu', 'la', 'as']), server: z.string(), name: z.string() },
  handler(ctx, { server, name }) {
    const [found] = ctx
      .table(characters)
      .where({ gameSlug: 'aion-2', name, serverId: Number(server) });
    if (!found) return { profile: null };
    const { itemLevel, combatPower } = found;
    return { profile: { itemLevel, ...(combatPower !== null && { combatPower }) } };
  },
});
