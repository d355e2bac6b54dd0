import { Minus, Plus } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import { aging } from '@/shared/clock';
import type { PriorityTier } from '../../backend/functions/loot';
import { cn } from '../../ui/cn';
import { Tip } from '../../ui/flat/tooltip';
import { usePassingState } from '../../ui/hooks/use-passing-state';
import { localeNumber } from '../../ui/locale';
import { Radio, RadioGroup } from '../../ui/radio-group';
import { ActionButton } from './alert-actions';

export const CONFIRM_WINDOW_MS = 4000;
/** A card has no room for more. */
const MAX_CHOICE_TIERS = 3;

interface SpendButtonProps {
  label: string;
  /** What the player agrees to pay: when it changes, the first press counts no more. */
  price: number | string;
  busy: boolean;
  disabled?: boolean;
  onConfirm: () => void;
}

/** Only a second press, soon after the first, spends anything. */
export function SpendButton({ label, price, busy, disabled = false, onConfirm }: SpendButtonProps) {
  const [armed, arm] = usePassingState<{ age(): number; price: number | string } | null>(null);

  const confirming = armed?.price === price;
  function press() {
    if (!confirming || armed.age() >= CONFIRM_WINDOW_MS) {
      return arm({ age: aging(), price }, CONFIRM_WINDOW_MS);
    }
    arm(null);
    onConfirm();
  }
  return (
    <ActionButton
      tone={confirming ? 'warning' : 'primary'}
      className="min-w-16"
      disabled={busy || disabled}
      onClick={press}
    >
      {busy ? 'Saving…' : confirming ? 'Confirm' : label}
    </ActionButton>
  );
}

interface BidControlProps {
  minimum: number;
  step: number;
  unit: string | null;
  busy: boolean;
  disabled?: boolean;
  onBid: (amount: number) => void;
}

export function BidControl({
  minimum,
  step,
  unit,
  busy,
  disabled = false,
  onBid,
}: BidControlProps) {
  const [amount, setAmount] = useState(minimum);
  const bid = Math.max(amount, minimum);
  const change = Math.max(step, 1);
  const off = busy || disabled;
  return (
    <div className="flex items-center gap-1">
      <ActionButton
        aria-label="Lower bid"
        className="px-1.5"
        disabled={off || bid <= minimum}
        onClick={() => setAmount(Math.max(bid - change, minimum))}
      >
        <Minus aria-hidden className="size-3" />
      </ActionButton>
      <span className="min-w-10 text-center font-medium text-xs tabular-nums">
        {localeNumber(bid)}
        {unit && <span className="text-faint"> {unit}</span>}
      </span>
      <ActionButton
        aria-label="Raise bid"
        className="px-1.5"
        disabled={off}
        onClick={() => setAmount(bid + change)}
      >
        <Plus aria-hidden className="size-3" />
      </ActionButton>
      <SpendButton
        label="Bid"
        price={bid}
        busy={busy}
        disabled={disabled}
        onConfirm={() => onBid(bid)}
      />
    </div>
  );
}

interface RollControlProps {
  /** What the roll costs, in words. */
  fee: string | null;
  busy: boolean;
  disabled?: boolean;
  onRoll: () => void;
}

export function RollControl({ fee, busy, disabled = false, onRoll }: RollControlProps) {
  if (fee === null)
    return (
      <ActionButton tone="primary" disabled={busy || disabled} onClick={onRoll}>
        {busy ? 'Rolling…' : 'Roll'}
      </ActionButton>
    );
  return (
    <div className="flex min-w-0 items-center gap-2">
      <SpendButton label="Roll" price={fee} busy={busy} disabled={disabled} onConfirm={onRoll} />
      <span className="truncate text-[11px] text-faint">{fee}</span>
    </div>
  );
}

interface TierChoiceProps {
  tiers: readonly PriorityTier[];
  value: string | null;
  disabled?: boolean;
  onChange: (tierId: string) => void;
}

export function TierChoice({ tiers, value, disabled = false, onChange }: TierChoiceProps) {
  return (
    <RadioGroup aria-label="Priority" className="flex w-full gap-1">
      {tiers.map(({ id, name, color }) => (
        <Tip key={id} content={name}>
          <Radio
            checked={id === value}
            disabled={disabled}
            className={cn(
              'flex h-6 min-w-0 flex-1 items-center justify-center gap-1.5 rounded-md border px-1.5 font-medium text-[11.5px] transition-colors disabled:opacity-50',
              id === value
                ? 'border-primary bg-accent text-accent-foreground'
                : 'border-transparent bg-white/12 enabled:hover:bg-white/20',
            )}
            onClick={() => onChange(id)}
          >
            <span
              aria-hidden
              className="size-1.5 shrink-0 rounded-full"
              style={{ backgroundColor: color }}
            />
            <span className="truncate">{name}</span>
          </Radio>
        </Tip>
      ))}
    </RadioGroup>
  );
}

interface TieredActionProps {
  tiers: readonly PriorityTier[];
  /** The tier that the character already takes part with. */
  participationTier: PriorityTier | null;
  /** An action is being saved: it keeps the tier that it was started with. */
  busy?: boolean;
  /** The control for a tier, or for none as long as there is a choice to make. */
  children: (tierId: string | null) => ReactNode;
}

export function TieredAction({
  tiers,
  participationTier,
  busy = false,
  children,
}: TieredActionProps) {
  const [picked, setPicked] = useState<string | null>(null);
  const settled = participationTier ?? (tiers.length === 1 ? tiers[0] : null);
  if (settled) return children(settled.id);
  if (tiers.length === 0 || tiers.length > MAX_CHOICE_TIERS) return null;
  const tierId = tiers.some(({ id }) => id === picked) ? picked : null;
  return (
    <>
      <TierChoice tiers={tiers} value={tierId} disabled={busy} onChange={setPicked} />
      {children(tierId)}
    </>
  );
}

/** Keeps the room of the controls while nobody knows whether there are any. */
export function ActionPlaceholder() {
  return <span aria-hidden className="h-6 w-28 rounded-md bg-white/8" />;
}
