import { aion2FieldBosses } from '@/shared/aion2-combat/field-bosses';
import { primaryTarget } from '@/shared/aion2-combat/fight-subjects';
import { isSameCharacter } from '@/shared/fights/aion2-party-meter';
import { targetHealth } from '../../fight/detail-readings';
import { HEALED_PART } from '../header/kill-estimate';
import { type SeenMeterStatus, updateDetail } from '../header/live-target';
import type { FieldBossSplit } from './party-ranking';

export interface FieldBossReading {
  /** Names the boss and whose damage is listed. */
  target: string;
  hp: number;
  maxHp: number;
  /** What the meter's players have dealt to it. */
  listedDamage: number;
}

interface OthersTally {
  target: string;
  startHp: number;
  startListedDamage: number;
  hp: number;
  listedDamage: number;
  /** What everybody else has dealt since the start. */
  damage: number;
}

/** The field boss that is fought, while the damage to it can be told apart from the others'. */
export function fieldBossReading(meter: SeenMeterStatus): FieldBossReading | null {
  const { encounter, inspection } = meter;
  const party = meter.party?.source === 'capture' ? meter.party : null;
  const own = { name: encounter?.ownName ?? null, serverId: encounter?.ownServerId };
  const ownCounted = party?.members.some(
    (member) => isSameCharacter(member, own) && member.damage !== null,
  );
  if (party && !ownCounted) return null;

  const seen = inspection ?? { own: updateDetail(encounter), party: updateDetail(party) };
  const detail = party ? seen.party : seen.own;
  const target = detail && primaryTarget(detail);
  if (!target || target.templateCode === null || !aion2FieldBosses.has(target.templateCode)) {
    return null;
  }
  const health = targetHealth(target);
  return (
    health && {
      target: `${party ? 'party' : 'own'}:${target.templateCode}`,
      hp: health.last,
      maxHp: health.max,
      listedDamage: target.damage,
    }
  );
}

/** What a boss has lost since the start and the meter's players have not dealt. */
export function othersTally(previous: OthersTally | null, reading: FieldBossReading): OthersTally {
  const { target, hp, maxHp, listedDamage } = reading;
  const goesOn =
    previous?.target === target &&
    listedDamage >= previous.listedDamage &&
    hp - previous.hp <= maxHp * HEALED_PART;
  const { startHp, startListedDamage } = goesOn
    ? previous
    : { startHp: hp, startListedDamage: listedDamage };
  const damage = Math.max(startHp - hp - (listedDamage - startListedDamage), 0);
  return { target, startHp, startListedDamage, hp, listedDamage, damage };
}

export function bossDamageSplit({ damage, listedDamage }: OthersTally): FieldBossSplit {
  return { damage, listedDamage };
}

export function createOthersTally() {
  let tally: OthersTally | null = null;
  return {
    /** Counts a status in. */
    take(meter: SeenMeterStatus): FieldBossSplit | null {
      const reading = fieldBossReading(meter);
      if (!reading) return null;
      tally = othersTally(tally, reading);
      return bossDamageSplit(tally);
    },
    /** What the tally would be with a status that is not counted in yet. */
    peek(meter: SeenMeterStatus): FieldBossSplit | null {
      const reading = tally && fieldBossReading(meter);
      return reading && bossDamageSplit(othersTally(tally, reading));
    },
  };
}
