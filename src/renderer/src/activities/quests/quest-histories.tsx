import { Image } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import {
  type QuestHistory as History,
  type QuestCompletion,
  type QuestContribution,
  type QuestScope,
  type QuestStatus,
  quests,
} from '../../backend/functions/quests';
import { usePages } from '../../backend/use-pages';
import { localeNumber } from '../../ui/locale';
import { calendarDateTime } from '../../ui/time';
import { CompletionStatus, QuestFilters, QuestResults, StatusFilter } from './quest-results';
import { PAGE_SIZE, questTypeLabel, rewardLabel } from './quests';

type QuestHistoryProps<Entry> = {
  scope: QuestScope;
  history: History<Entry>;
  loadingLabel: string;
  emptyTitle: string;
  emptyText: string;
  noMatchTitle: string;
  /** An entry's row, with its key. */
  row: (entry: Entry) => ReactNode;
};

function QuestHistory<Entry extends { id: string }>({
  scope,
  history,
  loadingLabel,
  emptyTitle,
  emptyText,
  noMatchTitle,
  row,
}: QuestHistoryProps<Entry>) {
  const [search, setSearch] = useState('');
  const [status, setStatus] = useState<QuestStatus | null>(null);
  const isFiltered = search !== '' || status !== null;
  const list = usePages(
    history,
    { ...scope, ...(search && { search }), ...(status && { status }) },
    { size: PAGE_SIZE, idOf: ({ id }) => id },
  );

  function reset() {
    setSearch('');
    setStatus(null);
  }

  return (
    <>
      <QuestFilters search={search} onSearch={setSearch}>
        <StatusFilter status={status} onChange={setStatus} />
      </QuestFilters>
      <QuestResults
        list={list}
        loadingLabel={loadingLabel}
        emptyTitle={isFiltered ? noMatchTitle : emptyTitle}
        emptyText={isFiltered ? null : emptyText}
        onReset={isFiltered ? reset : null}
        row={row}
      />
    </>
  );
}

type HistoryRowProps = {
  at: number;
  kind?: string;
  status: string;
  hasEvidence: boolean;
  title: string;
  children: ReactNode;
};

export function HistoryRow({ at, kind, status, hasEvidence, title, children }: HistoryRowProps) {
  return (
    <article
      data-row
      className="wrap-anywhere flex flex-col gap-0.5 px-3.5 py-3 text-muted text-xs leading-5"
    >
      <div className="flex flex-wrap items-center gap-2">
        <span className="text-faint">
          {calendarDateTime(at)}
          {kind && ` · ${kind}`}
        </span>
        {hasEvidence && (
          <Image role="img" aria-label="Screenshot attached" className="size-3.5 text-faint" />
        )}
        <CompletionStatus status={status} />
      </div>
      <h2 className="font-semibold text-foreground text-sm">{title}</h2>
      {children}
    </article>
  );
}

export function RejectionReason({ reason }: { reason: string | null }) {
  return reason ? <p className="text-warning">{reason}</p> : null;
}

function CompletionOutcome({ entry }: { entry: QuestCompletion }) {
  const { status, rewards, rejectionReason } = entry;
  if (status === 'rejected') return <RejectionReason reason={rejectionReason} />;
  if (rewards.length === 0) return null;
  return (
    <p>
      {rewardLabel(rewards)} {status === 'approved' ? 'earned' : 'on approval'}
    </p>
  );
}

/** The quests that a character completed, and what the guild said to it. */
export function CompletionHistory(scope: QuestScope) {
  return (
    <QuestHistory
      scope={scope}
      history={quests.completions}
      loadingLabel="Loading submitted quests"
      emptyTitle="Nothing submitted yet"
      emptyText="Quests you complete show up here."
      noMatchTitle="No matching quests"
      row={(entry) => (
        <HistoryRow
          key={entry.id}
          at={entry.completedAt}
          kind={questTypeLabel(entry.questType)}
          status={entry.status}
          hasEvidence={entry.hasEvidence}
          title={entry.questTitle}
        >
          <CompletionOutcome entry={entry} />
        </HistoryRow>
      )}
    />
  );
}

function contributionText(entry: QuestContribution): string {
  const { status, amount, creditedAmount, goalUnit, goalName } = entry;
  const differs = status === 'approved' && creditedAmount !== null && creditedAmount !== amount;
  const text = `${localeNumber(amount)} ${goalUnit} · ${goalName}`;
  return differs ? `${text} · ${localeNumber(creditedAmount)} credited` : text;
}

/** What a character added to the guild's co-op quests. */
export function ContributionHistory(scope: QuestScope) {
  return (
    <QuestHistory
      scope={scope}
      history={quests.contributions}
      loadingLabel="Loading co-op contributions"
      emptyTitle="No co-op contributions yet"
      emptyText="What you add to co-op quests shows up here."
      noMatchTitle="No matching contributions"
      row={(entry) => (
        <HistoryRow
          key={entry.id}
          at={entry.contributedAt}
          status={entry.status}
          hasEvidence={entry.hasEvidence}
          title={entry.questTitle}
        >
          <p>{contributionText(entry)}</p>
          {entry.status === 'rejected' && <RejectionReason reason={entry.rejectionReason} />}
        </HistoryRow>
      )}
    />
  );
}
