import { TriangleAlert } from 'lucide-react';
import { type ComponentProps, type ReactNode, useState } from 'react';
import type { Order } from '../../backend/door';
import { useOrder } from '../../backend/use-order';
import { Failure } from '../../ui/failure';
import { Button } from '../../ui/flat/button';
import {
  AlertDialog,
  AlertDialogCancel,
  AlertDialogContent,
  AlertDialogDescription,
  AlertDialogFooter,
  AlertDialogHeader,
  AlertDialogTitle,
  AlertDialogTrigger,
} from '../../ui/raised/alert-dialog';
import { LootItemIcon, lootRarityTextColor } from './loot-visuals';

/** Stands behind what is told of a failure while nobody knows what came of the request. */
export const SAFE_RETRY = 'Retry sends the same request safely.';

/** The item that a decision is about. */
interface ConfirmedItem {
  name: string;
  icon?: string | null;
  rarityColor?: string | null;
}

type ConfirmLootDialogProps<Args extends object> = {
  triggerLabel: string;
  triggerVariant?: ComponentProps<typeof Button>['variant'];
  title: string;
  description: string;
  warning?: string | null;
  canConfirm?: boolean;
  /** Further inputs; locked while the request that they went into isn't settled. */
  fields?: (locked: boolean) => ReactNode;
  item?: ConfirmedItem;
  confirmLabel: string;
  pendingLabel?: string;
  failureMessage: string;
  order: Order<Args, unknown>;
  args: Args;
  /** The id of what it changes. */
  about: string;
};

/** A button that writes something about loot once its question is answered. */
export function ConfirmLootDialog<Args extends object>({
  triggerLabel,
  triggerVariant = 'primary',
  title,
  description,
  warning,
  canConfirm = true,
  fields,
  item,
  confirmLabel,
  pendingLabel = 'Saving…',
  failureMessage,
  order,
  args,
  about,
}: ConfirmLootDialogProps<Args>) {
  const [open, setOpen] = useState(false);
  const [tried, setTried] = useState(false);
  const { run, busy, running, failure, uncertain } = useOrder(order, {
    about,
    otherwise: failureMessage,
    verbatim: true,
    onDone: () => setOpen(false),
  });
  const saving = running !== null;

  function changeOpen(next: boolean) {
    if (!next && saving) return;
    setOpen(next);
    if (!uncertain) setTried(false);
  }

  function confirm() {
    setTried(true);
    void run(args);
  }

  return (
    <AlertDialog open={open} onOpenChange={changeOpen} dismissible={!saving}>
      <AlertDialogTrigger render={<Button size="sm" variant={triggerVariant} />}>
        {triggerLabel}
      </AlertDialogTrigger>
      <AlertDialogContent>
        <AlertDialogHeader className="grid-cols-1">
          {item && (
            <div className="mb-1 flex max-w-full items-center gap-2.5">
              <LootItemIcon icon={item.icon} rarityColor={item.rarityColor} size="sm" />
              <span
                className="truncate font-medium text-sm"
                style={{ color: lootRarityTextColor(item.rarityColor) }}
              >
                {item.name}
              </span>
            </div>
          )}
          <AlertDialogTitle>{title}</AlertDialogTitle>
          <AlertDialogDescription>{description}</AlertDialogDescription>
        </AlertDialogHeader>
        {warning && (
          <p className="flex items-start gap-2.5 rounded-lg bg-warning/10 px-3 py-2.5 text-sm">
            <TriangleAlert aria-hidden className="mt-0.5 size-4 shrink-0 text-warning" />
            {warning}
          </p>
        )}
        {fields?.(saving || uncertain)}
        {tried && failure && (
          <Failure className="text-sm">
            {uncertain ? `${failureMessage} ${SAFE_RETRY}` : failure}
          </Failure>
        )}
        <AlertDialogFooter order="safe-first">
          <AlertDialogCancel variant={uncertain ? 'ghost' : 'outline'} disabled={saving}>
            {uncertain ? 'Close' : 'Cancel'}
          </AlertDialogCancel>
          <Button variant="primary" disabled={busy || !canConfirm} onClick={confirm}>
            {(saving && pendingLabel) || (uncertain && 'Retry') || confirmLabel}
          </Button>
        </AlertDialogFooter>
      </AlertDialogContent>
    </AlertDialog>
  );
}
