import {
  market_invalidcode2,
  market_pricerequired2,
  market_pricetoohigh3,
  market_quantityrange2,
} from 'generated/messages';
import { copiedMarketCode, type MarketImport, marketTerms } from '@/lib/guild-market/import';
import { aging, HOUR_MS } from '@/shared/clock';
import type { MarketOffer } from '../backend/functions/market';
import { importedItem, MAX_COPPER } from './market-offers';

/** An item that was brought in. The backend publishes what has the same request id only once. */
export interface OfferDraft {
  item: MarketImport;
  code: string;
  requestId: string;
}

export interface OfferTerms {
  kind: MarketOffer['kind'];
  /** None while the field is empty, as with all of them. */
  gold: number | undefined;
  silver: number | undefined;
  quantity: number | undefined;
  note: string;
}

/** An item's code says nothing of which stack it is. After this long it is most likely another one. */
const SAME_STACK_MS = HOUR_MS;

/** By the item's code, until its offer is known to be published: an answer may have been lost. */
const requests = new Map<string, { id: string; itemLink: string; age: () => number }>();

function requestIdFor(code: string, { itemLink }: MarketImport): string {
  const known = requests.get(code);
  if (known && known.age() < SAME_STACK_MS) return known.id;
  const id = crypto.randomUUID();
  requests.set(code, { id, itemLink, age: aging() });
  return id;
}

/** From now on the code stands for another stack. */
export function settleRequest({ code }: OfferDraft): void {
  requests.delete(code);
}

/** Who ends an own offer has seen that it was published, and may offer the same stack anew. */
export function settleOffer({ mine, itemLink }: Pick<MarketOffer, 'mine' | 'itemLink'>): void {
  for (const [code, request] of requests) {
    if (mine && request.itemLink === itemLink) requests.delete(code);
  }
}

type ImportResult = { draft: OfferDraft; error: '' } | { draft: null; error: string };

export function importDraft(text: string, characterName: string): ImportResult {
  try {
    const item = importedItem(text, characterName);
    const code = copiedMarketCode(text) ?? text;
    return { draft: { item, code, requestId: requestIdFor(code, item) }, error: '' };
  } catch (cause) {
    return { draft: null, error: (cause as Error).message || market_invalidcode2() };
  }
}

/** The price of one, in copper. */
export function pieceCopper({ gold = 0, silver = 0 }: Pick<OfferTerms, 'gold' | 'silver'>): number {
  return Math.round(gold * 10_000 + silver * 100);
}

export function priceProblem(terms: OfferTerms): string | null {
  if (terms.kind !== 'sale') return null;
  const copper = pieceCopper(terms);
  if (copper <= 0) return market_pricerequired2();
  return copper * (terms.quantity ?? 0) > MAX_COPPER ? market_pricetoohigh3() : null;
}

/** What is published of a draft; fails in words for the user. */
export function publishedOffer({ item, requestId }: OfferDraft, terms: OfferTerms) {
  const { kind, quantity = 0, note } = terms;
  const { itemId, itemName, itemLink, characterName } = item;
  if (!Number.isInteger(quantity) || quantity < 1 || quantity > item.quantity) {
    throw new Error(market_quantityrange2({ maximum: item.quantity }));
  }
  const priceCopper = kind === 'sale' ? pieceCopper(terms) * quantity : 0;
  return {
    sourceCharacterName: characterName,
    ...marketTerms.parse({ kind, priceCopper, note }),
    quantity,
    requestId,
    itemId,
    itemName,
    itemLink,
  };
}
