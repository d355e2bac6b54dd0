/*
 * Puts the logs that several recorders made of one raid together into a single report. The
 * segments are read from the table while they are kept; without any there is no detail at all.
 * Pickups, members, encounters and recorders are each merged by a rule of their own, and where
 * recorders differ about a member's presence the widest span wins.
 */
import type { RaidLog } from '@/shared/addon/raid-logs';
import type { QueryContext } from './define';
import { LOGS_KEPT_FOR, type RaidReport, raidLogSegments } from './world/raid-logs';
import { MINUTE } from './world/time';

type Pickup = RaidLog['loot'][number];

/** Recorders hear of one pickup at slightly different moments. */
function isSamePickup(one: Pickup, other: Pickup) {
  const sameItem = one.itemId === other.itemId && one.recipient === other.recipient;
  // Less than a minute apart is one pickup; exactly a minute apart makes two.
  return sameItem && Math.abs(one.at - other.at) < MINUTE;
}

/**
 * Unknown times are left out. With none known the answer is null, as `Math.min` of nothing would
 * be Infinity.
 */
function least(values: (number | null)[]) {
  const known = values.filter((value) => value !== null);
  return known.length > 0 ? Math.min(...known) : null;
}

function most(values: (number | null)[]) {
  const known = values.filter((value) => value !== null);
  return known.length > 0 ? Math.max(...known) : null;
}

function rollOutcome(logs: readonly RaidLog[], pickup: Pickup) {
  // Item and winner alone tie a roll to a pickup, and the first such roll in the order of the logs
  // is taken.
  const rolled = logs
    .flatMap(({ lootRolls }) => lootRolls)
    .find(({ itemId, winner }) => itemId === pickup.itemId && winner === pickup.recipient);
  return rolled ? { source: 'group', exact: true, entries: rolled.choices } : null;
}

export function logsOf(ctx: QueryContext, { id: reportId, endedAt }: RaidReport) {
  // At the very end of the period the logs still count; a moment later the list is empty, even if
  // the rows are still in the table.
  if (endedAt + LOGS_KEPT_FOR < ctx.now) return [];
  return ctx.table(raidLogSegments).where({ reportId });
}

/** The pickups of a raid, each with the log that told of it first. */
export function pickupsOf(logs: readonly RaidLog[]) {
  const pickups: { pickup: Pickup; log: RaidLog; observedBy: number }[] = [];
  for (const log of logs) {
    // Positions in `pickups` that this log has already confirmed. If one log tells of two copies
    // and a second log does too, the second one's first entry confirms position 0 and its next one
    // position 1, so both end with `observedBy` 2.
    const told = new Set<number>();
    for (const pickup of log.loot) {
      // One recorder who tells of two copies means two.
      const known = pickups.findIndex(
        (other, index) =>
          other.log !== log && !told.has(index) && isSamePickup(other.pickup, pickup),
      );
      if (known >= 0) {
        told.add(known);
        pickups[known]!.observedBy += 1;
      } else pickups.push({ pickup, log, observedBy: 1 });
    }
  }
  // Sorting has to wait until here, since it would move the positions that `told` refers to.
  return pickups.sort((one, other) => one.pickup.at - other.pickup.at);
}

/** What the logs of a raid tell together; null when they are gone. */
export function reportDetail(ctx: QueryContext, report: RaidReport) {
  const segments = logsOf(ctx, report);
  const logs = segments.map(({ log }) => log);
  const [first] = logs;
  if (!first) return null;
  const names = new Set(logs.flatMap(({ members }) => members.map(({ name }) => name)));
  const recorders = new Map(
    logs.map(({ recorderName: name, recorderRealm }) => [
      name,
      { name, realm: recorderRealm ?? '' },
    ]),
  );
  // One entry for an encounter and its result: three failed tries and a kill become two entries,
  // however many logs tell of them.
  const kills = new Map(
    logs.flatMap(({ encounters }) =>
      encounters.map(({ id, success }) => [`${id}:${success}`, { success }] as const),
    ),
  );
  return {
    startedAt: report.startedAt,
    endedAt: report.endedAt,
    instanceName: report.instanceName,
    difficulty: first.difficulty,
    encounters: [...kills.values()],
    members: [...names].map((name) => {
      // A log that doesn't list the member adds nothing. The names come from these same logs, so
      // at least one row is found and the maximum below has something to work on.
      const seen = logs.flatMap(({ members }) => members.find((row) => row.name === name) ?? []);
      // Recorders watch the same time, so their seconds are compared and not added up.
      return {
        name,
        presentSeconds: Math.max(
          ...seen.map(({ seconds, instanceSeconds }) => instanceSeconds ?? seconds),
        ),
        firstPresent: least(seen.map(({ firstInside, firstSeen }) => firstInside ?? firstSeen)),
        lastPresent: most(seen.map(({ lastInside, lastSeen }) => lastInside ?? lastSeen)),
        observedBy: seen.length,
      };
    }),
    loot: pickupsOf(logs).map(({ pickup, observedBy }) => ({
      itemId: pickup.itemId,
      name: pickup.name,
      quality: pickup.quality,
      quantity: pickup.quantity,
      recipient: pickup.recipient,
      at: pickup.at,
      observedBy,
      reservedBy: pickup.reservedBy,
      rollOutcome: rollOutcome(logs, pickup),
    })),
    recorders: [...recorders.values()],
    hiddenLootLines: Math.max(...logs.map(({ hiddenLootLines }) => hiddenLootLines)),
    rawRollsTruncated: logs.some(({ rawRollsTruncated }) => rawRollsTruncated === true),
  };
}
