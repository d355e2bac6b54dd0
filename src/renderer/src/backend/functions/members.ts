import {
  flag,
  list,
  made,
  maybe,
  maybeWords,
  number,
  oneOf,
  or,
  pageOf,
  type Read,
  record,
  text,
} from '@/shared/readers';
import { order, question } from '../door';

const status = oneOf('active', 'inactive', 'pending', 'unlinked');
export type MemberStatus = Read<typeof status>;

const battleNetProfession = record({
  name: text,
  skill: or(number, 0),
  max: or(number, 0),
  recipeCount: or(number, 0),
  primary: flag,
});
export type BattleNetProfession = Read<typeof battleNetProfession>;

const memberRole = record({ id: text, name: text, color: or(text, '') });
export type MemberRole = Read<typeof memberRole>;

const directoryRow = record({
  membershipId: text,
  characterId: text,
  characterName: text,
  characterClass: maybeWords,
  characterSpecialization: maybeWords,
  characterLevel: maybe(number),
  wowEquippedItemLevel: maybe(number),
  wowAverageItemLevel: maybe(number),
  /** Only their names, as the game's addon reported them. */
  wowProfessions: list(text),
  battleNetProfessions: list(battleNetProfession),
  status,
  isMain: flag,
  joinedAt: or(number, 0),
  lastActivity: maybe(number),
  customRoles: list(memberRole),
  /** Of the account. */
  username: or(text, ''),
  imageUrl: maybeWords,
  gameSlug: maybeWords,
});

/** One member as the guild's directory lists it. */
const memberDirectoryEntry = made(
  directoryRow,
  ({ wowEquippedItemLevel, wowAverageItemLevel, customRoles, ...entry }) => ({
    ...entry,
    itemLevel: wowEquippedItemLevel ?? wowAverageItemLevel,
    roles: customRoles,
  }),
);
export type MemberDirectoryEntry = Read<typeof memberDirectoryEntry>;

const count = or(number, 0);

const statusCounts = record({
  all: count,
  active: count,
  inactive: count,
  pending: count,
  unlinked: count,
});
export type StatusCounts = Read<typeof statusCounts>;

type Managed = { guildId: string; membershipId: string };

export const members = {
  page: question<{
    guildId: string;
    status: MemberStatus | 'all';
    searchQuery?: string;
    sortKey: 'characterName' | 'joinedAt' | 'itemLevel';
    sortDirection: 'asc' | 'desc';
    paginationOpts: { cursor: string | null; numItems: number };
  }>('memberDirectory:memberDirectoryPage').answers(pageOf(memberDirectoryEntry)),

  counts: question<{ guildId: string }>('memberDirectory:getStatusCountsQuery').answers(
    statusCounts,
  ),

  /** Null for a character that isn't on the roster. */
  entry: question<{ guildId: string; memberCharacterId: string }>(
    'memberDirectory:memberDirectoryEntry',
  ).answers(maybe(memberDirectoryEntry)),

  recipes: question<Managed>('guildRoster/battleNetProfiles:memberRecipes').answers(
    list(record({ profession: text, names: list(text) })),
  ),

  updateStatus: order<Managed & { status: 'active' | 'inactive' }>('memberManagement:updateStatus'),
  setMain: order<{ guildId: string; characterId: string }>('memberManagement:setMain'),
  remove: order<Managed>('memberManagement:remove'),
};
