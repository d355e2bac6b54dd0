import { type ReactNode, useState } from 'react';
import {
  type LootCopy,
  type LootOutcome,
  type LootScope,
  managedLoot,
} from '../../backend/functions/managed-loot';
import { useAnswer } from '../../backend/use-answer';
import { useSavedGameSnapshot } from '../../player/addon/use-saved-game-snapshot';
import { Button } from '../../ui/flat/button';
import { StatusBadge } from '../../ui/status-badge';
import type { ReservationStaging } from '../sync/use-addon-reservations';
import { DecisionDetailsPopover } from './decision-details';
import { DeliveryCorrection, MarkDelivered } from './delivery-dialogs';
import { LootDecisionActions } from './loot-decision-actions';
import { isStagedLine, managedLootAttempt } from './loot-exchange-lines';
import { LootItemIcon, lootRarityTextColor, ManagedRollPhaseTag } from './loot-visuals';
import { itemName, matchingSavedResult, type SavedResult } from './managed-loot';
import { RollRecipientPicker } from './roll-recipient-picker';

const PAGE_SIZE = 30;

interface ManagedRaidLootProps {
  guildId: string;
  /** The officer's; null when none is followed. */
  characterId?: string | null;
  sessionId: string;
  /** Whether the officer may say that an item changed hands. */
  canRecordDelivery?: boolean;
  staging?: ReservationStaging;
}

/** The drops of a raid whose loot is decided here. */
export function ManagedRaidLoot({ characterId, ...history }: ManagedRaidLootProps) {
  if (!characterId) return <NoOfficer />;
  const { guildId, sessionId } = history;
  return (
    <DecisionHistory
      key={[guildId, characterId, sessionId].join(':')}
      characterId={characterId}
      {...history}
    />
  );
}

export function NoOfficer() {
  return (
    <p className="px-3.5 py-3 text-muted text-sm">
      Select an active officer character to view managed loot.
    </p>
  );
}

export function DecisionHistory({
  guildId,
  characterId,
  sessionId,
  canRecordDelivery = false,
  staging,
}: ManagedRaidLootProps & { characterId: string }) {
  const [cursors, setCursors] = useState<readonly string[]>([]);
  const [openKey, setOpenKey] = useState<string | null>(null);
  const decisions = useAnswer(managedLoot.decisions, {
    guildId,
    characterId,
    sessionId,
    paginationOpts: { cursor: cursors.at(-1) ?? null, numItems: PAGE_SIZE },
  });
  const answer = decisions.value;
  const { control, proposalRaidToken: raidToken } = answer ?? {};
  const rolling = answer?.copies.some(({ outcome }) => outcome.phase === 'active') ?? false;
  const saved = useSavedGameSnapshot(!!raidToken && rolling);
  const savedLines = saved.snapshot?.raidLootProposals ?? saved.snapshot?.db?.raidLootProposals;
  const next = decisions.known && !decisions.stale ? decisions.value.next : null;

  function row(copy: LootCopy) {
    const { copyId, version, revision, outcome } = copy;
    const choiceKey = [copyId, version, control?.epoch].join(':');
    const scope: LootScope | null = control
      ? {
          guildId,
          characterId,
          sessionId,
          copyId,
          expectedVersion: version,
          expectedEpoch: control.epoch,
        }
      : null;
    const decidesFor = control?.characterId === characterId && raidToken ? raidToken : null;
    const context =
      decidesFor && control && outcome.phase === 'active'
        ? managedLootAttempt(decidesFor, control.epoch, copy)
        : null;
    const savedResult = matchingSavedResult(savedLines, context);
    const staged =
      context !== null &&
      staging?.status === 'staged' &&
      staging.raids.some(
        (raid) =>
          raid.raidId === raidToken &&
          raid.revision === revision &&
          raid.managedContexts?.some((line) => isStagedLine(line, context)),
      );
    const picker = scope && context !== null && decidesFor && openKey === choiceKey && (
      <RollRecipientPicker
        key={`${choiceKey}:${decidesFor}`}
        scope={scope}
        copy={copy}
        raidToken={decidesFor}
        context={context}
        savedResult={savedResult}
        snapshot={saved.snapshot}
        snapshotError={saved.error}
        staged={staged}
        onCancel={() => setOpenKey(null)}
      />
    );
    return (
      <CopyRow
        key={copyId}
        choiceKey={choiceKey}
        copy={copy}
        scope={scope}
        decides={decidesFor !== null}
        savedResult={savedResult}
        staged={staged}
        outdated={!!answer?.revision && answer.revision !== revision}
        canRecordDelivery={canRecordDelivery}
        canReverseDelivery={canRecordDelivery && !!answer?.canReverseDelivery}
        picker={picker || null}
        onAssign={() => setOpenKey(choiceKey)}
      />
    );
  }

  return (
    <>
      {!decisions.known &&
        (decisions.failed ? (
          <p role="alert" className="px-3.5 py-3 text-destructive text-sm">
            Couldn't load loot decisions.
          </p>
        ) : (
          <p role="status" className="px-3.5 py-3 text-muted text-sm">
            Loading loot decisions…
          </p>
        ))}
      {answer?.copies.length === 0 && (
        <p className="px-3.5 py-3 text-muted text-sm">No drops yet.</p>
      )}
      {answer?.copies.map(row)}
      {(cursors.length > 0 || next !== null) && (
        <div className="flex justify-end gap-2 px-3.5 py-2.5">
          <Button
            size="sm"
            disabled={cursors.length === 0}
            onClick={() => setCursors(cursors.slice(0, -1))}
          >
            Previous
          </Button>
          <Button
            size="sm"
            disabled={next === null}
            onClick={() => next !== null && setCursors([...cursors, next])}
          >
            Next
          </Button>
        </div>
      )}
    </>
  );
}

type CopyRowProps = {
  /** Another one for every state of the copy: what was begun for a former one is dropped. */
  choiceKey: string;
  copy: LootCopy;
  /** Null while nobody is in control. */
  scope: LootScope | null;
  /** The viewer is in control. */
  decides: boolean;
  savedResult: SavedResult;
  staged: boolean;
  /** The reservation has changed since. */
  outdated: boolean;
  canRecordDelivery: boolean;
  canReverseDelivery: boolean;
  picker: ReactNode;
  onAssign: () => void;
};

function CopyRow({
  choiceKey,
  copy,
  scope,
  decides,
  savedResult,
  staged,
  outdated,
  canRecordDelivery,
  canReverseDelivery,
  picker,
  onAssign,
}: CopyRowProps) {
  const { outcome, recipient, attempt, rollPhase } = copy;
  const name = itemName(copy);
  const about = scope && { scope, copy, name };
  const actions = about && decides && <LootDecisionActions key={choiceKey} {...about} />;
  const awaitsDelivery =
    decides && outcome.phase === 'unsettled' && outcome.kind === 'recipient_selected';
  const hasResult = savedResult !== null && savedResult !== 'conflict';
  return (
    // biome-ignore lint/a11y/useSemanticElements: a fieldset can't be laid out like this
    <div role="group" aria-label={name} className="flex flex-col gap-2 px-3.5 py-3">
      <div className="flex items-center gap-2.5">
        <LootItemIcon icon={copy.itemIcon} rarityColor={copy.itemRarityColor} />
        <span
          title={name}
          className="min-w-0 flex-1 truncate font-semibold text-sm"
          style={{ color: lootRarityTextColor(copy.itemRarityColor) }}
        >
          {name}
        </span>
        <DecisionStatus outcome={outcome} savedResult={savedResult} staged={staged} />
        <DecisionDetailsPopover
          copy={copy}
          name={name}
          actions={outcome.phase === 'active' ? actions : null}
        />
      </div>
      <div className="flex flex-wrap items-center justify-between gap-x-3 gap-y-2">
        <p className="flex min-w-0 flex-wrap items-center gap-x-1.5 text-muted text-xs leading-5">
          {'participantId' in outcome && outcome.participantId && (
            <>
              <span className="text-foreground">{recipient?.name ?? 'Recipient unavailable'}</span>
              <Dot />
              {recipient?.realm && (
                <>
                  {recipient.realm}
                  <Dot />
                </>
              )}
            </>
          )}
          <ManagedRollPhaseTag rollPhase={rollPhase} />
          {attempt > 1 && (
            <>
              <Dot />
              Attempt {attempt}
            </>
          )}
          {outdated && (
            <>
              <Dot />
              Rev. {copy.revision}
            </>
          )}
        </p>
        <div className="ml-auto flex flex-wrap items-center justify-end gap-1.5 empty:hidden">
          {decides && outcome.phase === 'active' && !picker && (
            <Button size="sm" variant="primary" onClick={onAssign}>
              {hasResult ? 'Review WoW result' : 'Assign winner'}
            </Button>
          )}
          {outcome.phase === 'unsettled' && actions}
          {about && canReverseDelivery && outcome.phase === 'settled' && (
            <DeliveryCorrection key={choiceKey} {...about} />
          )}
          {about && awaitsDelivery && canRecordDelivery && recipient && (
            <MarkDelivered key={`${choiceKey}:delivery`} recipient={recipient.name} {...about} />
          )}
        </div>
      </div>
      {awaitsDelivery && !canRecordDelivery && (
        <p className="text-warning text-xs">Needs Manage Loot permission to record delivery.</p>
      )}
      {picker}
    </div>
  );
}

const Dot = () => <span aria-hidden>·</span>;

type DecisionStatusProps = { outcome: LootOutcome; savedResult: SavedResult; staged: boolean };

export function DecisionStatus({ outcome, savedResult, staged }: DecisionStatusProps) {
  switch (outcome.phase) {
    case 'active':
      if (savedResult === 'conflict') {
        return <StatusBadge tone="warning">Results disagree</StatusBadge>;
      }
      return (
        <StatusBadge tone="info">
          {(savedResult && 'Result ready') || (staged ? 'Staged for WoW' : 'Roll open')}
        </StatusBadge>
      );
    case 'unsettled':
      return (
        <StatusBadge tone="warning">
          {outcome.kind === 'recipient_selected' ? 'Pending delivery' : 'No winner'}
        </StatusBadge>
      );
    case 'settled':
      return <StatusBadge tone="success">Delivered</StatusBadge>;
    case 'terminal':
      return (
        <StatusBadge>
          {outcome.disposition === 'cancelled' ? 'Cancelled' : 'No recipient'}
        </StatusBadge>
      );
  }
}
