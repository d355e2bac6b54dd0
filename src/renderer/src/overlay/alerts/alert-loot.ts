import type { OverlayAlert } from '@/shared/overlay/overlay-alerts';
import type { LootKind } from '../../backend/functions/loot';

const ACTIONABLE_LOOT_KINDS = [
  'auction_opened',
  'auction_outbid',
  'auction_deadline',
  'loot_roll_opened',
  'loot_roll_deadline',
  'wishlist_item_available',
];

/** What a card lets the player act on, for the character that the alert is about. */
export interface LootTarget {
  kind: LootKind;
  id: string;
  guildId: string;
  characterId: string;
}

export function lootTarget({
  kind,
  destination,
  scopeCharacterId: characterId,
}: Pick<OverlayAlert, 'kind' | 'destination' | 'scopeCharacterId'>): LootTarget | null {
  const { guildId, auctionId, lootRollId } = destination;
  if (!ACTIONABLE_LOOT_KINDS.includes(kind) || !characterId || !guildId) return null;
  if (destination.kind === 'auction' && auctionId)
    return { kind: 'auction', id: auctionId, guildId, characterId };
  if (destination.kind === 'loot_roll' && lootRollId)
    return { kind: 'roll', id: lootRollId, guildId, characterId };
  return null;
}
