import { hasCombatActivity } from '@/shared/aion2-combat/experimental';
import { boolean, matching, maybe, named, type Read, record } from '../readers';
import { isRecord } from '../value-rules';
import { type CombatOutline, combatOutline } from './aion2-combat-detail';
import {
  type EncounterFigures,
  type EncounterSnapshot,
  encounterSnapshot,
} from './aion2-encounter';
import { capturePartyEncounter, type PartyEncounter } from './aion2-party-meter';

/** How many fights a machine keeps for an account, and how many of them can be favorites. */
export const LOCAL_FIGHTS = 100;
export const LOCAL_FAVORITES = 50;

export const SOURCE_KEY = /^[0-9a-f]{64}$/;

const ADAPTER_VERSION = /^[A-Za-z0-9.+_-]{1,80}$/;

interface StoredFight<Scope, Snapshot> {
  version: 1;
  scope: Scope;
  /** The same for every reading of one fight. */
  sourceKey: string;
  /** The app version that saved the fight. */
  adapterVersion: string;
  snapshot: Snapshot;
}

export type StoredOwnCombat = StoredFight<'own', EncounterSnapshot>;
export type StoredPartyCombat = StoredFight<'party', PartyEncounter>;

/** One saved fight. */
export type StoredCombat = StoredOwnCombat | StoredPartyCombat;

type Listed<Figures extends EncounterFigures> = Omit<Figures, 'detail' | 'inspection'> & {
  detail?: undefined;
  inspection?: CombatOutline;
};

/**
 * What lists know of a saved fight: who fought whom, and how it ended. Its detail is hundreds of
 * times as long, and read only for the fight that is opened.
 */
export type ListedCombat =
  StoredFight<'own', Listed<EncounterSnapshot>> | StoredFight<'party', Listed<PartyEncounter>>;

/** The copy of a saved fight in the account. */
export const accountCopy = record({
  uploadId: matching(/^[a-z0-9]{1,64}$/),
  /** Whether the copy is listed publicly. */
  published: boolean,
});
export type FightPublication = Read<typeof accountCopy>;
export const fightPublication = maybe(named('fight publication', accountCopy));

export type CombatHistoryReply =
  | { revision: number; unchanged: true; error: string | null }
  | {
      revision: number;
      unchanged?: undefined;
      combats: ListedCombat[];
      /**
       * For a page that told which fights it holds: the source keys of all. `combats` has the next
       * few that it lacks.
       */
      order?: string[];
      publications: Record<string, FightPublication>;
      /** Source keys in the order in which they were marked. */
      favorites: string[];
      error: string | null;
    };

export function isSourceKey(value: unknown): value is string {
  return typeof value === 'string' && SOURCE_KEY.test(value);
}

/** Whether anything happened in a fight that is worth a look back. */
export function hasFought({ events, detail }: EncounterSnapshot | PartyEncounter) {
  return events > 0 || hasCombatActivity(detail);
}

/** What a saved fight must be beyond what its fields promise. */
export function isCombatSummary({ scope, sourceKey, adapterVersion, snapshot }: StoredCombat) {
  if (!isSourceKey(sourceKey) || !ADAPTER_VERSION.test(adapterVersion)) return false;
  if (snapshot.state !== 'finalized' || !hasFought(snapshot)) return false;
  return scope === 'party' || !snapshot.detail?.actors.some((actor) => actor.key !== 'own');
}

export function combatSummary(value: unknown): StoredCombat | null {
  if (!isRecord(value) || value.version !== 1) return null;
  const { scope, sourceKey, adapterVersion } = value;
  if (typeof sourceKey !== 'string' || typeof adapterVersion !== 'string') return null;
  const common = { sourceKey, adapterVersion };
  let combat: StoredCombat | null = null;
  if (scope === 'own') {
    const snapshot = encounterSnapshot(value.snapshot);
    combat = snapshot && { version: 1, scope, ...common, snapshot };
  } else if (scope === 'party') {
    const snapshot = capturePartyEncounter(value.snapshot);
    combat = snapshot && { version: 1, scope, ...common, snapshot };
  }
  return combat && isCombatSummary(combat) ? combat : null;
}

function listed<Figures extends EncounterFigures>(figures: Figures): Listed<Figures> {
  const { detail, inspection, ...rest } = figures;
  const seen = detail ?? inspection;
  return seen ? { ...rest, inspection: combatOutline(seen) } : rest;
}

export function listedCombat(combat: StoredCombat): ListedCombat {
  return combat.scope === 'party'
    ? { ...combat, snapshot: listed(combat.snapshot) }
    : { ...combat, snapshot: listed(combat.snapshot) };
}

/** What the order and the choice of saved fights go by. */
export interface DatedFight {
  sourceKey: string;
  snapshot: { firstHitAt: number | null };
}

export function newestFirst<Fight extends DatedFight>(fights: readonly Fight[]): Fight[] {
  return [...fights].sort((a, b) => (b.snapshot.firstHitAt ?? 0) - (a.snapshot.firstHitAt ?? 0));
}

/** The fights that stay when the oldest make room. Favorites always stay. */
export function retainedCombats<Fight extends DatedFight>(
  fights: readonly Fight[],
  favorites: readonly string[],
): Fight[] {
  const kept = [...fights];
  for (let i = kept.length - 1; i >= 0 && kept.length > LOCAL_FIGHTS; i--) {
    if (!favorites.includes(kept[i]!.sourceKey)) kept.splice(i, 1);
  }
  return kept;
}
