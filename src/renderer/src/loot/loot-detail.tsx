import { ArrowLeft, TriangleAlert } from 'lucide-react';
import type { ReactNode } from 'react';
import {
  type Auction,
  type LootKind,
  type LootParticipant,
  type LootRecord,
  type LootRoll,
  loot,
} from '../backend/functions/loot';
import { useAnswer } from '../backend/use-answer';
import { useFollowedCharacter } from '../player/followed-character';
import { cn } from '../ui/cn';
import { Button } from '../ui/flat/button';
import { DetailSkeleton } from '../ui/flat/skeleton';
import { useNow } from '../ui/hooks/use-now';
import { localeNumber } from '../ui/locale';
import { Notice } from '../ui/notice';
import { FactRow } from '../ui/raised/fact-row';
import { Panel, Section, SectionHeader } from '../ui/section';
import { StatusBadge } from '../ui/status-badge';
import { calendarDateTime, timeUntil } from '../ui/time';
import { AuctionActions, RollActions } from './loot-actions';
import { NoLoot } from './loot-feed';
import { LootItemImage } from './loot-item-image';
import {
  closingText,
  gradeClass,
  isOpenForActing,
  KIND_LABELS,
  lifecycleBadge,
  participationLabel,
} from './loot-records';

type LootDetailProps = { kind: LootKind; id: string; onBack?: () => void };

export function LootDetail({ kind, id, onBack }: LootDetailProps) {
  return (
    <div className="flex flex-col gap-6">
      {onBack && (
        <Button size="sm" variant="ghost" className="-mb-2 self-start" onClick={onBack}>
          <ArrowLeft aria-hidden className="size-4" />
          Back
        </Button>
      )}
      <LiveDetail key={`${kind} ${id}`} kind={kind} id={id} />
    </div>
  );
}

function LiveDetail({ kind, id }: Pick<LootDetailProps, 'kind' | 'id'>) {
  const character = useFollowedCharacter();
  const detail = useAnswer(
    loot.detail,
    character && {
      guildId: character.guildId,
      characterId: character.characterId,
      kind,
      id,
    },
  );
  if (!character) return <NoLoot />;
  if (detail.known) return <Loaded key={character.characterId} record={detail.value} />;
  if (detail.failed) {
    return (
      <Notice
        tone="warning"
        icon={<TriangleAlert className="size-5" />}
        title="Couldn't load this loot"
      >
        It may have been removed, or your connection dropped.
      </Notice>
    );
  }
  return <DetailSkeleton label="Loading loot" />;
}

type RecordProps = { record: LootRecord };

function Loaded({ record }: RecordProps) {
  const now = useNow();
  const open = isOpenForActing(record, now);
  const action = open && actionSection(record);
  return (
    <>
      <Header record={record} now={now} />
      {action}
      {open && !action && record.actionDisabledReason && (
        <Notice tone="info" icon={<TriangleAlert className="size-5" />} title="You can't take part">
          {record.actionDisabledReason}
        </Notice>
      )}
      {record.kind === 'auction' ? (
        <>
          {!action && <OwnBid auction={record} />}
          <AuctionResult auction={record} />
        </>
      ) : (
        <>
          {!action && <OwnRoll roll={record} />}
          <RollResult roll={record} />
        </>
      )}
      <Details record={record} />
      <Participants record={record} />
    </>
  );
}

/** What the member can do while the record is open. */
function actionSection(record: LootRecord): ReactNode {
  const { kind, availableAction: action } = record;
  if (kind === 'auction') {
    const bids = action === 'place_bid' || action === 'manage_bid';
    return bids && <AuctionActions record={record} />;
  }
  return action === 'submit_roll' && <RollActions record={record} />;
}

function Header({ record, now }: RecordProps & { now: number }) {
  const { kind, item, lifecycle, opensAt, closesAt } = record;
  const { tone, label } = lifecycleBadge(lifecycle);
  const color = gradeClass(item, useFollowedCharacter()?.gameSlug);

  function timing() {
    if (lifecycle === 'upcoming') return `Opens in ${timeUntil(opensAt, now)}`;
    if (isOpenForActing(record, now)) return `Ends in ${timeUntil(closesAt, now)}`;
    return closingText(record, now);
  }
  const quantity = item.quantity > 1 && `×${item.quantity}`;
  return (
    <header
      className={cn(
        'bv-card bv-lead flex items-center gap-4 rounded-2xl p-4 [--lead:currentcolor]',
        color,
      )}
    >
      <span
        aria-hidden
        className="grid size-20 shrink-0 place-items-center overflow-hidden rounded-2xl bg-raised text-accent-foreground"
      >
        <LootItemImage item={item} />
      </span>
      <div className="min-w-0 flex-1">
        <div className="flex flex-wrap items-center gap-2">
          <StatusBadge tone={tone}>{label}</StatusBadge>
          <span className="text-faint text-xs">{KIND_LABELS[kind]}</span>
        </div>
        <h2 className="wrap-anywhere mt-1 font-bold font-display text-xl">{item.name}</h2>
        <p className="text-muted text-xs leading-5">
          {[timing(), item.grade, item.trait, quantity].filter(Boolean).join(' · ')}
        </p>
      </div>
    </header>
  );
}

function Facts({ title, children }: { title: string; children: ReactNode }) {
  return (
    <Section title={title}>
      <dl className="divide-y divide-border">{children}</dl>
    </Section>
  );
}

function OwnBid({ auction: { myParticipation: bid } }: { auction: Auction }) {
  if (!bid) return null;
  return (
    <Facts title="Your bid">
      <FactRow label="Status" value={participationLabel(bid.status)} />
      <FactRow label="Amount" value={localeNumber(bid.amount)} />
    </Facts>
  );
}

function OwnRoll({ roll: { myParticipation: own } }: { roll: LootRoll }) {
  if (!own) return null;
  return (
    <Facts title="Your roll">
      <FactRow label="Status" value={participationLabel(own.status)} />
      {own.value !== null && <FactRow label="Roll" value={own.value} />}
    </Facts>
  );
}

function AuctionResult({ auction: { winner } }: { auction: Auction }) {
  if (!winner) return null;
  const { character, value } = winner;
  return (
    <Facts title="Result">
      <FactRow label={character.name} value={value === null ? 'Won' : localeNumber(value)} />
    </Facts>
  );
}

function RollResult({ roll: { winners } }: { roll: LootRoll }) {
  if (winners.length === 0) return null;
  return (
    <Facts title="Result">
      {winners.map(({ character, tier, value }, place) => (
        <FactRow
          key={place}
          label={character.name}
          value={[tier?.name, value].filter((part) => part != null).join(' · ')}
        />
      ))}
    </Facts>
  );
}

function winnersWanted({ allowMultipleWinners, maxWinners }: LootRoll) {
  return allowMultipleWinners ? (maxWinners ?? 'Several') : 1;
}

function Details({ record }: RecordProps) {
  const { opensAt, closesAt, wishlist, description } = record;
  return (
    <Section title="Details">
      <dl className="divide-y divide-border">
        <FactRow label="Opens" value={calendarDateTime(opensAt)} />
        <FactRow label="Closes" value={calendarDateTime(closesAt)} />
        {record.kind === 'auction' ? (
          <>
            <FactRow label="Starting bid" value={localeNumber(record.startingBid)} />
            {record.publicValue !== null && (
              <FactRow label="Current bid" value={localeNumber(record.publicValue)} />
            )}
          </>
        ) : (
          <FactRow label="Winners" value={winnersWanted(record)} />
        )}
        {wishlist && <FactRow label="Your wishlist" value={`Priority ${wishlist.priority}`} />}
      </dl>
      {description && (
        <p className="wrap-anywhere select-text whitespace-pre-line px-3.5 py-3 text-muted text-sm">
          {description}
        </p>
      )}
    </Section>
  );
}

function Participants({ record }: RecordProps) {
  const { kind, participants, participantsTruncated } = record;
  if (participants.length === 0) return null;
  const count = `${participants.length}${participantsTruncated ? '+' : ''}`;
  const title = `${kind === 'auction' ? 'Bids' : 'Rolls'} · ${count}`;
  return (
    <section aria-label={title} className="flex flex-col gap-2.5">
      <SectionHeader title={title} />
      <Panel>
        <ul className="divide-y divide-border">
          {participants.map((participant) => (
            <ParticipantRow key={participant.character.id} participant={participant} />
          ))}
        </ul>
      </Panel>
    </section>
  );
}

function ParticipantRow({ participant }: { participant: LootParticipant }) {
  const { character, isOwn, tier, valuesHidden, value } = participant;
  return (
    <li className="flex min-h-10 items-center gap-2 px-3.5 py-2 text-sm">
      <span className="truncate">{character.name}</span>
      {isOwn && <StatusBadge tone="primary">You</StatusBadge>}
      {tier && <span className="max-w-2/5 shrink-0 truncate text-faint text-xs">{tier.name}</span>}
      <span className="ml-auto shrink-0 pl-2 text-muted tabular-nums">
        {valuesHidden ? 'Hidden' : value === null ? '—' : localeNumber(value)}
      </span>
    </li>
  );
}
