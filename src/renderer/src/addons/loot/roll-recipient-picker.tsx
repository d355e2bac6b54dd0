import { useConvex } from 'convex/react';
import { makeFunctionReference } from 'convex/server';
import { useLiveQuery } from '../../backend/use-live-query';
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
import { LootDecisionActions } from './loot-decision-actions';
import {
  type Decision,
  type DecisionCommand,
  decide,
  itemName,
  type LootScope,
  newDecision,
} from './managed-loot';
import { LootFailure, RollExchangePanel } from './roll-exchange-panel';
import { type EligibleRecipient, recipientId } from './suggested-recipient';
import { lootError, useLootOperation } from './use-loot-operation';
import { type RollExchangeOptions, useRollExchange } from './use-roll-exchange';

const reservedRollRecipients = makeFunctionReference<'query', LootScope, EligibleRecipient[]>(
  'raidReservations/managedLoot:reservedRollRecipients',
);

const openRollRecipients = makeFunctionReference<'query', LootScope, EligibleRecipient[]>(
  'raidReservations/managedLoot:openRollRecipients',
);

interface RollRecipientPickerProps extends RollExchangeOptions {
  snapshotError: string | null;
  staged: boolean;
  onCancel: () => void;
}

function confirmationOf(winner: EligibleRecipient | undefined): DecisionCommand | null {
  if (!winner) return null;
  return winner.recipient
    ? { kind: 'confirmOpenRollRecipient', recipient: winner.recipient }
    : { kind: 'selectRecipient', participantId: winner.participantId };
}

/** Who gets a copy: as the game rolled it, or as the officer picks. */
export function RollRecipientPicker({
  snapshotError,
  staged,
  onCancel,
  ...options
}: RollRecipientPickerProps) {
  const { scope, copy } = options;
  const backend = useConvex();
  const reserved = copy.rollPhase === 'hard_reserve' || copy.rollPhase === 'soft_reserve';
  const query = useLiveQuery(reserved ? reservedRollRecipients : openRollRecipients, scope);
  const recipients = query.isError ? undefined : query.data;

  const exchange = useRollExchange(options, recipients);
  const { proposal, noWinner, disputed, winner, reading } = exchange;

  const { submit, failure, status } = useLootOperation(
    (decision: Decision) => backend.mutation(decide, decision),
    noWinner ? "Couldn't confirm no winner." : "Couldn't confirm the winner.",
  );
  const locked = reading || status !== undefined;
  const command: DecisionCommand | null = noWinner ? { kind: 'noWinner' } : confirmationOf(winner);
  // A request with an unknown outcome can go again, whatever the save or the roster says by now.
  const canConfirm =
    status === 'uncertain' || (!locked && !disputed && !!recipients && command !== null);

  function confirmDecision() {
    exchange.clearFailures();
    void submit(() => newDecision(scope, copy, command!, proposal?.sourceId));
  }

  function winnerField() {
    if (query.isError) {
      return (
        <LootFailure>{lootError(query.error, "Couldn't load eligible recipients.")}</LootFailure>
      );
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

  const confirms = status !== undefined || (!query.isError && (noWinner || !!recipients?.length));
  const label =
    (status === 'saving' && 'Confirming…') ||
    (status === 'uncertain' && 'Retry') ||
    (status === 'saved' && 'Saved') ||
    (noWinner ? 'Confirm no winner' : 'Confirm winner');
  return (
    <div className="flex flex-col gap-3 rounded-xl bg-muted/50 p-3">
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
      {failure && (
        <LootFailure>
          {failure}
          {status === 'uncertain' && ' Retry sends the same request safely.'}
        </LootFailure>
      )}
      <div className="flex justify-end gap-2 empty:hidden">
        {!locked && (
          <Button size="sm" variant="ghost" onClick={onCancel}>
            Cancel
          </Button>
        )}
        {confirms && (
          <Button size="sm" variant="primary" disabled={!canConfirm} onClick={confirmDecision}>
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
