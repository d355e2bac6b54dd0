/** The locked soft reserves of the guild's raids around now, for the game. */
export interface ReservationsPayload {
  raids: {
    raidId: string;
    title?: string | null;
    activityName?: string | null;
    /** In epoch milliseconds. */
    scheduledAt: number;
    revision: number;
    reserves: { name?: string | null; characterName?: string | null; itemIds: number[] }[];
    hardReserves: { itemId: number; recipient?: string | null }[];
    /** Passed on as the backend gives it. */
    managedLoot?: unknown;
  }[];
}

export interface StagedRaid {
  raidId: string;
  title: string;
  revision: number;
  managedContexts?: string[];
}

export type ReservationsResult = { ok: true; raids: StagedRaid[] } | { ok: false; error: string };
