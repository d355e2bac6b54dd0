import { z } from 'zod';
import {
  baseString,
  safeGameEntityName,
  safeNote,
  VALIDATION_LIMITS,
} from '@/lib/validation-utils';
import { MAX_CODE_LENGTH } from '@/shared/addon/addon-intents';

/**
 * What the addon copies for an item: "BVM1", character, realm, item id, count, item link and item
 * name, parted by colons. The texts stand as the hexadecimal digits of their UTF-8 bytes.
 */
export type TradeCode = string;

const MAX_QUANTITY = 10_000;
const { LARGE_INT_MAX } = VALIDATION_LIMITS;

/** A code ends where the next one begins, for the "B" of its tag could be one more digit. */
const CODES = /BVM1:(?:(?!BVM1:)[\da-fA-F:])+/g;
const ITEM_LINK = /^item:(\d+)(?::[\d-]*)*$/;

export const marketItem = z
  .object({
    itemId: z.number().int().positive().max(LARGE_INT_MAX),
    itemLink: baseString(1024).regex(ITEM_LINK),
    itemName: safeGameEntityName(1, 160),
    quantity: z.number().int().min(1).max(MAX_QUANTITY),
  })
  .refine(({ itemId, itemLink }) => Number(ITEM_LINK.exec(itemLink)?.[1]) === itemId, {
    message: 'Item does not match its link',
  });

export const marketTerms = z
  .object({
    kind: z.enum(['sale', 'trade', 'gift']),
    priceCopper: z.number().int().min(0).max(LARGE_INT_MAX),
    note: safeNote(300),
  })
  .refine(({ kind, priceCopper }) => (kind === 'sale') === priceCopper > 0, {
    message: 'Set a price only for a sale',
  });

export type MarketItem = z.infer<typeof marketItem>;
export type MarketTerms = z.infer<typeof marketTerms>;

export interface MarketImport extends MarketItem {
  characterName: string;
  realm: string;
}

/** The last code in a text. */
export function copiedMarketCode(text: string): TradeCode | null {
  return text.match(CODES)?.at(-1) ?? null;
}

function invalid() {
  return new Error('Invalid item code');
}

function readNumber(digits: string) {
  if (!/^\d+$/.test(digits)) throw invalid();
  return Number(digits);
}

const utf8 = new TextDecoder('utf-8', { fatal: true });

function readText(digits: string) {
  if (!/^(?:[\da-f]{2})+$/i.test(digits)) throw invalid();
  const bytes = digits.match(/../g) ?? [];
  return utf8.decode(Uint8Array.from(bytes, (byte) => Number.parseInt(byte, 16)));
}

export function parseMarketImport(text: string): MarketImport {
  if (text.length > MAX_CODE_LENGTH) throw new Error('Item code is too long');
  const fields = copiedMarketCode(text)?.split(':') ?? [];
  if (fields.length !== 7 || fields.includes('')) {
    throw new Error('Copy an item from Brevane in WoW first');
  }
  const [, character = '', realm = '', id = '', count = '', link = '', name = ''] = fields;
  const item = marketItem.parse({
    itemId: readNumber(id),
    quantity: readNumber(count),
    itemLink: readText(link),
    itemName: readText(name),
  });
  return {
    ...item,
    characterName: safeGameEntityName().parse(readText(character)),
    realm: safeGameEntityName().parse(readText(realm)),
  };
}
