import { json, list, whole } from '@/shared/readers';
import { readStored, storeText } from '../../ui/hooks/stored-value';

/** The items that the player keeps at the top of the loot. */
export const PINS_KEY = 'bv-overlay:farming-pins';

const MAX_PINS = 50;

const readPins = json(list(whole(1, Number.MAX_SAFE_INTEGER)));

export const savedPins = () => readStored(PINS_KEY, readPins).slice(0, MAX_PINS);

/** The pins with the item, or without it if it was among them; the oldest makes room. */
export function togglePin(pins: readonly number[], itemId: number): number[] {
  const next = pins.includes(itemId)
    ? pins.filter((pinned) => pinned !== itemId)
    : [...pins, itemId].slice(-MAX_PINS);
  storeText(PINS_KEY, JSON.stringify(next));
  return next;
}
