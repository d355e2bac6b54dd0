import type { QueryContext } from './define';
import { type Quest, questCompletions } from './world/quests';

/** What is done of a quest in a period, by the character or, of a buy order, by everybody. */
export function progressOf(
  ctx: Pick<QueryContext, 'table'>,
  quest: Quest,
  characterId: string,
  period: number,
) {
  const counted = ctx
    .table(questCompletions)
    .where({ questId: quest.id, period })
    .filter((row) => row.status !== 'rejected');
  const own = counted.filter((row) => row.characterId === characterId);
  const taken = quest.type === 'buy_order' ? counted.length : own.length;
  const isOpen =
    quest.type === 'guild_coop'
      ? quest.goals.some(({ currentValue, targetValue }) => currentValue < targetValue)
      : taken < quest.maxCompletions;
  return { own, taken, isOpen };
}
