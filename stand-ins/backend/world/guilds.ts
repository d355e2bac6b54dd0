import { AION_SERVER, characters, WOW_REALM } from './characters';
import type { GameSlug } from './games';
import { defineTable, type Entry } from './store';
import { DAY, HOUR } from './time';

export interface Guild extends Entry {
  name: string;
  gameSlug: GameSlug;
  serverId: number | null;
  realm: string | null;
  /** The points that the guild gives for taking part. */
  metric: { id: string; displayName: string; decimalPlaces: number };
  attendanceTargetPercentage: number;
  /** How members take a leave of absence. Without reasons to choose from, they write their own. */
  leaveRules: { requireApproval: boolean; allowPastLoas: boolean; allowedReasons: string[] };
}

export interface Rank extends Entry {
  guildId: string;
  name: string;
  color: string;
  permissions: string[];
}

export interface Membership extends Entry {
  guildId: string;
  characterId: string;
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
    attendanceTargetPercentage: 60,
    leaveRules: { requireApproval: false, allowPastLoas: true, allowedReasons: [] },
  },
]);

const words = (text: string) => text.trim().split(/\s+/);

const MEMBER = words(`
  view_guild view_members view_activities view_quests view_loot view_dkp view_treasury
  trade_currency view_bank view_auctions place_bids view_loot_rolls participate_in_rolls
  view_roll_history view_loot_council loot_score_view_own view_member_wishlists view_party_presets
  create_crafting_requests view_crafting_requests claim_crafting_requests record_donations
  view_donations view_basic_stats view_member_gear view_insights view_alliance
`);

const OFFICER = words(`
  manage_members invite_members kick_members modify_member_roles assign_roles manage_applications
  view_applications review_applications delete_applications configure_recruitment
  manage_leave_of_absence view_leave_of_absence approve_leave_of_absence view_member_stats
  view_gear_score request_gear_checks view_gear_checks view_all_gear modify_gear_data
  manage_activities create_activities modify_activities cancel_activities view_activity_stats
  manage_activity_check_ins manage_activity_signups manage_activity_series plan_activity_parties
  send_activity_reminders manage_quests create_quests approve_quests view_quest_stats manage_loot
  distribute_loot run_treasury create_bank_tabs deposit_items withdraw_items
  direct_distribute_items view_bank_audit manage_auctions create_auctions cancel_auctions
  view_sealed_bids manage_auction_sessions manage_loot_rolls create_roll_sessions
  manage_roll_sessions loot_council_vote manage_council_sessions view_all_wishlists
  approve_wishlist_items view_wishlist_analytics export_wishlists create_party_presets
  modify_party_presets manage_raid_teams manage_crafting review_donations manage_donations
  view_application_stats view_analytics_charts view_attendance_analytics manage_insights
  manage_insight_comments manage_forms post_announcements send_raid_alerts
`);

const MASTER = words(`
  manage_guild manage_guild_alliance manage_roles manage_settings manage_integrations
  manage_guild_bank manage_treasury ban_members view_audit_log reset_guild_data delete_guild
`);

export const ranks = defineTable<Rank>('ranks', ({ rows }) =>
  rows(guilds).flatMap(({ id }) => {
    const rank = (key: string, name: string, color: string, permissions: string[]): Rank => ({
      id: `${id}-${key}`,
      guildId: id,
      name,
      color,
      permissions,
    });
    return [
      rank('master', 'Guild Master', '#e8b04b', [...MEMBER, ...OFFICER, ...MASTER]),
      rank('officer', 'Officer', '#7aa7ff', [...MEMBER, ...OFFICER]),
      rank('member', 'Member', '#8fd19e', MEMBER),
      rank('recruit', 'Recruit', '#a0a6b4', MEMBER.slice(0, 4)),
    ];
  }),
);

const MASTER_PLACE = 1;
const OFFICER_PLACES = [0, 4, 9];
const RECRUIT_PLACES = [12, 21, 33];

function rankOf(place: number) {
  if (place === MASTER_PLACE) return 'master';
  if (OFFICER_PLACES.includes(place)) return 'officer';
  return RECRUIT_PLACES.includes(place) ? 'recruit' : 'member';
}

export const memberships = defineTable<Membership>('memberships', ({ now, random, rows }) =>
  rows(guilds).flatMap((guild) =>
    rows(characters)
      .filter(({ id, gameSlug }) => gameSlug === guild.gameSlug && id !== 'aionalt')
      .map((character, place): Membership => {
        const idle = place > 4 && random.chance(0.12);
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
