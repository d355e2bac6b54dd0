import {
  market_clear1,
  market_empty1,
  market_emptytitle2,
  market_interestedcount2,
  market_interesteddone2,
  market_loadfailed2,
  market_loading1,
  market_mine1,
  market_newoffer2,
  market_nomatches2,
  market_offers1,
  market_peritem2,
  market_retry1,
  market_stacktotal2,
} from 'generated/messages';
import { ArrowLeftRight, TriangleAlert } from 'lucide-react';
import type { BoardView, MarketOffer } from '../backend/functions/market';
import { ContentRow } from '../ui/content-row';
import { Button } from '../ui/flat/button';
import { PageSkeleton } from '../ui/flat/skeleton';
import { LoadMore } from '../ui/load-more';
import { Notice } from '../ui/notice';
import { Section, SectionHeader } from '../ui/section';
import { StatusBadge } from '../ui/status-badge';
import { legibleGradeClass } from './grade-colors';
import { ItemArt } from './item-art';
import { unitPrice } from './market-offers';
import { Money } from './money';
import { termsBadge } from './offer-detail';
import type { TradeBoardModel } from './use-guild-market';

const FOUR_ROWS = [4];

type OfferListProps = {
  market: TradeBoardModel;
  status: BoardView;
  search: string;
  shownId: string | null;
  /** Absent when the character may not publish. */
  onCreate?: () => void;
  onClearSearch: () => void;
  onOpen: (offer: MarketOffer) => void;
};

export function OfferList(props: OfferListProps) {
  const { market, status, shownId, onCreate, onOpen } = props;
  const { offers, rows } = market;
  if (!offers.known && !offers.failed) {
    return <PageSkeleton label={market_loading1()} sections={FOUR_ROWS} />;
  }
  const header = {
    title: status === 'mine' ? market_mine1() : market_offers1(),
    action: onCreate && (
      <Button size="sm" onClick={onCreate}>
        {market_newoffer2()}
      </Button>
    ),
  };
  if (rows.length === 0) {
    return (
      <div className="flex flex-col gap-2.5">
        <SectionHeader {...header} />
        <NoOffers {...props} />
      </div>
    );
  }
  return (
    <>
      <Section {...header}>
        {rows.map((offer) => (
          <OfferRow
            key={offer._id}
            market={market}
            offer={offer}
            selected={offer._id === shownId}
            onOpen={() => onOpen(offer)}
          />
        ))}
      </Section>
      <LoadMore
        hasMore={offers.hasMore}
        loading={offers.loadingMore}
        failure={offers.moreFailed && market_loadfailed2()}
        onLoadMore={offers.loadMore}
      />
    </>
  );
}

function NoOffers({ market: { offers }, search, onClearSearch }: OfferListProps) {
  if (!offers.known) {
    return (
      <Notice
        tone="warning"
        icon={<TriangleAlert className="size-5" />}
        title={market_loadfailed2()}
        action={
          <Button size="sm" onClick={offers.retry}>
            {market_retry1()}
          </Button>
        }
      />
    );
  }
  const icon = <ArrowLeftRight className="size-5" />;
  if (search === '') {
    return (
      <Notice icon={icon} title={market_emptytitle2()}>
        {market_empty1()}
      </Notice>
    );
  }
  return (
    <Notice
      icon={icon}
      title={market_nomatches2()}
      action={
        <Button size="sm" onClick={onClearSearch}>
          {market_clear1()}
        </Button>
      }
    />
  );
}

type OfferRowProps = {
  market: TradeBoardModel;
  offer: MarketOffer;
  selected: boolean;
  onOpen: () => void;
};

function OfferRow({ market, offer, selected, onOpen }: OfferRowProps) {
  const { itemId, itemName, quantity, mine, characterName, kind, note } = offer;
  const about = [!mine && characterName, market.isOpen(offer) && market.timeLeft(offer)];
  return (
    <ContentRow
      icon={<ItemArt icon={market.itemIcon(itemId)} />}
      eyebrow={about.filter(Boolean).join(' · ')}
      badge={offerBadge(market, offer)}
      title={
        <>
          <span className={legibleGradeClass(market.rarityClass(itemId))}>{itemName}</span>
          <span className="text-muted"> ×{quantity}</span>
        </>
      }
      detail={
        kind === 'sale' ? (
          <SalePrice offer={offer} />
        ) : (
          <span className="flex items-center gap-2">
            {termsBadge(offer)}
            {note && <span className="truncate">{note}</span>}
          </span>
        )
      }
      selected={selected}
      onOpen={onOpen}
    />
  );
}

function offerBadge(market: TradeBoardModel, offer: MarketOffer) {
  if (!market.isOpen(offer)) {
    const tone = offer.status === 'delivered' ? 'success' : 'neutral';
    return <StatusBadge tone={tone}>{market.statusText(offer)}</StatusBadge>;
  }
  if (offer.mine && offer.interestCount > 0) {
    return (
      <StatusBadge tone="primary">
        {market_interestedcount2({ count: offer.interestCount })}
      </StatusBadge>
    );
  }
  return offer.interested && <StatusBadge tone="success">{market_interesteddone2()}</StatusBadge>;
}

export function SalePrice({ offer }: { offer: Pick<MarketOffer, 'priceCopper' | 'quantity'> }) {
  const { priceCopper, quantity } = offer;
  if (quantity === 1) return <Money copper={priceCopper} />;
  return (
    <span className="inline-flex items-baseline gap-1.5">
      <Money copper={unitPrice(priceCopper, quantity)} />
      <span className="text-faint">{market_peritem2()}</span>
      <span className="text-faint">·</span>
      <Money copper={priceCopper} />
      <span className="text-faint">{market_stacktotal2()}</span>
    </span>
  );
}
