/*
 * Serves a character's stored sheet and refreshes it on request after a simulated wait. A refresh
 * marks the record as running, waits, then stores either a sheet or a failure, and the query shows
 * each of these states.
 */
import { z } from 'zod';
import { guildOf, ownCharacter } from '../../access';
import { type ActionContext, action, query } from '../../define';
import type { Character } from '../../world/characters';
import { gameProfiles } from '../../world/game-profiles';
import { MINUTE } from '../../world/time';
import { battleNetSheet, type SheetRecord, sheetRecords } from '../../world/wow-sheets';

const FRESH = 10 * MINUTE;
/** Long enough to be seen. */
const ANSWER_MS = 1200;

/**
 * Stands in for a character without a record, both when reading and as the base of a first insert,
 * so callers get the same fields either way.
 */
const NOTHING: Omit<SheetRecord, 'id'> = {
  sheet: null,
  fetchedAt: null,
  refreshingSince: null,
  lastFailure: null,
};

export const characterSheet = query({
  args: { characterId: z.string() },
  handler(ctx, { characterId }) {
    const { id, gameSlug } = ownCharacter(ctx, characterId);
    if (gameSlug !== 'wow-forever') return null;
    const { id: _, ...record } = ctx.table(sheetRecords).get(id) ?? { id, ...NOTHING };
    return { region: guildOf(ctx, id) ? 'eu' : null, ...record };
  },
});

/**
 * Creates the record on the first refresh and afterwards changes only the fields given.
 */
function change(ctx: ActionContext, id: string, fields: Partial<SheetRecord>) {
  const records = ctx.table(sheetRecords);
  if (records.get(id)) records.update(id, fields);
  else records.insert({ ...NOTHING, ...fields, id });
}

/** Names in the game are made of letters, so it has nobody with a digit in it. */
function answer(ctx: ActionContext, character: Character) {
  if (/\d/.test(character.name)) return null;
  const talents = ctx.table(gameProfiles).get(character.id)?.talents ?? [];
  return battleNetSheet(character, {
    guildName: guildOf(ctx, character.id)?.name ?? '',
    talents: talents.map(({ name, points }) => ({ name, points })),
  });
}

export const refreshCharacterSheet = action({
  args: { characterId: z.string() },
  async handler(ctx, { characterId }) {
    const character = ownCharacter(ctx, characterId);
    const record = ctx.table(sheetRecords).get(characterId);
    if (record?.refreshingSince) return { kind: 'running', message: 'An update is under way.' };
    // A sheet fetched at 12:00 is still fresh at 12:09, but at 12:10 it is fetched again.
    if (record?.fetchedAt && ctx.now - record.fetchedAt < FRESH) {
      return { kind: 'fresh', message: 'This sheet is up to date.' };
    }
    // Has to be written before the wait, so that a second call in the meantime finds it and
    // answers that an update is running.
    change(ctx, characterId, { refreshingSince: ctx.now });
    await new Promise((answered) => setTimeout(answered, ANSWER_MS));
    const at = ctx.now + ANSWER_MS;
    const sheet = answer(ctx, character);
    if (!sheet) {
      // The previous sheet and its fetchedAt stay, so a failed refresh neither loses data nor
      // makes the old sheet look fresh.
      change(ctx, characterId, {
        refreshingSince: null,
        lastFailure: { at, outcome: 'not_found' },
      });
      return { kind: 'not_found', message: `Battle.net has no character named ${character.name}.` };
    }
    change(ctx, characterId, { sheet, fetchedAt: at, refreshingSince: null, lastFailure: null });
    return { kind: 'updated', message: 'The sheet is up to date.' };
  },
});
