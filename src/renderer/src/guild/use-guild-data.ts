import { useQuery } from '@tanstack/react-query';
import { backendNow } from '@/shared/clock';
import { READ_AFTER_ORDERS } from '../backend/order-calls';
import { retryUnlessRefused, useAnswerOf } from '../backend/use-answer';
import { guildPanelSource } from './guild-panel-source';

export const GUILD_DATA_KEY = ['vantor', 'guild-data'] as const;
export const GUILD_DATA_REFRESH_MS = 60_000;
/** For a glance at something that hardly changes. */
export const GLANCE_STALE_MS = 1_800_000;

interface GuildDataOptions {
  guildId: string;
  characterId: string;
  enabled?: boolean;
  /** Reads the data again every minute. */
  poll?: boolean;
}

/** A guild as one of its characters sees it, read at one time and not live. */
export function useGuildData(options: GuildDataOptions) {
  const { guildId, characterId, enabled = true, poll = true } = options;
  return useAnswerOf(
    useQuery({
      queryKey: [...GUILD_DATA_KEY, guildId, characterId],
      queryFn: () => guildPanelSource({ guildId, characterId, now: backendNow() }),
      enabled,
      staleTime: poll ? GUILD_DATA_REFRESH_MS : GLANCE_STALE_MS,
      refetchInterval: poll && GUILD_DATA_REFRESH_MS,
      retry: retryUnlessRefused,
      meta: READ_AFTER_ORDERS,
    }),
  );
}
