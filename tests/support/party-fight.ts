import { FIGHT_SCENES, type FightScene } from 'stand-ins/collector/fight-scenes';
import { type SampleFightOptions, sampleFight } from 'stand-ins/collector/sample-fight';
import type { CombatDetail } from '@/shared/fights/aion2-combat-detail';
import { localFight, type MeterFight } from '@/shared/fights/aion2-fight-entries';

export type DetailedFight = MeterFight & { detail: CombatDetail };

interface PartyFightOptions extends Omit<SampleFightOptions, 'scene'> {
  scene?: Partial<FightScene>;
  /** In place of the sample's own. */
  detail?: Partial<CombatDetail>;
}

/**
 * A saved fight of four players against a boss and its helper, with everything that a detail can
 * hold: deaths, healing, casts, effects, positions and experimental observations.
 */
export function partyFight({ scene, detail, ...options }: PartyFightOptions = {}): DetailedFight {
  const boss = FIGHT_SCENES.boss;
  const whole = { ...boss, players: 4, targets: boss.targets.slice(0, 2), ...scene };
  const durationMs = options.durationMs ?? whole.durationMs;
  const fight = localFight({
    version: 1,
    sourceKey: 'a'.repeat(64),
    adapterVersion: '0.17.0',
    scope: 'party',
    snapshot: sampleFight({ ...options, durationMs, scene: whole }).party(),
  });
  return { ...fight, detail: { ...fight.detail!, ...detail } };
}
