import { useState } from 'react';
import { Input } from '../../ui/raised/input';
import { ConfirmLootDialog } from './loot-confirmation';
import { type CopyProps, decisionDialog } from './loot-decision-actions';

export function MarkDelivered({ recipient, ...about }: CopyProps & { recipient: string }) {
  return (
    <ConfirmLootDialog
      triggerLabel="Mark delivered"
      title={`Mark ${about.name} delivered?`}
      description={`Trade ${about.name} to ${recipient} in WoW first. Confirm only after they have the item.`}
      confirmLabel="Confirm delivered"
      pendingLabel="Recording…"
      failureMessage="Couldn't record delivery."
      {...decisionDialog(about, { kind: 'deliver' })}
    />
  );
}

const LONGEST_REASON = 500;

export function DeliveryCorrection(about: CopyProps) {
  const [reason, setReason] = useState('');
  return (
    <ConfirmLootDialog
      triggerLabel="Reverse delivery"
      triggerVariant="ghost"
      title="Reverse this delivery?"
      description="This removes the delivery from loot history and restores any reserve it fulfilled."
      confirmLabel="Confirm reversal"
      failureMessage="Couldn't reverse delivery."
      canConfirm={reason.trim() !== ''}
      fields={(locked) => (
        // biome-ignore lint/a11y/noLabelWithoutControl: the input is the kit's
        <label className="flex flex-col gap-1.5 text-sm">
          Reason
          <Input
            maxLength={LONGEST_REASON}
            disabled={locked}
            value={reason}
            onChange={(event) => setReason(event.currentTarget.value)}
          />
        </label>
      )}
      {...decisionDialog(about, { kind: 'reverseDelivery', reason: reason.trim() })}
    />
  );
}
