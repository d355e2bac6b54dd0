import { useMutation } from '@tanstack/react-query';
import { ScrollText, TriangleAlert } from 'lucide-react';
import { useState } from 'react';
import type { Read } from '@/shared/readers';
import {
  type RaidReportDetail,
  type RaidReportMatch,
  raidReports,
} from '../../backend/functions/raid-reports';
import { useAnswer } from '../../backend/use-answer';
import { Failure } from '../../ui/failure';
import { Button } from '../../ui/flat/button';
import { LiveText } from '../../ui/live-text';
import { Notice } from '../../ui/notice';
import { Panel, Section } from '../../ui/section';
import { ObservedRaidLoot, seenBy } from './observed-raid-loot';
import {
  type AttendanceChoice,
  type AttendanceStatus,
  attendanceWindow,
  type Coverage,
  isAttendanceChoice,
  presence,
  presentShare,
  proposedAttendance,
  type Span,
} from './raid-attendance';
import { RaidLootPreflight } from './raid-loot-preflight';
import { type AwardChoice, raidLootRows, resultsReservation } from './raid-loot-rows';
import { DATE_TIME_FORMAT, errorMessage, plural, TIME_FORMAT } from './raid-report-format';
import { AttendanceRow, LootResultRow } from './raid-review-rows';
import { recordRaid } from './record-raid-report';

export type CurrentRaidReport = NonNullable<Read<typeof raidReports.report.read>> & {
  detail: RaidReportDetail;
};

interface ReviewProps {
  report: CurrentRaidReport;
  guildId: string;
  characterId?: string | null;
  activityId: string;
}

const NO_RESERVATION =
  "Loot results go to the activity's raid reservation. This activity has none, so loot stays in the log.";

const LOOT_UNAVAILABLE_LABELS: Readonly<Record<string, string | undefined>> = {
  no_reservation: NO_RESERVATION,
  not_locked: "The activity's raid reservation isn't locked, so it can't take results yet.",
  no_access: "Recording loot results needs permission to manage this raid's results.",
  mixed_revisions:
    'This report uses several reservation revisions. Update Vantor to review each drop against its recorded revision.',
  managed_loot: 'This raid uses managed loot decisions. Pickups stay in the raid log.',
};

/** How a raid report fits an activity, and what of it is recorded there. */
export function RaidLogActivityReview({ report, guildId, characterId, activityId }: ReviewProps) {
  const match = useAnswer(raidReports.review, {
    guildId,
    ...(characterId && { characterId }),
    reportId: report.id,
    activityId,
  });
  if (!match.known && match.failed) {
    return (
      <Notice
        tone="destructive"
        icon={<TriangleAlert className="size-5" />}
        title="Couldn't match this raid"
      >
        {errorMessage(match.cause)}
      </Notice>
    );
  }
  if (!match.known) return <Matching />;
  return (
    <MatchedReview
      report={report}
      guildId={guildId}
      characterId={characterId}
      activityId={activityId}
      match={match.value}
    />
  );
}

export function Matching() {
  const icon = <ScrollText className="size-5" />;
  return <Notice icon={icon} title="Matching the raid to the activity…" />;
}

const MEMBER_CHOICES: readonly AttendanceChoice[] = ['attended', 'late', 'left_early', 'skip'];

const memberRow = (loggedName: string) => `member:${loggedName}`;
const absentRow = (characterId: string) => `absent:${characterId}`;

function MatchedReview({
  report,
  guildId,
  characterId,
  activityId,
  match,
}: ReviewProps & { match: RaidReportMatch }) {
  const raid = report.detail;
  // A later save may bring more of the raid. What was recorded before, and corrected, stays.
  const recordedHere = report.recordedAt !== null && report.activityId === activityId;
  const [attendance, setAttendance] = useState<Record<string, AttendanceChoice>>({});
  const [awards, setAwards] = useState<Record<string, AwardChoice>>({});
  const { mutate, isPending: recording, data: outcome } = useMutation({ mutationFn: recordRaid });

  const { span, coverage } = attendanceWindow(raid, match.activity);
  const logged = new Map(raid.members.map((member) => [member.name, member]));
  const members = match.members.flatMap((member) => {
    const seen = logged.get(member.loggedName);
    if (!seen) return [];
    const key = memberRow(member.loggedName);
    // Whoever was taken for missing may be in a later part of the log.
    const settled =
      recordedHere && MEMBER_CHOICES.some((choice) => choice === member.participantStatus);
    const open = member.characterId !== null && !settled;
    const proposal = open ? proposedAttendance(seen, span, coverage) : 'skip';
    return { ...member, key, seen, choice: attendance[key] ?? proposal };
  });
  const absent = match.absentSignups.map((signUp) => {
    const key = absentRow(signUp.characterId);
    return { ...signUp, key, choice: attendance[key] ?? 'skip' };
  });
  const { rows, observed } = raidLootRows(raid, match, awards);
  const included = rows.filter((row) => row.included);
  const attending = [...members, ...absent].filter(({ choice }) => choice !== 'skip');
  const recorderCount = raid.recorders.length;
  const reservation = resultsReservation(match);
  // What the raid's results have of this report, while nothing says that it was recorded.
  const sent = new Set(reservation?.existingAwards.map(({ sourceId }) => sourceId));
  const unmarked = recordedHere ? [] : rows.filter(({ sourceId }) => sent.has(sourceId));
  const lootCount = included.length + unmarked.length;

  function choose(key: string, value: string) {
    if (isAttendanceChoice(value)) setAttendance((choices) => ({ ...choices, [key]: value }));
  }

  /** One status for each character; what somebody chose for an absent one goes last. */
  function statuses() {
    const chosen = new Map<string, AttendanceStatus>();
    for (const { characterId: id, choice } of members) {
      if (id && choice !== 'skip' && !chosen.has(id)) chosen.set(id, choice);
    }
    for (const { characterId: id, choice } of absent) {
      if (choice !== 'skip') chosen.set(id, choice);
    }
    return chosen;
  }

  function record() {
    // The report may count as recorded while some of it couldn't be saved.
    const proposed = attending.map(({ key, choice }) => [key, choice] as const);
    setAttendance((choices) => ({ ...choices, ...Object.fromEntries(proposed) }));
    mutate({
      guildId,
      characterId,
      reportId: report.id,
      activityId,
      sessionId: reservation?.sessionId ?? null,
      recorderNames: raid.recorders.map(({ name }) => name),
      statuses: statuses(),
      loot: included,
      unmarkedLoot: unmarked.length,
      // What is saved has nothing left to record. Everything else stays as the officer chose it.
      onAttendanceSaved(ids) {
        const saved = attending.filter((row) => ids.includes(row.characterId ?? ''));
        const done = saved.map(({ key }) => [key, 'skip'] as const);
        setAttendance((choices) => ({ ...choices, ...Object.fromEntries(done) }));
      },
    });
  }

  const action = [
    attending.length > 0 && plural(attending.length, 'attendance', 'attendances'),
    lootCount > 0 && plural(lootCount, 'loot result', 'loot results'),
  ].filter(Boolean);

  return (
    <>
      <CoverageNotice raid={raid} coverage={coverage} />
      <Section title="Attendance">
        {members.map((member) => (
          <AttendanceRow
            key={member.key}
            name={member.loggedName}
            muted={!member.characterId}
            detail={memberDetail(member, span, recorderCount)}
            choice={member.choice}
            choices={member.characterId ? MEMBER_CHOICES : []}
            disabled={recording}
            onChoose={(value) => choose(member.key, value)}
          />
        ))}
        {absent.map((signUp) => (
          <AttendanceRow
            key={signUp.key}
            name={signUp.name}
            detail={`${words(signUp.status)}, never in the raid group this log saw`}
            choice={signUp.choice}
            choices={['skip', 'no_show']}
            disabled={recording}
            onChoose={(value) => choose(signUp.key, value)}
          />
        ))}
        <p className="px-3.5 py-3 text-muted text-xs">
          Guild members who played but never signed up are added to the activity when you record
          them.
        </p>
      </Section>
      {match.managedLootReview ? (
        <RaidLootPreflight
          key={match.managedLootReview.sessionId}
          guildId={guildId}
          characterId={characterId}
          activityId={activityId}
          managedSessionId={match.managedLootReview.sessionId}
        />
      ) : (
        <Section title="Loot">
          {rows.map((row) => (
            <LootResultRow
              key={row.sourceId}
              row={row}
              recorderCount={recorderCount}
              disabled={recording}
              onChoose={(choice) =>
                setAwards((choices) => ({ ...choices, [row.sourceId]: choice }))
              }
            />
          ))}
          <p className="px-3.5 py-3 text-muted text-xs">{lootNote(match)}</p>
        </Section>
      )}
      <ObservedRaidLoot entries={observed} recorderCount={recorderCount} />
      <Panel>
        <div className="flex flex-col items-start gap-3 px-3.5 py-3.5">
          <div className="text-muted text-xs leading-5">
            <p>
              {reservation
                ? 'Recording sets the chosen attendance, including any attendance rewards, and adds the checked loot to the raid results. Rows set to "Don\'t record" and unchecked loot are left as they are.'
                : 'Recording sets the chosen attendance on this activity, including any attendance rewards.'}
            </p>
            {report.recordedAt && <p>Recorded {DATE_TIME_FORMAT.format(report.recordedAt)}.</p>}
          </div>
          <Button variant="primary" disabled={recording || action.length === 0} onClick={record}>
            {recording ? 'Recording…' : `Record ${action.join(' and ') || 'nothing'}`}
          </Button>
          <LiveText className="text-sm text-success-text">
            {outcome?.tone === 'success' && outcome.message}
          </LiveText>
          <Failure className="text-sm">
            {outcome?.tone === 'destructive' && outcome.message}
          </Failure>
        </div>
      </Panel>
    </>
  );
}

const UNMATCHED_LABELS = {
  ambiguous: 'Two guild members share this name; record them on the web',
  not_member: 'Not a member of this guild on Brevane',
  other_realm: 'From another realm',
  invalid: 'Unreadable name',
} as const;

const words = (status: string) => status.replaceAll('_', ' ');

type MatchedMember = RaidReportMatch['members'][number] & {
  seen: RaidReportDetail['members'][number];
};

function memberDetail(member: MatchedMember, span: Span, recorderCount: number) {
  const { match, seen, characterId, participantStatus } = member;
  const present = presence(seen);
  const now = participantStatus
    ? ` · now ${words(participantStatus)}`
    : characterId && ' · not signed up';
  if (match !== 'matched') return `${UNMATCHED_LABELS[match]}${now || ''}`;
  if (!present) return `In the raid group but never online${now || ''}`;
  const times = [present.first, present.last].map((time) => TIME_FORMAT.format(time)).join(' to ');
  const share = `${presentShare(present.seconds, span)}% of the raid`;
  return `${share} · ${times}${seenBy(seen, recorderCount)}${now || ''}`;
}

function CoverageNotice({ raid, coverage }: { raid: RaidReportDetail; coverage: Coverage }) {
  if (coverage.start && coverage.end) return null;
  const start = TIME_FORMAT.format(raid.startedAt);
  const end = TIME_FORMAT.format(raid.endedAt);
  return (
    <Notice
      tone="warning"
      icon={<TriangleAlert className="size-5" />}
      title="The log doesn't cover the whole raid"
    >
      {!coverage.start &&
        `It starts at ${start}, after the raid was scheduled to begin, so nobody is proposed late. `}
      {!coverage.end &&
        `It ends at ${end}, before the raid was scheduled to finish, so nobody is proposed as leaving early.`}
    </Notice>
  );
}

function lootNote(match: RaidReportMatch) {
  const { lootReview, reservation, lootUnavailable } = match;
  const target = resultsReservation(match);
  if (!target) return LOOT_UNAVAILABLE_LABELS[lootUnavailable ?? ''] ?? NO_RESERVATION;
  const title = target.title || "the raid's reservation";
  if (lootReview || !reservation) {
    return `Results go to ${title}, using each drop's recorded revision.`;
  }
  const origin = reservation.revisionFromGame
    ? 'the one loaded in game'
    : "the latest; the game didn't have this raid's reserves loaded";
  return `Results go to ${title}, revision ${reservation.revision} (${origin}).`;
}
