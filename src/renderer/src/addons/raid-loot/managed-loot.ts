import { rosterNameKey } from '@/lib/backend-shared/rosterName';
import { list, named, text } from '@/shared/readers';
import type { LootCopy } from '../../backend/functions/managed-loot';
import { type RollProposal, rollProposal } from './loot-exchange-lines';

export function itemName({ itemName: name, itemId }: LootCopy): string {
  return name ?? `Item ${itemId}`;
}

export type SavedResult = RollProposal | 'conflict' | null;

function agree(one: RollProposal, other: RollProposal) {
  if (one.kind !== 'winner' || other.kind !== 'winner') return one.kind === other.kind;
  return rosterNameKey(one.name) === rosterNameKey(other.name);
}

const savedLines = named('saved roll results', list(text));

/** The newest result that the game saved for a roll, unless an older one says something else. */
export function matchingSavedResult(lines: unknown, context: string | null): SavedResult {
  if (context === null) return null;
  const [newest, ...older] = savedLines(lines)
    .toReversed()
    .flatMap((line) => rollProposal(line, context) ?? []);
  if (!newest) return null;
  return older.every((proposal) => agree(newest, proposal)) ? newest : 'conflict';
}
