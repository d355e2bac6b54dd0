import type { ActorDetail, CombatDetail, SkillTotals } from '@/shared/fights/aion2-combat-detail';

/** How a fight's marks of hits are to be read; older fights count some of them under other names. */
export type FlagReading = 'plotter' | 'legacy';

/** Events by mark; null for a mark that the fight doesn't tell. */
export interface FlagCounts {
  back: number | null;
  front: number | null;
  block: number | null;
  perfectBlock: number | null;
  perfect: number;
  double: number;
}

/** A skill's figures. Rates are percentages of its events, null where the mark wasn't read. */
export interface SkillFigures {
  averageHit: number;
  dps: number | null;
  events: number;
  skillCode: number;
  /** Damage over time, as opposed to direct damage. */
  dot: boolean;
  hits: number;
  damage: number;
  /** Percent of the player's damage. */
  share: number;
  multiHitRate: number;
  extraHitRate: number;
  multiHitDamage: number;
  critRate: number;
  blockRate: number | null;
  perfectRate: number;
  doubleRate: number;
  backRate: number | null;
  frontRate: number | null;
  perfectBlockRate: number | null;
  min: number;
  max: number;
}

/** A skill together with its damage over time. */
export interface SkillGroupRow extends SkillFigures {
  /** The direct skill, then what it does over time; empty for a skill that stands alone. */
  parts: SkillFigures[];
}

type SkillOwner = Pick<ActorDetail, 'skills'>;

export function skillFlagReading({ hitFlags }: Pick<CombatDetail, 'hitFlags'>): FlagReading {
  return hitFlags === 'plotter' ? 'plotter' : 'legacy';
}

export function flagCounts(skill: SkillTotals, reading: FlagReading): FlagCounts {
  if (reading === 'legacy') {
    return {
      back: null,
      front: null,
      block: null,
      perfectBlock: null,
      perfect: skill.parryEvents,
      double: skill.perfectEvents,
    };
  }
  return {
    back: skill.backEvents,
    front: skill.frontEvents ?? null,
    block: skill.parryEvents + skill.endureEvents,
    perfectBlock: skill.perfectBlockEvents ?? null,
    perfect: skill.perfectEvents,
    double: skill.doubleEvents,
  };
}

export function rate(part: number, whole: number) {
  return whole > 0 ? (part * 100) / whole : 0;
}

export function skillFigures(
  skill: SkillTotals,
  actorDamage: number,
  spanMs: number,
  reading: FlagReading,
): SkillFigures {
  const { skillCode, dot, events, hits, damage, multiHitDamage, min, max } = skill;
  const flags = flagCounts(skill, reading);
  const knownRate = (count: number | null) => (count === null ? null : rate(count, events));
  return {
    averageHit: hits > 0 ? damage / hits : 0,
    dps: spanMs > 0 ? (damage * 1000) / spanMs : null,
    events,
    skillCode,
    dot,
    hits,
    damage,
    share: rate(damage, actorDamage),
    multiHitRate: rate(skill.multiHitEvents, events),
    extraHitRate: rate(Math.max(0, hits - events), events),
    multiHitDamage,
    critRate: rate(skill.critEvents, events),
    blockRate: knownRate(flags.block),
    perfectRate: rate(flags.perfect, events),
    doubleRate: rate(flags.double, events),
    backRate: knownRate(flags.back),
    frontRate: knownRate(flags.front),
    perfectBlockRate: knownRate(flags.perfectBlock),
    min,
    max,
  };
}

const SUMMED = [
  'events',
  'hits',
  'damage',
  'critEvents',
  'backEvents',
  'parryEvents',
  'perfectEvents',
  'doubleEvents',
  'endureEvents',
  'multiHitEvents',
  'multiHitDamage',
] as const;

/** Counts that only newer fights have; one skill without them leaves their sum unknown. */
const SUMMED_IF_KNOWN = ['frontEvents', 'perfectBlockEvents'] as const;

export function mergedTotals(skills: readonly SkillTotals[]): SkillTotals {
  const landed = skills.filter((skill) => skill.hits > 0);
  const merged = {
    skillCode: skills[0]?.skillCode ?? 0,
    dot: false,
    min: landed.reduce((least, { min }) => Math.min(least, min), landed[0]?.min ?? 0),
    max: landed.reduce((most, { max }) => Math.max(most, max), 0),
  } as SkillTotals;
  for (const field of SUMMED) {
    merged[field] = skills.reduce((sum, skill) => sum + skill[field], 0);
  }
  for (const field of SUMMED_IF_KNOWN) {
    if (skills.some((skill) => skill[field] === undefined)) continue;
    merged[field] = skills.reduce((sum, skill) => sum + skill[field]!, 0);
  }
  return merged;
}

type Ranked = Pick<SkillTotals, 'damage' | 'skillCode'>;

/** The strongest first. */
function byDamage(one: Ranked, other: Ranked) {
  return other.damage - one.damage || one.skillCode - other.skillCode;
}

function actorTotals({ skills }: SkillOwner, spanMs: number, reading: FlagReading) {
  const merged = { ...mergedTotals(skills), skillCode: 0 };
  return skillFigures(merged, merged.damage, spanMs, reading);
}

/** A player's skills one by one, and all of them together. */
export function skillBreakdown(actor: SkillOwner, spanMs: number, reading: FlagReading) {
  const totals = actorTotals(actor, spanMs, reading);
  const rows = actor.skills
    .map((skill) => skillFigures(skill, totals.damage, spanMs, reading))
    .sort(byDamage);
  return { rows, totals };
}

/**
 * What the variants of one class skill have in common. Damage over time has its skill's code with
 * one or two more digits.
 */
export function skillFamily(code: number): number | null {
  if (code === 0) return null;
  const extraDigits = code >= 1_000_000_000 ? 100 : code >= 100_000_000 ? 10 : 1;
  const base = Math.floor(code / extraDigits);
  const classBand = Math.floor(base / 1_000_000);
  return classBand >= 11 && classBand <= 19 ? base - (base % 10_000) : code;
}

/** A player's skills, each joined by the damage over time that belongs to it. */
export function skillGroups(actor: SkillOwner, spanMs: number, reading: FlagReading) {
  const totals = actorTotals(actor, spanMs, reading);
  const groups: SkillTotals[][] = [];
  const groupOfFamily = new Map<number, SkillTotals[]>();
  for (const skill of actor.skills.filter(({ dot }) => !dot).sort(byDamage)) {
    const group = [skill];
    groups.push(group);
    const family = skillFamily(skill.skillCode);
    if (family !== null && !groupOfFamily.has(family)) groupOfFamily.set(family, group);
  }
  for (const skill of actor.skills.filter(({ dot }) => dot)) {
    const group = groupOfFamily.get(skillFamily(skill.skillCode) ?? 0);
    if (group) group.push(skill);
    else groups.push([skill]);
  }
  const figures = (skill: SkillTotals) => skillFigures(skill, totals.damage, spanMs, reading);
  const rows = groups.map((group): SkillGroupRow => {
    if (group.length === 1) return { ...figures(group[0]!), parts: [] };
    return { ...figures(mergedTotals(group)), parts: group.map(figures) };
  });
  return { rows: rows.sort(byDamage), totals };
}
