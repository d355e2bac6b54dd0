import {
  market_available1,
  market_contacthelp2,
  market_copied1,
  market_copyfailed2,
  market_copywhisper2,
  market_deliverednotice2,
  market_gift1,
  market_interested1,
  market_interestedheading2,
  market_interesthelp2,
  market_interestnote2,
  market_loading1,
  market_markdelivered2,
  market_nointerest2,
  market_notelabel2,
  market_offertype2,
  market_price1,
  market_removeinterest2,
  market_stacktotallabel3,
  market_trade1,
  market_wantinreturn3,
  market_withdrawconfirm2,
  market_withdrawnnotice2,
} from 'generated/messages';
import { ArrowLeftRight, Check, Clipboard, Gift } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import { type MarketOffer, market as marketApi } from '../backend/functions/market';
import { usePages } from '../backend/use-pages';
import { cn } from '../ui/cn';
import { DetailHeading } from '../ui/detail-heading';
import { Failure } from '../ui/failure';
import { Button } from '../ui/flat/button';
import { Dialog } from '../ui/flat/dialog';
import { usePassingState } from '../ui/hooks/use-passing-state';
import { Panel, Section } from '../ui/section';
import { StatusBadge } from '../ui/status-badge';
import { legibleGradeClass } from './grade-colors';
import { ItemArt } from './item-art';
import { copyWhisper } from './market-bridge';
import { offerLabel, unitPrice, whisperToBuyer, whisperToSeller } from './market-offers';
import { Money } from './money';
import { PAGE_SIZE, type TradeBoardModel } from './use-guild-market';

type OfferDetailProps = {
  guildId: string;
  market: TradeBoardModel;
  offer: MarketOffer;
  /** Hears how an offer has ended. */
  onClosed: (notice: string) => void;
};

const CLOSED_NOTICE = {
  delivered: market_deliverednotice2,
  withdrawn: market_withdrawnnotice2,
};

export function OfferDetail({ guildId, market, offer, onClosed }: OfferDetailProps) {
  const { action } = market;
  const [asksRemoval, setAsksRemoval] = useState(false);
  const label = offerLabel(offer);
  const isOpen = market.isOpen(offer);
  const sells = offer.mine && offer.status === 'available';
  const buys = !offer.mine && isOpen;
  const failure = action.failure && failureText(action.failure, offer);

  async function close(operation: keyof typeof CLOSED_NOTICE) {
    if (await action.run({ offer, operation })) onClosed(CLOSED_NOTICE[operation]());
  }

  return (
    <article aria-label={label} className="flex flex-col gap-6">
      <div className="flex flex-col gap-2.5">
        <DetailHeading
          title={label}
          action={
            buys &&
            offer.canWithdraw && (
              <Button
                size="sm"
                variant="ghost"
                className="-mr-3"
                disabled={action.pending}
                onClick={() => setAsksRemoval(true)}
              >
                Remove offer
              </Button>
            )
          }
        />
        <Panel>
          <div
            className={cn(
              'bv-lead flex items-center gap-3 px-3.5 py-3 [--lead:currentcolor]',
              legibleGradeClass(market.rarityClass(offer.itemId)),
            )}
          >
            <ItemArt icon={market.itemIcon(offer.itemId)} size="3rem" />
            <div className="flex min-w-0 flex-col gap-1">
              <OfferState market={market} offer={offer} />
              <p className="truncate text-muted text-sm">{offer.characterName}</p>
            </div>
          </div>
          <Facts offer={offer} />
          {sells ? (
            <ActionRow failure={failure}>
              <Button size="sm" disabled={action.pending} onClick={() => void close('delivered')}>
                <Check aria-hidden className="size-3.5" />
                {market_markdelivered2()}
              </Button>
              <Button
                size="sm"
                variant="destructive"
                disabled={action.pending}
                onClick={() => void close('withdrawn')}
              >
                Withdraw offer
              </Button>
            </ActionRow>
          ) : buys ? (
            <InterestActions
              offer={offer}
              failure={failure}
              busy={action.pending}
              onToggle={() => void action.run({ offer, operation: 'interest' })}
            />
          ) : (
            failure && <ActionRow failure={failure} />
          )}
        </Panel>
      </div>
      {sells && <InterestedMembers guildId={guildId} offer={offer} />}
      {asksRemoval && (
        <RemovalQuestion
          offer={offer}
          onCancel={() => setAsksRemoval(false)}
          onConfirm={() => {
            setAsksRemoval(false);
            void close('withdrawn');
          }}
        />
      )}
    </article>
  );
}

function OfferState({ market, offer }: Pick<OfferDetailProps, 'market' | 'offer'>) {
  if (!market.isOpen(offer)) {
    return (
      <span>
        <StatusBadge tone={offer.status === 'delivered' ? 'success' : 'neutral'}>
          {market.statusText(offer)}
        </StatusBadge>
      </span>
    );
  }
  return (
    <span className="flex items-center gap-2">
      <StatusBadge tone="success">{market_available1()}</StatusBadge>
      <span className="text-faint text-xs">{market.timeLeft(offer)}</span>
    </span>
  );
}

function failureText(
  { text, offer }: NonNullable<TradeBoardModel['action']['failure']>,
  shown: MarketOffer,
) {
  return offer._id === shown._id ? text : `${offerLabel(offer)}: ${text}`;
}

const BADGE_ICON = 'mr-1 size-3';

/** What is asked for an offer that has no price. */
export function termsBadge({ kind }: Pick<MarketOffer, 'kind'>): ReactNode {
  if (kind === 'sale') return null;
  return kind === 'trade' ? (
    <StatusBadge tone="info">
      <ArrowLeftRight aria-hidden className={BADGE_ICON} />
      {market_trade1()}
    </StatusBadge>
  ) : (
    <StatusBadge tone="success">
      <Gift aria-hidden className={BADGE_ICON} />
      {market_gift1()}
    </StatusBadge>
  );
}

function Facts({ offer }: { offer: MarketOffer }) {
  const { kind, quantity, priceCopper, note } = offer;
  return (
    <dl className="flex flex-col gap-2.5 px-3.5 py-3 text-sm">
      {kind === 'sale' ? (
        <>
          <Fact
            label={market_price1()}
            value={<Money copper={unitPrice(priceCopper, quantity)} />}
          />
          {quantity > 1 && (
            <Fact
              label={market_stacktotallabel3({ quantity })}
              value={<Money copper={priceCopper} />}
            />
          )}
        </>
      ) : (
        <Fact label={market_offertype2()} value={termsBadge(offer)} />
      )}
      {note && (
        <Fact
          label={kind === 'trade' ? market_wantinreturn3() : market_notelabel2()}
          value={<span className="wrap-anywhere select-text font-normal">{note}</span>}
        />
      )}
    </dl>
  );
}

function Fact({ label, value }: { label: string; value: ReactNode }) {
  return (
    <div className="flex items-baseline justify-between gap-4">
      <dt className="shrink-0 text-muted">{label}</dt>
      <dd className="min-w-0 text-right font-medium">{value}</dd>
    </div>
  );
}

type ActionRowProps = { failure: string | null; note?: ReactNode; children?: ReactNode };

function ActionRow({ failure, note, children }: ActionRowProps) {
  return (
    <div className="flex flex-wrap items-center justify-end gap-x-3 gap-y-2.5 px-3.5 py-3">
      {failure ? (
        <p
          role="alert"
          className="wrap-anywhere min-w-48 flex-1 text-destructive text-xs leading-5"
        >
          {failure}
        </p>
      ) : (
        note && <p className="wrap-anywhere min-w-48 flex-1 text-muted text-xs leading-5">{note}</p>
      )}
      {children && <div className="flex flex-wrap items-start justify-end gap-2">{children}</div>}
    </div>
  );
}

type InterestActionsProps = {
  offer: MarketOffer;
  failure: string | null;
  busy: boolean;
  onToggle: () => void;
};

function InterestActions({ offer, failure, busy, onToggle }: InterestActionsProps) {
  const { characterName: name, interested } = offer;
  if (!interested) {
    return (
      <ActionRow failure={failure} note={market_interesthelp2({ name })}>
        <Button variant="primary" disabled={busy} onClick={onToggle}>
          {market_interested1()}
        </Button>
      </ActionRow>
    );
  }
  return (
    <ActionRow
      failure={failure}
      note={
        <span className="text-success-text">
          <Check aria-hidden className="mr-1 inline size-3.5 align-text-bottom" />
          {market_interestnote2({ name })}
        </span>
      }
    >
      <Button variant="ghost" disabled={busy} onClick={onToggle}>
        {market_removeinterest2()}
      </Button>
      <WhisperButton name={name} text={whisperToSeller(offer)} variant="primary" />
    </ActionRow>
  );
}

function InterestedMembers({ guildId, offer }: { guildId: string; offer: MarketOffer }) {
  const interests = usePages(
    marketApi.interests,
    { guildId, listingId: offer._id },
    { size: PAGE_SIZE, idOf: ({ id }) => id },
  );
  const members = interests.value ?? [];

  function nobody() {
    if (interests.known) return market_nointerest2();
    return interests.failed ? 'Couldn’t load who is interested.' : market_loading1();
  }
  return (
    <Section
      title={market_interestedheading2()}
      badge={<StatusBadge tone="primary">{members.length}</StatusBadge>}
    >
      {members.map(({ id, name }) => (
        <div key={id} className="flex items-center justify-between gap-3 px-3.5 py-2">
          <span title={name} className="truncate text-sm">
            {name}
          </span>
          <WhisperButton name={name} text={whisperToBuyer(name, offer)} />
        </div>
      ))}
      <div className="flex flex-col gap-1 px-3.5 py-3 text-muted text-xs leading-5">
        {members.length === 0 && <p>{nobody()}</p>}
        <p>{market_contacthelp2()}</p>
      </div>
    </Section>
  );
}

const COPIED_MS = 2500;

type WhisperButtonProps = { name: string; text: string; variant?: 'outline' | 'primary' };

/** Copies a whisper, to be pasted in the game. */
function WhisperButton({ name, text, variant = 'outline' }: WhisperButtonProps) {
  const [state, show] = usePassingState<'idle' | 'copied' | 'failed'>('idle');

  async function copy() {
    await copyWhisper(text).then(
      () => show('copied', COPIED_MS),
      () => show('failed', COPIED_MS),
    );
  }

  return (
    <div className="flex shrink-0 flex-col items-end gap-1">
      <Button
        variant={variant}
        size={variant === 'primary' ? 'md' : 'sm'}
        aria-label={`${market_copywhisper2()}: ${name}`}
        onClick={() => void copy()}
      >
        {state === 'copied' ? (
          <Check aria-hidden className="size-3.5" />
        ) : (
          <Clipboard aria-hidden className="size-3.5" />
        )}
        {state === 'copied' ? market_copied1() : market_copywhisper2()}
      </Button>
      <Failure className="text-xs leading-5">
        {state === 'failed' && market_copyfailed2({ name })}
      </Failure>
    </div>
  );
}

type RemovalQuestionProps = { offer: MarketOffer; onCancel: () => void; onConfirm: () => void };

/** In the page, since the system's own box would open behind a window that lies over the game. */
function RemovalQuestion({ offer, onCancel, onConfirm }: RemovalQuestionProps) {
  return (
    <Dialog
      size="sm"
      title="Remove offer"
      onClose={onCancel}
      footer={
        <div className="flex flex-1 justify-end gap-3">
          <Button variant="ghost" onClick={onCancel}>
            Cancel
          </Button>
          <Button variant="destructive" onClick={onConfirm}>
            Remove offer
          </Button>
        </div>
      }
    >
      <p className="wrap-anywhere px-5 py-4 text-muted text-sm">
        {market_withdrawconfirm2({ name: offer.characterName, item: offerLabel(offer) })}
      </p>
    </Dialog>
  );
}
