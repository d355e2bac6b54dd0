import { useQuery } from '@tanstack/react-query';
import { useConvex } from 'convex/react';
import { ConvexError } from 'convex/values';
import { READ_AFTER_ORDERS } from '../backend/use-order';
import { guildPanelSource } from './guild-panel-source';

export const GUILD_DATA_KEY = ['vantor', 'guild-data'] as const;
export const GUILD_DATA_REFRESH_MS = 60_000;
/** For a glance at something that hardly changes. */
export const GLANCE_STALE_MS = 1_800_000;

const RETRIES = 2;

/** The backend means what it refuses; anything else may pass. */
export function retryUnlessRefused(failures: number, cause: unknown): boolean {
  return failures < RETRIES && !(cause instanceof ConvexError);
}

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
  const backend = useConvex();
  const { data, isPending, isError, error, refetch } = useQuery({
    queryKey: [...GUILD_DATA_KEY, guildId, characterId],
    queryFn: () => guildPanelSource(backend, { guildId, characterId, now: Date.now() }),
    enabled,
    staleTime: poll ? GUILD_DATA_REFRESH_MS : GLANCE_STALE_MS,
    refetchInterval: poll && GUILD_DATA_REFRESH_MS,
    retry: retryUnlessRefused,
    meta: READ_AFTER_ORDERS,
  });
  return { data, isPending, isError, error, refetch };
}
