import { useConvex } from 'convex/react';
import { makeFunctionReference } from 'convex/server';
import { Check, Copy, Info } from 'lucide-react';
import { useState } from 'react';
import {
  Combobox,
  ComboboxContent,
  ComboboxEmpty,
  ComboboxInput,
  ComboboxItem,
  ComboboxList,
} from '@/components/ui/combobox';
import { Input } from '@/components/ui/input';
import {
  InputGroup,
  InputGroupAddon,
  InputGroupButton,
  InputGroupInput,
} from '@/components/ui/input-group';
import { useLiveQuery } from '@/hooks/use-live-query';
import type { AddonSavedSnapshot } from '@/shared/addon/addon-snapshot';
import { Button } from '../../ui/button';
import { LootDecisionActions } from './loot-decision-actions';
import {
  managedLootContext,
  PROPOSAL_MAX_BYTES,
  type RollProposal,
  rollProposal,
} from './loot-exchange-lines';
import {
  type Decision,
  type DecisionCommand,
  decide,
  itemName,
  type LootCopy,
  type LootScope,
  newDecision,
  type SavedResult,
} from './managed-loot';
import { type EligibleRecipient, recipientId, suggestedRecipient } from './suggested-recipient';
import { lootError, useLootOperation } from './use-loot-operation';

const reservedRollRecipients = makeFunctionReference<'query', LootScope, EligibleRecipient[]>(
  'raidReservations/managedLoot:reservedRollRecipients',
);

const openRollRecipients = makeFunctionReference<'query', LootScope, EligibleRecipient[]>(
  'raidReservations/managedLoot:openRollRecipients',
);

interface RollRecipientPickerProps {
  scope: LootScope;
  copy: LootCopy;
  raidToken: string;
  /** What the addon's result has to be about. */
  context: string;
  savedResult: SavedResult;
  snapshot: AddonSavedSnapshot | null;
  snapshotError: string | null;
  staged: boolean;
  onCancel: () => void;
}

/** A result of the addon that the officer looks at. */
interface Review {
  proposal: RollProposal;
  /** Then the save may still come to disagree with it. */
  fromSave: boolean;
}

function sameProposal(one: RollProposal | null, other: RollProposal | null) {
  return JSON.stringify(one) === JSON.stringify(other);
}

function confirmationOf(winner: EligibleRecipient | undefined): DecisionCommand | null {
  if (!winner) return null;
  return winner.recipient
    ? { kind: 'confirmOpenRollRecipient', recipient: winner.recipient }
    : { kind: 'selectRecipient', participantId: winner.participantId };
}

/** Who gets a copy: as the game rolled it, or as the officer picks. */
export function RollRecipientPicker({
  scope,
  copy,
  raidToken,
  context,
  savedResult,
  snapshot,
  snapshotError,
  staged,
  onCancel,
}: RollRecipientPickerProps) {
  const backend = useConvex();
  const reserved = copy.rollPhase === 'hard_reserve' || copy.rollPhase === 'soft_reserve';
  const query = useLiveQuery(reserved ? reservedRollRecipients : openRollRecipients, scope);
  const recipients = query.isError ? undefined : query.data;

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

  const { submit, failure, status } = useLootOperation(
    (decision: Decision) => backend.mutation(decide, decision),
    noWinner ? "Couldn't confirm no winner." : "Couldn't confirm the winner.",
  );
  const locked = reading || status !== undefined;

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
    if (locked || !recipients) return;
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
    if (locked) return;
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

  function confirmDecision() {
    if (reading || disputed || !recipients) return;
    const command: DecisionCommand | null = noWinner
      ? { kind: 'noWinner' }
      : confirmationOf(winner);
    if (!command) return;
    setClipboardFailure(null);
    setProposalFailure(null);
    void submit(() => newDecision(scope, copy, command, proposal?.sourceId));
  }

  function exchange() {
    const restricted = copy.requiresStagedEligibility;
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
              onClick={copyContext}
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
        {clipboardFailure && <Failure>{clipboardFailure}</Failure>}
        <div className="flex flex-wrap items-center gap-1.5">
          <Button size="sm" disabled={locked} onClick={readCopiedResult}>
            {reading ? 'Reading…' : 'Read copied result'}
          </Button>
          {savedProposal && !sameProposal(savedProposal, proposal) && (
            <Button
              size="sm"
              disabled={locked}
              onClick={() => startOver({ proposal: savedProposal, fromSave: true })}
            >
              Review WoW result
            </Button>
          )}
          <Button
            size="sm"
            variant="ghost"
            disabled={locked}
            aria-expanded={pasting}
            onClick={() => setPasting(!pasting)}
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
              onChange={(event) => editPasted(event.currentTarget.value)}
            />
            <InputGroupAddon align="inline-end">
              <InputGroupButton
                variant="outline"
                disabled={locked || pasted.trim() === ''}
                onClick={() => reviewText(pasted)}
              >
                Review
              </InputGroupButton>
            </InputGroupAddon>
          </InputGroup>
        )}
        {proposalFailure && <Failure>{proposalFailure}</Failure>}
        {proposal && (
          <div className="flex min-h-8 items-center gap-2 text-xs">
            <Info aria-hidden className="size-3.5 shrink-0 text-info" />
            <span className="min-w-0 flex-1 break-words">
              {proposal.kind === 'winner'
                ? `Addon pick: ${proposal.name}`
                : 'Addon proposed no winner.'}
            </span>
            {(noWinner || disputed) && (
              <Button size="sm" variant="ghost" disabled={locked} onClick={() => startOver(null)}>
                Pick manually
              </Button>
            )}
          </div>
        )}
      </div>
    );
  }

  function winnerField() {
    if (query.isError) {
      return <Failure>{lootError(query.error, "Couldn't load eligible recipients.")}</Failure>;
    }
    if (!recipients) {
      return (
        <Field>
          <Input aria-label="Winner" disabled placeholder="Loading raid roster…" />
        </Field>
      );
    }
    if (noWinner) return null;
    if (recipients.length === 0) {
      return (
        <div className="flex flex-col gap-2">
          <p className="text-muted text-sm">
            {reserved
              ? 'No eligible reserve holders are on the raid roster.'
              : 'No eligible raiders are on the activity roster.'}
          </p>
          <LootDecisionActions scope={scope} copy={copy} name={itemName(copy)} />
        </div>
      );
    }
    const names = new Map(recipients.map((entry) => [recipientId(entry), entry.name]));
    return (
      <Field>
        <Combobox
          value={choice}
          query={manualQuery ?? suggestion?.name ?? ''}
          autoHighlight
          disabled={locked}
          itemToLabel={(id: string) => names.get(id) ?? ''}
          onQueryChange={(text, { reason }) => {
            if (locked) return;
            setManualQuery(text);
            if (reason === 'input-change') setManualChoice(null);
          }}
          onValueChange={(id: string | null) => {
            if (locked) return;
            if (disputed) setReview(null);
            setManualChoice(id);
          }}
        >
          <ComboboxInput
            aria-label="Winner"
            triggerLabel="Show raid roster"
            placeholder="Search raid roster…"
            disabled={locked}
          />
          <ComboboxContent>
            <ComboboxEmpty>No matching raiders.</ComboboxEmpty>
            <ComboboxList>
              {recipients.map((entry) => {
                const guest = entry.recipient?.kind === 'guest';
                return (
                  <ComboboxItem
                    key={recipientId(entry)}
                    value={recipientId(entry)}
                    label={entry.name}
                    keywords={guest ? ['guest'] : undefined}
                  >
                    <span className="min-w-0 flex-1 truncate">{entry.name}</span>
                    {guest && <span className="text-faint text-xs">Guest</span>}
                  </ComboboxItem>
                );
              })}
            </ComboboxList>
          </ComboboxContent>
        </Combobox>
      </Field>
    );
  }

  const confirms = !query.isError && (noWinner || !!recipients?.length);
  const label =
    (status === 'saving' && 'Confirming…') ||
    (status === 'uncertain' && 'Retry') ||
    (status === 'saved' && 'Saved') ||
    (noWinner ? 'Confirm no winner' : 'Confirm winner');
  return (
    <div className="flex flex-col gap-3 rounded-xl bg-muted/50 p-3">
      {recipients && exchange()}
      {winnerField()}
      {failure && (
        <Failure>
          {failure}
          {status === 'uncertain' && ' Retry sends the same request safely.'}
        </Failure>
      )}
      <div className="flex justify-end gap-2 empty:hidden">
        {!locked && (
          <Button size="sm" variant="ghost" onClick={onCancel}>
            Cancel
          </Button>
        )}
        {confirms && (
          <Button
            size="sm"
            variant="primary"
            disabled={
              (!winner && !noWinner) ||
              reading ||
              disputed ||
              !recipients ||
              status === 'saving' ||
              status === 'saved'
            }
            onClick={confirmDecision}
          >
            {label}
          </Button>
        )}
      </div>
    </div>
  );
}

function Failure({ children }: { children: React.ReactNode }) {
  return (
    <p role="alert" className="text-destructive text-xs">
      {children}
    </p>
  );
}

function Field({ children }: { children: React.ReactNode }) {
  return (
    <div className="flex flex-col gap-1.5">
      <span aria-hidden className="font-medium text-xs">
        Winner
      </span>
      {children}
    </div>
  );
}
