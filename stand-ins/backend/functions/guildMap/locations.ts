/*
 * Keeps the last known place of guild members for a shared map. Reports from members' addons bring
 * places by character name, and the newest news about a character wins. A separate table holds
 * each character's choice to share or not, and the map leaves out whoever chose not to. Stopping
 * also overwrites the stored place, so both tables have to change together.
 */
import { z } from 'zod';
import { member } from '../../access';
import { type MutationContext, mutation, query } from '../../define';
import { characters } from '../../world/characters';
import { memberships } from '../../world/guilds';
import { memberLocations as locations, sharingChoices } from '../../world/locations';

/**
 * Positions are fractions of the map's width and height, so 0.5 is the middle.
 */
const share = z.number().min(0).max(1);

/** Takes over what one member's addon heard of the others, unless somebody knew it later. */
export const reportLocations = mutation({
  args: {
    guildId: z.string(),
    characterId: z.string(),
    locations: z
      .array(
        z.strictObject({
          name: z.string(),
          heardAt: z.number(),
          spot: z.strictObject({ uiMapId: z.number().int(), x: share, y: share }).nullable(),
        }),
      )
      .max(500),
  },
  handler(ctx, { guildId, characterId, locations: heard }) {
    member(ctx, guildId, undefined, characterId);
    const table = ctx.table(locations);
    // Reports know characters by name, the tables by id. Names that don't belong to the guild find
    // no id and are skipped below, so nobody can be placed on the map from outside it.
    const ids = new Map(
      ctx
        .table(memberships)
        .where({ guildId })
        .map((row) => [ctx.table(characters).get(row.characterId)!.name, row.characterId]),
    );
    for (const { name, heardAt: seconds, spot } of heard) {
      const id = ids.get(name);
      // Reports count in seconds, while stored times are milliseconds like ctx.now: 1,000 becomes
      // 1,000,000. Without this, reports would look ancient next to the time written by choose.
      const heardAt = seconds * 1000;
      const known = table.get(id);
      // An equal time counts as known, so reporting the same thing twice changes nothing, not even
      // the sharing choice.
      if (!id || (known && known.heardAt >= heardAt)) continue;
      if (known) table.update(id, { spot, heardAt });
      else table.insert({ id, guildId, spot, heardAt });
      // The game has caught up with the app, so what is chosen there next holds again.
      if (!spot) ctx.table(sharingChoices).remove(id);
    }
  },
});

const character = { guildId: z.string(), characterId: z.string() };

export const memberLocations = query({
  args: { ...character, now: z.number() },
  handler(ctx, { guildId, characterId }) {
    member(ctx, guildId, undefined, characterId);
    // Without a stored choice a character counts as sharing; only an explicit false hides it. Rows
    // with a null spot are dropped further down.
    return ctx
      .table(locations)
      .where({ guildId })
      .filter(({ id }) => ctx.table(sharingChoices).get(id)?.shares !== false)
      .sort((one, other) => other.heardAt - one.heardAt)
      .flatMap(({ id, spot, heardAt }) => {
        const { name, classId } = ctx.table(characters).get(id)!;
        return spot
          ? [{ characterId: id, name, ...spot, seenAt: heardAt, characterClass: classId }]
          : [];
      });
  },
});

function choose(
  ctx: MutationContext,
  { guildId, characterId: id }: { guildId: string; characterId: string },
  shares: boolean,
) {
  member(ctx, guildId, undefined, id);
  const choices = ctx.table(sharingChoices);
  // One row per character holds the latest choice, so choosing the same again is harmless.
  if (choices.get(id)) choices.update(id, { shares });
  else choices.insert({ id, shares });
  if (shares) return;
  // Nobody should reappear where they were before they stopped, whoever tells of it later.
  const gone = { spot: null, heardAt: ctx.now };
  // The empty place is stamped with the current time even if none was known. After stopping at
  // 12:00, a report heard at 11:59 loses against it.
  if (ctx.table(locations).get(id)) ctx.table(locations).update(id, gone);
  else ctx.table(locations).insert({ id, guildId, ...gone });
}

export const startSharing = mutation({
  args: character,
  handler: (ctx, call) => choose(ctx, call, true),
});

export const stopSharing = mutation({
  args: character,
  handler: (ctx, call) => choose(ctx, call, false),
});
