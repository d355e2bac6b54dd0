import { makeFunctionReference } from 'convex/server';
import { useLiveQuery } from '../../backend/use-live-query';

/** A raid as the logs of its members tell it. */
export interface ListedRaidReport {
  id: string;
  instanceName: string | null;
  startedAt: number;
  uploadCount: number;
  /** Null until its attendance and loot are recorded. */
  recordedAt: number | null;
  /** The logs behind it are gone. */
  evidenceExpired: boolean;
}

type OfGuild = { guildId: string; characterId?: string };

const getMyGuildPermissions = makeFunctionReference<'query', OfGuild, { permissions?: string[] }>(
  'memberships:getMyGuildPermissions',
);

const guildRaidReports = makeFunctionReference<'query', OfGuild, ListedRaidReport[]>(
  'raidLogs/reports:guildRaidReports',
);

const RECORDING_RIGHTS = ['manage_activities', 'modify_activities'];

function ofGuild(guildId: string | null, characterId: string | null): OfGuild | null {
  return guildId ? { guildId, ...(characterId && { characterId }) } : null;
}

/** What a member may do in a guild: nothing while that isn't known. */
export function useMemberRights(
  guildId: string | null,
  characterId: string | null,
): readonly string[] {
  const { data, isError } = useLiveQuery(getMyGuildPermissions, ofGuild(guildId, characterId));
  return !isError && Array.isArray(data?.permissions) ? data.permissions : [];
}

export function useCanRecordAttendance(guildId: string | null, characterId: string | null) {
  const held = useMemberRights(guildId, characterId);
  return RECORDING_RIGHTS.some((right) => held.includes(right));
}

/** The guild's raids that were logged, newest first. */
export function useRaidReports(
  guildId: string | null,
  enabled: boolean,
  characterId: string | null,
) {
  return useLiveQuery(guildRaidReports, enabled ? ofGuild(guildId, characterId) : null);
}
