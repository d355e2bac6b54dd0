import { type FightKind, fightKind, savesFights } from '@/shared/aion2-combat/fight-kind';
import type { CombatCatalog } from '@/shared/fights/aion2-combat-catalog';
import type { StoredCombat } from '@/shared/fights/aion2-combat-summary';
import type { EncounterReason, EncounterSnapshot } from '@/shared/fights/aion2-encounter';
import type { PartyEncounter } from '@/shared/fights/aion2-party-meter';

/** What of the overlay's settings decides which fights count. */
export interface FightSettings {
  savedFights: 'all' | 'bosses';
  saveTrainingDummyFights: boolean;
  meterFights: 'all' | 'bosses';
}

export interface SavedFightDecision {
  kind: FightKind;
  finishedByPlayer: boolean;
  saved: boolean;
}

export interface RetentionServices {
  settings(): FightSettings;
  catalog(): CombatCatalog | null;
  log(event: string, fields: object): void;
}

/** Whoever ends a fight by hand wants to look at it. */
const FINISHED_BY_PLAYER: (EncounterReason | null)[] = ['stopped', 'timed-parse'];

export function savedFightDecision(
  { snapshot }: StoredCombat,
  settings: FightSettings,
  catalog: CombatCatalog | null,
): SavedFightDecision {
  const kind = fightKind(snapshot.detail, catalog);
  const finishedByPlayer = FINISHED_BY_PLAYER.includes(snapshot.reason);
  return { kind, finishedByPlayer, saved: finishedByPlayer || savesFights(kind, settings) };
}

/** Whether the meter leaves a fight out. */
export function meterSkipsFight(
  { detail, inspection }: EncounterSnapshot | PartyEncounter,
  { meterFights }: FightSettings,
  catalog: CombatCatalog | null,
): boolean {
  return meterFights === 'bosses' && fightKind(detail ?? inspection, catalog) === 'trash';
}

/** Decides for the fight history, and notes in the support log what it leaves out. */
export function keepsFight({ settings, catalog, log }: RetentionServices) {
  let fightsNotSaved = 0;
  return (combat: StoredCombat): boolean => {
    const current = settings();
    const { kind, saved } = savedFightDecision(combat, current, catalog());
    if (saved) return true;
    fightsNotSaved++;
    const { reason, damage, elapsedMs, detail } = combat.snapshot;
    const target = detail?.targets.find(({ key }) => key === detail.primaryTargetKey);
    log('fight-not-saved', {
      scope: combat.scope,
      fightKind: kind,
      savedFights: current.savedFights,
      fightsNotSaved,
      reason,
      targetTemplateCode: target?.templateCode ?? null,
      damage,
      elapsedMs,
    });
    return false;
  };
}
