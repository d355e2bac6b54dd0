import { CircleCheck, ClipboardCheck, TriangleAlert } from 'lucide-react';
import { Fragment, useId, useRef, useState } from 'react';
import {
  type GuildQuest,
  type QuestGoal,
  type QuestScope,
  type QuestType,
  quests,
} from '../../backend/functions/quests';
import { usePages } from '../../backend/use-pages';
import { cn } from '../../ui/cn';
import { Button } from '../../ui/flat/button';
import { IconTile } from '../../ui/icon-tile';
import { LiveText } from '../../ui/live-text';
import { localeNumber } from '../../ui/locale';
import { StatusBadge } from '../../ui/status-badge';
import { FilterSelect, QuestFilters, QuestResults } from './quest-results';
import { QuestSubmissionForm } from './quest-submission-form';
import {
  CURRENT_PERIOD,
  PAGE_SIZE,
  PAST_PERIOD_OFFSETS,
  periodLabel,
  QUEST_TYPES,
  questTypeLabel,
  rewardLabel,
} from './quests';
import type { QuestSubmissionReceipt } from './use-quest-submission';

const TYPE_OPTIONS = [{ value: '', label: 'All types' } as const, ...QUEST_TYPES];
const PERIOD_OPTIONS = PAST_PERIOD_OFFSETS.map((value) => ({ value, label: periodLabel(value) }));

interface Filter {
  search: string;
  type: QuestType | null;
  periodOffset: number;
}

const NO_FILTER: Filter = { search: '', type: null, periodOffset: 0 };

function emptyTexts({ search, type, periodOffset }: Filter) {
  if (search || type) return { emptyTitle: 'No matching quests', emptyText: null };
  if (periodOffset > 0) {
    return {
      emptyTitle: 'Nothing to catch up on',
      emptyText: 'No quests take late completions for that period.',
    };
  }
  return {
    emptyTitle: 'No quests to do',
    emptyText: 'New quests from your guild show up here.',
  };
}

type Confirmation = { title: string; receipt: QuestSubmissionReceipt };

type AvailableQuestsProps = { scope: QuestScope; characterName: string };

/** The quests that a character can do now, or late for a past period. */
export function AvailableQuests({ scope, characterName }: AvailableQuestsProps) {
  const [filter, setFilter] = useState(NO_FILTER);
  const [confirmation, setConfirmation] = useState<Confirmation | null>(null);
  const { search, type, periodOffset } = filter;
  const change = (fields: Partial<Filter>) => setFilter((now) => ({ ...now, ...fields }));
  const list = usePages(
    quests.available,
    { ...scope, ...(search && { search }), ...(type && { type }), periodOffset },
    { size: PAGE_SIZE, idOf: ({ id }) => id, keepFormer: true },
  );
  const isFiltered = search !== '' || type !== null || periodOffset !== 0;
  return (
    <>
      <QuestFilters search={search} onSearch={(text) => change({ search: text })}>
        <FilterSelect
          label="Quest type"
          value={type ?? ''}
          options={TYPE_OPTIONS}
          onChange={(next) => change({ type: next || null })}
        />
        <FilterSelect
          label="Quest period"
          value={periodOffset}
          options={PERIOD_OPTIONS}
          onChange={(next) => change({ periodOffset: next })}
        />
      </QuestFilters>
      <LiveText>{confirmation && <ConfirmationLine {...confirmation} />}</LiveText>
      <QuestResults
        list={list}
        loadingLabel="Loading quests"
        {...emptyTexts(filter)}
        onReset={isFiltered ? () => setFilter(NO_FILTER) : null}
        row={(quest) => (
          <AvailableQuestRow
            key={quest.id}
            quest={quest}
            scope={scope}
            characterName={characterName}
            periodOffset={periodOffset}
            stale={list.known && list.stale}
            onAnswered={(receipt) => setConfirmation({ title: quest.title, receipt })}
          />
        )}
      />
    </>
  );
}

function ConfirmationLine({ title, receipt: { status, message } }: Confirmation) {
  const isRejected = status === 'rejected';
  const Icon = isRejected ? TriangleAlert : CircleCheck;
  return (
    <p
      className={cn(
        'wrap-anywhere flex items-start gap-2 text-sm',
        isRejected ? 'text-warning' : 'text-success-text',
      )}
    >
      <Icon aria-hidden className="mt-0.5 size-4 shrink-0" />
      {title} · {message}
    </p>
  );
}

type AvailableQuestRowProps = AvailableQuestsProps & {
  quest: GuildQuest;
  periodOffset: number;
  stale: boolean;
  onAnswered: (receipt: QuestSubmissionReceipt) => void;
};

export function AvailableQuestRow({ quest, ...form }: AvailableQuestRowProps) {
  const [isOpen, setOpen] = useState(false);
  const [generation, setGeneration] = useState(0);
  const toggle = useRef<HTMLButtonElement>(null);
  const region = useRef<HTMLDivElement>(null);
  const regionId = useId();
  const titleId = useId();
  const isCoop = quest.type === 'guild_coop';
  const openLabel = isCoop ? 'Contribute' : 'Complete';

  function finish() {
    setOpen(false);
    setGeneration((current) => current + 1);
    // Who has gone on to something else meanwhile stays there.
    const { activeElement, body } = document;
    if (activeElement === body || region.current?.contains(activeElement)) toggle.current?.focus();
  }

  return (
    <article data-row className="flex gap-3 px-3.5 py-3">
      <IconTile tone={isCoop ? 'primary' : 'neutral'}>
        <ClipboardCheck className="size-4.5" />
      </IconTile>
      <div className="wrap-anywhere min-w-0 flex-1">
        <div className="flex items-start gap-3">
          <div className="min-w-0 flex-1">
            <h2 id={titleId} className="font-semibold text-sm">
              {quest.title}
            </h2>
            <QuestMeta quest={quest} periodOffset={form.periodOffset} />
          </div>
          <Button
            ref={toggle}
            size="sm"
            variant={isOpen ? 'ghost' : 'outline'}
            aria-describedby={titleId}
            aria-expanded={isOpen}
            aria-controls={regionId}
            onClick={() => setOpen(!isOpen)}
          >
            {isOpen ? 'Close' : openLabel}
          </Button>
        </div>
        {quest.description && (
          <p
            className={cn(
              'mt-1 whitespace-pre-line text-muted text-xs leading-5',
              !isOpen && 'line-clamp-2',
            )}
          >
            {quest.description}
          </p>
        )}
        {isCoop && <CoopProgress goals={quest.coopGoals} />}
        <div ref={region} id={regionId} hidden={!isOpen}>
          <QuestSubmissionForm key={generation} quest={quest} {...form} onDone={finish} />
        </div>
      </div>
    </article>
  );
}

function CoopProgress({ goals }: { goals: readonly QuestGoal[] }) {
  return (
    <ul aria-label="Co-op progress" className="mt-2 flex flex-col gap-2 text-xs">
      {goals.map(({ id, name, currentValue, targetValue, unit }) => (
        <li key={id}>
          <div className="mb-1 flex flex-wrap justify-between gap-x-3">
            <span>{name}</span>
            <span className="text-muted tabular-nums">
              {localeNumber(currentValue)}/{localeNumber(targetValue)} {unit}
            </span>
          </div>
          <progress
            aria-label={`${name} progress`}
            value={currentValue}
            max={targetValue}
            className="block h-1 w-full appearance-none overflow-hidden rounded-full [&::-webkit-progress-bar]:bg-active [&::-webkit-progress-value]:rounded-full [&::-webkit-progress-value]:bg-primary"
          />
        </li>
      ))}
    </ul>
  );
}

export function questProgress(quest: GuildQuest, periodOffset: number): string | null {
  const { type, buyOrderSettings, maxCompletionsPerPeriod, memberProgress } = quest;
  if (type === 'guild_coop') return null;
  if (type === 'buy_order') {
    const filled = localeNumber(buyOrderSettings?.totalCompletions ?? 0);
    return `${filled}/${localeNumber(maxCompletionsPerPeriod)} filled`;
  }
  const { currentCompletions, maxCompletions } = memberProgress;
  if (maxCompletions <= 1) return null;
  const period = periodOffset > 0 ? 'that period' : CURRENT_PERIOD[type];
  return [`${currentCompletions}/${maxCompletions}`, period].filter(Boolean).join(' ');
}

export function QuestMeta({ quest, periodOffset }: { quest: GuildQuest; periodOffset: number }) {
  const { type, requiresEvidence, rewards, memberProgress } = quest;
  const pending = memberProgress.completions.filter(({ status }) => status === 'pending').length;
  const facts = [
    questTypeLabel(type),
    questProgress(quest, periodOffset),
    requiresEvidence && 'Screenshot needed',
    rewards.length > 0 && <span className="text-foreground">{rewardLabel(rewards)}</span>,
  ].filter(Boolean);
  return (
    <div className="mt-0.5 flex flex-wrap items-center gap-1 text-muted text-xs">
      {facts.map((fact, index) => (
        <Fragment key={index}>
          {index > 0 && <span aria-hidden>·</span>}
          <span>{fact}</span>
        </Fragment>
      ))}
      {pending > 0 && (
        <span className="ml-1">
          <StatusBadge tone="warning">{pending} pending</StatusBadge>
        </span>
      )}
    </div>
  );
}
