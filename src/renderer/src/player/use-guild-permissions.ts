import { makeFunctionReference } from 'convex/server';
import { useMemo } from 'react';
import type { GuildPermissionKey } from '@/lib/permissions';
import { useLiveQuery } from '../backend/use-live-query';

const getMyGuildPermissions = makeFunctionReference<
  'query',
  { guildId: string },
  { permissions?: string[] }
>('memberships:getMyGuildPermissions');

const KEPT_MS = 30_000;

/** What the viewer may do in a guild. It only spares useless offers: the backend decides. */
export function useGuildPermissions(guildId?: string | null) {
  const { data } = useLiveQuery(getMyGuildPermissions, guildId ? { guildId } : null, {
    gcTime: KEPT_MS,
  });
  return useMemo(() => {
    const held = Array.isArray(data?.permissions) ? data.permissions : [];
    return {
      loaded: data !== undefined,
      /** Whether the viewer holds any of these. */
      can: (...keys: GuildPermissionKey[]) => keys.some((key) => held.includes(key)),
    };
  }, [data]);
}
