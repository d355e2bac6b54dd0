import { useCallback } from 'react';
import { liveFight, type MeterFight } from '@/shared/fights/aion2-fight-entries';
import { EMPTY_METER_STATUS } from '@/shared/fights/aion2-meter-status';
import type { RateBasis } from '@/shared/fights/aion2-rate-basis';
import { useTickedValue } from '../../ui/hooks/use-ticked-value';
import { useMeterFrames } from '../meter/use-aion2-meter';
import type { CombatBridge } from './combat-bridge';

/**
 * The running fight; null while nobody fights, whatever else the meter tells, and undefined until
 * it has told anything.
 */
export function useRunningFight(
  bridge: Pick<CombatBridge, 'getAion2Meter' | 'onAion2Meter'>,
  basis: RateBasis,
): MeterFight | null | undefined {
  const { frames, failed } = useMeterFrames(bridge);
  const read = useCallback(() => {
    const status = frames.current();
    return status === EMPTY_METER_STATUS ? undefined : liveFight(status, basis);
  }, [frames, basis]);
  const running = useTickedValue(frames.subscribe, read);
  return running === undefined && failed ? null : running;
}
