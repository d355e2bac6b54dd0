import type { MeterFight } from '@/shared/fights/aion2-fight-entries';

function ownClass({ members }: MeterFight) {
  return members.find(({ key, own }) => own || key === 'own')?.classId ?? null;
}

/** The fights against the same target that it makes sense to hold this one against. */
export function comparableFights(current: MeterFight, fights: readonly MeterFight[]): MeterFight[] {
  if (current.live || current.targetCode === null) return [];
  const classId = current.scope === 'own' ? ownClass(current) : null;
  return fights.filter(
    (fight) =>
      !fight.live &&
      fight.sourceKey !== current.sourceKey &&
      fight.targetCode === current.targetCode &&
      fight.scope === current.scope &&
      (classId === null || ownClass(fight) === classId),
  );
}

export function highestDpsFight(fights: readonly MeterFight[]): MeterFight | null {
  return fights.reduce<MeterFight | null>(
    (best, fight) => ((fight.dps ?? -1) > (best?.dps ?? -1) ? fight : best),
    null,
  );
}
