import { makeFunctionReference } from 'convex/server';
import { rosterNameKey } from '@/lib/backend-shared/rosterName';
import { type RolledCopy, type RollProposal, rollProposal } from './loot-exchange-lines';
import type { RollPhase } from './loot-visuals';

export type LootOutcome =
  | { phase: 'active' }
  | {
      phase: 'unsettled';
      kind: 'recipient_selected' | 'no_winner';
      participantId?: string | null;
    }
  | { phase: 'settled'; participantId?: string | null }
  | { phase: 'terminal'; disposition: string; participantId?: string | null };

/** One dropped copy of an item, and what was decided about it. */
export interface LootCopy extends RolledCopy {
  itemName?: string | null;
  itemIcon?: string | null;
  itemRarityColor?: string | null;
  recipient?: { name: string; realm?: string | null } | null;
  outcome: LootOutcome;
}

/** The state of a copy that a decision is made about. The backend refuses it for any other. */
export type LootScope = {
  guildId: string;
  characterId: string;
  sessionId: string;
  copyId: string;
  expectedVersion: number;
  expectedEpoch: number;
};

export type OpenRollRecipient =
  | { kind: 'character'; characterId: string }
  | { kind: 'guest'; guestSlotId: string; guestUpdatedAt: number };

export type DecisionCommand =
  | { kind: 'selectRecipient'; participantId: string }
  | { kind: 'confirmOpenRollRecipient'; recipient: OpenRollRecipient }
  | { kind: 'noWinner' }
  | { kind: 'close'; disposition: 'no_recipient' }
  | { kind: 'reroll'; rollPhase: RollPhase }
  | { kind: 'deliver' }
  | { kind: 'reverseDelivery'; reason: string };

export type Decision = LootScope & {
  revision: number;
  operationId: string;
  command: DecisionCommand;
};

export const decide = makeFunctionReference<'mutation', Decision>(
  'raidReservations/managedLoot:decide',
);

/** A decision that wasn't sent before. */
export function newDecision(
  scope: LootScope,
  { revision }: LootCopy,
  command: DecisionCommand,
  operationId: string = crypto.randomUUID(),
): Decision {
  return { ...scope, revision, operationId, command };
}

interface DecisionsPage {
  page: LootCopy[];
  isDone: boolean;
  continueCursor: string;
  /** The officer who decides, and for how many takeovers. */
  control?: { characterId: string; epoch: number } | null;
  proposalRaidToken?: string | null;
  revision?: number | null;
  canReverseDelivery: boolean;
}

export const decisions = makeFunctionReference<
  'query',
  {
    guildId: string;
    characterId: string;
    sessionId: string;
    paginationOpts: { cursor: string | null; numItems: number };
  },
  DecisionsPage
>('raidReservations/managedLoot:decisions');

export function itemName({ itemName: name, itemId }: LootCopy): string {
  return name ?? `Item ${itemId}`;
}

export type SavedResult = RollProposal | 'conflict' | null;

function agree(one: RollProposal, other: RollProposal) {
  if (one.kind !== 'winner' || other.kind !== 'winner') return one.kind === other.kind;
  return rosterNameKey(one.name) === rosterNameKey(other.name);
}

/** The newest result that the game saved for a roll, unless an older one says something else. */
export function matchingSavedResult(lines: unknown, context: string | null): SavedResult {
  if (context === null || !Array.isArray(lines)) return null;
  const [newest, ...older] = lines
    .toReversed()
    .flatMap((line) => (typeof line === 'string' && rollProposal(line, context)) || []);
  if (!newest) return null;
  return older.every((proposal) => agree(newest, proposal)) ? newest : 'conflict';
}
