import type { GuildPermissionKey } from '@/lib/permissions';
import { type QueryContext, refuse } from './define';
import { type Character, characters } from './world/characters';
import { guilds, type Membership, memberships, ranks } from './world/guilds';

export function permissionsOf(
  ctx: QueryContext,
  membership: Membership | undefined,
): readonly GuildPermissionKey[] {
  return ctx.table(ranks).get(membership?.rankId)?.permissions ?? [];
}

/** Either of them lets an officer write down who came to an activity. */
export const RECORD_ATTENDANCE: GuildPermissionKey[] = ['manage_activities', 'modify_activities'];

/**
 * The caller's membership in a guild: with the named character, else with the one that it follows
 * or, when that one is elsewhere, any. Refuses whoever isn't a member or lacks the permission;
 * of several, one is enough.
 */
export function member(
  ctx: QueryContext,
  guildId: string,
  permission: GuildPermissionKey | GuildPermissionKey[] = [],
  characterId?: string,
): Membership {
  const own = ctx.table(memberships).where({ guildId, accountId: ctx.user.id });
  const wanted = characterId ?? ctx.user.followedCharacterId;
  const found = own.find((row) => row.characterId === wanted) ?? (characterId ? undefined : own[0]);
  if (!found) refuse('NOT_A_MEMBER', "You aren't a member of this guild.");
  const enough = [permission].flat();
  const rights = permissionsOf(ctx, found);
  if (enough.length > 0 && !enough.some((key) => rights.includes(key))) {
    refuse('FORBIDDEN', "Your rank in this guild doesn't allow that.");
  }
  return found;
}

/** One of the caller's own characters. */
export function ownCharacter(ctx: QueryContext, characterId: string): Character {
  const character = ctx.table(characters).get(characterId);
  if (character?.accountId !== ctx.user.id) refuse('NOT_FOUND', 'You have no such character.');
  return character;
}

/** The guild of a character, if it has one. */
export function guildOf(ctx: QueryContext, characterId: string) {
  const membership = ctx.table(memberships).find({ characterId });
  return ctx.table(guilds).get(membership?.guildId);
}
