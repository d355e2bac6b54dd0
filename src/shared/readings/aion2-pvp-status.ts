import type { PvpCombat, PvpContext, PvpSession } from './aion2-pvp';

/** Where the player's PvP stands; everything but `replay` is empty while nobody is signed in. */
export interface PvpStatus {
  /** The fight of the open session. */
  combat: PvpCombat | null;
  context: PvpContext | null;
  /** The open session. */
  current: PvpSession | null;
  /** Finished sessions, newest first. */
  history: PvpSession[];
  /** A recorded connection is being replayed. */
  replay?: boolean;
}

export const EMPTY_PVP_STATUS: PvpStatus = {
  combat: null,
  context: null,
  current: null,
  history: [],
};
