import { useState } from 'react';
import { type MeterFight, namedFight } from '@/shared/fights/aion2-fight-entries';

/**
 * A choice that belongs to the fight it was made for, also when that was still running; one for
 * another fight takes its place.
 */
export function useFightMemory<Choice>(fight: MeterFight, first: Choice | null = null) {
  const { sourceKey, scope, startedAt } = fight;
  const remembered = (choice: Choice | null) => ({ sourceKey, scope, startedAt, choice });
  const [memory, setMemory] = useState(() => remembered(first));
  const choice = namedFight([fight], memory) ? memory.choice : null;
  return [choice, (next: Choice | null) => setMemory(remembered(next))] as const;
}
