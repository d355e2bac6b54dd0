import type { BankLogRead, GuildTaxRecord } from '@/shared/addon/guild-tax';
import type { RaidLogSegment } from '@/shared/addon/raid-logs';
import {
  flag,
  list,
  made,
  maybe,
  maybeWords,
  moment,
  nullOr,
  number,
  optional,
  or,
  type Read,
  record,
  text,
} from '@/shared/readers';
import { order, question } from '../door';

/** What goes between a guild and the game's addon. */

type Member = { guildId: string; characterId: string };

const rankingsPlace = record({
  connected: flag,
  asOf: maybe(moment),
  yourPlace: maybe(record({ place: number, honorableKills: number, pvpRank: or(number, 0) })),
});
/** The member's place among the guild's honorable kills. */
export type RankingsPlace = Read<typeof rankingsPlace>;

/** Where the addon heard a member of the guild to be. */
export interface MemberLocation {
  name: string;
  /** In epoch seconds. */
  heardAt: number;
  /** Null since the member stopped telling. */
  spot: { uiMapId: number; x: number; y: number } | null;
}

export const addonSync = {
  place: question<Member>('guildRankings/rankings:addonPlace').answers(rankingsPlace),

  importEvent: order<
    Member & {
      calendarEventId: string;
      title: string;
      realmClock: Record<'year' | 'month' | 'day' | 'hour' | 'minute', number>;
      realmOffset: number;
      observedAt: number;
    }
  >('gameAddon/calendar:importEvent').answers(record({ created: flag })),

  reportLocations: order<Member & { locations: MemberLocation[] }>(
    'guildMap/locations:reportLocations',
  ),

  publishRoster: order<
    Member & {
      guildName: string;
      reporterName: string;
      members: {
        name: string;
        level: number;
        class: string;
        classFile: string;
        rankName: string;
        rankIndex: number;
        online: boolean;
      }[];
    }
  >('guildRoster/snapshot:syncRosterSnapshot').answers(
    record({ syncedCount: number, matchedCount: or(number, 0), unlinkedCount: or(number, 0) }),
  ),

  submitRaidLog: order<
    { guildId: string; characterId?: string } & Pick<RaidLogSegment, keyof RaidLogSegment>
  >('raidLogs/uploads:submitRaidLogSegment'),

  submitTax: order<{
    guildId: string;
    bankCharacterName: string;
    inGameGuildName: string;
    capturedGuildId: string;
    records: GuildTaxRecord[];
    bankLogs?: BankLogRead[];
  }>('guildTax/mail:submitMailPayments').answers(record({ skipped: or(number, 0) })),
};

const activity = record({
  id: text,
  name: text,
  status: or(text, ''),
  scheduledAt: maybe(moment),
});
export type ReservedActivity = Read<typeof activity>;

const activitiesPage = record({
  activities: list(activity),
  pagination: record({ isDone: flag, continueCursor: maybe(text) }),
});

const session = record({ id: text, title: or(text, ''), status: text, revision: number });
export type ReservationSession = Read<typeof session>;

/** What the backend makes of a session for the addon. */
const reservationExport = record({
  raidId: text,
  revision: number,
  reserves: list(record({ name: text, characterName: or(text, ''), itemIds: list(number) })),
  hardReserves: list(record({ itemId: number, recipient: maybeWords })),
  /** Handed on as it is. */
  managedLoot: optional((value) => value),
});
export type ReservationExport = Read<typeof reservationExport>;

export const reservations = {
  activities: question<
    Member & {
      cursor: string | null;
      limit: number;
      startDate: number;
      endDate: number;
      sort: { field: 'scheduledAt'; direction: 'asc' };
    }
  >('activities:getActivitiesTable').answers(
    made(activitiesPage, ({ activities, pagination }) => ({
      activities,
      next: pagination.isDone ? null : pagination.continueCursor,
    })),
  ),

  /** Null for an activity without reserves. */
  session: question<{ activityId: string; characterId: string }>(
    'raidReservations/sessions:activitySession',
  ).answers(nullOr(session)),

  export: question<{ sessionId: string; target: 'brevane-addon'; characterId: string }>(
    'raidReservations/sessions:exportSnapshot',
  ).answers(reservationExport),
};
