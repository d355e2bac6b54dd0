/*
 * Answers lookups about the supported games without touching tables or the caller's account. A
 * client first trades a slug for the game's id and then uses that id to ask for classes and
 * character fields.
 */
import { z } from 'zod';
import { query, refuse } from '../define';
import { characterFieldsOf } from '../world/character-fields';
import { classesOf } from '../world/classes';
import { GAMES } from '../world/games';

export const publicGameConfig = query({
  args: {
    gameSlug: z.string(),
    configType: z.literal('character_field'),
    configKey: z.literal('class.class'),
  },
  handler(_ctx, { gameSlug }) {
    const game = Object.values(GAMES).find(({ slug }) => slug === gameSlug);
    return game ? { gameId: game.id } : refuse('NOT_FOUND', 'Brevane knows no such game.');
  },
});

export const characterClasses = query({
  args: { gameId: z.string() },
  handler: (_ctx, { gameId }) => classesOf(gameId),
});

export const characterFieldConfig = query({
  args: { gameId: z.string() },
  handler(_ctx, { gameId }) {
    // The fields are looked up by slug while clients send the id, so the game has to be found
    // first.
    const game = Object.values(GAMES).find(({ id }) => id === gameId);
    if (!game) refuse('NOT_FOUND', 'Brevane knows no such game.');
    return { characterFields: characterFieldsOf(game.slug) };
  },
});
