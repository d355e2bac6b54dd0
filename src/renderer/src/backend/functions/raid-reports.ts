import {
  array,
  flag,
  list,
  made,
  maybe,
  maybeWords,
  moment,
  nullOr,
  number,
  oneOf,
  or,
  type Read,
  record,
  text,
} from '@/shared/readers';
import { order, question } from '../door';

/** What the logs of a raid's members tell together, and what becomes of it on an activity. */

const count = or(number, 0);

const listedReport = record({
  id: text,
  instanceName: maybeWords,
  startedAt: moment,
  uploadCount: count,
  /** Null until its attendance and loot are recorded. */
  recordedAt: maybe(moment),
  /** The logs behind it are gone. */
  evidenceExpired: flag,
});
export type ListedRaidReport = Read<typeof listedReport>;

const loggedMember = record({
  name: text,
  presentSeconds: count,
  /** Null for somebody who was never seen online. */
  firstPresent: maybe(moment),
  lastPresent: maybe(moment),
  /** How many of the recorders saw them. */
  observedBy: count,
});
export type LoggedMember = Read<typeof loggedMember>;

const observedKind = oneOf('need', 'greed', 'disenchant', 'transmog', 'roll', 'pass');
export type ObservedKind = Read<typeof observedKind>;

/** What the raid logs saw of the rolls for one item that somebody picked up. */
const rollOutcome = record({
  /** "group" for the game's own rolls, "called" for a roll-off, else whatever was rolled nearby. */
  source: text,
  /** False for the game's rolls when they are only known from the chat. */
  exact: flag,
  entries: list(record({ player: text, kind: observedKind, offSpec: flag, roll: maybe(number) })),
});
export type ObservedRollOutcome = Read<typeof rollOutcome>;

const pickup = record({
  /** Its place among all that were logged, by which it is reviewed. */
  index: number,
  itemId: number,
  name: maybeWords,
  quality: maybe(number),
  quantity: or(number, 1),
  recipient: text,
  at: moment,
  observedBy: count,
  reservedBy: list(text),
  rollOutcome: maybe(rollOutcome),
});
export type LoggedPickup = Read<typeof pickup>;

const pickups = made(
  made(or(array, []), (entries) => entries.map((entry, index) => ({ ...Object(entry), index }))),
  list(pickup),
);

const detail = record({
  startedAt: moment,
  endedAt: moment,
  instanceName: maybeWords,
  difficulty: maybeWords,
  encounters: list(record({ success: flag })),
  members: list(loggedMember),
  loot: pickups,
  recorders: list(record({ name: text, realm: maybeWords })),
  /** Lines that the game kept from the addon. */
  hiddenLootLines: count,
  rawRollsTruncated: flag,
});
export type RaidReportDetail = Read<typeof detail>;

const report = record({
  id: text,
  /** That it was last recorded on. */
  activityId: maybe(text),
  uploadCount: count,
  recordedAt: maybe(moment),
  /** Null once the logs have expired: the backend says so, and what can't be read isn't gone. */
  detail: nullOr(detail),
});

const candidate = record({
  id: text,
  name: or(text, 'Activity'),
  scheduledAt: maybe(moment),
  status: or(text, ''),
});
/** An activity that a logged raid may have been. */
export type CandidateActivity = Read<typeof candidate>;

/** What the reservations say about a pickup. */
const dropReview = record({
  index: number,
  revision: maybe(number),
  /** Why nobody can tell which revision it belongs to. */
  unavailable: maybeWords,
  verified: flag,
});
export type DropReview = Read<typeof dropReview>;

const award = record({
  sourceId: or(text, ''),
  itemId: number,
  participantId: maybe(text),
  revision: maybe(number),
  awardedAt: number,
});
export type ExistingAward = Read<typeof award>;

const results = {
  sessionId: text,
  title: or(text, ''),
  existingAwards: list(award),
};

const matchedMember = record({
  loggedName: text,
  characterId: maybe(text),
  match: or(oneOf('matched', 'ambiguous', 'not_member', 'other_realm'), 'invalid' as const),
  participantStatus: maybeWords,
  reservationParticipantId: maybe(text),
});

const match = record({
  activity: record({ scheduledAt: maybe(moment), durationMinutes: maybe(number) }),
  members: list(matchedMember),
  absentSignups: list(record({ characterId: text, name: text, status: or(text, '') })),
  managedLootReview: maybe(record({ sessionId: text, items: list(dropReview) })),
  lootReview: maybe(record({ ...results, items: list(dropReview) })),
  reservation: maybe(
    record({
      ...results,
      revision: number,
      /** The game had it loaded during the raid. */
      revisionFromGame: flag,
      verifiedItemIds: list(number),
    }),
  ),
  /** Why no loot result can be recorded. */
  lootUnavailable: maybe(text),
});
/** How a report fits a guild's activity. */
export type RaidReportMatch = Read<typeof match>;

type OfGuild = { guildId: string; characterId?: string };

export const raidReports = {
  /** The newest first. */
  list: question<OfGuild>('raidLogs/reports:guildRaidReports').answers(list(listedReport)),

  report: question<OfGuild & { reportId: string }>('raidLogs/reports:raidReport').answers(
    nullOr(report),
  ),

  activities: question<OfGuild & { startedAt: number; endedAt: number }>(
    'raidLogs/review:raidLogActivities',
  ).answers(list(candidate)),

  review: question<OfGuild & { reportId: string; activityId: string }>(
    'raidLogs/reports:raidReportReview',
  ).answers(match),

  recordAttendance: order<
    OfGuild & {
      activityId: string;
      characterIds: string[];
      status: 'attended' | 'late' | 'left_early' | 'no_show';
    }
  >('activities:bulkUpdateParticipantStatus').answers(
    /** The errors are of the rewards that came with it. */
    record({ count, errors: list(text) }),
  ),

  recordLoot: order<{
    characterId?: string;
    sessionId: string;
    revision: number;
    reason: string;
    awards: {
      /** The backend takes each only once. */
      sourceId: string;
      itemId: number;
      recipientName: string;
      awardedAt: number;
      classification: 'main_spec' | 'off_spec' | 'disenchant' | 'other';
      participantId?: string;
      delivered: false;
      reversed: false;
    }[];
  }>('raidReservations/sessions:acceptResults').answers(
    record({ accepted: count, duplicate: flag }),
  ),

  markRecorded: order<
    OfGuild & {
      reportId: string;
      activityId: string;
      attendanceCount: number;
      lootCount: number;
    }
  >('raidLogs/reports:recordRaidReport'),
};
