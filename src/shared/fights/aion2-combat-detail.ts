import { type ExperimentalCombat, experimentalCombat } from '@/shared/aion2-combat/experimental';
import {
  distinctSkills,
  type HealingSkillTotals,
  healingSkills,
} from '@/shared/aion2-combat/healing';
import { isActorKey, targetKey } from '@/shared/aion2-combat/keys';
import { COMBAT_DETAIL_LIMITS } from '@/shared/aion2-combat/limits';
import {
  type HealthSample,
  type ReplayDetail,
  readings,
  replayDetail,
} from '@/shared/aion2-combat/replay';
import { type SkillAction, skillActions } from '@/shared/aion2-combat/skill-actions';
import {
  type DamageTaken,
  type DeathRecord,
  damageTaken,
  deaths,
} from '@/shared/aion2-combat/survival';
import { isCount, isCountOrNull, isRecord } from '../value-rules';

/** The kinds of lists that a collector cuts at their limit to keep a detail small. */
export const TRUNCATIONS = [
  'skills',
  'skillActions',
  'timeline',
  'buffs',
  'targets',
  'hp',
  'actors',
  'deaths',
  'replay',
] as const;

export type Truncation = (typeof TRUNCATIONS)[number];

/** One skill's damage. The counts of events say how many of them had a mark. */
export interface SkillTotals {
  skillCode: number;
  /** Damage over time, as opposed to direct damage. */
  dot: boolean;
  events: number;
  /** Hits landed, repeats included. */
  hits: number;
  damage: number;
  critEvents: number;
  backEvents: number;
  parryEvents: number;
  perfectEvents: number;
  doubleEvents: number;
  endureEvents: number;
  multiHitEvents: number;
  multiHitDamage: number;
  min: number;
  max: number;
  frontEvents?: number;
  perfectBlockEvents?: number;
}

/** One buff or debuff, in milliseconds from the start of the fight. */
export interface EffectInterval {
  code: number;
  startMs: number;
  endMs: number | null;
  self: boolean;
}

export interface ActorDetail {
  key: string;
  skills: SkillTotals[];
  /** Damage dealt in each second of the fight. */
  timeline: number[];
  effects: EffectInterval[];
  healingSkills?: HealingSkillTotals[];
  damageTaken?: DamageTaken;
  deaths?: DeathRecord[];
  skillActions?: SkillAction[];
  skillTimingIncomplete?: boolean;
}

export interface TargetDetail {
  key: string;
  templateCode: number | null;
  damage: number;
  hpMax: number | null;
  hpLast: number | null;
  hp: HealthSample[];
  effects: EffectInterval[];
}

interface Focus {
  primaryTargetKey: string | null;
  currentTargetKey: string | null;
}

/** Who did what in a fight. Targets come by damage, the strongest first. */
export interface CombatDetail extends Focus {
  version: 1;
  actors: ActorDetail[];
  targets: TargetDetail[];
  truncated: Truncation[];
  /**
   * Present when the marks of a skill's events mean what their names say. Older details count
   * perfect hits in `parryEvents` and double hits in `perfectEvents`, and have no use for the rest.
   */
  hitFlags?: 'plotter';
  experimental?: ExperimentalCombat;
  replay?: ReplayDetail;
}

export type ActorInspection = Pick<ActorDetail, 'key' | 'skills' | 'damageTaken' | 'deaths'>;

export type TargetInspection = Omit<TargetDetail, 'hp' | 'effects'>;

/** The light view of a detail that a running fight carries. */
export interface CombatInspection extends Focus {
  actors: ActorInspection[];
  targets: TargetInspection[];
}

/** Against whom a fight was, and who died: what can be told of it without anybody's skills. */
export interface CombatOutline extends Focus {
  actors: Omit<ActorInspection, 'skills'>[];
  targets: TargetInspection[];
}

export function skillTotals(value: unknown): SkillTotals | null {
  if (!isRecord(value)) return null;
  const { skillCode, dot, events, hits, damage, multiHitDamage, min, max } = value;
  const { critEvents, backEvents, parryEvents, perfectEvents, doubleEvents } = value;
  const { endureEvents, multiHitEvents, frontEvents, perfectBlockEvents } = value;
  if (!isCount(skillCode) || typeof dot !== 'boolean') return null;
  if (!isCount(events) || events < 1 || !isCount(hits) || hits < events) return null;
  if (!isCount(damage) || !isCount(multiHitDamage) || multiHitDamage > damage) return null;
  if (!isCount(min) || !isCount(max) || min > max || max > damage) return null;
  if (!isCount(critEvents) || critEvents > events) return null;
  if (!isCount(backEvents) || backEvents > events) return null;
  if (!isCount(parryEvents) || parryEvents > events) return null;
  if (!isCount(perfectEvents) || perfectEvents > events) return null;
  if (!isCount(doubleEvents) || doubleEvents > events) return null;
  if (!isCount(endureEvents) || endureEvents > events) return null;
  if (!isCount(multiHitEvents) || multiHitEvents > events) return null;
  const totals: SkillTotals = {
    skillCode,
    dot,
    events,
    hits,
    damage,
    critEvents,
    backEvents,
    parryEvents,
    perfectEvents,
    doubleEvents,
    endureEvents,
    multiHitEvents,
    multiHitDamage,
    min,
    max,
  };
  if (frontEvents !== undefined) {
    if (!isCount(frontEvents) || frontEvents > events) return null;
    totals.frontEvents = frontEvents;
  }
  if (perfectBlockEvents !== undefined) {
    if (!isCount(perfectBlockEvents) || perfectBlockEvents > endureEvents) return null;
    totals.perfectBlockEvents = perfectBlockEvents;
  }
  return totals;
}

export function effectIntervals(value: unknown): EffectInterval[] | null {
  if (!Array.isArray(value) || value.length > COMBAT_DETAIL_LIMITS.buffsPerEntity) return null;
  const intervals: EffectInterval[] = [];
  for (const entry of value) {
    if (!isRecord(entry)) return null;
    const { code, startMs, endMs, self } = entry;
    if (!isCount(code) || !isCount(startMs) || typeof self !== 'boolean') return null;
    if (!isCountOrNull(endMs) || (endMs !== null && endMs < startMs)) return null;
    intervals.push({ code, startMs, endMs, self });
  }
  return intervals;
}

function damageTimeline(value: unknown): number[] | null {
  if (!Array.isArray(value) || value.length > COMBAT_DETAIL_LIMITS.timelineBuckets) return null;
  for (const damage of value) if (!isCount(damage)) return null;
  return value.slice();
}

function actorInspection(value: unknown): ActorInspection | null {
  if (!isRecord(value) || !isActorKey(value.key)) return null;
  const timing = value.skillTimingIncomplete;
  if (timing !== undefined && typeof timing !== 'boolean') return null;
  const skills = distinctSkills(value.skills, skillTotals);
  if (!skills) return null;
  const actor: ActorInspection = { key: value.key, skills };
  if (value.damageTaken !== undefined) {
    const taken = damageTaken(value.damageTaken);
    if (!taken) return null;
    actor.damageTaken = taken;
  }
  if (value.deaths !== undefined) {
    const died = deaths(value.deaths);
    if (!died) return null;
    actor.deaths = died;
  }
  return actor;
}

export function actorDetail(value: unknown): ActorDetail | null {
  const seen = actorInspection(value);
  if (!seen || !isRecord(value)) return null;
  const timeline = damageTimeline(value.timeline);
  const effects = timeline && effectIntervals(value.effects);
  if (!effects) return null;
  const actor: ActorDetail = { key: seen.key, skills: seen.skills, timeline, effects };
  if (value.healingSkills !== undefined) {
    const healing = healingSkills(value.healingSkills);
    if (!healing) return null;
    actor.healingSkills = healing;
  }
  if (seen.damageTaken) actor.damageTaken = seen.damageTaken;
  if (seen.deaths) actor.deaths = seen.deaths;
  if (value.skillActions !== undefined) {
    const actions = skillActions(value.skillActions);
    if (!actions) return null;
    actor.skillActions = actions;
  }
  if (value.skillTimingIncomplete !== undefined) {
    actor.skillTimingIncomplete = value.skillTimingIncomplete === true;
  }
  return actor;
}

function targetInspection(value: unknown, position: number): TargetInspection | null {
  if (!isRecord(value)) return null;
  const { key, templateCode, damage, hpMax, hpLast } = value;
  if (key !== targetKey(position) || !isCountOrNull(templateCode) || !isCount(damage)) return null;
  if (!isCountOrNull(hpMax) || !isCountOrNull(hpLast)) return null;
  if (hpMax === null ? hpLast !== null : hpLast === null || hpLast > hpMax) return null;
  return { key: targetKey(position), templateCode, damage, hpMax, hpLast };
}

export function targetDetail(value: unknown, position: number): TargetDetail | null {
  const seen = targetInspection(value, position);
  if (!seen || !isRecord(value)) return null;
  const { key, templateCode, damage, hpMax, hpLast } = seen;
  if (!Array.isArray(value.hp) || value.hp.length > COMBAT_DETAIL_LIMITS.hpSamples) return null;
  if (hpMax === null && value.hp.length > 0) return null;
  const hp = readings(value.hp, hpMax ?? 0);
  const effects = hp && effectIntervals(value.effects);
  return effects && { key, templateCode, damage, hpMax, hpLast, hp, effects };
}

function distinctActors<Actor extends { key: string }>(
  value: unknown,
  read: (value: unknown) => Actor | null,
): Map<string, Actor> | null {
  if (!Array.isArray(value) || value.length > COMBAT_DETAIL_LIMITS.actors) return null;
  const actors = new Map<string, Actor>();
  for (const entry of value) {
    const actor = read(entry);
    if (!actor || actors.has(actor.key)) return null;
    actors.set(actor.key, actor);
  }
  return actors;
}

/** The targets with their keys, or null when one is refused or took more than the one before it. */
function rankedTargets<Target extends { key: string; damage: number }>(
  value: unknown,
  read: (value: unknown, position: number) => Target | null,
): Map<string, Target> | null {
  if (!Array.isArray(value) || value.length > COMBAT_DETAIL_LIMITS.targets) return null;
  const targets = new Map<string, Target>();
  let most = Number.MAX_SAFE_INTEGER;
  for (const entry of value) {
    const target = read(entry, targets.size);
    if (!target || target.damage > most) return null;
    targets.set(target.key, target);
    most = target.damage;
  }
  return targets;
}

function focus(
  value: Record<string, unknown>,
  targets: ReadonlyMap<string, { damage: number }>,
): Focus | null {
  const first = targetKey(0);
  const primaryTargetKey = (targets.get(first)?.damage ?? 0) > 0 ? first : null;
  if (value.primaryTargetKey !== primaryTargetKey) return null;
  const current = value.currentTargetKey ?? null;
  if (current === null) return { primaryTargetKey, currentTargetKey: null };
  if (typeof current !== 'string' || !targets.has(current)) return null;
  return { primaryTargetKey, currentTargetKey: current };
}

function truncations(value: unknown): Truncation[] | null {
  if (!Array.isArray(value) || value.length > TRUNCATIONS.length) return null;
  const words = new Set<Truncation>();
  for (const word of value) {
    if (!TRUNCATIONS.includes(word) || words.has(word)) return null;
    words.add(word);
  }
  return [...words];
}

export function combatDetail(value: unknown): CombatDetail | null {
  if (!isRecord(value) || value.version !== 1) return null;
  const { hitFlags } = value;
  if (hitFlags !== undefined && hitFlags !== 'plotter') return null;
  const truncated = truncations(value.truncated);
  const actors = truncated && distinctActors(value.actors, actorDetail);
  const targets = actors && rankedTargets(value.targets, targetDetail);
  const focused = targets && focus(value, targets);
  if (!focused) return null;
  const detail: CombatDetail = {
    version: 1,
    actors: [...actors.values()],
    targets: [...targets.values()],
    primaryTargetKey: focused.primaryTargetKey,
    currentTargetKey: focused.currentTargetKey,
    truncated,
  };
  if (hitFlags) detail.hitFlags = hitFlags;
  if (value.experimental !== undefined) {
    const experimental = experimentalCombat(value.experimental);
    if (!experimental) return null;
    detail.experimental = experimental;
  }
  if (value.replay !== undefined) {
    const replay = replayDetail(value.replay, actors, targets);
    if (replay) detail.replay = replay;
  }
  return detail;
}

export function detailInspection(detail: CombatDetail): CombatInspection {
  const { actors, ...rest } = combatOutline(detail);
  const { actors: detailed } = detail;
  return { ...rest, actors: actors.map((actor, i) => ({ ...actor, skills: detailed[i]!.skills })) };
}

export function combatOutline(seen: CombatDetail | CombatInspection): CombatOutline {
  const { actors, targets, primaryTargetKey, currentTargetKey } = seen;
  return {
    actors: actors.map(({ key, damageTaken, deaths }) => ({
      key,
      ...(damageTaken && { damageTaken }),
      ...(deaths && { deaths }),
    })),
    targets: targets.map(({ key, templateCode, damage, hpMax, hpLast }) => ({
      key,
      templateCode,
      damage,
      hpMax,
      hpLast,
    })),
    primaryTargetKey,
    currentTargetKey,
  };
}

export function combatInspection(value: unknown): CombatInspection | null {
  if (!isRecord(value)) return null;
  const actors = distinctActors(value.actors, actorInspection);
  const targets = actors && rankedTargets(value.targets, targetInspection);
  const focused = targets && focus(value, targets);
  if (!focused) return null;
  return {
    actors: [...actors.values()],
    targets: [...targets.values()],
    primaryTargetKey: focused.primaryTargetKey,
    currentTargetKey: focused.currentTargetKey,
  };
}
