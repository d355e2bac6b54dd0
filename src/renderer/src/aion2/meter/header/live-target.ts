import type { CombatCatalog } from '@/shared/fights/aion2-combat-catalog';
import type { CombatOutline, TargetInspection } from '@/shared/fights/aion2-combat-detail';
import type { EncounterFigures } from '@/shared/fights/aion2-encounter';
import type { MeterStatus } from '@/shared/fights/aion2-meter-status';
import type { MeterOutline } from '@/shared/fights/meter-hud-status';
import { currentTarget, targetHealth } from '../../fight/detail-readings';
import { npcEntry } from '../combat-labels';
import type { LiveTargetHealth } from '../frames/combat-time';
import type { KillEstimate } from './kill-estimate';

/** The overlay's windows get the outlines beside the fights, all others inside of them. */
export type SeenMeterStatus = MeterStatus & { inspection?: MeterOutline };

interface LiveTarget {
  target: TargetInspection;
  health: LiveTargetHealth | null;
}

/** What is known of who did what in a fight. */
export function updateDetail(figures: EncounterFigures | null | undefined) {
  return figures?.inspection ?? figures?.detail ?? null;
}

/** Who did what in the fight that the meter is about, the party's before the own one. */
export function liveDetail({ party, encounter, inspection }: SeenMeterStatus): {
  detail: CombatOutline | null;
  timing: EncounterFigures | null;
} {
  const seen = inspection ?? { own: updateDetail(encounter), party: updateDetail(party) };
  if (party?.source === 'capture' && seen.party) return { detail: seen.party, timing: party };
  return { detail: seen.own, timing: encounter };
}

/** How full the health bar of the current target is. */
export function targetFill(meter: SeenMeterStatus, catalog: CombatCatalog | null) {
  const { detail } = liveDetail(meter);
  const target = detail && currentTarget(detail, catalog);
  if (!target?.hpMax || target.hpLast === null) return null;
  return {
    key: `${target.key}:${target.templateCode ?? ''}`,
    percent: Math.min((target.hpLast * 100) / target.hpMax, 100),
  };
}

export function liveTarget(
  meter: SeenMeterStatus,
  catalog: CombatCatalog | null,
  estimate: KillEstimate,
): LiveTarget | null {
  const { detail, timing } = liveDetail(meter);
  const target = detail && currentTarget(detail, catalog);
  const health = target && targetHealth(target);
  const npc = npcEntry(catalog, target?.templateCode ?? null);
  const bossOrNamed = npc !== null && (npc.boss || npc.named);
  const atMs = timing?.elapsedMs ?? 0;
  // Asked every time: the estimate must hear of a fight that is over, too.
  const timeToKillMs = estimate(
    target && health && bossOrNamed && timing?.state === 'active'
      ? {
          target: String(target.templateCode),
          atMs,
          hp: health.last,
          maxHp: health.max,
          damage: target.damage,
        }
      : null,
  );
  if (!target || (target.templateCode === null && !health)) return null;
  return { target, health: health && { ...health, atMs, bossOrNamed, timeToKillMs } };
}
