import { useState } from 'react';
import { clanReports, type RobRunRecap } from '../../backend/functions/clan-reports';
import { useAnswer } from '../../backend/use-answer';
import { useOrder } from '../../backend/use-order';
import { Button } from '../../ui/flat/button';
import { Dialog } from '../../ui/flat/dialog';
import { useOpening } from '../../ui/hooks/use-opening';
import { LiveText } from '../../ui/live-text';
import { Section } from '../../ui/section';
import { StatusBadge, type Tone } from '../../ui/status-badge';
import { REPORT_ERROR_CODES } from './rob-run-report';
import { AwaitingReports, ReportTime } from './rob-run-report-history';
import {
  deviceTimeZone,
  kindLabel,
  occurrenceText,
  REPORT_DATE_TIME,
  scopeLabel,
} from './rob-run-scope';

export const RECAP_STATUS: Readonly<Record<string, { label: string; tone: Tone }>> = {
  pending: { label: 'Queued', tone: 'primary' },
  sent: { label: 'Sent', tone: 'success' },
  failed: { label: 'Failed', tone: 'destructive' },
  uncertain: { label: 'Uncertain', tone: 'warning' },
};

const NAMED_RESULTS = 2;

export interface RecapReview {
  recap: RobRunRecap;
  action: 'retry' | 'resolve';
}

/** Whether the clan's results reached Discord, and what to do where they didn't. */
export function RobRunRecapHistory({ guildId }: { guildId: string }) {
  const recaps = useAnswer(clanReports.recaps, { guildId });
  const review = useOpening<RecapReview>();
  const [notice, setNotice] = useState<string | null>(null);
  const shared = { about: `recaps of ${guildId}`, speaking: REPORT_ERROR_CODES };
  const retry = useOrder(clanReports.retryRecap, {
    ...shared,
    otherwise: "Couldn't retry the Discord recap.",
    onDone: (answer) =>
      setNotice(answer?.queued ? 'Discord retry queued.' : 'This recap is already queued or sent.'),
  });
  const resolve = useOrder(clanReports.resolveRecap, {
    ...shared,
    otherwise: "Couldn't update the Discord recap.",
  });

  function queueRetry({ id: recapId, destinationChanged }: RobRunRecap) {
    setNotice(null);
    void retry.run({ guildId, recapId, ...(destinationChanged && { confirmNewChannel: true }) });
    review.close();
  }

  async function settle({ id: recapId }: RobRunRecap, resolution: RecapResolution) {
    setNotice(null);
    review.close();
    const settled = await resolve.run({ guildId, recapId, resolution });
    if (settled) setNotice(`Recap marked ${resolution === 'posted' ? 'sent' : 'missing'}.`);
  }

  if (!recaps.known) return <AwaitingReports answer={recaps} what="Discord recaps" rows={1} />;
  if (recaps.value.length === 0) return null;
  return (
    <div className="flex flex-col gap-2">
      <Section title="Discord recap delivery" badge={<StatusBadge>{deviceTimeZone()}</StatusBadge>}>
        {recaps.value.map((recap) => (
          <RecapRow
            key={recap.id}
            recap={recap}
            busy={retry.busy}
            retrying={retry.running?.recapId === recap.id}
            onReview={(action) => review.open({ recap, action })}
          />
        ))}
      </Section>
      <LiveText className="text-muted text-xs leading-5">
        {retry.failure ?? resolve.failure ?? notice}
      </LiveText>
      {review.opened && (
        <RecapDeliveryReview
          review={review.opened}
          onClose={review.close}
          onRetry={queueRetry}
          onResolve={(recap, resolution) => void settle(recap, resolution)}
        />
      )}
    </div>
  );
}

function recapTitle({ entries, entryCount, ...scope }: RobRunRecap) {
  if (entries.length === 0) return scopeLabel(scope);
  const named = entries.slice(0, NAMED_RESULTS).map(({ property }) => property);
  const more = entryCount - named.length;
  return named.join(', ') + (more > 0 ? ` +${more}` : '');
}

/** Tells one recap from another for those who don't see the row. */
function recapIdentifier(recap: RobRunRecap) {
  const [first] = recap.entries;
  if (first) return occurrenceText(first);
  return [scopeLabel(recap), REPORT_DATE_TIME.format(recap.createdAt)].filter(Boolean).join(', ');
}

function QueuedLine({ recap }: { recap: RobRunRecap }) {
  const scope = scopeLabel(recap);
  return (
    <>
      {scope && `${scope} · `}Queued <ReportTime at={recap.createdAt} />
    </>
  );
}

function deliveryHint({ status, canPublish, canRetry }: RobRunRecap) {
  if (status === 'uncertain') return 'Check Discord to see whether this recap arrived.';
  if (status === 'failed' && canPublish && !canRetry) {
    return 'Set a VUD ODO conflicts channel in Discord settings to retry.';
  }
  return null;
}

interface RecapRowProps {
  recap: RobRunRecap;
  /** Something is done about one of the recaps. */
  busy: boolean;
  retrying: boolean;
  onReview: (action: RecapReview['action']) => void;
}

function RecapRow({ recap, busy, retrying, onReview }: RecapRowProps) {
  const [first] = recap.entries;
  const { label, tone } = RECAP_STATUS[recap.status] ?? { label: recap.status, tone: 'neutral' };
  const hint = deliveryHint(recap);
  const identifier = recapIdentifier(recap);
  return (
    <div className="flex flex-wrap items-center gap-x-3 gap-y-2 px-3.5 py-3">
      <div className="wrap-anywhere min-w-56 flex-1 text-muted text-xs leading-5">
        <p className="font-semibold text-foreground text-sm">{recapTitle(recap)}</p>
        {first && (
          <p>
            {kindLabel(first.kind)} · <ReportTime at={first.occurredAt} />
          </p>
        )}
        <p>
          <QueuedLine recap={recap} />
        </p>
        {hint && <p className="text-warning">{hint}</p>}
      </div>
      <StatusBadge tone={tone}>{label}</StatusBadge>
      {recap.canRetry && (
        <Button
          size="sm"
          aria-label={`Retry Discord recap for ${identifier}`}
          disabled={busy}
          onClick={() => onReview('retry')}
        >
          {retrying ? 'Retrying…' : 'Retry'}
        </Button>
      )}
      {recap.canResolve && (
        <Button
          size="sm"
          aria-label={`Verify Discord recap for ${identifier}`}
          disabled={busy}
          onClick={() => onReview('resolve')}
        >
          Verify delivery
        </Button>
      )}
    </div>
  );
}

type RecapResolution = 'posted' | 'missing';

type DeliveryReviewProps = {
  review: RecapReview;
  onClose: () => void;
  onRetry: (recap: RobRunRecap) => void;
  onResolve: (recap: RobRunRecap, resolution: RecapResolution) => void;
};

export function RecapDeliveryReview(props: DeliveryReviewProps) {
  const { review, onClose, onRetry, onResolve } = props;
  const { recap, action } = review;
  const isRetry = action === 'retry';
  return (
    <Dialog
      title={isRetry ? 'Retry Discord recap?' : 'Verify Discord recap'}
      onClose={onClose}
      footer={
        <div className="flex flex-1 flex-wrap justify-end gap-2">
          <Button variant="ghost" onClick={onClose}>
            Cancel
          </Button>
          {isRetry ? (
            <Button
              variant="primary"
              data-agent-confirm="Queue another delivery attempt for this Discord recap."
              onClick={() => onRetry(recap)}
            >
              Queue retry
            </Button>
          ) : (
            <>
              <Button onClick={() => onResolve(recap, 'missing')}>I checked, it's missing</Button>
              <Button variant="primary" onClick={() => onResolve(recap, 'posted')}>
                I found it
              </Button>
            </>
          )}
        </div>
      }
    >
      <div className="wrap-anywhere flex flex-col gap-3 px-5 py-4 text-muted text-sm">
        {isRetry ? <p>{retryText(recap)}</p> : <ResolveText recap={recap} />}
        <p className="text-xs leading-5">
          <QueuedLine recap={recap} />
        </p>
        <RecapResults recap={recap} />
      </div>
    </Dialog>
  );
}

function retryText({ destinationChanged }: RobRunRecap) {
  return destinationChanged
    ? 'The destination changed. The retry uses the current VUD ODO conflicts channel.'
    : 'Queue these results for Discord again.';
}

function ResolveText({ recap }: { recap: RobRunRecap }) {
  const [copied, setCopied] = useState<string | null>(null);
  const places = [
    { name: 'original signup thread', url: recap.previousThreadUrl },
    { name: 'original Discord channel', url: recap.previousChannelUrl },
  ].filter((place): place is { name: string; url: string } => place.url !== null);

  async function copy(url: string) {
    const outcome = await navigator.clipboard.writeText(url).then(
      () => 'Link copied.',
      () => "Couldn't copy the link.",
    );
    setCopied(outcome);
  }

  return (
    <>
      <p>
        Match these results in the original Discord channel
        {recap.checkOriginalThread && ' and signup thread'}. Can't check? Cancel and delivery stays
        unverified.
      </p>
      {places.length > 0 && (
        <div className="flex flex-wrap items-center gap-2">
          {places.map(({ name, url }) => (
            <Button key={name} size="sm" onClick={() => void copy(url)}>
              Copy {name} link
            </Button>
          ))}
          <span role="status" className="text-xs">
            {copied}
          </span>
        </div>
      )}
    </>
  );
}

function RecapResults({ recap: { entries } }: { recap: RobRunRecap }) {
  if (entries.length === 0) {
    return <p>Result details are unavailable. Use the queued time to identify this recap.</p>;
  }
  return (
    <ul aria-label="Results in this recap" className="divide-y divide-border rounded-lg border">
      {entries.map(({ property, kind, occurredAt }, index) => (
        <li key={index} className="px-3 py-2 text-xs leading-5">
          <p className="font-medium text-foreground text-sm">{property}</p>
          <ReportTime at={occurredAt} /> · {kindLabel(kind)}
        </li>
      ))}
    </ul>
  );
}
