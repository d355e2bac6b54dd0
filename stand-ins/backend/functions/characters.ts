/*
 * Adds a character by hand for the one game that allows it, owned by the signed-in account. Input
 * is checked step by step, and the row is inserted only after the last check. An unknown game id
 * is refused with the same message as a game that isn't supported.
 */
import { z } from 'zod';
import { mutation, refuse } from '../define';
import { characterFieldsOf, raceName } from '../world/character-fields';
import { characters, WOW_REALM } from '../world/characters';
import { GAMES } from '../world/games';
import { WOW_CLASSES } from '../world/names';

const MAX_LEVEL = 60;

export const create = mutation({
  args: {
    gameId: z.string(),
    name: z.string().max(50),
    gameData: z.record(z.string(), z.union([z.string(), z.number()])),
  },
  handler(ctx, { gameId, name, gameData }) {
    const game = Object.values(GAMES).find(({ id }) => id === gameId);
    if (game?.slug !== 'wow-forever') {
      refuse('BAD_REQUEST', 'Characters of this game are added through the Armory.');
    }
    if (!name.trim()) refuse('BAD_REQUEST', 'Give the character its name.');
    // A field is required when the key exists at all, whatever its value. Empty strings and 0
    // count as missing.
    const missing = characterFieldsOf(game.slug).find(
      ({ configKey, jsonValue }) => 'required' in jsonValue && !gameData[configKey],
    );
    if (missing) refuse('BAD_REQUEST', `${missing.jsonValue.label} is missing.`);
    const job = WOW_CLASSES.find(({ id }) => id === gameData['class.class']);
    if (!job) refuse('BAD_REQUEST', 'The game has no such class.');
    // Keeps the level between 1 and 60: 75 becomes 60, -3 becomes 1, and no level gives 1.
    const level = Math.min(MAX_LEVEL, Math.max(1, Number(gameData['stats.level'] ?? 1)));
    const { id } = ctx.table(characters).insert({
      accountId: ctx.user.id,
      gameSlug: game.slug,
      name: name.trim(),
      serverId: null,
      realm: WOW_REALM,
      classId: job.id,
      role: job.role,
      race: raceName(gameData['race.race']),
      level,
      itemLevel: 0,
      combatPower: null,
      createdAt: ctx.now,
    });
    return { id };
  },
});
