import type { CombatDetail } from '@/shared/fights/aion2-combat-detail';
import type { MeterFight } from '@/shared/fights/aion2-fight-entries';
import { measureRanking } from '../meter/ranking/party-ranking';

export interface FightActor {
  key: string;
  name: string;
  classId: string | null;
}

/** The row or label that says who a player of a fight's detail is. */
export function fightIdentity(
  { members, actorLabels = [] }: Pick<MeterFight, 'members' | 'actorLabels'>,
  actorKey: string,
) {
  return (
    members.find(({ key }) => key === actorKey) ??
    actorLabels.find(({ key }) => key === actorKey) ??
    (actorKey === 'own' ? members.find(({ own }) => own) : undefined)
  );
}

/** The players of a fight's detail by name. */
export function fightActors(
  fight: Pick<MeterFight, 'members' | 'actorLabels'>,
  { actors }: Pick<CombatDetail, 'actors'>,
): FightActor[] {
  return actors.map(({ key }) => {
    const { name, classId } = fightIdentity(fight, key) ?? {};
    return { key, name: name ?? 'Unknown player', classId: classId ?? null };
  });
}

/** Whose healing to show first. */
export function topHealer(
  { members }: Pick<MeterFight, 'members'>,
  { actors }: Pick<CombatDetail, 'actors'>,
): string | null {
  const healers = new Set(
    actors.filter((actor) => actor.healingSkills?.length).map(({ key }) => key),
  );
  const top = measureRanking(members, 'healing').find(({ key }) => healers.has(key));
  return top?.healing ? top.key : null;
}
