import {
  type FarmedItem,
  type FarmingRateReading,
  type FarmingSession,
  farmingActiveMs,
  farmingRate,
  farmingRateReading,
} from '@/shared/readings/farming';
import { localeNumber } from '../../ui/locale';
import { combatTime } from '../meter/frames/combat-time';
import { compactMeterNumber } from '../meter/meter-numbers';

export type Clocked = Pick<FarmingSession, 'clock'>;

export function itemRate(
  amount: number | null,
  session: Clocked | null,
  now: number,
): FarmingRateReading {
  if (!session) return { kind: 'none' };
  return farmingRateReading(amount, farmingActiveMs(session, now), session.clock.state);
}

/** As minutes and seconds. */
export function rateWait(remainingMs: number) {
  return combatTime(Math.ceil(remainingMs / 1000) * 1000);
}

export function rateText(reading: FarmingRateReading) {
  if (reading.kind === 'rate') return compactMeterNumber(reading.perHour);
  return reading.kind === 'none' ? '—' : `in ${rateWait(reading.remainingMs)}`;
}

export function rateWaitHint({ clock }: Clocked) {
  return clock.state === 'paused'
    ? 'Per hour shows after 1:00 of farming. Resume to keep counting.'
    : "Per hour shows after 1:00 of farming, so one drop can't read as a huge rate.";
}

/** The exact amount, and why there is no rate if there is none. */
export function lootHint(
  item: Pick<FarmedItem, 'amount' | 'pickups'> | null,
  amount: number | null,
  session: Clocked | null,
  now = Date.now(),
) {
  const exact = item
    ? `${localeNumber(item.amount)} from ${localeNumber(item.pickups)} ${item.pickups === 1 ? 'pickup' : 'pickups'}`
    : 'Nothing looted yet';
  if (!session) return exact;
  const { kind } = itemRate(amount, session, now);
  if (kind === 'waiting') return `${exact}. ${rateWaitHint(session)}`;
  const tooShort =
    session.clock.state === 'ended' &&
    amount !== null &&
    farmingRate(amount, session.clock.activeMs) === null;
  return tooShort ? `${exact}. Ended before 1:00, too short for a per-hour rate.` : exact;
}
