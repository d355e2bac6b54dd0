import {
  type CombatInterval,
  intervalStatistics,
  observedSeconds,
} from '@/lib/aion2-combat/intervals';
import type { CombatDetail } from '@/shared/fights/aion2-combat-detail';
import type { MeterFight, MeterRow } from '@/shared/fights/aion2-fight-entries';
import { measureRanking } from '../meter/ranking/party-ranking';

export function coversFight(
  detail: Pick<CombatDetail, 'actors' | 'experimental'>,
  { start, end }: CombatInterval,
) {
  return start <= 0 && end >= observedSeconds(detail);
}

/** A fight's ranking as it stood in a part of the fight. */
export function windowRanking(
  { members }: Pick<MeterFight, 'members'>,
  detail: CombatDetail,
  interval?: CombatInterval | null,
): MeterRow[] {
  if (!interval || coversFight(detail, interval)) return members;
  const { actors } = intervalStatistics(detail, interval);
  const figures = new Map(actors.map(({ key, ...figure }) => [key, figure]));
  const unseen = { damage: null, dps: null, share: null };
  return measureRanking(
    members.map((member) => ({ ...member, ...(figures.get(member.key) ?? unseen) })),
    'damage',
  );
}
