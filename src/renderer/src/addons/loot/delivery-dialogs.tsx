import { useState } from 'react';
import { Input } from '../../ui/raised/input';
import { ConfirmLootDialog } from './loot-confirmation';
import { useDecisionDialog } from './loot-decision-actions';
import type { LootCopy, LootScope } from './managed-loot';

type CopyDialogProps = { scope: LootScope; copy: LootCopy; name: string };

export function MarkDelivered({ recipient, ...about }: CopyDialogProps & { recipient: string }) {
  const dialog = useDecisionDialog(about);
  return (
    <ConfirmLootDialog
      triggerLabel="Mark delivered"
      title={`Mark ${about.name} delivered?`}
      description={`Trade ${about.name} to ${recipient} in WoW first. Confirm only after they have the item.`}
      confirmLabel="Confirm delivered"
      pendingLabel="Recording…"
      failureMessage="Couldn't record delivery."
      {...dialog({ kind: 'deliver' })}
    />
  );
}

const LONGEST_REASON = 500;

export function DeliveryCorrection(about: CopyDialogProps) {
  const dialog = useDecisionDialog(about);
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
      {...dialog({ kind: 'reverseDelivery', reason: reason.trim() })}
    />
  );
}
