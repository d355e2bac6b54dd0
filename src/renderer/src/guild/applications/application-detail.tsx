import { FileX, TriangleAlert } from 'lucide-react';
import type { ReactNode } from 'react';
import { refusalCode, refusalMessage } from '@/lib/error-message-utils';
import { applications } from '../../backend/functions/applications';
import { useAnswer } from '../../backend/use-answer';
import { cn } from '../../ui/cn';
import { DetailHeading } from '../../ui/detail-heading';
import { Button } from '../../ui/flat/button';
import { DetailSkeleton } from '../../ui/flat/skeleton';
import { useOpening } from '../../ui/hooks/use-opening';
import { LoadFailure } from '../../ui/load-failure';
import { Notice } from '../../ui/notice';
import { FactRow } from '../../ui/raised/fact-row';
import { Panel, Section } from '../../ui/section';
import { StatusBadge } from '../../ui/status-badge';
import { calendarDateTime } from '../../ui/time';
import { DeleteApplicationDialog, ReviewDialog } from './application-decision-dialogs';
import { DECISION, type Decision } from './application-decisions';
import { MessageThread } from './application-messages';
import {
  APPLICATION_STATUS,
  type ApplicationFact,
  type ApplicationRecord,
  applicationDetails,
  awaitsDecision,
} from './application-records';

interface Rights {
  canReview: boolean;
  canDelete: boolean;
  /** Without recruitment, applications can only be read and deleted. */
  recruitmentOn: boolean;
}

interface ApplicationDetailProps extends Rights {
  guildId: string;
  applicationId: string;
  /** Also when the application isn't shown any more. */
  onDeleted: () => void;
}

export function ApplicationDetail({ guildId, applicationId, ...props }: ApplicationDetailProps) {
  const answer = useAnswer(applications.details, { guildId, applicationId });
  if (!answer.known) {
    if (answer.failed) return <Unavailable cause={answer.cause} />;
    return <DetailSkeleton label="Loading application" />;
  }
  if (!answer.value) {
    return (
      <Notice
        tone="warning"
        icon={<TriangleAlert className="size-5" />}
        title="Couldn't read this application"
      />
    );
  }
  return (
    <LoadedApplication guildId={guildId} record={applicationDetails(answer.value)} {...props} />
  );
}

function Unavailable({ cause }: { cause: unknown }) {
  switch (refusalCode(cause)) {
    case 'NOT_FOUND':
      return (
        <Notice icon={<FileX className="size-5" />} title="This application is gone">
          It was deleted. Pick another one.
        </Notice>
      );
    case 'FORBIDDEN':
      return (
        <Notice
          tone="warning"
          icon={<TriangleAlert className="size-5" />}
          title="You can't open applications here"
        >
          {refusalMessage(cause) ?? 'Something went wrong.'}
        </Notice>
      );
    default:
      return <LoadFailure title="Couldn't load this application" />;
  }
}

type LoadedProps = Omit<ApplicationDetailProps, 'applicationId'> & { record: ApplicationRecord };

function LoadedApplication({ guildId, record, onDeleted, ...rights }: LoadedProps) {
  const { answers, character, history } = record;
  const { opened, open, close } = useOpening<Decision | 'delete'>();
  const dialog = { guildId, record, onClose: close };
  return (
    <div className="flex flex-col gap-6">
      <Summary record={record} onDelete={rights.canDelete ? () => open('delete') : null} />
      <DecisionBar record={record} {...rights} onDecide={open} />
      {answers.length > 0 && (
        <Section title="Answers">
          <dl className="divide-y divide-border">
            {answers.map((fact, place) => (
              <Fact key={place} fact={fact} />
            ))}
          </dl>
        </Section>
      )}
      {character.length > 0 && (
        <InlineFacts title="Character">
          {character.map(({ label, value }, place) => (
            <FactRow key={place} label={label} value={value} />
          ))}
        </InlineFacts>
      )}
      {history.length > 1 && (
        <InlineFacts title="History">
          {history.map(({ label, at }, place) => (
            <FactRow key={place} label={label} value={calendarDateTime(at)} />
          ))}
        </InlineFacts>
      )}
      <MessageThread guildId={guildId} record={record} writable={rights.recruitmentOn} />
      {opened === 'delete' && <DeleteApplicationDialog {...dialog} onDeleted={onDeleted} />}
      {opened && opened !== 'delete' && <ReviewDialog {...dialog} decision={opened} />}
    </div>
  );
}

type SummaryProps = { record: ApplicationRecord; onDelete: (() => void) | null };

function Summary({ record, onDelete }: SummaryProps) {
  const { applicantName, characterName, characterClass, submittedAt, waitlistRank } = record;
  const { tone, label } = APPLICATION_STATUS[record.status];
  return (
    <section aria-label={applicantName} className="flex flex-col gap-2.5">
      <DetailHeading
        title={applicantName}
        // Nothing else tells a screen reader what came of a decision.
        badge={
          <span role="status" className="flex">
            <StatusBadge tone={tone}>{label}</StatusBadge>
          </span>
        }
        action={
          onDelete && (
            <Button size="sm" variant="ghost" className="-mr-3" onClick={onDelete}>
              Delete
            </Button>
          )
        }
      />
      <Panel>
        <dl className="divide-y divide-border">
          {characterName && (
            <FactRow
              label="Character"
              value={[characterName, characterClass].filter(Boolean).join(' · ')}
            />
          )}
          <FactRow label="Applied" value={calendarDateTime(submittedAt)} />
          {record.status === 'waitlisted' && !!waitlistRank && (
            <FactRow label="Waitlist" value={`#${waitlistRank}`} />
          )}
          {record.rejectionReason && (
            <FactRow label="Rejection reason" value={record.rejectionReason} />
          )}
          {record.reviewNotes && <FactRow label="Review note" value={record.reviewNotes} />}
        </dl>
      </Panel>
    </section>
  );
}

type DecisionBarProps = Omit<Rights, 'canDelete'> & {
  record: ApplicationRecord;
  onDecide: (decision: Decision) => void;
};

function DecisionBar({ record, canReview, recruitmentOn, onDecide }: DecisionBarProps) {
  const { status, membershipConflict: conflict, messagesApplicant } = record;
  const deciding = canReview && recruitmentOn;
  if (!awaitsDecision(status) || !(deciding || conflict)) return null;
  const waitlisted = status === 'waitlisted';
  const accept = waitlisted ? 'promote' : 'approve';
  return (
    <Panel>
      <div className="flex flex-wrap items-center gap-x-3 gap-y-2.5 px-3.5 py-3">
        <p
          className={cn(
            'min-w-48 flex-1 text-xs leading-5',
            conflict ? 'text-warning' : 'text-muted',
          )}
        >
          {conflict
            ? `${conflict} Approval will be refused until the applicant sorts it out.`
            : `They hear your decision ${messagesApplicant ? 'on Discord' : 'in Brevane'}.`}
        </p>
        {deciding && (
          <div className="flex flex-wrap gap-2">
            <Button onClick={() => onDecide('reject')}>{DECISION.reject.button}</Button>
            {!waitlisted && (
              <Button onClick={() => onDecide('waitlist')}>{DECISION.waitlist.button}</Button>
            )}
            <Button variant="primary" onClick={() => onDecide(accept)}>
              {DECISION[accept].button}
            </Button>
          </div>
        )}
      </div>
    </Panel>
  );
}

function InlineFacts({ title, children }: { title: string; children: ReactNode }) {
  return (
    <Section title={title}>
      <dl className="divide-y divide-border">{children}</dl>
    </Section>
  );
}

function Fact({ fact: { label, value } }: { fact: ApplicationFact }) {
  return (
    <div className="px-3.5 py-3">
      <dt className="wrap-anywhere text-muted text-xs leading-5">{label}</dt>
      <dd className="wrap-anywhere select-text whitespace-pre-line text-sm">{value}</dd>
    </div>
  );
}
