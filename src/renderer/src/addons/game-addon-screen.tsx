/*
 * Puts the addon screen together: the install panel is there whatever the health, and the sync
 * sections join it once the addon is installed. It holds no state and calls no hooks itself, but
 * passes each section the part of the props that it shows. The character row and the guild setup
 * row get the same admission state, so they can't disagree about the save.
 */
import type { GameAddonInfo } from '../player/addon/game-addons';
import type { AddonInstallInfo } from '../player/addon/use-addon-install';
import { Section } from '../ui/section';
import { AddonInstallPanel } from './addon-install-panel';
import { CharacterSaveRow } from './character-save-row';
import { GuildSetupRow, GuildTaxUploadRow, RosterPublishRow } from './guild-sync-rows';
import { RaidReportsSection } from './raid-reports-section';
import { ReservationSyncSection } from './reservation-sync-section';
import type { AddonSync } from './sync/use-addon-sync';
import type { InGameAdmissionState } from './use-in-game-admission';

/**
 * Includes the whole of AddonSync, so a sync result can be spread straight onto the screen.
 */
type GameAddonScreenProps = AddonSync & {
  game: GameAddonInfo;
  install: AddonInstallInfo;
  admission: InGameAdmissionState;
  accountImageUrl: string | null;
  followedCharacterId: string | null;
  onOpenHome: () => void;
  /** The guild that the addon is kept in step with. */
  guildId: string | null;
  onOpenRaidReport: (reportId: string) => void;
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
  // A linked connection names the character whose raid reports are shown. Any other kind falls
  // back to the followed character, which may be null.
  const { connection } = admission;
  // The sections are mounted only while the health is 'installed'. When it changes, they are
  // unmounted and lose their local state.
  return (
    <div className="flex max-w-190 flex-col gap-6">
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
            <RosterPublishRow roster={roster} />
            <GuildTaxUploadRow uploads={guildTaxUploads} />
          </Section>
          <ReservationSyncSection sync={reservations} />
          <RaidReportsSection
            guildId={guildId}
            characterId={
              connection.kind === 'linked' ? connection.characterId : followedCharacterId
            }
            uploads={raidLogUploads}
            onOpenRaidReport={onOpenRaidReport}
          />
        </>
      )}
    </div>
  );
}
