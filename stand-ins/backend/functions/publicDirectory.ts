/*
 * Gives the slug and id of each entry in GAMES.
 */
import { query } from '../define';
import { GAMES } from '../world/games';

export const publicGames = query({
  handler: () => Object.values(GAMES).map(({ slug, id }) => ({ slug, id })),
});
