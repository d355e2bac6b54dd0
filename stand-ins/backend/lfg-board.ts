/*
 * Puts together the group-finding board of a guild: the fixed activities and roles, the guild's
 * channel if it has one, and its groups with ids turned into names. Each group also tells whether
 * the viewer hosts it or has joined.
 */
import type { QueryContext } from './define';
import { accounts } from './world/accounts';
import { characters } from './world/characters';
import type { Membership } from './world/guilds';
import { LFG_ACTIVITIES, LFG_CHANNELS, LFG_ROLES, lfgGroups } from './world/lfg';

/** The part of a guild's data that is about its groups, as a member sees it. */
export function lfgBoard(ctx: QueryContext, { guildId, characterId }: Membership) {
  // Goes from character to account to find both names. If either row is missing, that name is
  // undefined and the group is still shown.
  const person = (id: string) => {
    const character = ctx.table(characters).get(id);
    const account = ctx.table(accounts).get(character?.accountId);
    return { characterName: character?.name, userName: account?.name };
  };
  const channel = LFG_CHANNELS[guildId];
  return {
    lfgActivities: LFG_ACTIVITIES,
    lfgRoles: LFG_ROLES,
    lfgChannel: channel ? { name: channel } : null,
    lfgGroups: ctx
      .table(lfgGroups)
      .where({ guildId })
      .map(({ guildId: _, hostCharacterId, members, ...group }) => ({
        ...group,
        host: person(hostCharacterId),
        members: members.map((member) => ({
          ...person(member.characterId),
          roleType: member.roleType,
        })),
        mine: hostCharacterId === characterId,
        joined: members.some((member) => member.characterId === characterId),
      })),
  };
}
