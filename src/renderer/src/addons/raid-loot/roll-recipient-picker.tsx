import { useState } from 'react';
import { refusalMessage } from '@/lib/error-message-utils';
import {
  type DecisionCommand,
  type EligibleRecipient,
  managedLoot,
} from '../../backend/functions/managed-loot';
import { useAnswer } from '../../backend/use-answer';
import { useOrder } from '../../backend/use-order';
import { Failure } from '../../ui/failure';
import { Button } from '../../ui/flat/button';
import {
  Combobox,
  ComboboxContent,
  ComboboxEmpty,
  ComboboxInput,
  ComboboxItem,
  ComboboxList,
} from '../../ui/raised/combobox';
import { Input } from '../../ui/raised/input';
import { SAFE_RETRY } from './loot-confirmation';
import { LootDecisionActions } from './loot-decision-actions';
import { itemName } from './managed-loot';
import { RollExchangePanel } from './roll-exchange-panel';
import { recipientId } from './suggested-recipient';
import { type RollExchangeOptions, useRollExchange } from './use-roll-exchange';

interface RollRecipientPickerProps extends RollExchangeOptions {
  snapshotError: string | null;
  staged: boolean;
  onCancel: () => void;
}

function confirmationOf(winner: EligibleRecipient | undefined): DecisionCommand | null {
  if (!winner) return null;
  return 'recipient' in winner
    ? { kind: 'confirmOpenRollRecipient', recipient: winner.recipient }
    : { kind: 'selectRecipient', participantId: winner.participantId };
}

/** The button that opened it is gone, and the roster is still being read. */
const takeFocus = (picker: HTMLElement | null) => picker?.focus();

/** Who gets a copy: as the game rolled it, or as the officer picks. */
export function RollRecipientPicker({
  snapshotError,
  staged,
  onCancel,
  ...options
}: RollRecipientPickerProps) {
  const { scope, copy } = options;
  const reserved = copy.rollPhase === 'hard_reserve' || copy.rollPhase === 'soft_reserve';
  const answer = useAnswer(
    reserved ? managedLoot.reservedRecipients : managedLoot.openRecipients,
    scope,
  );
  const recipients = answer.value;
  const unreadable = !answer.known && answer.failed;

  const exchange = useRollExchange(options, recipients);
  const { proposal, noWinner, disputed, winner, reading } = exchange;

  const otherwise = noWinner ? "Couldn't confirm no winner." : "Couldn't confirm the winner.";
  const [saved, setSaved] = useState(false);
  const decide = useOrder(managedLoot.decide, {
    about: copy.copyId,
    otherwise,
    verbatim: true,
    onDone: () => setSaved(true),
  });
  const { busy, uncertain } = decide;
  const underWay = busy || uncertain || saved;
  const command: DecisionCommand | null = noWinner ? { kind: 'noWinner' } : confirmationOf(winner);
  const decision = recipients &&
    command && {
      ...scope,
      revision: copy.revision,
      command,
      ...(proposal && { operationId: proposal.sourceId }),
    };
  // A request with an unknown outcome can go again, whatever the save or the roster says by now.
  const [sent, setSent] = useState(decision);
  const next = uncertain ? sent : disputed ? null : decision;
  const locked = reading || underWay;

  function confirmDecision() {
    if (!next) return;
    exchange.clearFailures();
    setSent(next);
    void decide.run(next);
  }

  function winnerField() {
    if (!recipients) {
      if (unreadable) {
        return (
          <Failure className="text-xs">
            {refusalMessage(answer.cause) ?? "Couldn't load eligible recipients."}
          </Failure>
        );
      }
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
          value={exchange.choice}
          query={exchange.search}
          autoHighlight
          disabled={locked}
          itemToLabel={(id: string) => names.get(id) ?? ''}
          onQueryChange={(text, { reason }) => {
            if (!locked) exchange.searchFor(text, reason === 'input-change');
          }}
          onValueChange={(id: string | null) => {
            if (!locked) exchange.pick(id);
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
                const guest = 'recipient' in entry && entry.recipient.kind === 'guest';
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

  const confirms = underWay || (!unreadable && (noWinner || !!recipients?.length));
  const label =
    (decide.running && 'Confirming…') ||
    (uncertain && 'Retry') ||
    (saved && 'Saved') ||
    (noWinner ? 'Confirm no winner' : 'Confirm winner');
  return (
    // biome-ignore lint/a11y/useSemanticElements: a fieldset can't be laid out like this
    <div
      ref={takeFocus}
      role="group"
      aria-label="Assign winner"
      tabIndex={-1}
      className="flex flex-col gap-3 rounded-xl bg-muted/50 p-3"
    >
      {recipients && (
        <RollExchangePanel
          exchange={exchange}
          savedResult={options.savedResult}
          snapshot={options.snapshot}
          snapshotError={snapshotError}
          restricted={copy.requiresStagedEligibility}
          staged={staged}
          locked={locked}
        />
      )}
      {winnerField()}
      {decide.failure && (
        <Failure className="text-xs">
          {uncertain ? `${otherwise} ${SAFE_RETRY}` : decide.failure}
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
            disabled={!next || reading || busy || saved}
            onClick={confirmDecision}
          >
            {label}
          </Button>
        )}
      </div>
    </div>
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
