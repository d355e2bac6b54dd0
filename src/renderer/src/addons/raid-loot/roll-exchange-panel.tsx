import { Check, Copy, Info } from 'lucide-react';
import type { AddonSavedSnapshot } from '@/shared/addon/addon-snapshot';
import { Failure } from '../../ui/failure';
import { Button } from '../../ui/flat/button';
import {
  InputGroup,
  InputGroupAddon,
  InputGroupButton,
  InputGroupInput,
} from '../../ui/raised/input-group';
import { PROPOSAL_MAX_BYTES, type RollProposal } from './loot-exchange-lines';
import type { SavedResult } from './managed-loot';
import type { RollExchange } from './use-roll-exchange';

function sameProposal(one: RollProposal | null, other: RollProposal | null) {
  return JSON.stringify(one) === JSON.stringify(other);
}

interface RollExchangePanelProps {
  exchange: RollExchange;
  savedResult: SavedResult;
  snapshot: AddonSavedSnapshot | null;
  snapshotError: string | null;
  /** Only who was staged for the roll may win it. */
  restricted: boolean;
  staged: boolean;
  locked: boolean;
}

/** Hands a roll to the addon in the game, and takes its result back. */
export function RollExchangePanel({
  exchange,
  savedResult,
  snapshot,
  snapshotError,
  restricted,
  staged,
  locked,
}: RollExchangePanelProps) {
  const { savedProposal, proposal, noWinner, disputed, pasted, pasting, reading, copied } =
    exchange;
  const { clipboardFailure, proposalFailure } = exchange;
  const unreadable = snapshotError !== null || (snapshot?.found && !snapshot.db);
  const saveMessage =
    (unreadable && "Couldn't read the WoW save.") ||
    (snapshot && !snapshot.found
      ? 'No WoW save found. Check your WoW folder in Addon settings.'
      : 'Saved results appear after /bv sync.');
  return (
    <div className="flex flex-col gap-2.5">
      <div className="flex min-h-8 items-center justify-between gap-3">
        <h3 className="font-semibold text-xs">Raid loot in WoW</h3>
        {!restricted && (
          <Button
            size="sm"
            variant={copied ? 'ghost' : 'outline'}
            disabled={locked}
            onClick={exchange.copyContext}
          >
            {copied ? (
              <Check aria-hidden className="size-3.5 text-success" />
            ) : (
              <Copy aria-hidden className="size-3.5" />
            )}
            {copied ? 'Copied · Copy again' : 'Copy context'}
          </Button>
        )}
      </div>
      {restricted && !savedProposal && !proposal && (
        <p className="text-muted text-xs">
          {staged
            ? 'Use /bv sync in WoW to load the eligible roster.'
            : 'Once this roll is staged, use /bv sync in WoW.'}
        </p>
      )}
      <Failure className="text-xs">{clipboardFailure}</Failure>
      <div className="flex flex-wrap items-center gap-1.5">
        <Button size="sm" disabled={locked} onClick={exchange.readCopiedResult}>
          {reading ? 'Reading…' : 'Read copied result'}
        </Button>
        {savedProposal && !sameProposal(savedProposal, proposal) && (
          <Button size="sm" disabled={locked} onClick={exchange.reviewSaved}>
            Review WoW result
          </Button>
        )}
        <Button
          size="sm"
          variant="ghost"
          disabled={locked}
          aria-expanded={pasting}
          onClick={exchange.togglePasting}
        >
          Paste code
        </Button>
      </div>
      {savedResult === 'conflict' && (
        <p role="alert" className="text-warning text-xs">
          WoW saved different outcomes for this roll. Check who won before confirming.
        </p>
      )}
      {savedResult === null && copied && !proposal && (
        <p className="text-muted text-xs">{saveMessage}</p>
      )}
      {pasting && (
        <InputGroup>
          <InputGroupInput
            aria-label="Addon proposal"
            aria-invalid={proposalFailure !== null}
            placeholder="Paste addon proposal…"
            maxLength={PROPOSAL_MAX_BYTES}
            disabled={locked}
            value={pasted}
            onChange={(event) => exchange.editPasted(event.currentTarget.value)}
          />
          <InputGroupAddon align="inline-end">
            <InputGroupButton
              variant="outline"
              disabled={locked || pasted.trim() === ''}
              onClick={() => exchange.reviewText(pasted)}
            >
              Review
            </InputGroupButton>
          </InputGroupAddon>
        </InputGroup>
      )}
      <Failure className="text-xs">{proposalFailure}</Failure>
      {proposal && (
        <div className="flex min-h-8 items-center gap-2 text-xs">
          <Info aria-hidden className="size-3.5 shrink-0 text-info" />
          <span className="min-w-0 flex-1 break-words">
            {proposal.kind === 'winner'
              ? `Addon pick: ${proposal.name}`
              : 'Addon proposed no winner.'}
          </span>
          {(noWinner || disputed) && (
            <Button size="sm" variant="ghost" disabled={locked} onClick={exchange.pickManually}>
              Pick manually
            </Button>
          )}
        </div>
      )}
    </div>
  );
}
