import { aion2ArmoryServer } from '@/shared/aion2-armory-servers';
import {
  aion2FieldBosses,
  aion2FieldBossMapReadingAgeMs,
  aion2FieldBossRespawnAt,
  type FieldBoss,
} from '@/shared/aion2-combat/field-bosses';
import type { CharacterObservation } from '@/shared/channels/account';
import type { OwnFieldBossMap } from '@/shared/readings/aion2-field-boss-map';
import type { SharedFieldBossReport } from '../../backend/functions/field-bosses';

/** One that the own game's map has shown says when. Times are epoch milliseconds. */
export type FieldBossReport =
  SharedFieldBossReport | { bossCode: number; respawnAt: number; seenAt: number };

export interface FieldBossRespawn {
  boss: FieldBoss;
  bossCode: number;
  /** Null for a boss that nobody has seen. */
  respawnAt: number | null;
  /** When the respawn time is an estimate from a kill. */
  killedAt: number | null;
  /** When the own map has shown it. */
  seenAt: number | null;
}

const byLevelAndName = (one: FieldBoss, other: FieldBoss) =>
  other.level - one.level || one.name.localeCompare(other.name);

/** The bosses of the server's faction. Servers outside the Global list have none here. */
export function serverFieldBosses(serverId: number | null) {
  const faction = aion2ArmoryServer(serverId)?.faction;
  return [...aion2FieldBosses]
    .filter(([, boss]) => boss.faction === faction)
    .map(([bossCode, boss]) => ({ bossCode, boss }))
    .sort((one, other) => byLevelAndName(one.boss, other.boss));
}

export function serverFieldBossCodes(serverId: number | null): number[] {
  return serverFieldBosses(serverId).map(({ bossCode }) => bossCode);
}

export function reportedRespawn(boss: FieldBoss, report: FieldBossReport) {
  if ('respawnAt' in report) return { respawnAt: report.respawnAt, killedAt: null };
  const { killedAt } = report;
  return { respawnAt: aion2FieldBossRespawnAt(boss, killedAt), killedAt };
}

export interface OwnFieldBossMapScope {
  serverId: number;
  playSessionId: string;
}

/** Whose map counts: that of the character who was last seen in the game. */
export function ownFieldBossMapScope(
  observation: CharacterObservation | null,
): OwnFieldBossMapScope | null {
  const serverId = observation?.identity.serverId ?? null;
  if (!observation || serverId === null) return null;
  return { serverId, playSessionId: observation.playSessionId };
}

/** Whether the boss has come back since the own map was seen, and was killed again. */
function outdates(report: SharedFieldBossReport, known: FieldBossReport) {
  const boss = aion2FieldBosses.get(report.bossCode);
  if (!boss || !('seenAt' in known)) return false;
  const nextAtTheEarliest = aion2FieldBossRespawnAt(boss, known.respawnAt);
  return reportedRespawn(boss, report).respawnAt >= nextAtTheEarliest;
}

/**
 * One report for each boss; what the own map shows is the most certain. `now` is the computer's own
 * time, by which that was seen.
 */
export function fieldBossReportsWithOwnMap(
  shared: readonly SharedFieldBossReport[],
  own: OwnFieldBossMap | null,
  scope: OwnFieldBossMapScope | null,
  now: number,
): FieldBossReport[] {
  const ownMapCounts =
    own !== null && own.serverId === scope?.serverId && own.playSessionId === scope.playSessionId;
  const reports = new Map<number, FieldBossReport>();
  for (const { bossCode, respawnAt, seenAt } of ownMapCounts ? own.bosses : []) {
    if (Math.abs(now - seenAt) < aion2FieldBossMapReadingAgeMs)
      reports.set(bossCode, { bossCode, respawnAt, seenAt });
  }
  for (const report of shared) {
    const known = reports.get(report.bossCode);
    if (!known || outdates(report, known)) reports.set(report.bossCode, report);
  }
  return [...reports.values()];
}

/** First what is still to come, then what is up or due, then what nobody has seen. */
function rank({ respawnAt }: FieldBossRespawn, now: number) {
  if (respawnAt === null) return 2;
  return respawnAt > now ? 0 : 1;
}

export function fieldBossRespawns(
  codes: readonly number[],
  reports: readonly FieldBossReport[],
  now: number,
): FieldBossRespawn[] {
  const respawns = codes.flatMap((bossCode): FieldBossRespawn[] => {
    const boss = aion2FieldBosses.get(bossCode);
    if (!boss) return [];
    const report = reports.find((known) => known.bossCode === bossCode);
    if (!report) return [{ boss, bossCode, respawnAt: null, killedAt: null, seenAt: null }];
    const seenAt = 'seenAt' in report ? report.seenAt : null;
    return [{ boss, bossCode, ...reportedRespawn(boss, report), seenAt }];
  });
  return respawns.sort((one, other) => {
    const group = rank(one, now);
    const later = (one.respawnAt ?? 0) - (other.respawnAt ?? 0);
    return (
      group - rank(other, now) ||
      (group === 1 ? -later : later) ||
      byLevelAndName(one.boss, other.boss)
    );
  });
}
