import { makeFunctionReference } from 'convex/server';
import type { RaidAlertStatus } from '@/lib/raid-alerts';
import { useLiveQuery } from '../backend/use-live-query';

const status = makeFunctionReference<'query', { guildId: string }, RaidAlertStatus>(
  'raidAlerts/alerts:status',
);

/** How raid alerts stand in a guild; null where there are none. */
export function useRaidAlert(guildId: string | null | undefined): RaidAlertStatus | null {
  const { data } = useLiveQuery(status, guildId ? { guildId } : null);
  return data?.on ? data : null;
}
