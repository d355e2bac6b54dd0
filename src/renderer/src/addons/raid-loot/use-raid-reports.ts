import { raidReports } from '../../backend/functions/raid-reports';
import { useAnswer } from '../../backend/use-answer';
import { useGuildPermissions } from '../../player/use-guild-permissions';

export function useCanRecordAttendance(guildId: string | null, characterId: string | null) {
  const { can } = useGuildPermissions(guildId, characterId);
  return can('manage_activities', 'modify_activities');
}

/** The guild's raids that were logged, newest first. */
export function useRaidReports(
  guildId: string | null,
  enabled: boolean,
  characterId: string | null,
) {
  return useAnswer(
    raidReports.list,
    enabled && guildId ? { guildId, ...(characterId && { characterId }) } : null,
  );
}
