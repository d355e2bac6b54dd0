import type { FightDeath } from '@/lib/aion2-combat/fight-deaths';
import { labeledTarget } from '@/shared/aion2-combat/fight-subjects';
import type { CombatCatalog } from '@/shared/fights/aion2-combat-catalog';
import type {
  ActorDetail,
  CombatDetail,
  TargetDetail,
  Truncation,
} from '@/shared/fights/aion2-combat-detail';
import { localeNumber } from '../../ui/locale';
import { experimentalCombatLabels } from '../analysis/experimental-combat-labels';
import { skillLabel, targetLabel } from '../meter/combat-labels';
import { combatTime } from '../meter/frames/combat-time';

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

export function deathDescription(
  death: Omit<FightDeath, 'key'>,
  catalog: CombatCatalog | null,
  live = false,
) {
  const { atMs, reviveAtMs, lastHit, downMs } = death;
  const down =
    reviveAtMs === null && !live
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

const TRUNCATION_LABELS: Record<Truncation, string> = {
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
