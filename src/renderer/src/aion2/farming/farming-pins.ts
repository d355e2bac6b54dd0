import { storedJson, storeText } from '../../ui/hooks/stored-value';

/** The items that the player keeps at the top of the loot. */
export const PINS_KEY = 'bv-overlay:farming-pins';

const MAX_PINS = 50;

export function savedPins(): number[] {
  const stored = storedJson(PINS_KEY);
  if (!Array.isArray(stored)) return [];
  return stored.filter((id) => Number.isSafeInteger(id) && id > 0).slice(0, MAX_PINS);
}

/** The pins with the item, or without it if it was among them; the oldest makes room. */
export function togglePin(pins: readonly number[], itemId: number): number[] {
  const next = pins.includes(itemId)
    ? pins.filter((pinned) => pinned !== itemId)
    : [...pins, itemId].slice(-MAX_PINS);
  storeText(PINS_KEY, JSON.stringify(next));
  return next;
}
