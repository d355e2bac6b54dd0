/*
 * Declares a table of player fights shared with a guild: each row holds a whole session next to
 * who shared it and when. The table begins without rows.
 */
import { defineTable, type Entry } from './store';

export interface PvpSession {
  id: string;
  character: { name: string; serverId: number };
  mapId: number;
  startedAt: number;
  lastObservedAt: number;
  endedAt: number | null;
  partial: boolean;
  endReason: string | null;
  sent: number;
  incoming: number;
  healing: number;
  deaths: number;
}

export interface PvpShare extends Entry {
  accountId: string;
  guildId: string;
  characterId: string;
  sharedAt: number;
  session: PvpSession;
}

export const pvpShares = defineTable<PvpShare>('pvpShares');
