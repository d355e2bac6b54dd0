import { ConvexError } from 'convex/values';
import type { OverlayAlert } from '@/shared/overlay/overlay-alerts';
import { useLiveQuery } from '../../backend/use-live-query';
import { getDetail, type LootKind, type LootRecord } from '../../loot/loot-records';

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

/** The backend's own words where it refused. */
export function actionFailure(cause: unknown): string {
  const message = cause instanceof ConvexError ? cause.data?.message : undefined;
  return typeof message === 'string' ? message : "Couldn't save. Try again.";
}

export function isLive({
  lifecycle,
  opensAt,
  closesAt,
}: Pick<LootRecord, 'lifecycle' | 'opensAt' | 'closesAt'>): boolean {
  const now = Date.now();
  return lifecycle === 'live' && opensAt <= now && now < closesAt;
}

export function useLootDetail({ guildId, characterId, kind, id }: LootTarget) {
  const { data: detail, isError: failed } = useLiveQuery(getDetail, {
    guildId,
    characterId,
    kind,
    id,
  });
  return { detail, failed };
}
