/*
 * Brings a guild's members up to date with a roster read in the game. It first makes sure that the
 * caller may manage members, that the roster is of this guild and that the guild isn't linked to
 * Battle.net. Then it indexes the present members by name and goes through the listed ones,
 * refreshing those it knows and adding the others. Members missing from the roster stay as they
 * are.
 */
import { z } from 'zod';
import { rosterNameKey } from '@/lib/backend-shared/rosterName';
import { member } from '../../access';
import { mutation, refuse } from '../../define';
import { characters, WOW_REALM } from '../../world/characters';
import { gameGuilds } from '../../world/game-guilds';
import { guilds, memberships } from '../../world/guilds';
import { WOW_CLASSES } from '../../world/names';

const seen = z.strictObject({
  name: z.string().min(1),
  level: z.number(),
  class: z.string(),
  classFile: z.string(),
  rankName: z.string(),
  rankIndex: z.number(),
  online: z.boolean(),
});

/** Takes over the guild's members as the game lists them; who is new there has no account yet. */
export const syncRosterSnapshot = mutation({
  args: {
    guildId: z.string(),
    characterId: z.string(),
    guildName: z.string(),
    reporterName: z.string(),
    members: z.array(seen).min(1),
  },
  handler(ctx, { guildId, characterId, guildName, members }) {
    member(ctx, guildId, 'manage_members', characterId);
    if (rosterNameKey(ctx.table(guilds).get(guildId)!.name) !== rosterNameKey(guildName)) {
      refuse('BAD_REQUEST', `This roster is of ${guildName}.`);
    }
    if (ctx.table(gameGuilds).get(guildId)?.battleNetLinked) {
      refuse('CONFLICT', 'The roster of this guild comes from Battle.net.');
    }
    // The key is the same one the loop looks up by. If two members share a key, the later one
    // takes its place in the map.
    const known = new Map(
      ctx
        .table(memberships)
        .where({ guildId })
        .map((row) => {
          const character = ctx.table(characters).get(row.characterId)!;
          return [rosterNameKey(character.name), { row, character }];
        }),
    );
    let matchedCount = 0;
    for (const { name, level, classFile, online } of members) {
      const { row, character } = known.get(rosterNameKey(name)) ?? {};
      const job = WOW_CLASSES.find(({ id }) => id === classFile.toLowerCase());
      if (row && character) {
        // A member whom an earlier roster added and nobody has claimed is known here but still
        // counts as unlinked.
        if (row.accountId) matchedCount += 1;
        // A level of 0 doesn't overwrite the stored one, and a member who is offline keeps the
        // last activity already recorded.
        if (level > 0) ctx.table(characters).update(character.id, { level });
        if (online) ctx.table(memberships).update(row.id, { lastActiveAt: ctx.now });
        continue;
      }
      // Neither the character nor the membership gets an account, which is what joinInGameGuild
      // looks for when it hands a listed character to whoever claims it.
      const { id } = ctx.table(characters).insert({
        accountId: null,
        gameSlug: 'wow-forever',
        name,
        serverId: null,
        realm: WOW_REALM,
        classId: job?.id ?? 'warrior',
        role: job?.role ?? 'dps',
        level,
        itemLevel: 1,
        combatPower: null,
        createdAt: ctx.now,
      });
      ctx.table(memberships).insert({
        guildId,
        characterId: id,
        accountId: null,
        rankId: `${guildId}-member`,
        status: 'unlinked',
        isMain: true,
        joinedAt: ctx.now,
        lastActiveAt: online ? ctx.now : null,
      });
    }
    // With 30 members listed, 12 of them known and with an account, the answer is 30 synced, 12
    // matched and 18 unlinked.
    const syncedCount = members.length;
    return { syncedCount, matchedCount, unlinkedCount: syncedCount - matchedCount };
  },
});
