import type { DamageTaken, DeathRecord } from '@/shared/aion2-combat/survival';
import type { CombatOutline } from '@/shared/fights/aion2-combat-detail';

/** One death of a fight, of whichever player. */
export interface FightDeath extends DeathRecord {
  /** The player's key. */
  key: string;
  downMs: number;
}

export interface SurvivalSummary {
  /** Null when no player's was read. */
  damageTaken: DamageTaken | null;
  /** How many players' health was read, so that their deaths are known. */
  healthRead: number;
  players: number;
}

type Players = Pick<CombatOutline, 'actors'>;

/** Every death of a fight, the earliest first. */
export function fightDeaths({ actors }: Players, fightMs: number): FightDeath[] {
  return actors
    .flatMap(({ key, deaths = [] }) =>
      deaths.map((death) => {
        const upAgainMs = death.reviveAtMs ?? fightMs;
        return { key, ...death, downMs: Math.max(0, upAgainMs - death.atMs) };
      }),
    )
    .sort((one, other) => one.atMs - other.atMs || one.key.localeCompare(other.key));
}

export function survival({ actors }: Players): SurvivalSummary {
  let damageTaken: DamageTaken | null = null;
  let healthRead = 0;
  for (const actor of actors) {
    if (actor.deaths) healthRead++;
    if (!actor.damageTaken) continue;
    damageTaken ??= { damage: 0, hits: 0 };
    damageTaken.damage += actor.damageTaken.damage;
    damageTaken.hits += actor.damageTaken.hits;
  }
  return { damageTaken, healthRead, players: actors.length };
}
