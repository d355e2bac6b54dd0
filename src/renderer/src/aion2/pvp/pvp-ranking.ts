/*
 * Turns the participants of a PvP combat into ranked rows for the meters, and keeps the chosen
 * measure in a store shared by whatever calls usePvpMeasure. The measure decides both who is
 * listed and which amount counts: 'sent' and 'restoration' rank the party, 'incoming' ranks the
 * other players. Shares are taken of the listed players' total, bars of the highest amount.
 */
import { oneOf, or } from '@/shared/readers';
import type { PvpParticipant } from '@/shared/readings/aion2-pvp';
import { storedValue } from '../../ui/hooks/stored-value';
import { useStore } from '../../ui/hooks/use-store';
import type { PvpMeasure } from '../meter/header/meter-controls';
import type { MeasureLabels, RankingMember } from '../meter/ranking/damage-ranking';
import { HEALTH_FRESH_MS } from './pvp-player-figures';

export const RANKING_LABELS: Record<PvpMeasure, string> = {
  sent: 'Party by amount dealt',
  incoming: 'Other players by amount dealt to your party',
  restoration: 'Party by healing',
};

export const AMOUNT_LABELS: Record<PvpMeasure, Pick<MeasureLabels, 'amount' | 'total'>> = {
  sent: { amount: 'Amount dealt', total: 'dealt to other players' },
  incoming: { amount: 'Amount dealt', total: 'dealt to your party' },
  restoration: { amount: 'Healing', total: 'healing given, overheal included' },
};

/**
 * A stored value that isn't one of the three reads as 'sent'.
 */
export const savedPvpMeasure = or(oneOf('sent', 'incoming', 'restoration'), 'sent');

export const pvpMeasureStore = storedValue('bv-overlay:pvp-meter-measure', savedPvpMeasure);

/** By what all PvP meters rank. */
export function usePvpMeasure() {
  // `as const` keeps this a pair, so callers can take it apart like the result of useState.
  return [useStore(pvpMeasureStore), pvpMeasureStore.set] as const;
}

export interface PvpRow extends RankingMember {
  /**
   * Holds the healing when the measure is 'restoration'.
   */
  damage: number;
  /** How much of what the player dealt went to the own character. */
  toYou: number;
  deaths: number;
}

/** The players that a measure is about, the highest amount first. */
export function rankedPlayers(
  participants: readonly PvpParticipant[],
  measure: PvpMeasure,
  now: number,
): PvpRow[] {
  // 'incoming' uses `sent` as well: what the party took is ranked here by what each other player
  // dealt.
  const amountOf = ({ sent, restoration }: PvpParticipant) =>
    measure === 'restoration' ? restoration : sent;
  // filter makes a new array, so sorting in place leaves `participants` alone. Party members stay
  // listed at 0, other players need an amount above 0. Equal amounts keep their order from
  // `participants`, as sort is stable.
  const players = participants
    .filter(({ relation, sent }) =>
      measure === 'incoming' ? relation === 'other' && sent > 0 : relation !== 'other',
    )
    .sort((one, other) => amountOf(other) - amountOf(one));
  const total = players.reduce((sum, player) => sum + amountOf(player), 0);
  // At least 1, so that a list of zeros doesn't divide by 0. Amounts of 300 and 100 give bars of
  // 100 and about 33.3.
  const most = Math.max(players[0] ? amountOf(players[0]) : 0, 1);
  return players.map((player) => {
    const { key, name, classId, relation, health, incomingToYou: toYou, deaths } = player;
    const damage = amountOf(player);
    return {
      key,
      name,
      classId,
      own: relation === 'own',
      damage,
      dps: null,
      share: total > 0 ? (damage * 100) / total : null,
      bar: (damage * 100) / most,
      ...(health && {
        health: { ...health, stale: now - health.observedAt > HEALTH_FRESH_MS },
      }),
      toYou,
      deaths,
    };
  });
}
