import { useMemo } from 'react';
import { liveFight, type MeterFight } from '@/shared/fights/aion2-fight-entries';
import { EMPTY_METER_STATUS, type MeterStatus } from '@/shared/fights/aion2-meter-status';
import type { RateBasis } from '@/shared/fights/aion2-rate-basis';
import { useTickedValue } from '../../ui/hooks/use-ticked-value';
import { useMeterFrames } from '../meter/frames/use-aion2-meter';
import type { CombatBridge } from './combat-bridge';

/** A fight that ran until now, with the figures that it had. */
export function stoppedFight(fight: MeterFight): MeterFight {
  return fight.live ? { ...fight, live: false, endReason: 'stopped' } : fight;
}

/** The fight that is over, as the meter goes on showing it. Its whole detail comes after its end. */
function endedFight({ encounter, party }: MeterStatus, basis: RateBasis) {
  const before = {
    encounter: encounter && { ...encounter, state: 'active' as const },
    party: party && { ...party, state: 'active' as const },
  };
  const fight = liveFight(before, basis);
  return fight && stoppedFight(fight);
}

const sameReading = (one: MeterFight | null, other: MeterFight | null) =>
  one?.startedAt === other?.startedAt &&
  one?.durationMs === other?.durationMs &&
  one?.detail === other?.detail;

/**
 * The running fight, and after its end its last figures; null when there was none, and undefined
 * until the meter has told anything.
 */
export function useRunningFight(
  bridge: Pick<CombatBridge, 'getAion2Meter' | 'onAion2Meter'>,
  basis: RateBasis,
): MeterFight | null | undefined {
  const { frames, failed } = useMeterFrames(bridge);
  const read = useMemo(() => {
    let ended: MeterFight | null = null;
    return () => {
      const status = frames.current();
      if (status === EMPTY_METER_STATUS) return undefined;
      const running = liveFight(status, basis);
      if (running) return running;
      // The meter tells other things, too, and a fight that is over stays as it was.
      const last = endedFight(status, basis);
      if (!sameReading(ended, last)) ended = last;
      return ended;
    };
  }, [frames, basis]);
  const told = useTickedValue(frames.subscribe, read);
  return told === undefined && failed ? null : told;
}
