import {
  type DecisionCommand,
  type LootCopy,
  type LootScope,
  managedLoot,
  type RollPhase,
} from '../../backend/functions/managed-loot';
import { ConfirmLootDialog } from './loot-confirmation';
import { ROLL_PHASE_LABELS } from './loot-visuals';

/** Who may roll when nobody of this phase wanted the item. */
const PHASE_AFTER: Partial<Record<RollPhase, RollPhase>> = {
  soft_reserve: 'main_spec',
  main_spec: 'off_spec',
};

export type CopyProps = { scope: LootScope; copy: LootCopy; name: string };

/** What a dialog about a copy needs to write a decision about it. */
export function decisionDialog({ scope, copy, name }: CopyProps, command: DecisionCommand) {
  return {
    item: { name, icon: copy.itemIcon, rarityColor: copy.itemRarityColor },
    order: managedLoot.decide,
    args: { ...scope, revision: copy.revision, command },
    about: copy.copyId,
  };
}

/** What can be done about a drop without naming a winner. */
export function LootDecisionActions(about: CopyProps) {
  const { outcome, rollPhase } = about.copy;
  const unsettled = outcome.phase === 'unsettled' ? outcome.kind : null;
  const missedTrade = unsettled === 'recipient_selected';
  const nextPhase = (unsettled === 'no_winner' && PHASE_AFTER[rollPhase]) || rollPhase;
  const attemptLabel =
    (missedTrade && 'Retry award') ||
    (nextPhase === rollPhase ? 'Retry roll' : `Open ${ROLL_PHASE_LABELS[nextPhase]}`);

  return (
    <div className="flex flex-wrap items-center gap-1.5">
      {outcome.phase === 'active' && rollPhase !== 'hard_reserve' && (
        <ConfirmLootDialog
          triggerLabel="No winner"
          triggerVariant="ghost"
          title="Set this roll to no winner?"
          description="Use this when nobody eligible won the roll."
          confirmLabel="Confirm no winner"
          failureMessage="Couldn't record no winner."
          {...decisionDialog(about, { kind: 'noWinner' })}
        />
      )}
      <ConfirmLootDialog
        triggerLabel="Close drop"
        triggerVariant="ghost"
        title="Close without a recipient?"
        description={
          missedTrade
            ? 'Close only if the winner did not receive the item.'
            : 'This removes the drop from active loot.'
        }
        confirmLabel="Close without recipient"
        failureMessage="Couldn't close the drop."
        {...decisionDialog(about, { kind: 'close', disposition: 'no_recipient' })}
      />
      <ConfirmLootDialog
        triggerLabel={attemptLabel}
        title={`${attemptLabel}?`}
        description={
          missedTrade
            ? 'Retry only if the winner did not receive the item.'
            : 'Starts a new attempt for this copy.'
        }
        confirmLabel="Start new attempt"
        failureMessage="Couldn't start the next attempt."
        {...decisionDialog(about, { kind: 'reroll', rollPhase: nextPhase })}
      />
    </div>
  );
}
