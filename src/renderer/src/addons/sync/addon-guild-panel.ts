import type { GuildDataPayload } from '@/shared/addon/addon-guild-data';
import type { RankingsPlace } from '../../backend/functions/addon';
import type { MemberProfile } from '../../backend/functions/guild-panel';
import { memberKey } from '../../guild/crafting/crafting-guild';
import { groupName } from '../../guild/groups/lfg-board';
import type { GuildPanelSource } from '../../guild/guild-panel-source';
import type { MemberDetailsCache } from './addon-member-details';

export type AddonPanelSource = GuildPanelSource & { rankings: RankingsPlace | null };

function seconds(milliseconds: number): number;
function seconds(milliseconds: number | null | undefined): number | null;
function seconds(milliseconds: number | null | undefined) {
  return typeof milliseconds === 'number' ? Math.floor(milliseconds / 1000) : null;
}

export function detailedProfile(
  name: string,
  profile: MemberProfile,
  details: MemberDetailsCache | null,
) {
  const row = details?.byName.get(memberKey(name));
  const recipesOf = (profession: string) =>
    row?.recipes.find((group) => memberKey(group.profession) === memberKey(profession))?.names;
  return {
    profileAt: seconds(profile.fetchedAt ?? 0),
    itemLevel: profile.itemLevel,
    talents: profile.talents.map((tree) => ({
      name: tree.name,
      points: tree.points,
      picks: (row?.talentPicks ?? [])
        .filter((pick) => pick.tree === tree.name)
        .map(({ name: pick, rank, spellId }) => ({ name: pick, rank, spellId })),
    })),
    gear: (row?.gear ?? profile.gear).map(({ slot, itemId, enchantId, bonusIds }) => ({
      slot,
      itemId,
      enchantId,
      bonusIds,
    })),
    professions: profile.professions.map(({ name: profession, skill, max, primary, recipes }) => ({
      name: profession,
      skill,
      max,
      primary,
      recipes: recipesOf(profession) ?? recipes,
    })),
  };
}

/** The guild as the game shows it. The bridge bounds every field before it writes. */
export function guildPanel(
  panel: AddonPanelSource,
  details: MemberDetailsCache | null,
  now: number,
  { guildId, characterId }: { guildId: string; characterId: string },
): GuildDataPayload {
  const { viewer, rankings, lfgChannel, taxBalance } = panel;
  return {
    generatedAt: seconds(now),
    calendarImports: panel.calendarImports,
    guild: {
      id: guildId,
      name: panel.guildName,
      inGameName: panel.guildInGameName ?? panel.guildName,
      battleNetLinked: panel.battleNetLinked,
      lfgPostsToDiscord: lfgChannel !== null,
      lfgChannelName: lfgChannel?.name ?? null,
    },
    viewer: {
      characterId,
      name: viewer.characterName,
      canManageMembers: viewer.canManageMembers,
      canViewApplications: viewer.canViewApplications,
      canCreateActivities: viewer.canCreateActivities,
    },
    rankings: rankings && { ...rankings, asOf: seconds(rankings.asOf) },
    members: panel.members.map((member) => ({
      name: member.name,
      linked: member.linked,
      player: member.player,
      main: member.isMain,
      role: member.role,
      discordId: member.discordId,
      ...(member.profile && { profile: detailedProfile(member.name, member.profile, details) }),
    })),
    events: panel.events.map((event) => ({
      id: event.id,
      name: event.name,
      type: event.type,
      startsAt: seconds(event.startsAt),
      duration: event.duration,
      signedUp: event.signedUp,
      capacity: event.capacity,
      myStatus: event.myStatus,
    })),
    announcements: panel.announcements.map(({ title, text, at }) => ({
      title,
      text,
      at: seconds(at),
    })),
    offers: panel.offers.map((offer) => ({ ...offer, expiresAt: seconds(offer.expiresAt) })),
    craftingRequests: panel.craftingRequests.map((request) => ({
      ...request,
      at: seconds(request.at),
    })),
    recruitment: panel.recruitment,
    pingRoles: panel.pingRoles,
    taxBankCharacters: panel.taxBankCharacters,
    taxMailSubject: panel.taxMailSubject,
    taxBankDeposits: panel.taxBankDeposits,
    ...(taxBalance && {
      taxBalance: { copper: taxBalance.copper, weekEndsAt: seconds(taxBalance.weekEndsAt) },
    }),
    lfgActivities: panel.lfgActivities,
    lfgRoles: panel.lfgRoles,
    lfgGroups: panel.lfgGroups.map((group) => ({
      id: group.id,
      // The game shows no group without one.
      title: groupName(group, { activities: panel.lfgActivities }),
      activityId: group.activityId,
      note: group.note,
      status: group.status,
      maxSize: group.maxSize,
      startsAt: seconds(group.startTime),
      createdAt: seconds(group.createdAt),
      host: group.host,
      members: group.members.map(({ name, roleType }) => ({ name, role: roleType })),
      roles: Object.entries(group.roleComposition).map(([key, count]) => ({ key, count })),
      mine: group.mine,
      joined: group.joined,
      discordLinked: group.discordLinked,
    })),
  };
}
