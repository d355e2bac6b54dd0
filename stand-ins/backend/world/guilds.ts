/*
 * Sets up one guild for each game, four ranks for each guild, and a membership for each character
 * that plays the guild's game, apart from "aionalt". Ranks and memberships are both derived from
 * the guilds' rows and meet through ids composed of the guild's id and a rank key. Who gets which
 * rank follows from the order of the characters, so a change to that table can move ranks around.
 */
import {
  ALL_GUILD_PERMISSIONS,
  type GuildPermissionKey,
  MEMBER_PERMISSIONS,
  OFFICER_PERMISSIONS,
} from '@/lib/permissions';
import { AION_SERVER, characters, WOW_REALM } from './characters';
import type { GameSlug } from './games';
import { defineTable, type Entry } from './store';
import { DAY, HOUR } from './time';

export interface Guild extends Entry {
  name: string;
  gameSlug: GameSlug;
  /**
   * Set for the AION 2 guild, while the WoW Forever guild has a realm instead. The third guild has
   * neither.
   */
  serverId: number | null;
  realm: string | null;
  /** The points that the guild gives for taking part. */
  metric: { id: string; displayName: string; decimalPlaces: number };
  /** Some guilds also count how often somebody came. */
  tokens?: { id: string; displayName: string; shortLabel: string };
  attendanceTargetPercentage: number;
  /** How members take a leave of absence. Without reasons to choose from, they write their own. */
  leaveRules: { requireApproval: boolean; allowPastLoas: boolean; allowedReasons: string[] };
}

export interface Rank extends Entry {
  guildId: string;
  name: string;
  color: string;
  permissions: readonly GuildPermissionKey[];
}

export interface Membership extends Entry {
  guildId: string;
  characterId: string;
  /**
   * Null when nobody has claimed the character; the sample rows then have the status "unlinked"
   * and no last activity.
   */
  accountId: string | null;
  rankId: string;
  status: 'active' | 'inactive' | 'pending' | 'unlinked';
  isMain: boolean;
  joinedAt: number;
  lastActiveAt: number | null;
}

export const guilds = defineTable<Guild>('guilds', () => [
  {
    id: 'lanterns',
    name: 'Ashen Lanterns',
    gameSlug: 'aion-2',
    serverId: AION_SERVER,
    realm: null,
    metric: { id: 'lanterns-dkp', displayName: 'DKP', decimalPlaces: 0 },
    attendanceTargetPercentage: 75,
    leaveRules: {
      requireApproval: true,
      allowPastLoas: false,
      allowedReasons: ['Holiday', 'Family', 'Exams', 'Work', 'Health'],
    },
  },
  {
    id: 'longway',
    name: 'The Long Way Home',
    gameSlug: 'wow-forever',
    serverId: null,
    realm: WOW_REALM,
    metric: { id: 'longway-merit', displayName: 'Merit', decimalPlaces: 1 },
    tokens: { id: 'longway-tokens', displayName: 'Raid tokens', shortLabel: 'Tokens' },
    attendanceTargetPercentage: 60,
    leaveRules: { requireApproval: false, allowPastLoas: true, allowedReasons: [] },
  },
  {
    id: 'lowstreet',
    name: 'Rooks of Low Street',
    gameSlug: 'rob-run',
    serverId: null,
    realm: null,
    metric: { id: 'lowstreet-shares', displayName: 'Shares', decimalPlaces: 0 },
    attendanceTargetPercentage: 50,
    leaveRules: { requireApproval: false, allowPastLoas: true, allowedReasons: [] },
  },
]);

const MEMBER: readonly GuildPermissionKey[] = [
  ...MEMBER_PERMISSIONS,
  'view_crafting_requests',
  'claim_crafting_requests',
];

/**
 * The set removes the overlap of the two lists it is built from. The keys after it are appended
 * unchecked, so one that is already in those lists would appear twice.
 */
const OFFICER: readonly GuildPermissionKey[] = [
  ...new Set([...MEMBER, ...OFFICER_PERMISSIONS]),
  'manage_members',
  'kick_members',
  'modify_member_roles',
  'assign_roles',
  'manage_applications',
  'delete_applications',
  'configure_recruitment',
  'manage_settings',
  'manage_activities',
  'manage_quests',
  'manage_loot',
  'manage_auctions',
  'manage_loot_rolls',
  'approve_wishlist_items',
  'post_announcements',
];

export const ranks = defineTable<Rank>('ranks', ({ rows }) =>
  rows(guilds).flatMap(({ id }) => {
    // The id is how memberships find their rank: the key "officer" in "longway" gives
    // "longway-officer". The keys used here must match what rankOf returns.
    const rank = (
      key: string,
      name: string,
      color: string,
      permissions: readonly GuildPermissionKey[],
    ): Rank => ({
      id: `${id}-${key}`,
      guildId: id,
      name,
      color,
      permissions,
    });
    // A recruit has the first four member permissions, so reordering that list changes what
    // recruits may do.
    return [
      rank('master', 'Guild Master', '#e8b04b', ALL_GUILD_PERMISSIONS),
      rank('officer', 'Officer', '#7aa7ff', OFFICER),
      rank('member', 'Member', '#8fd19e', MEMBER),
      rank('recruit', 'Recruit', '#a0a6b4', MEMBER.slice(0, 4)),
    ];
  }),
);

/**
 * Places count from zero within one guild, so the second character leads it and the first is an
 * officer.
 */
const MASTER_PLACE = 1;
const OFFICER_PLACES = [0, 4, 9];
const RECRUIT_PLACES = [12, 21, 33];

function rankOf(place: number) {
  if (place === MASTER_PLACE) return 'master';
  if (OFFICER_PLACES.includes(place)) return 'officer';
  return RECRUIT_PLACES.includes(place) ? 'recruit' : 'member';
}

/**
 * Other tables rely on the order of these rows: crafting requests name their people by place among
 * the members of "longway". A second guild for the same game would take in the same characters
 * again, each marked as main.
 */
export const memberships = defineTable<Membership>('memberships', ({ now, random, rows }) =>
  rows(guilds).flatMap((guild) =>
    rows(characters)
      .filter(({ id, gameSlug }) => gameSlug === guild.gameSlug && id !== 'aionalt')
      .map((character, place): Membership => {
        // The first five are never idle, and for them no random number is drawn. Moving the place
        // check behind the draw would shift every later value.
        const idle = place > 4 && random.chance(0.12);
        // Nobody joins before their character exists: one created 100 days ago with a draw of 200
        // days joined 100 days ago. A missing account outranks idleness in the status. Active
        // members were last seen at most 70 hours ago, idle ones at least 20 days ago.
        return {
          id: `${guild.id}-${character.id}`,
          guildId: guild.id,
          characterId: character.id,
          accountId: character.accountId,
          rankId: `${guild.id}-${rankOf(place)}`,
          status: character.accountId ? (idle ? 'inactive' : 'active') : 'unlinked',
          isMain: true,
          joinedAt: Math.max(character.createdAt, now - random.int(10, 260) * DAY),
          lastActiveAt: character.accountId
            ? now - (idle ? random.int(20, 60) * DAY : random.int(0, 70) * HOUR)
            : null,
        };
      }),
  ),
);
