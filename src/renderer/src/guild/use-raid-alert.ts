import type { RaidAlertStatus } from '@/lib/raid-alerts';
import { raidAlerts } from '../backend/functions/raid-alerts';
import { useAnswer } from '../backend/use-answer';

/** How raid alerts stand in a guild; null where there are none. */
export function useRaidAlert(guildId: string | null | undefined): RaidAlertStatus | null {
  const { value } = useAnswer(raidAlerts.status, guildId ? { guildId } : null);
  return value?.on ? value : null;
}
