import { fightDeaths, survival } from '@/lib/aion2-combat/fight-deaths';
import type { MeterFight } from '@/shared/fights/aion2-fight-entries';
import { fightIdentity } from '../history/fight-actors';

/** Who a player of a fight's detail is. */
export function fightPlayer(fight: Pick<MeterFight, 'members' | 'actorLabels'>, actorKey: string) {
  const known = fightIdentity(fight, actorKey);
  return {
    name: known?.name ?? 'Unknown player',
    classId: known?.classId ?? null,
    own: known?.own ?? false,
    combatPower: (known && 'combatPower' in known && known.combatPower) || null,
  };
}

/** The deaths that were seen; null when nobody's health was read. */
export function deathCount({ detail, durationMs }: Pick<MeterFight, 'detail' | 'durationMs'>) {
  if (!detail || survival(detail).healthRead === 0) return null;
  return fightDeaths(detail, durationMs).length;
}
