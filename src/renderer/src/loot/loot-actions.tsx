import { Dices, Gavel } from 'lucide-react';
import { type FormEvent, useState } from 'react';
import { announce } from 'tessel/core/foundation/platform/announce';
import { type Auction, type LootRoll, loot, type PriorityTier } from '../backend/functions/loot';
import { useOrder, WORD_FOR_WORD } from '../backend/use-order';
import { useFollowedCharacter } from '../player/followed-character';
import { cn } from '../ui/cn';
import { Failure } from '../ui/failure';
import { Button } from '../ui/flat/button';
import { LiveText } from '../ui/live-text';
import { localeNumber } from '../ui/locale';
import { Radio, RadioGroup } from '../ui/radio-group';
import { Input } from '../ui/raised/input';
import { Section } from '../ui/section';
import { minimumBid, participationLabel } from './loot-records';

type TierPickerProps = {
  tiers: readonly PriorityTier[];
  value: string | null;
  onChange: (tierId: string) => void;
};

export function TierPicker({ tiers, value, onChange }: TierPickerProps) {
  if (tiers.length === 0) return null;
  return (
    // A tier may raise the typed bid, which must not happen on the way to another.
    <RadioGroup aria-label="Priority" choosesOnPress className="flex flex-wrap gap-1.5">
      {tiers.map(({ id, name, color }) => {
        const selected = id === value;
        return (
          <Radio
            key={id}
            checked={selected}
            className={cn(
              'inline-flex h-8 min-w-0 max-w-full items-center gap-2 rounded-full px-3 font-medium text-xs transition-colors',
              selected
                ? 'bg-accent text-accent-foreground inset-ring inset-ring-primary/50'
                : 'bg-control text-muted inset-ring inset-ring-input hover:bg-control-hover hover:text-foreground',
            )}
            onClick={() => onChange(id)}
          >
            <span
              aria-hidden
              className="size-2 shrink-0 rounded-full"
              style={{ backgroundColor: color }}
            />
            <span className="truncate">{name}</span>
          </Radio>
        );
      })}
    </RadioGroup>
  );
}

const BODY = 'flex flex-col items-start gap-3 p-3.5';

/** A bid as it was typed; nothing is no bid, though it counts as zero elsewhere. */
function typedAmount(text: string) {
  return text.trim() ? Number(text) : Number.NaN;
}

/** The member's bid on an open auction. What is typed and chosen outlasts every live answer. */
export function AuctionActions({ record }: { record: Auction }) {
  const { id: auctionId, myParticipation: bid, priorityTiers, minBidIncrement } = record;
  const character = useFollowedCharacter();
  const options = { about: `${auctionId} for ${character?.characterId}`, ...WORD_FOR_WORD };
  const placing = useOrder(loot.placeBid, options);
  const withdrawing = useOrder(loot.withdrawBid, options);
  const [tierId, setTierId] = useState(() => bid?.tier?.id ?? priorityTiers[0]?.id ?? null);
  const [amount, setAmount] = useState(() => `${bid?.amount ?? minimumBid(record, tierId)}`);
  if (!character) return null;
  const { guildId, characterId } = character;
  const minimum = minimumBid(record, tierId);
  const bidAmount = typedAmount(amount);
  const valid = Number.isFinite(bidAmount) && bidAmount >= minimum;

  function chooseTier(next: string) {
    setTierId(next);
    const least = minimumBid(record, next);
    if (!(typedAmount(amount) >= least)) setAmount(`${least}`);
  }

  function place(event: FormEvent) {
    event.preventDefault();
    if (tierId === null || !valid) return;
    void placing.run({ guildId, characterId, auctionId, priorityTierId: tierId, bidAmount });
  }

  return (
    <Section title={bid ? 'Your bid' : 'Place a bid'}>
      <div className={BODY}>
        <LiveText className="text-sm tabular-nums">
          {bid &&
            [localeNumber(bid.amount), participationLabel(bid.status), bid.tier?.name]
              .filter(Boolean)
              .join(' · ')}
        </LiveText>
        {record.isHighBidder && (
          <p className="text-muted text-xs leading-5">
            You're the high bidder. You can bid again once someone outbids you.
          </p>
        )}
        {!record.isHighBidder && record.canUpdateBid && (
          <form noValidate className="flex w-full flex-col gap-3" onSubmit={place}>
            <TierPicker tiers={priorityTiers} value={tierId} onChange={chooseTier} />
            <div className="flex flex-wrap items-center gap-2">
              <Input
                type="number"
                inputMode="decimal"
                aria-label="Bid amount"
                min={minimum}
                step={minBidIncrement || 1}
                value={amount}
                className="w-32 tabular-nums"
                onChange={(event) => setAmount(event.currentTarget.value)}
                onWheel={(event) => event.currentTarget.blur()}
              />
              <Button
                type="submit"
                variant="primary"
                disabled={placing.busy || tierId === null || !valid}
              >
                <Gavel aria-hidden className="size-4" />
                {bid ? 'Update bid' : 'Place bid'}
              </Button>
            </div>
            <p className="text-faint text-xs">
              Minimum {localeNumber(minimum)}
              {minBidIncrement > 0 && ` · steps of ${localeNumber(minBidIncrement)}`}
            </p>
          </form>
        )}
        {bid?.status === 'active' && (
          <Button
            size="sm"
            variant="ghost"
            className="-ml-3"
            disabled={withdrawing.busy}
            onClick={() =>
              void withdrawing.run({ guildId, characterId, auctionId, bidId: bid.bidId })
            }
          >
            Withdraw bid
          </Button>
        )}
        <Failure className="text-xs leading-5">{placing.failure ?? withdrawing.failure}</Failure>
      </div>
    </Section>
  );
}

/** The member's one roll for an open item. */
export function RollActions({ record }: { record: LootRoll }) {
  const { id: sessionId, priorityTiers, entryFeeExplanation } = record;
  const character = useFollowedCharacter();
  const { busy, failure, run } = useOrder(loot.roll, {
    about: `${sessionId} for ${character?.characterId}`,
    ...WORD_FOR_WORD,
    // By then, the live record has mostly taken this section away.
    onceDone(answer) {
      if (!answer) return;
      const outcome = `You rolled ${answer.rollValue} · ${answer.priorityTier.name}`;
      setRolled(outcome);
      announce(outcome);
    },
  });
  const [tierId, setTierId] = useState(() => priorityTiers[0]?.id ?? null);
  const [rolled, setRolled] = useState<string | null>(null);

  function roll() {
    if (!character || tierId === null) return;
    const { guildId, characterId } = character;
    setRolled(null);
    void run({ guildId, characterId, sessionId, priorityTierId: tierId });
  }

  return (
    <Section title="Roll">
      <div className={BODY}>
        {entryFeeExplanation && (
          <p className="text-muted text-xs leading-5">{entryFeeExplanation}</p>
        )}
        <TierPicker tiers={priorityTiers} value={tierId} onChange={setTierId} />
        <Button variant="primary" disabled={busy || tierId === null} onClick={roll}>
          <Dices aria-hidden className="size-4" />
          {busy ? 'Rolling…' : 'Roll now'}
        </Button>
        {rolled && <p className="text-success-text text-xs leading-5">{rolled}</p>}
        <Failure className="text-xs leading-5">{failure}</Failure>
      </div>
    </Section>
  );
}
