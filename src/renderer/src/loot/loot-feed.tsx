import { Package } from 'lucide-react';
import { backendNow } from '@/shared/clock';
import { Awaiting } from '../backend/awaiting';
import { type LootItem, type LootKind, type LootRecord, loot } from '../backend/functions/loot';
import { useAnswer } from '../backend/use-answer';
import { useFollowedCharacter } from '../player/followed-character';
import { ContentRow } from '../ui/content-row';
import { Notice } from '../ui/notice';
import { Section } from '../ui/section';
import { StatusBadge } from '../ui/status-badge';
import { calendarDateTime } from '../ui/time';
import { LootItemImage } from './loot-item-image';
import {
  actionLabel,
  closingText,
  gradeClass,
  isOpenForActing,
  KIND_LABELS,
  lifecycleBadge,
  participationLabel,
} from './loot-records';

export const FEED_LIMIT = 100;

const FOUR_ROWS = [4];

type LootFeedProps = {
  /** "current" for what is open, "history" for what the character took part in. */
  scope: string;
  selectedId: string | null;
  onOpen: (kind: LootKind, id: string, guildId: string) => void;
};

export function LootFeed({ scope, selectedId, onOpen }: LootFeedProps) {
  const character = useFollowedCharacter();
  const feed = useAnswer(
    loot.feed,
    character && {
      guildId: character.guildId,
      characterId: character.characterId,
      scope,
      limit: FEED_LIMIT,
    },
  );
  const current = scope === 'current';
  if (!character) {
    return <NoLoot />;
  }
  if (!feed.known) {
    const failure = "Couldn't load loot";
    return <Awaiting answer={feed} label="Loading loot" sections={FOUR_ROWS} failure={failure} />;
  }
  const { records, hasMore } = feed.value;
  if (records.length === 0) {
    return current ? (
      <Notice icon={<Package className="size-5" />} title="Nothing active">
        Auctions and loot rolls for your guild show up here.
      </Notice>
    ) : (
      <Notice icon={<Package className="size-5" />} title="No loot history yet">
        Loot you bid or rolled on shows up here.
      </Notice>
    );
  }
  return (
    <div className="flex flex-col gap-2.5">
      <Section title={current ? 'Active' : 'Recent'}>
        {records.map((record) => (
          <LootRow
            key={`${record.kind} ${record.id}`}
            record={record}
            selected={record.id === selectedId}
            onOpen={() => onOpen(record.kind, record.id, character.guildId)}
          />
        ))}
      </Section>
      {hasMore && (
        <p className="text-faint text-xs">Showing the {FEED_LIMIT} most relevant records.</p>
      )}
    </div>
  );
}

export function NoLoot() {
  return (
    <Notice icon={<Package className="size-5" />} title="No guild to show loot for">
      Follow a character in an active guild to see its loot.
    </Notice>
  );
}

type LootRowProps = { record: LootRecord; selected: boolean; onOpen: () => void };

function LootRow({ record, selected, onOpen }: LootRowProps) {
  const { kind, item, wishlist } = record;
  const character = useFollowedCharacter();
  const { tone, label } = lifecycleBadge(record.lifecycle);
  const wish = wishlist && `Wishlist #${wishlist.priority}`;
  return (
    <ContentRow
      tone="primary"
      icon={<LootItemImage item={item} />}
      eyebrow={KIND_LABELS[kind]}
      badge={<StatusBadge tone={tone}>{label}</StatusBadge>}
      title={<span className={gradeClass(item, character?.gameSlug)}>{itemTitle(item)}</span>}
      detail={[recordDetail(record), wish].filter(Boolean).join(' · ')}
      selected={selected}
      onOpen={onOpen}
    />
  );
}

function itemTitle({ name, quantity }: LootItem) {
  return quantity > 1 ? `${name} ×${quantity}` : name;
}

/** When it opens or closes, and what the character did or can do. */
export function recordDetail(record: LootRecord, now = backendNow()): string {
  const { lifecycle, opensAt, myParticipation, availableAction } = record;
  if (record.actionDisabledReason) return record.actionDisabledReason;
  const time =
    lifecycle === 'upcoming' ? `Opens ${calendarDateTime(opensAt)}` : closingText(record, now);
  const part = myParticipation
    ? participationLabel(myParticipation.status)
    : isOpenForActing(record, now) && actionLabel(availableAction);
  return [time, part].filter(Boolean).join(' · ');
}
