import { ScanText } from 'lucide-react';
import { clanReports, type RobRunSavedResult } from '../../backend/functions/clan-reports';
import { type Answer, useAnswer } from '../../backend/use-answer';
import { calendarTime } from '../../ui/field-time';
import { Button } from '../../ui/flat/button';
import { PageSkeleton } from '../../ui/flat/skeleton';
import { Notice } from '../../ui/notice';
import { Section } from '../../ui/section';
import { StatusBadge, type Tone } from '../../ui/status-badge';
import { deviceTimeZone, kindLabel, REPORT_DATE_TIME, scopeLabel } from './rob-run-scope';

const MAX_RECENT_RESULTS = 10;

function kindTone(kind: string): Tone {
  if (kind === 'conflict_won') return 'success';
  return kind.endsWith('_lost') ? 'destructive' : 'neutral';
}

export function ReportTime({ at }: { at: number }) {
  return (
    <time dateTime={new Date(calendarTime(at)).toISOString()}>{REPORT_DATE_TIME.format(at)}</time>
  );
}

interface AwaitingReportsProps {
  answer: Extract<Answer<unknown>, { known: false }>;
  /** What is loading or couldn't be loaded, such as "Recent results". */
  what: string;
  rows: number;
}

export function AwaitingReports({ answer, what, rows }: AwaitingReportsProps) {
  if (!answer.failed) {
    const label = `Loading ${what.charAt(0).toLowerCase()}${what.slice(1)}`;
    return <PageSkeleton label={label} sections={[rows]} />;
  }
  return (
    <Notice
      icon={<ScanText className="size-5" />}
      title={`${what} could not load`}
      action={
        <Button size="sm" onClick={answer.retry}>
          Try again
        </Button>
      }
    />
  );
}

/** The clan's latest results, together with those of the same region, state and wipe. */
export function RobRunReportHistory({ guildId }: { guildId: string }) {
  const results = useAnswer(clanReports.results, { guildId });
  if (!results.known) return <AwaitingReports answer={results} what="Recent results" rows={2} />;
  const recent = results.value.slice(0, MAX_RECENT_RESULTS);
  const scopes = new Set(recent.map(scopeLabel));
  return (
    <Section title="Recent results" badge={<StatusBadge>{deviceTimeZone()}</StatusBadge>}>
      {recent.length === 0 && (
        <p className="px-3.5 py-3 text-muted text-xs leading-5">
          Saved conflict and claim results will appear here.
        </p>
      )}
      {[...scopes].map((label) => (
        <section key={label} aria-label={label}>
          <h3 className="px-3.5 pt-3 pb-1 font-medium text-faint text-xs empty:hidden">{label}</h3>
          <ul>
            {recent
              .filter((result) => scopeLabel(result) === label)
              .map((result) => (
                <ResultRow key={result.id} result={result} />
              ))}
          </ul>
        </section>
      ))}
    </Section>
  );
}

function ResultRow({ result: { property, kind, occurredAt } }: { result: RobRunSavedResult }) {
  return (
    <li className="flex min-h-10 flex-wrap items-center gap-x-3 gap-y-1 px-3.5 py-2 text-sm">
      <span className="wrap-anywhere min-w-40 flex-1">{property}</span>
      <StatusBadge tone={kindTone(kind)}>{kindLabel(kind)}</StatusBadge>
      <span className="w-36 text-right text-muted text-xs tabular-nums">
        <ReportTime at={occurredAt} />
      </span>
    </li>
  );
}
