import { ScrollText, TriangleAlert } from 'lucide-react';
import { useState } from 'react';
import {
  type CandidateActivity,
  type RaidReportDetail,
  raidReports,
} from '../../backend/functions/raid-reports';
import { useAnswer } from '../../backend/use-answer';
import { Notice } from '../../ui/notice';
import { NativeSelect } from '../../ui/raised/form-field';
import { Panel } from '../../ui/section';
import { closestActivity } from '../sync/closest-activity';
import {
  type CurrentRaidReport,
  Matching,
  RaidLogActivityReview,
} from './raid-log-activity-review';
import { DATE_TIME_FORMAT, errorMessage, plural, TIME_FORMAT } from './raid-report-format';

interface RaidReportReviewPageProps {
  reportId: string;
  guildId: string;
  /** For whom the officer acts. */
  characterId?: string | null;
}

/** A raid as its members' logs tell it, to be recorded on one of the guild's activities. */
export function RaidReportReviewPage({
  reportId,
  guildId,
  characterId,
}: RaidReportReviewPageProps) {
  const officer = { guildId, ...(characterId && { characterId }) };
  const answer = useAnswer(raidReports.report, { ...officer, reportId });
  const scroll = <ScrollText className="size-5" />;
  if (!answer.known) {
    return answer.failed ? (
      <FailureNotice title="Couldn't load this raid report" cause={answer.cause} />
    ) : (
      <Notice icon={scroll} title="Loading the raid report…" />
    );
  }
  const report = answer.value;
  if (!report?.detail) {
    return (
      <Notice icon={scroll} title="This raid report's logs have expired">
        Raw raid logs are kept for 90 days. Recorded attendance and loot stay on the activity.
      </Notice>
    );
  }
  const current = { ...report, detail: report.detail };
  return <RaidLogReview report={current} guildId={guildId} characterId={characterId} />;
}

function FailureNotice({ title, cause }: { title: string; cause: unknown }) {
  return (
    <Notice tone="destructive" icon={<TriangleAlert className="size-5" />} title={title}>
      {errorMessage(cause)}
    </Notice>
  );
}

type RaidLogReviewProps = {
  report: CurrentRaidReport;
  guildId: string;
  characterId?: string | null;
};

export function RaidLogReview({ report, guildId, characterId }: RaidLogReviewProps) {
  const { startedAt, endedAt } = report.detail;
  const candidates = useAnswer(
    raidReports.activities,
    { guildId, ...(characterId && { characterId }), startedAt, endedAt },
    { keepFormer: true },
  );
  const activities = candidates.value ?? [];
  const [chosen, choose] = useState<string | null>(null);
  const [proposed, propose] = useState<string | null>(null);
  // Only once: another activity that is made meanwhile must not take the review away.
  const closest = proposed === null ? closestActivity(activities, startedAt) : null;
  if (closest) propose(closest.id);
  const activityId = chosen ?? report.activityId ?? proposed;

  function review() {
    if (activityId) {
      return (
        <RaidLogActivityReview
          key={`${activityId}:${characterId}`}
          report={report}
          guildId={guildId}
          characterId={characterId}
          activityId={activityId}
        />
      );
    }
    if (!candidates.known) {
      return candidates.failed ? (
        <FailureNotice title="Couldn't load the guild's activities" cause={candidates.cause} />
      ) : (
        <Matching />
      );
    }
    return (
      <Notice
        tone="warning"
        icon={<TriangleAlert className="size-5" />}
        title="No activity to record this raid on"
      >
        Create the raid's activity on Brevane, scheduled when the raid started, then come back here.
      </Notice>
    );
  }

  return (
    <div className="flex flex-col gap-6">
      <Panel>
        <Headline raid={report.detail} uploadCount={report.uploadCount} />
        {/* biome-ignore lint/a11y/noLabelWithoutControl: the control is the label's child */}
        <label className="flex items-center gap-3 px-3.5 py-2.5 text-sm">
          <span className="shrink-0">Activity</span>
          <NativeSelect
            size="sm"
            className="ml-auto"
            value={activityId ?? ''}
            onChange={(event) => choose(event.target.value || null)}
          >
            {!activityId && <option value="">No activity around this raid</option>}
            {/* Without an option of its own, the first activity would look selected. */}
            {activityId && !activities.some(({ id }) => id === activityId) && (
              <option hidden value={activityId} />
            )}
            {activities.map((activity) => (
              <option key={activity.id} value={activity.id}>
                {activityLabel(activity)}
              </option>
            ))}
          </NativeSelect>
        </label>
      </Panel>
      {review()}
    </div>
  );
}

function activityLabel({ name, scheduledAt, status }: CandidateActivity) {
  return [
    name,
    scheduledAt !== null && DATE_TIME_FORMAT.format(scheduledAt),
    status === 'cancelled' && 'cancelled',
  ]
    .filter(Boolean)
    .join(' · ');
}

function Headline({ raid, uploadCount }: { raid: RaidReportDetail; uploadCount: number }) {
  const { instanceName, difficulty, recorders, hiddenLootLines } = raid;
  const kills = raid.encounters.filter(({ success }) => success).length;
  const facts = [
    `${DATE_TIME_FORMAT.format(raid.startedAt)} to ${TIME_FORMAT.format(raid.endedAt)}`,
    plural(raid.members.length, 'player', 'players'),
    plural(kills, 'boss', 'bosses'),
    plural(raid.loot.length, 'item', 'items'),
  ];
  const names = recorders.map(({ name }) => name).join(', ');
  return (
    <div className="flex flex-col px-3.5 py-3.5 text-muted text-xs leading-5">
      <h2 className="font-semibold text-base text-foreground">
        {instanceName ?? 'Raid'}
        {difficulty && <span className="font-normal text-muted"> · {difficulty}</span>}
      </h2>
      <p>{facts.join(' · ')}</p>
      <p>
        Merged from {plural(recorders.length, 'recorder', 'recorders')} ({names}) and{' '}
        {plural(uploadCount, 'save', 'saves')}.
      </p>
      {hiddenLootLines > 0 && (
        <p className="text-warning">
          The game hid {plural(hiddenLootLines, 'loot line', 'loot lines')} from the addon, so some
          loot may be missing.
        </p>
      )}
      {raid.rawRollsTruncated && (
        <p className="text-warning">
          A raid log hit the /roll limit. Some rolls may be missing, including a loot recipient's
          roll.
        </p>
      )}
    </div>
  );
}
