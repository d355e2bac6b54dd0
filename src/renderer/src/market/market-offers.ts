import {
  market_available1,
  market_daysleft2,
  market_delivered1,
  market_expired1,
  market_hoursleft2,
  market_invalidcode2,
  market_nothingcopied2,
  market_whispertobuyer3,
  market_whispertoseller3,
  market_withdrawn1,
  market_wrongcharacter2,
} from 'generated/messages';
import { copiedMarketCode, type MarketImport, parseMarketImport } from '@/lib/guild-market/import';
import { VALIDATION_LIMITS } from '@/lib/validation-utils';
import { HOUR_MS } from '@/shared/clock';
import type { MarketOffer } from '../backend/functions/market';

/** The most money that the game can hold. */
export const MAX_COPPER = VALIDATION_LIMITS.LARGE_INT_MAX;

const DAY_HOURS = 24;

type Offered = Pick<MarketOffer, 'itemName' | 'quantity'>;

export function offerLabel({ itemName, quantity }: Offered): string {
  return `${itemName} ×${quantity}`;
}

export function whisperToSeller(offer: Offered & Pick<MarketOffer, 'characterName'>): string {
  return market_whispertoseller3({ name: offer.characterName, item: offerLabel(offer) });
}

export function whisperToBuyer(name: string, offer: Offered): string {
  return market_whispertobuyer3({ name, item: offerLabel(offer) });
}

export function unitPrice(totalCopper: number, quantity: number): number {
  return Math.round(totalCopper / Math.max(1, quantity));
}

type Term = Pick<MarketOffer, 'status' | 'expiresAt'>;

export function isOpenOffer({ status, expiresAt }: Term, now: number): boolean {
  return status === 'available' && expiresAt > now;
}

export function offerTimeLeft({ expiresAt }: Term, now: number): string {
  const hours = Math.max(1, Math.ceil((expiresAt - now) / HOUR_MS));
  return hours >= DAY_HOURS
    ? market_daysleft2({ count: Math.floor(hours / DAY_HOURS) })
    : market_hoursleft2({ count: hours });
}

export function offerStatusText(offer: Term, now: number): string {
  if (offer.status === 'delivered') return market_delivered1();
  if (offer.status === 'withdrawn') return market_withdrawn1();
  return isOpenOffer(offer, now) ? market_available1() : market_expired1();
}

const nameKey = (name: string) => name.normalize('NFC').toLowerCase();

function parsedItem(text: string) {
  try {
    return parseMarketImport(text);
  } catch {
    throw new Error(market_invalidcode2());
  }
}

/** The item of a copied code. Whatever is wrong with it fails in words for the user. */
export function importedItem(text: string, characterName: string): MarketImport {
  if (copiedMarketCode(text) === null) throw new Error(market_nothingcopied2());
  const item = parsedItem(text);
  if (nameKey(item.characterName) !== nameKey(characterName)) {
    throw new Error(market_wrongcharacter2({ name: characterName }));
  }
  return item;
}
