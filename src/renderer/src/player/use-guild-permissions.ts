import { useMemo } from 'react';
import type { GuildPermissionKey } from '@/lib/permissions';
import { permissions } from '../backend/functions/permissions';
import { useAnswer } from '../backend/use-answer';

const KEPT_MS = 30_000;

/**
 * What the viewer may do in a guild, or one of the viewer's characters there. It only spares useless
 * offers: the backend decides.
 */
export function useGuildPermissions(guildId?: string | null, characterId?: string | null) {
  const answer = useAnswer(
    permissions.mine,
    guildId ? { guildId, ...(characterId && { characterId }) } : null,
    { gcTime: KEPT_MS },
  );
  const held = answer.value?.permissions;
  const can = useMemo(
    () =>
      /** Whether the viewer holds any of these. */
      (...keys: GuildPermissionKey[]) =>
        keys.some((key) => held?.includes(key)),
    [held],
  );
  return {
    can,
    /** For screens that can't do without it. */
    answer,
  };
}
