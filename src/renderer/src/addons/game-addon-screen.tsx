import { Section } from '../ui/section';
import { AddonInstallPanel } from './addon-install-panel';
import { CharacterSaveRow } from './character-save-row';
import type { GameAddonInfo } from './game-addons';
import {
  GuildSetupRow,
  type GuildTaxSync,
  GuildTaxUploadRow,
  RosterPublishRow,
  type RosterSync,
} from './guild-sync-rows';
import { type RaidLogSync, RaidReportsSection } from './raid-reports-section';
import { type ReservationSync, ReservationSyncSection } from './reservation-sync-section';
import type { AddonInstallInfo } from './use-addon-install';
import type { InGameAdmissionState } from './use-in-game-admission';

type GameAddonScreenProps = {
  game: GameAddonInfo;
  install: AddonInstallInfo;
  admission: InGameAdmissionState;
  accountImageUrl: string | null;
  followedCharacterId: string | null;
  onOpenHome: () => void;
  /** The guild that the addon is kept in step with. */
  guildId: string | null;
  onOpenRaidReport: (reportId: string) => void;
  roster?: RosterSync;
  reservations?: ReservationSync;
  raidLogUploads?: RaidLogSync;
  guildTaxUploads?: GuildTaxSync;
};

/** The addon on this computer, and all that the app keeps in step with it. */
export function GameAddonScreen({
  game,
  install,
  admission,
  accountImageUrl,
  followedCharacterId,
  onOpenHome,
  guildId,
  onOpenRaidReport,
  roster,
  reservations,
  raidLogUploads,
  guildTaxUploads,
}: GameAddonScreenProps) {
  const { connection } = admission;
  return (
    <div className="flex flex-col gap-6">
      <AddonInstallPanel game={game} install={install} />
      {install.health === 'installed' && (
        <>
          <Section title="Game sync">
            <CharacterSaveRow
              admission={admission}
              accountImageUrl={accountImageUrl}
              followedCharacterId={followedCharacterId}
              onOpenHome={onOpenHome}
            />
            <GuildSetupRow admission={admission} />
            {roster && <RosterPublishRow roster={roster} />}
            {guildTaxUploads && <GuildTaxUploadRow uploads={guildTaxUploads} />}
          </Section>
          {reservations && <ReservationSyncSection sync={reservations} />}
          {raidLogUploads && (
            <RaidReportsSection
              guildId={guildId}
              characterId={
                connection.kind === 'linked' ? connection.characterId : followedCharacterId
              }
              uploads={raidLogUploads}
              onOpenRaidReport={onOpenRaidReport}
            />
          )}
        </>
      )}
    </div>
  );
}
