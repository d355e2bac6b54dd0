import { useState } from 'react';
import type { AddonSavedSnapshot } from '@/shared/addon/addon-snapshot';
import type { EligibleRecipient, LootCopy, LootScope } from '../../backend/functions/managed-loot';
import { managedLootContext, type RollProposal, rollProposal } from './loot-exchange-lines';
import type { SavedResult } from './managed-loot';
import { recipientId, suggestedRecipient } from './suggested-recipient';

export interface RollExchangeOptions {
  scope: LootScope;
  copy: LootCopy;
  raidToken: string;
  /** What the addon's result has to be about. */
  context: string;
  savedResult: SavedResult;
  snapshot: AddonSavedSnapshot | null;
}

/** A result of the addon that the officer looks at. */
interface Review {
  proposal: RollProposal;
  /** Then the save may still come to disagree with it. */
  fromSave: boolean;
}

export type RollExchange = ReturnType<typeof useRollExchange>;

/** What the addon says of a roll, and whom the officer picks by it or instead. */
export function useRollExchange(
  { scope, copy, raidToken, context, savedResult, snapshot }: RollExchangeOptions,
  recipients: EligibleRecipient[] | undefined,
) {
  const savedProposal = savedResult === 'conflict' ? null : savedResult;
  const [review, setReview] = useState<Review | null>(
    savedProposal && { proposal: savedProposal, fromSave: true },
  );
  // Undefined until the officer chose or typed something; before that, the suggestion counts.
  const [manualChoice, setManualChoice] = useState<string | null>();
  const [manualQuery, setManualQuery] = useState<string>();
  const [pasted, setPasted] = useState('');
  const [pasting, setPasting] = useState(false);
  const [reading, setReading] = useState(false);
  const [copied, setCopied] = useState(false);
  const [clipboardFailure, setClipboardFailure] = useState<string | null>(null);
  const [proposalFailure, setProposalFailure] = useState<string | null>(null);

  const proposal = review?.proposal ?? null;
  const noWinner = proposal?.kind === 'no_winner';
  const disputed = savedResult === 'conflict' && !!review?.fromSave;
  const suggestion =
    proposal?.kind === 'winner' && recipients && !disputed
      ? suggestedRecipient(proposal.name, recipients, snapshot?.db?.character)
      : undefined;
  const choice =
    manualChoice === undefined ? ((suggestion && recipientId(suggestion)) ?? null) : manualChoice;
  const winner = recipients?.find((recipient) => recipientId(recipient) === choice);

  function startOver(next: Review | null) {
    setReview(next);
    setManualChoice(next ? undefined : null);
    setManualQuery(next ? undefined : '');
    setPasted('');
    setProposalFailure(null);
  }

  function reviewText(text: string) {
    const found = rollProposal(text, context);
    if (found) startOver({ proposal: found, fromSave: false });
    else {
      setProposalFailure(
        text ? "Proposal doesn't match this roll." : "Copy this roll's result from WoW first.",
      );
    }
  }

  async function copyContext() {
    setClipboardFailure(null);
    try {
      const line = await managedLootContext(raidToken, scope.expectedEpoch, copy);
      await navigator.clipboard.writeText(line);
      setCopied(true);
    } catch {
      setCopied(false);
      setClipboardFailure("Couldn't copy rehearsal context.");
    }
  }

  async function readCopiedResult() {
    setReading(true);
    setProposalFailure(null);
    try {
      reviewText(await window.bvVantor.readLootClipboard());
    } catch {
      setProposalFailure("Couldn't read the clipboard. Paste the result instead.");
    } finally {
      setReading(false);
    }
  }

  function editPasted(text: string) {
    startOver(null);
    setPasted(text);
  }

  return {
    savedProposal,
    proposal,
    noWinner,
    disputed,
    choice,
    winner,
    search: manualQuery ?? suggestion?.name ?? '',
    pasted,
    pasting,
    reading,
    copied,
    clipboardFailure,
    proposalFailure,
    copyContext,
    readCopiedResult,
    reviewText,
    editPasted,
    togglePasting: () => setPasting(!pasting),
    reviewSaved: () => startOver(savedProposal && { proposal: savedProposal, fromSave: true }),
    pickManually: () => startOver(null),
    searchFor(text: string, typed: boolean) {
      setManualQuery(text);
      if (typed) setManualChoice(null);
    },
    pick(id: string | null) {
      if (disputed) setReview(null);
      setManualChoice(id);
    },
    clearFailures() {
      setClipboardFailure(null);
      setProposalFailure(null);
    },
  };
}
