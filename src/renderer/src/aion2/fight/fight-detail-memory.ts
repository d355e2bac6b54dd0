import { useState } from 'react';
import type { FightSelection, MeterFight } from '@/shared/fights/aion2-fight-entries';

/** Something that was chosen for one fight. */
export interface FightMemory<Choice> extends FightSelection {
  choice: Choice;
}

export function remembered<Choice>(
  { sourceKey, scope, startedAt }: FightSelection,
  choice: Choice,
): FightMemory<Choice> {
  return { sourceKey, scope, startedAt, choice };
}

/** What was chosen for this fight, also while it was still running. */
function recalled<Choice>(
  memory: FightMemory<Choice> | null,
  { sourceKey, scope, startedAt }: FightSelection,
): Choice | null {
  if (!memory || memory.scope !== scope || memory.startedAt !== startedAt) return null;
  return memory.sourceKey === sourceKey || memory.sourceKey === 'live' ? memory.choice : null;
}

/** A choice that belongs to the fight it was made for; one for another fight takes its place. */
export function useFightMemory<Choice>(fight: MeterFight, first: Choice | null = null) {
  const [memory, setMemory] = useState(() => first && remembered(fight, first));
  const set = (choice: Choice | null) => setMemory(choice && remembered(fight, choice));
  return [recalled(memory, fight), set] as const;
}
