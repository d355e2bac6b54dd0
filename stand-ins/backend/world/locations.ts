import { defineTable, type Entry } from './store';

/** Where a member was last heard of in the game, by character id. */
export interface MemberLocation extends Entry {
  guildId: string;
  /** Null since the member stopped telling. */
  spot: { uiMapId: number; x: number; y: number } | null;
  heardAt: number;
}

export const memberLocations = defineTable<MemberLocation>('memberLocations');
