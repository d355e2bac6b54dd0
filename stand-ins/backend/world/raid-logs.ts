/*
 * Derives the record of a finished raid from its reserves, its sign-ups and its place in the
 * calendar. The latest completed reserves lead to the activity, the activity to a report, and the
 * report to two segments, as if two members had recorded the same evening. The segments find their
 * report by its fixed id, so that id has to stay the same in both tables. If no reserves are
 * completed, only the older report remains and there are no segments.
 */
import type { RaidLog } from '@/shared/addon/raid-logs';
import { activities, signUps } from './activities';
import { characters, WOW_REALM } from './characters';
import { guilds } from './guilds';
import { namedItem } from './names';
import { raidReservations } from './raid-reservations';
import { defineTable, type Entry } from './store';
import { DAY, MINUTE } from './time';

/** What one member's addon recorded of a raid, by the addon's own id. */
export interface RaidLogSegment extends Entry {
  guildId: string;
  reportId: string;
  startedAt: number;
  endedAt: number;
  log: RaidLog;
}

/** All logs of one raid together. */
export interface RaidReport extends Entry {
  guildId: string;
  instanceName: string | null;
  startedAt: number;
  endedAt: number;
  activityId: string | null;
  recordedAt: number | null;
}

/**
 * The older report is placed 5 days beyond this, so 95 days back, and no segments are made for it.
 */
export const LOGS_KEPT_FOR = 90 * DAY;

const BOSSES = ['The Tide Warden', 'Sisters of the Undertow', 'Court Magister Vael'];

/**
 * The order counts: the position sets when an item drops and who gets it if nobody reserved it,
 * and the first three are the ones rolled for.
 */
const DROPS = [
  { name: 'Signet of the Sunken Court', quality: 4 },
  { name: "Oathbinder's Bulwark", quality: 4 },
  { name: 'Mooncrag Longbow', quality: 3 },
  { name: 'Bolt of Emberweave', quality: 1 },
];

/** The last raid with reserves that is over, and one from before that whose logs are gone. */
export const raidReports = defineTable<RaidReport>('raidReports', ({ now, rows }) => {
  // The reserves are listed from the latest raid to the earliest, and filtering keeps that order,
  // so the first entry is the most recent completed raid.
  const sessions = rows(raidReservations).filter(({ status }) => status === 'completed');
  // Without completed reserves this compares with undefined and finds nothing, which leaves the
  // first report out below.
  const raid = rows(activities).find(({ id }) => id === sessions[0]?.activityId);
  const report = { guildId: 'longway', activityId: null, recordedAt: null };
  const older = now - LOGS_KEPT_FOR - 5 * DAY;
  return [
    ...(raid
      ? [
          {
            ...report,
            id: 'raidreport1',
            instanceName: raid.name,
            startedAt: raid.scheduledAt + 2 * MINUTE,
            endedAt: raid.scheduledAt + raid.durationMinutes * MINUTE,
          },
        ]
      : []),
    {
      ...report,
      id: 'raidreport0',
      instanceName: 'Mooncrag Keep',
      startedAt: older,
      endedAt: older + 100 * MINUTE,
      recordedAt: older + DAY,
    },
  ];
});

export const raidLogSegments = defineTable<RaidLogSegment>('raidLogSegments', (start) => {
  const { random, rows } = start;
  const report = rows(raidReports).find(({ id }) => id === 'raidreport1');
  const session = rows(raidReservations).find(({ status }) => status === 'completed');
  if (!report || !session) return [];
  const { startedAt, endedAt, instanceName } = report;
  // Throws if a character is missing, so each sign-up and each reserve used here must point to an
  // existing one.
  const nameOf = (id: string) => rows(characters).find((row) => row.id === id)!.name;
  const raiders = rows(signUps)
    .filter(({ activityId }) => activityId === session.activityId)
    .filter(({ status }) => ['attended', 'late', 'left_early'].includes(status))
    .map(({ characterId, status }) => {
      // Late members are first seen 25 minutes into the raid, and those who left early are last
      // seen 40 minutes before its end. The member's seconds in the log follow from these two
      // times.
      const first = status === 'late' ? startedAt + 25 * MINUTE : startedAt;
      const last = status === 'left_early' ? endedAt - 40 * MINUTE : endedAt;
      return { name: nameOf(characterId), first, last };
    });
  // Somebody who took part without a sign-up. Added at the end, so that the positions used further
  // down still mean the members who signed up.
  raiders.push({ name: 'Wanderlust-Thornreach', first: startedAt, last: endedAt });

  // Both recordings come from here and differ only in the recorder's name. Bosses are pulled 30,
  // 60 and 90 minutes after the start and fall 6 minutes later; an item drops one minute after
  // that. Times are in milliseconds, so a member's duration is divided by 1000.
  const log = (recorderName: string): RaidLog => ({
    recorderName,
    recorderRealm: WOW_REALM,
    guildName: rows(guilds).find(({ id }) => id === 'longway')!.name,
    instanceId: 900,
    instanceName,
    difficulty: 'Normal',
    lootMethod: 'group',
    masterLooter: null,
    hiddenLootLines: 0,
    reservationRaidId: session.raidToken,
    reservationRevision: session.revision,
    members: raiders.map(({ name, first, last }) => ({
      name,
      classFile: null,
      subgroup: 1,
      firstSeen: first,
      lastSeen: last,
      seconds: (last - first) / 1000,
      instanceSeconds: (last - first) / 1000,
      firstInside: first,
      lastInside: last,
    })),
    encounters: BOSSES.map((name, index) => ({
      id: 901 + index,
      name,
      pulledAt: startedAt + (index + 1) * 30 * MINUTE,
      at: startedAt + (index + 1) * 30 * MINUTE + 6 * MINUTE,
      success: true,
      present: raiders.map((raider) => raider.name),
    })),
    loot: DROPS.map(({ name, quality }, index) => {
      const { id: itemId } = namedItem(name);
      // The first participant who reserved the item receives it. With no reserve it goes to the
      // raider at the drop's own position, so there must be at least as many raiders as drops.
      const holders = session.participants.filter(({ itemIds }) => itemIds.includes(itemId));
      const reservedBy = holders.map(({ characterId }) => nameOf(characterId));
      return {
        itemId,
        name,
        quality,
        quantity: quality === 1 ? 4 : 1,
        recipient: reservedBy[0] ?? raiders[index]!.name,
        at: startedAt + (index + 1) * 30 * MINUTE + 7 * MINUTE,
        encounterId: 901 + index,
        reservedBy,
      };
    }),
    rolls: [],
    lootRolls: [],
    rollCalls: [],
  });
  const first = log(raiders[0]!.name);
  // Only the first recording gets the rolls, so the two differ in detail. The winner's need roll
  // is at least 60 and the greed roll at most 59, so the numbers agree with the result. Positions
  // 4 and 5 require at least six raiders. The log can still be changed here because rows are
  // frozen only once this function has returned them.
  first.lootRolls = first.loot.slice(0, 3).map(({ itemId, name, recipient, at }) => ({
    itemId,
    name,
    startedAt: at - MINUTE,
    at,
    winner: recipient,
    closed: true,
    choices: [
      { player: recipient, kind: 'need', roll: random.int(60, 100) },
      { player: raiders[4]!.name, kind: 'greed', roll: random.int(1, 59) },
      { player: raiders[5]!.name, kind: 'pass', roll: null },
    ],
  }));
  return [first, log(raiders[1]!.name)].map((recorded, index) => ({
    id: `segment${index}`,
    guildId: 'longway',
    reportId: report.id,
    startedAt,
    endedAt,
    log: recorded,
  }));
});
