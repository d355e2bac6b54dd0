import { skillRotation } from '@/lib/aion2-combat/rotation';
import type { FlagReading } from '@/lib/aion2-combat/skill-breakdown';
import { rate } from '@/lib/aion2-combat/skill-breakdown';
import { COMBAT_DETAIL_LIMITS } from '@/shared/aion2-combat/limits';
import { skillCooldownIdentity } from '@/shared/aion2-combat/skill-cooldowns';
import type { ActorDetail, SkillTotals } from '@/shared/fights/aion2-combat-detail';

type Caster = Pick<ActorDetail, 'skillActions'>;

/** How often the skills of these rows were cast; null for fights that saved no casts. */
export function skillCastCounts(
  { skillActions }: Caster,
  durationMs: number,
  rowCodes: readonly number[],
): Map<number, number> | null {
  if (!skillActions) return null;
  const counts = new Map(rowCodes.map((code) => [code, 0]));
  // The first row speaks for all variants of a skill that have none of their own.
  const rowOfSkill = new Map<number, number>();
  for (const code of rowCodes) {
    const { skillCode } = skillCooldownIdentity(code);
    if (!rowOfSkill.has(skillCode)) rowOfSkill.set(skillCode, code);
  }
  for (const { kind, atMs, skillCode } of skillActions) {
    if (kind !== 'cast' || !(atMs <= durationMs)) continue;
    const row = counts.has(skillCode)
      ? skillCode
      : rowOfSkill.get(skillCooldownIdentity(skillCode).skillCode);
    if (row !== undefined) counts.set(row, counts.get(row)! + 1);
  }
  return counts;
}

export interface CastLane {
  skillCode: number;
  /** Milliseconds from the start of the fight, the earliest first. */
  casts: number[];
}

/** A player's casts by skill, in the order of the given skills; null for fights that saved none. */
export function rotationLanes(
  { skillActions }: Caster,
  durationMs: number,
  skillCodes: readonly number[],
): CastLane[] | null {
  if (!skillActions) return null;
  const order = skillCodes.map((code) => skillCooldownIdentity(code).skillCode);
  const rank = ({ skillCode }: CastLane) => {
    const place = order.indexOf(skillCode);
    return place < 0 ? order.length : place;
  };
  return skillRotation(skillActions, durationMs)
    .filter(({ casts }) => casts.length > 0)
    .map(({ skillCode, casts }) => ({ skillCode, casts }))
    .sort(
      (one, other) =>
        rank(one) - rank(other) ||
        other.casts.length - one.casts.length ||
        one.skillCode - other.skillCode,
    );
}

/** What the player began with. */
export function openingCasts(lanes: readonly CastLane[], count: number) {
  return lanes
    .flatMap(({ skillCode, casts }) => casts.map((atMs) => ({ skillCode, atMs })))
    .sort((one, other) => one.atMs - other.atMs || one.skillCode - other.skillCode)
    .slice(0, count);
}

export const PX_PER_SECOND = 20;
const TICK_MS = 5000;

/** The strip on which the casts are drawn; casts before the pull move its start below zero. */
export function rotationScale(lanes: readonly CastLane[], durationMs: number) {
  const startMs = lanes.reduce((earliest, { casts }) => Math.min(earliest, casts[0] ?? 0), 0);
  // No cast after this is saved, however long the fight is said to be.
  const endMs = Math.min(durationMs, COMBAT_DETAIL_LIMITS.timelineBuckets * 1000);
  const ticks: number[] = [];
  for (let atMs = Math.ceil(startMs / TICK_MS) * TICK_MS; atMs <= endMs; atMs += TICK_MS) {
    ticks.push(atMs);
  }
  const width = Math.ceil(((endMs - startMs) * PX_PER_SECOND) / 1000);
  return { startMs, width: Math.max(1, width), ticks };
}

/** A time of the fight, to a tenth of a second. */
export function castTime(atMs: number) {
  const tenths = Math.round(Math.abs(atMs) / 100);
  const seconds = ((tenths % 600) / 10).toFixed(1).padStart(4, '0');
  return `${atMs < 0 ? '-' : ''}${Math.floor(tenths / 600)}:${seconds}`;
}

type SkillKey = Pick<SkillTotals, 'skillCode' | 'dot'>;

/** Percent of a row's events that the target parried; null where parries can't be told apart. */
export function parryRate(
  { skills }: Pick<ActorDetail, 'skills'>,
  row: SkillKey & { parts?: readonly SkillKey[] },
  reading: FlagReading,
) {
  if (reading === 'legacy') return null;
  const members = row.parts?.length ? row.parts : [row];
  let parried = 0;
  let events = 0;
  for (const skill of skills) {
    if (!members.some(({ skillCode, dot }) => skill.skillCode === skillCode && skill.dot === dot)) {
      continue;
    }
    parried += skill.parryEvents;
    events += skill.events;
  }
  return rate(parried, events);
}
