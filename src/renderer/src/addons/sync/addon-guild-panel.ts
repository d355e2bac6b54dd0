import type { GuildDataPayload } from '@/shared/addon/addon-guild-data';
import { memberKey } from '../../guild/crafting/crafting-guild';
import type { GuildPanelSource, MemberProfile } from '../../guild/guild-panel-source';
import type { MemberDetailsCache } from './addon-member-details';

/** The member's place among the guild's honorable kills. */
export interface RankingsPlace {
  connected: boolean;
  asOf: number | null;
  yourPlace: { place: number; honorableKills: number; pvpRank: number } | null;
}

type SameAsGame =
  | 'recruitment'
  | 'pingRoles'
  | 'taxBankCharacters'
  | 'taxMailSubject'
  | 'taxBankDeposits'
  | 'lfgActivities'
  | 'lfgRoles'
  | 'calendarImports';

/** The fields of a guild's panel that the game gets to know. All times are in epoch milliseconds. */
interface PanelForGame extends Partial<Pick<GuildDataPayload, SameAsGame>> {
  guildName: string;
  guildInGameName?: string | null;
  battleNetLinked: boolean;
  lfgChannel: { name: string } | null;
  viewer: {
    characterName: string;
    canManageMembers: boolean;
    canViewApplications: boolean;
    canCreateActivities?: boolean;
  };
  events: GuildDataPayload['events'];
  announcements: GuildDataPayload['announcements'];
  offers: GuildDataPayload['offers'];
  craftingRequests: GuildDataPayload['craftingRequests'];
  taxBalance?: { copper: number; weekEndsAt: number } | null;
  lfgGroups: {
    id: string;
    title: string;
    activityId: string;
    note?: string | null;
    status: string;
    maxSize: number;
    startTime: number;
    createdAt: number;
    host: GroupPerson;
    members: (GroupPerson & { roleType: string })[];
    roleComposition: Record<string, unknown>;
    mine: boolean;
    joined: boolean;
    discordLinked: boolean;
  }[];
}

interface GroupPerson {
  characterName?: string | null;
  userName?: string | null;
}

export type AddonPanelSource = GuildPanelSource & { rankings: RankingsPlace | null };

function seconds(milliseconds: number): number;
function seconds(milliseconds: number | null | undefined): number | null;
function seconds(milliseconds: number | null | undefined) {
  return typeof milliseconds === 'number' ? Math.floor(milliseconds / 1000) : null;
}

const personName = ({ characterName, userName }: GroupPerson) => characterName ?? userName ?? '';

export function detailedProfile(
  name: string,
  profile: MemberProfile,
  details: MemberDetailsCache | null,
) {
  const row = details?.byName.get(memberKey(name));
  const recipesOf = (profession: string) =>
    row?.recipes.find((group) => memberKey(group.profession) === memberKey(profession))?.names;
  return {
    profileAt: seconds(profile.fetchedAt),
    itemLevel: profile.itemLevel,
    talents: profile.talents.map((tree) => ({
      name: tree.name,
      points: tree.points,
      picks: (row?.talentPicks ?? [])
        .filter((pick) => pick.tree === tree.name)
        .map(({ name: pick, rank, spellId }) => ({ name: pick, rank, spellId })),
    })),
    gear: (row?.gear ?? profile.gear ?? []).map(({ slot, itemId, enchantId, bonusIds }) => ({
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
      recipes: recipesOf(profession) ?? recipes ?? [],
    })),
  };
}

/** The guild as the game shows it. The bridge bounds every field before it writes. */
export function guildPanel(
  source: AddonPanelSource,
  details: MemberDetailsCache | null,
  now: number,
  { guildId, characterId }: { guildId: string; characterId: string },
): GuildDataPayload {
  const panel = source as AddonPanelSource & PanelForGame;
  const { viewer, rankings, lfgChannel, taxBalance } = panel;
  return {
    generatedAt: seconds(now),
    calendarImports: panel.calendarImports ?? [],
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
      canCreateActivities: viewer.canCreateActivities === true,
    },
    rankings: rankings && { ...rankings, asOf: seconds(rankings.asOf) },
    members: panel.members.map((member) => ({
      name: member.name,
      linked: member.linked,
      player: member.player,
      main: member.isMain,
      role: member.role,
      discordId: member.discordId ?? null,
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
    pingRoles: panel.pingRoles ?? [],
    taxBankCharacters: panel.taxBankCharacters ?? [],
    taxMailSubject: panel.taxMailSubject,
    taxBankDeposits: panel.taxBankDeposits,
    ...(taxBalance && {
      taxBalance: { copper: taxBalance.copper, weekEndsAt: seconds(taxBalance.weekEndsAt) },
    }),
    lfgActivities: panel.lfgActivities ?? [],
    lfgRoles: panel.lfgRoles ?? [],
    lfgGroups: panel.lfgGroups.map((group) => ({
      id: group.id,
      title: group.title,
      activityId: group.activityId,
      note: group.note ?? '',
      status: group.status,
      maxSize: group.maxSize,
      startsAt: seconds(group.startTime),
      createdAt: seconds(group.createdAt),
      host: personName(group.host),
      members: group.members.map((member) => ({
        name: personName(member),
        role: member.roleType,
      })),
      roles: Object.entries(group.roleComposition).flatMap(([key, count]) =>
        typeof count === 'number' ? { key, count } : [],
      ),
      mine: group.mine,
      joined: group.joined,
      discordLinked: group.discordLinked,
    })),
  };
}
