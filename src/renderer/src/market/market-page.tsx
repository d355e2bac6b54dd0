import {
  market_available1,
  market_copiedfromwow3,
  market_dismiss1,
  market_loading1,
  market_mine1,
  market_published1,
  market_reviewoffer2,
  market_search1,
} from 'generated/messages';
import { ArrowLeftRight, CircleCheck, X } from 'lucide-react';
import { useEffect, useRef, useState } from 'react';
import { convexIdSchema } from '@/lib/validation-utils';
import type { BoardView } from '../backend/functions/market';
import { useFollowedCharacter } from '../player/followed-character';
import { cn } from '../ui/cn';
import { DataTableSearchField } from '../ui/data-table-workspace';
import { Button } from '../ui/flat/button';
import { DetailSkeleton } from '../ui/flat/skeleton';
import { useShownEntry } from '../ui/hooks/use-shown-entry';
import { useStore } from '../ui/hooks/use-store';
import { LiveText } from '../ui/live-text';
import { Notice } from '../ui/notice';
import { PageTabs } from '../ui/page-tabs';
import { incomingTradeCode } from './incoming-trade-code';
import { ItemArt } from './item-art';
import { readClipboard } from './market-bridge';
import { MarketOfferDialog } from './market-offer-dialog';
import { offerLabel } from './market-offers';
import { OfferDetail } from './offer-detail';
import { OfferList } from './offer-list';
import { type CopiedItemCode, useGuildMarket } from './use-guild-market';

const arrows = <ArrowLeftRight className="size-5" />;

export function MarketPage() {
  const character = useFollowedCharacter();
  // Over the game the board is offered whatever character the app follows.
  if (character?.gameSlug !== 'wow-forever') {
    return (
      <Notice icon={arrows} title="No trade board yet">
        Follow a WoW Forever character in a guild to open its trade board.
      </Notice>
    );
  }
  const { guildId, characterId } = character;
  return (
    <CharacterMarket
      key={`${guildId} ${characterId}`}
      guildId={guildId}
      characterId={characterId}
    />
  );
}

const SEARCH_LIMIT = 100;

const views = (): { value: BoardView; label: string }[] => [
  { value: 'available', label: market_available1() },
  { value: 'mine', label: market_mine1() },
];

/** What the dialog for a new offer was opened with. */
type Offering = { code: string | undefined };

/** An item code from outside opens the dialog, whatever it was open for. */
function useOffering() {
  const incoming = useStore(incomingTradeCode);
  const [chosen, setChosen] = useState<Offering | null>(null);
  const offering: Offering | null = incoming === null ? chosen : { code: incoming };
  return {
    offering,
    open(code?: string) {
      incomingTradeCode.set(null);
      setChosen({ code });
    },
    close() {
      incomingTradeCode.set(null);
      setChosen(null);
    },
    /** Leaves a dialog alone that is open for something else. */
    closeFor(code: string) {
      if (incomingTradeCode.current() === code) incomingTradeCode.set(null);
      setChosen((current) => (current?.code === code ? null : current));
    },
  };
}

/** Side by side, they leave as much room around their content as those of `ListDetail`. */
const COLUMN =
  'relative min-w-0 [scrollbar-width:none] @3xl:-mt-1 @3xl:-mr-4 @3xl:-ml-3 @3xl:min-h-0 @3xl:flex-1 @3xl:overflow-y-auto @3xl:overscroll-contain @3xl:pt-1 @3xl:pr-4 @3xl:pb-8 @3xl:pl-3';

export function CharacterMarket(props: { guildId: string; characterId: string }) {
  const guildId = convexIdSchema('guilds').parse(props.guildId);
  const characterId = convexIdSchema('characters').parse(props.characterId);
  const [search, setSearch] = useState('');
  const [status, setStatus] = useState<BoardView>('available');
  const [chosen, setChosen] = useState<{ offerId: string } | null>(null);
  const [notice, setNotice] = useState('');
  const [awaitsOwn, setAwaitsOwn] = useState(false);
  const { offering, ...dialog } = useOffering();
  const market = useGuildMarket({
    guildId,
    characterId,
    search,
    status,
    detectCopiedCode: true,
    readClipboard,
  });
  const { access, offers, rows, copiedCode } = market;

  // Until another view's offers are there, the former ones stay on screen, and stay what they were.
  const [rowsView, setRowsView] = useState(status);
  if (!(offers.known && offers.stale) && rowsView !== status) setRowsView(status);
  const chosenOffer = rows.find(({ _id }) => _id === chosen?.offerId);
  const openIds = rows.filter(market.isOpen).map(({ _id }) => _id);
  // What was just published comes first, but it takes a moment to get there.
  const list = awaitsOwn && rowsView === 'mine' ? openIds[0] : rowsView;
  const { shownId } = useShownEntry(openIds, { list });
  const shown = chosenOffer ?? rows.find(({ _id }) => _id === shownId);

  const detail = useRef<HTMLElement>(null);
  useEffect(() => {
    if (chosen) detail.current?.scrollIntoView({ block: 'nearest' });
  }, [chosen]);

  function changeView(view: BoardView) {
    setStatus(view);
    setAwaitsOwn(false);
  }

  function published(code: string, changed: boolean) {
    market.dismissCode(code);
    setNotice(market_published1());
    if (!changed) dialog.closeFor(code);
  }

  function showPublished() {
    dialog.close();
    setStatus('mine');
    setChosen(null);
    setAwaitsOwn(true);
  }

  return (
    <div className="@container flex min-h-0 flex-1 flex-col gap-4">
      <PageTabs label="Trade board" value={status} options={views()} onChange={changeView} />
      <DataTableSearchField
        value={search}
        placeholder={market_search1()}
        maxLength={SEARCH_LIMIT}
        containerClassName="mt-2 max-w-72"
        onDraftChange={setSearch}
        onValueChange={setSearch}
      />
      <div className="-mb-8 flex min-h-0 flex-1 flex-col gap-4 overflow-y-auto pb-8 [scrollbar-width:none] @3xl:flex-row @3xl:gap-6 @3xl:overflow-visible @3xl:pb-0">
        <div className={cn(COLUMN, 'flex flex-col gap-4')}>
          {copiedCode && (
            <CopiedCode
              copied={copiedCode}
              icon={market.itemIcon(copiedCode.item.itemId)}
              onReview={() => dialog.open(copiedCode.code)}
              onDismiss={() => market.dismissCode(copiedCode.code)}
            />
          )}
          <LiveText>
            {notice && (
              <Notice tone="success" icon={<CircleCheck className="size-5" />} title={notice} />
            )}
          </LiveText>
          <OfferList
            market={market}
            status={rowsView}
            search={search}
            shownId={shown?._id ?? null}
            onCreate={access?.canPublish ? () => dialog.open(copiedCode?.code) : undefined}
            onClearSearch={() => setSearch('')}
            onOpen={(offer) => {
              market.action.reset();
              setNotice('');
              setAwaitsOwn(false);
              setChosen({ offerId: offer._id });
            }}
          />
        </div>
        <section
          key={shown?._id}
          ref={detail}
          aria-label="Offer"
          className={cn(COLUMN, 'order-first @3xl:order-none', !chosenOffer && 'hidden @3xl:block')}
        >
          {!offers.known && !offers.failed ? (
            <DetailSkeleton label={market_loading1()} />
          ) : shown ? (
            <OfferDetail guildId={guildId} market={market} offer={shown} onClosed={setNotice} />
          ) : (
            rows.length > 0 && (
              <Notice icon={arrows} title="No open offer here">
                Choose an offer to see its terms and who is interested.
              </Notice>
            )
          )}
        </section>
      </div>
      {offering && (
        <MarketOfferDialog
          guildId={guildId}
          characterId={characterId}
          characterName={market.characterName}
          ready={access !== undefined}
          initialCode={offering.code}
          readClipboard={readClipboard}
          onClose={dialog.close}
          onPublished={published}
          onDone={showPublished}
        />
      )}
    </div>
  );
}

type CopiedCodeProps = {
  copied: CopiedItemCode;
  icon: string | undefined;
  onReview: () => void;
  onDismiss: () => void;
};

function CopiedCode({ copied, icon, onReview, onDismiss }: CopiedCodeProps) {
  return (
    <div className="bv-card flex items-center gap-3 rounded-2xl px-3.5 py-3">
      <ItemArt icon={icon} />
      <div className="min-w-0 flex-1">
        <p className="truncate text-faint text-xs">{market_copiedfromwow3()}</p>
        <p className="truncate font-semibold text-sm">{offerLabel(copied.item)}</p>
      </div>
      <Button size="sm" variant="primary" onClick={onReview}>
        {market_reviewoffer2()}
      </Button>
      <Button size="sm" variant="ghost" aria-label={market_dismiss1()} onClick={onDismiss}>
        <X aria-hidden className="size-4" />
      </Button>
    </div>
  );
}
