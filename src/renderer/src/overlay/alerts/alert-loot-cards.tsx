import { backendNow } from '@/shared/clock';
import type { OverlayAlert } from '@/shared/overlay/overlay-alerts';
import { type Auction, type LootRoll, loot } from '../../backend/functions/loot';
import { useAnswer } from '../../backend/use-answer';
import { useOrder } from '../../backend/use-order';
import { isOpenForActing, minimumBid } from '../../loot/loot-records';
import { localeNumber } from '../../ui/locale';
import { SAVE_FAILED } from './alert-actions';
import { AlertCardFrame, useAlertOutcome } from './alert-card-frame';
import type { LootTarget } from './alert-loot';
import { ActionPlaceholder, BidControl, RollControl, TieredAction } from './alert-loot-actions';

interface LootCardProps {
  alert: OverlayAlert;
  target: LootTarget;
}

function takesBid({ availableAction, canUpdateBid, isHighBidder, ...auction }: Auction) {
  const open = availableAction === 'place_bid' || availableAction === 'manage_bid';
  return open && canUpdateBid && !isHighBidder && isOpenForActing(auction, backendNow());
}

export function AuctionCard({ alert, target }: LootCardProps) {
  const { guildId, characterId, id: auctionId } = target;
  const detail = useAnswer(loot.detail, target);
  const { done, finish } = useAlertOutcome(alert);
  const { busy, failure, run } = useOrder(loot.placeBid, {
    about: `${auctionId} for ${characterId}`,
    otherwise: SAVE_FAILED,
    verbatim: true,
    onceDone: () =>
      window.bvOverlay.recordFeatureUse({ feature: 'overlay_alert', action: 'bid_placed' }),
  });

  async function bid(priorityTierId: string, bidAmount: number) {
    const placed = await run({ guildId, characterId, auctionId, priorityTierId, bidAmount });
    if (placed) finish(`Bid placed · ${localeNumber(bidAmount)}`);
  }

  function controls(record: Auction) {
    // The backend shows the bid before it has told that it was placed.
    if (!busy && !takesBid(record)) return null;
    return (
      <TieredAction
        tiers={record.priorityTiers}
        participationTier={record.myParticipation?.tier ?? null}
        busy={busy}
      >
        {(tierId) => (
          <BidControl
            key={tierId}
            minimum={minimumBid(record, tierId)}
            step={record.minBidIncrement}
            unit={null}
            busy={busy}
            disabled={tierId === null}
            onBid={(amount) => tierId !== null && void bid(tierId, amount)}
          />
        )}
      </TieredAction>
    );
  }
  return (
    <AlertCardFrame alert={alert} actionable done={done} busy={busy} failure={failure}>
      {detail.value?.kind === 'auction' && controls(detail.value)}
      {!detail.known && !detail.failed && <ActionPlaceholder />}
    </AlertCardFrame>
  );
}

function takesRoll({ availableAction, ...roll }: LootRoll) {
  return availableAction === 'submit_roll' && isOpenForActing(roll, backendNow());
}

export function RollCard({ alert, target }: LootCardProps) {
  const { guildId, characterId, id: sessionId } = target;
  const detail = useAnswer(loot.detail, target);
  const { done, finish } = useAlertOutcome(alert);
  const { busy, failure, run } = useOrder(loot.roll, {
    about: `${sessionId} for ${characterId}`,
    otherwise: SAVE_FAILED,
    verbatim: true,
    onceDone: () =>
      window.bvOverlay.recordFeatureUse({ feature: 'overlay_alert', action: 'rolled' }),
    onDone: (rolled) => finish(rolled ? `You rolled ${rolled.rollValue}` : 'Rolled'),
  });

  function controls(record: LootRoll) {
    if (!busy && !takesRoll(record)) return null;
    const { priorityTiers, myParticipation, entryFeeAmount } = record;
    return (
      <TieredAction
        tiers={priorityTiers}
        participationTier={myParticipation?.tier ?? null}
        busy={busy}
      >
        {(priorityTierId) => (
          <RollControl
            key={priorityTierId}
            fee={entryFeeAmount ? `Costs ${localeNumber(entryFeeAmount)}` : null}
            busy={busy}
            disabled={priorityTierId === null}
            onRoll={() =>
              priorityTierId !== null &&
              void run({ guildId, characterId, sessionId, priorityTierId })
            }
          />
        )}
      </TieredAction>
    );
  }
  return (
    <AlertCardFrame alert={alert} actionable done={done} busy={busy} failure={failure}>
      {detail.value?.kind === 'roll' && controls(detail.value)}
      {!detail.known && !detail.failed && <ActionPlaceholder />}
    </AlertCardFrame>
  );
}
