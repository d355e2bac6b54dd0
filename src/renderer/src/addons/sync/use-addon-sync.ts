import type { AddonInstallInfo } from '../../player/addon/use-addon-install';
import type { AddonCharacter } from '../use-workspace-addon';
import { useAddonGuildData } from './use-addon-guild-data';
import { useAddonReservations } from './use-addon-reservations';
import { useGuildTaxUploader } from './use-guild-tax-uploader';
import { useLocationUpload } from './use-location-upload';
import { useRaidLogUploader } from './use-raid-log-uploader';
import { useRosterPublish } from './use-roster-publish';

interface UseAddonSync {
  accountId: string;
  install: AddonInstallInfo;
  /** Null while there is nothing to keep in step. */
  character: AddonCharacter | null;
  /** Null until known. */
  hasLinkedCharacter: boolean | null;
}

/** Everything that goes between the guild and the game, for as long as the workspace is open. */
export function useAddonSync({ accountId, install, character, hasLinkedCharacter }: UseAddonSync) {
  const enabled = character !== null;
  const { guildId = null, characterId = null, characterName = null } = character ?? {};
  const { syncRevision, version: installedVersion } = install;
  const shared = { accountId, enabled, hasLinkedCharacter, guildId, characterId, syncRevision };

  const { battleNetLinked } = useAddonGuildData({ ...shared, characterName });
  useLocationUpload(guildId, characterId, enabled);
  return {
    roster: useRosterPublish(enabled, battleNetLinked, character),
    reservations: useAddonReservations({ ...shared, installedVersion }),
    raidLogUploads: useRaidLogUploader(guildId, characterId, enabled),
    guildTaxUploads: useGuildTaxUploader(guildId, enabled),
  };
}

export type AddonSync = ReturnType<typeof useAddonSync>;
