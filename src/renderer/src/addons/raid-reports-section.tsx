import { ScrollText } from 'lucide-react';
import type { ListedRaidReport } from '../backend/functions/raid-reports';
import { ContentRow } from '../ui/content-row';
import { counted } from '../ui/counted';
import { RowSkeleton } from '../ui/flat/skeleton';
import { Section } from '../ui/section';
import { DATE_TIME_FORMAT } from './operation-row';
import { useCanRecordAttendance, useRaidReports } from './raid-loot/use-raid-reports';
import type { RaidLogUploadState } from './sync/use-raid-log-uploader';

const MOST_SHOWN = 10;

function reportDetail({ uploadCount, recordedAt, evidenceExpired }: ListedRaidReport) {
  return [
    counted(uploadCount, 'upload'),
    recordedAt ? 'Recorded' : 'Not recorded yet',
    evidenceExpired && 'logs expired',
  ]
    .filter(Boolean)
    .join(' · ');
}

type RaidReportsSectionProps = {
  guildId: string | null;
  characterId: string | null;
  uploads: RaidLogUploadState;
  onOpenRaidReport: (reportId: string) => void;
};

/** For those who record attendance: the raids that members logged, each with its review. */
export function RaidReportsSection({
  guildId,
  characterId,
  uploads,
  onOpenRaidReport,
}: RaidReportsSectionProps) {
  const allowed = useCanRecordAttendance(guildId, characterId);
  const reports = useRaidReports(guildId, allowed, characterId);
  if (!allowed) return null;
  const { pendingCount, rejected } = uploads;
  const [refusal] = rejected;
  return (
    <Section title="Raid reports">
      {pendingCount > 0 && (
        <p className="px-3.5 py-3 text-muted text-xs">
          Uploading {counted(pendingCount, 'raid log save')} from this computer…
        </p>
      )}
      {refusal && (
        <p role="alert" className="px-3.5 py-3 text-warning text-xs">
          {rejected.length} raid log{' '}
          {rejected.length === 1 ? "save wasn't accepted" : "saves weren't accepted"}:{' '}
          {refusal.message}
        </p>
      )}
      {!reports.known &&
        (reports.failed ? (
          <p role="alert" className="px-3.5 py-3 text-destructive text-sm">
            Couldn't load raid reports.
          </p>
        ) : (
          <RowSkeleton />
        ))}
      {reports.value?.length === 0 && (
        <p className="px-3.5 py-3 text-muted text-sm">No raid reports yet.</p>
      )}
      {reports.value?.slice(0, MOST_SHOWN).map((report) => (
        <ContentRow
          key={report.id}
          icon={<ScrollText className="size-4.5" />}
          title={`${report.instanceName ?? 'Raid'} · ${DATE_TIME_FORMAT.format(report.startedAt)}`}
          detail={reportDetail(report)}
          onOpen={() => onOpenRaidReport(report.id)}
        />
      ))}
    </Section>
  );
}
