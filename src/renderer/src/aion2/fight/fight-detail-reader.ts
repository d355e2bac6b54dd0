import { experimentalCombatLabels } from '@/components/aion2-damage-meter/experimental-combat-labels';
import { experimentalCombat } from '@/lib/aion2-combat/experimental';
import type { FightDeath } from '@/lib/aion2-combat/fight-deaths';
import { labeledTarget } from '@/lib/aion2-combat/fight-subjects';
import type { HealingSkillTotals } from '@/lib/aion2-combat/healing';
import { isMemberKey } from '@/lib/aion2-combat/keys';
import { replayDetail } from '@/lib/aion2-combat/replay';
import { skillActions } from '@/lib/aion2-combat/skill-actions';
import { damageTaken, deaths } from '@/lib/aion2-combat/survival';
import type { CombatCatalog } from '@/shared/aion2-combat-catalog';
import {
  type ActorDetail,
  type CombatDetail,
  type EffectInterval,
  type SkillTotals,
  type TargetDetail,
  TRUNCATIONS,
  type Truncation,
} from '@/shared/aion2-combat-detail';
import { cleanList, isCount, isCountOrNull, isRecord } from '@/shared/value-rules';
import { localeNumber } from '../../ui/locale';
import { skillLabel, targetLabel } from '../meter/combat-labels';
import { combatTime } from '../meter/combat-time';

export type { CombatDetail };
export { labeledTarget };

type Fields = Record<string, unknown>;

/** The fields by their names, or null when one of them is no count. */
function counts<Name extends string>(value: Fields, names: readonly Name[]) {
  if (!names.every((name) => isCount(value[name]))) return null;
  return Object.fromEntries(names.map((name) => [name, value[name]])) as Record<Name, number>;
}

function list<Entry>(value: unknown, read: (entry: unknown) => Entry | null) {
  return cleanList(value, Number.POSITIVE_INFINITY, read);
}

const count = (value: unknown) => (isCount(value) ? value : null);

/** What `read` makes of an optional field, to be spread into its record; null when it is refused. */
function optional<Name extends string, Value>(
  value: Fields,
  name: Name,
  read: (field: unknown) => Value | null,
): { [Field in Name]?: Value } | null {
  if (value[name] === undefined) return {};
  const field = read(value[name]);
  return field === null ? null : ({ [name]: field } as { [Field in Name]?: Value });
}

const SKILL_AMOUNTS = [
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
  'min',
  'max',
] as const;

export function skillTotals(value: unknown): SkillTotals | null {
  if (!isRecord(value)) return null;
  const { skillCode, dot } = value;
  const amounts = counts(value, SKILL_AMOUNTS);
  const front = optional(value, 'frontEvents', count);
  const blocked = optional(value, 'perfectBlockEvents', count);
  if (!isCount(skillCode) || typeof dot !== 'boolean' || !amounts || !front || !blocked)
    return null;
  return { skillCode, dot, ...amounts, ...front, ...blocked };
}

export function healingSkillTotals(value: unknown): HealingSkillTotals | null {
  if (!isRecord(value)) return null;
  const { skillCode, dot } = value;
  const amounts = counts(value, ['events', 'amount', 'min', 'max']);
  if (!isCount(skillCode) || typeof dot !== 'boolean' || !amounts) return null;
  return { skillCode, dot, ...amounts };
}

export function effectInterval(value: unknown): EffectInterval | null {
  if (!isRecord(value)) return null;
  const { code, startMs, endMs, self } = value;
  if (!isCount(code) || !isCount(startMs) || typeof self !== 'boolean') return null;
  if (!isCountOrNull(endMs) || (endMs !== null && endMs < startMs)) return null;
  return { code, startMs, endMs, self };
}

export function actorDetail(value: unknown): ActorDetail | null {
  if (!isRecord(value) || !isMemberKey(value.key)) return null;
  const skills = list(value.skills, skillTotals);
  const timeline = list(value.timeline, count);
  const effects = list(value.effects ?? [], effectInterval);
  const healing = optional(value, 'healingSkills', (field) => list(field, healingSkillTotals));
  const taken = optional(value, 'damageTaken', damageTaken);
  const died = optional(value, 'deaths', deaths);
  const actions = optional(value, 'skillActions', skillActions);
  const timing = optional(value, 'skillTimingIncomplete', (field) =>
    typeof field === 'boolean' ? field : null,
  );
  if (!skills || !timeline || !effects || !healing || !taken || !died || !actions || !timing) {
    return null;
  }
  return {
    key: value.key,
    skills,
    timeline,
    effects,
    ...healing,
    ...taken,
    ...died,
    ...actions,
    ...timing,
  };
}

export function targetDetail(value: unknown): TargetDetail | null {
  if (!isRecord(value) || !isMemberKey(value.key) || !isCount(value.damage)) return null;
  const { key, damage, templateCode = null, hpMax = null, hpLast = null } = value;
  if (!isCountOrNull(templateCode) || !isCountOrNull(hpMax) || !isCountOrNull(hpLast)) return null;
  const hp = list(value.hp ?? [], (sample): [number, number] | null => {
    const [atMs, health, ...rest] = Array.isArray(sample) ? sample : [];
    return isCount(atMs) && isCount(health) && rest.length === 0 ? [atMs, health] : null;
  });
  const effects = list(value.effects ?? [], effectInterval);
  return hp && effects && { key, templateCode, damage, hpMax, hpLast, hp, effects };
}

function truncation(value: unknown) {
  return TRUNCATIONS.find((name) => name === value) ?? null;
}

function isKeyOrNull(value: unknown) {
  return value === null || isMemberKey(value);
}

/**
 * The detail of a fight that reached a page. What its figures have to do with one another was
 * checked where the fight was saved.
 */
export function combatDetail(snapshot: unknown): CombatDetail | null {
  if (!isRecord(snapshot) || !isRecord(snapshot.detail)) return null;
  const { detail } = snapshot;
  const { version, hitFlags, primaryTargetKey, currentTargetKey = null } = detail;
  if (version !== 1 || (hitFlags !== undefined && hitFlags !== 'plotter')) return null;
  if (!isKeyOrNull(primaryTargetKey) || !isKeyOrNull(currentTargetKey)) return null;
  const actors = list(detail.actors, actorDetail);
  const targets = list(detail.targets ?? [], targetDetail);
  const truncated = list(detail.truncated ?? [], truncation);
  const experimental = optional(detail, 'experimental', experimentalCombat);
  if (!actors || !targets || !truncated || !experimental) return null;
  const keys = (entries: { key: string }[]) => new Set(entries.map(({ key }) => key));
  return {
    version,
    actors,
    targets,
    primaryTargetKey,
    currentTargetKey,
    truncated,
    ...(hitFlags && { hitFlags }),
    ...experimental,
    ...optional(detail, 'replay', (replay) => replayDetail(replay, keys(actors), keys(targets))),
  };
}

type Targets<Target> = Pick<CombatDetail, 'primaryTargetKey' | 'currentTargetKey'> & {
  targets: readonly Target[];
};

/** The target that the fight is on now. */
export function currentTarget<Target extends { key: string; templateCode: number | null }>(
  detail: Targets<Target>,
  catalog: CombatCatalog | null = null,
): Target | null {
  const current = detail.targets.find(({ key }) => key === detail.currentTargetKey);
  return current ?? labeledTarget(detail, catalog);
}

export function targetHealth({ hpMax: max, hpLast: last }: Pick<TargetDetail, 'hpMax' | 'hpLast'>) {
  if (!max || last === null) return null;
  return { last, max, percent: Math.min(Math.round((last * 100) / max), 100) };
}

export function deathDescription(death: Omit<FightDeath, 'key'>, catalog: CombatCatalog | null) {
  const { atMs, reviveAtMs, lastHit, downMs } = death;
  const down =
    reviveAtMs === null
      ? 'not revived before the fight ended'
      : `down for ${Math.round(downMs / 1000)} s`;
  if (!lastHit) return `died at ${combatTime(atMs)}, ${down}`;
  const { skillCode, source, amount } = lastHit;
  const from =
    source.templateCode === null
      ? `${experimentalCombatLabels[source.kind]} · ${source.key}`
      : targetLabel(catalog, source).name;
  const skill = skillLabel(catalog, skillCode).name;
  return `died at ${combatTime(atMs)} · Last hit: ${skill} from ${from}, ${localeNumber(amount)}, ${down}`;
}

/** What a player healed with, by skill. */
export function healingRows({ healingSkills = [] }: ActorDetail, spanMs: number) {
  const total = healingSkills.reduce((sum, { amount }) => sum + amount, 0);
  const rate = (amount: number) => (spanMs > 0 ? (amount * 1000) / spanMs : null);
  return {
    total,
    hps: rate(total),
    rows: healingSkills.map((skill) => ({
      ...skill,
      hps: rate(skill.amount),
      share: total > 0 ? (skill.amount * 100) / total : 0,
    })),
  };
}

export const TRUNCATION_LABELS: Record<Truncation, string> = {
  skills: 'skills',
  skillActions: 'cast timing',
  timeline: 'timeline',
  buffs: 'effects',
  targets: 'targets',
  hp: 'HP samples',
  actors: 'players',
  deaths: 'deaths',
  replay: 'replay positions',
};

/** What the capture left out of a fight's detail; null when that is nothing. */
export function truncationNotice({ truncated }: Pick<CombatDetail, 'truncated'>) {
  if (truncated.length === 0) return null;
  const names = [...new Set(truncated)].map((name) => TRUNCATION_LABELS[name]);
  return `Cut to stay small: ${names.join(', ')}.`;
}
