import { ScanText } from 'lucide-react';
import { clanReports } from '../../backend/functions/clan-reports';
import { useAnswer } from '../../backend/use-answer';
import { type FollowedCharacter, useFollowedCharacter } from '../../player/followed-character';
import { useGuildPermissions } from '../../player/use-guild-permissions';
import { FillPage } from '../../ui/list-detail';
import { Notice } from '../../ui/notice';
import { RobRunRecapHistory } from './rob-run-recap-history';
import { RobRunReportForm } from './rob-run-report-form';
import { AwaitingReports, RobRunReportHistory } from './rob-run-report-history';
import type { RobRunCaptureHandoff } from './use-rob-run-capture';

type ReportsPageProps = { capture: RobRunCaptureHandoff };

export function RobRunReportsPage({ capture }: ReportsPageProps) {
  const character = useFollowedCharacter();
  return (
    <FillPage className="relative scroll-pb-24 gap-6 overflow-y-auto overscroll-contain [scrollbar-width:none]">
      {character?.gameSlug === 'rob-run' ? (
        <ClanReports
          key={`${character.guildId} ${character.characterId}`}
          character={character}
          capture={capture}
        />
      ) : (
        <Notice icon={<ScanText className="size-5" />} title="VUD ODO clan reports">
          Follow a character in a VUD ODO clan.
        </Notice>
      )}
    </FillPage>
  );
}

function ClanReports({ character, capture }: ReportsPageProps & { character: FollowedCharacter }) {
  const { guildId, guildName } = character;
  const { answer, can } = useGuildPermissions(guildId);
  if (!answer.known) return <AwaitingReports answer={answer} what="Clan reports" rows={2} />;
  if (!can('view_activities', 'manage_activities')) {
    return (
      <Notice icon={<ScanText className="size-5" />} title="VUD ODO clan reports">
        Viewing clan reports requires permission to view activities.
      </Notice>
    );
  }
  return (
    <>
      <RobRunReportAccess guildId={guildId} guildName={guildName} capture={capture} />
      <div className="flex flex-wrap items-start gap-6 *:flex-1 *:basis-120">
        <RobRunRecapHistory guildId={guildId} />
        <RobRunReportHistory guildId={guildId} />
      </div>
    </>
  );
}

type ReportAccessProps = ReportsPageProps & { guildId: string; guildName: string };

/** The form, for those who may publish. */
export function RobRunReportAccess({ guildId, ...form }: ReportAccessProps) {
  const access = useAnswer(clanReports.access, { guildId });
  if (!access.known) return <AwaitingReports answer={access} what="Clan reports" rows={2} />;
  const { canPublish, hasDiscordChannel } = access.value;
  if (!canPublish) return null;
  return <RobRunReportForm guildId={guildId} hasDiscordChannel={hasDiscordChannel} {...form} />;
}
