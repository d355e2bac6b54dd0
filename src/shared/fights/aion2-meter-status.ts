import type { EncounterSnapshot } from './aion2-encounter';
import type { PartyEncounter } from './aion2-party-meter';

type OwnFigures = Pick<
  EncounterSnapshot,
  | 'ownName'
  | 'ownClassId'
  | 'ownCombatPower'
  | 'ownCombatPowerSource'
  | 'ownServerId'
  | 'state'
  | 'reason'
  | 'quality'
  | 'damage'
  | 'elapsedMs'
  | 'active'
  | 'dps'
  | 'rejectedMessages'
  | 'issues'
>;

export interface OwnTotal extends OwnFigures {
  healing: number;
  hps: number | null;
}

export type PartyTotal = Pick<
  PartyEncounter,
  'source' | 'state' | 'quality' | 'elapsedMs' | 'members'
>;

export interface MeterTotals {
  /** Changes exactly when the sums start over. */
  revision: number;
  own: OwnTotal | null;
  party: PartyTotal | null;
}

/** What the own character can still spend. */
export interface OwnResources {
  odyle: { base: number; charged: number } | null;
  shugoKeys: { count: number; bonus: number } | null;
  /** Epoch milliseconds. */
  readAt: number;
}

/** The game's own measurement of its connection. */
export interface GamePing {
  pingMs: number;
  measuredAt: number;
  source: 'game';
}

/** Everything that the windows show of the live meter. */
export interface MeterStatus {
  totals: MeterTotals;
  party: PartyEncounter | null;
  resources: OwnResources | null;
  ping: GamePing | null;
  automatic: true;
  /** The player lets the damage HUD show. */
  enabled: boolean;
  /** There is an overlay for it to show in. */
  available: boolean;
  /** Tracking needs no account in this build, and the main window offers nothing else. */
  localTest?: boolean;
  encounter: EncounterSnapshot | null;
}

export const EMPTY_METER_STATUS: MeterStatus = {
  totals: { revision: 0, own: null, party: null },
  party: null,
  resources: null,
  ping: null,
  automatic: true,
  enabled: false,
  available: false,
  encounter: null,
};
