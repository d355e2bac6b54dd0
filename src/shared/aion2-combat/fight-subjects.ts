import type { CombatCatalog } from '@/shared/fights/aion2-combat-catalog';
import type { CombatDetail } from '@/shared/fights/aion2-combat-detail';

/** A row of a fight's ranking, as far as the choice of a player goes by it. */
interface RankedMember {
  key: string;
  damage: number | null;
  own?: boolean;
}

export function primaryTarget<Target extends { key: string }>(detail: {
  targets: readonly Target[];
  primaryTargetKey: string | null;
}): Target | null {
  const { targets, primaryTargetKey } = detail;
  return targets.find((target) => target.key === primaryTargetKey) ?? targets[0] ?? null;
}

/** The target that a fight is named after: one with a name, a boss before others. */
export function labeledTarget<Target extends { key: string; templateCode: number | null }>(
  detail: { targets: readonly Target[]; primaryTargetKey: string | null },
  catalog: CombatCatalog | null = null,
): Target | null {
  const primary = primaryTarget(detail);
  if (!primary || primary.templateCode !== null) return primary;
  const named = detail.targets.filter((target) => target.templateCode !== null);
  return named.find((target) => catalog?.npcs[target.templateCode!]?.boss) ?? named[0] ?? primary;
}

/** The player that a fight's detail opens on: the own character, else the strongest. */
export function defaultActorKey(
  { actors }: Pick<CombatDetail, 'actors'>,
  members: readonly RankedMember[],
): string | null {
  const known = members.filter((member) => actors.some((actor) => actor.key === member.key));
  const strongest = () =>
    known.toSorted((one, other) => (other.damage ?? -1) - (one.damage ?? -1))[0];
  const shown = known.find((member) => member.own) ?? strongest() ?? actors[0];
  return shown?.key ?? null;
}
