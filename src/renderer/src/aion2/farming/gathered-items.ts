import { GATHERED_ITEMS } from '@/shared/aion2-combat/gathered-items';
import type { MapMarker } from '@/shared/readings/aion2-pet-map';

/** What is gathered at a spot of the map, by the name of the spot. */
export const GATHERED_ITEM_KEYS: ReadonlyMap<string, string> = new Map(
  Object.entries(GATHERED_ITEMS).map(([name, itemId]) => [name, `${itemId}`]),
);

const keys = new Set(GATHERED_ITEM_KEYS.values());

export function gatheredItemKey({ type, name }: Pick<MapMarker, 'type' | 'name'>) {
  return type === 'gatherable' ? GATHERED_ITEM_KEYS.get(name) : undefined;
}

export function isGatheredItem(itemKey: string) {
  return keys.has(itemKey);
}
