import { CalendarCheck, Coins } from 'lucide-react';
import { capitalized } from '@/lib/words';
import type { HistoryEvent } from '../backend/functions/characters';
import type { LootKind } from '../backend/functions/loot';
import { LootItemImage } from '../loot/loot-item-image';
import { ContentRow } from '../ui/content-row';
import { StatusBadge } from '../ui/status-badge';
import { calendarDate } from '../ui/time';
import { activityTone, signedAmount } from './metric-format';

export type OpenLoot = (kind: LootKind, lootId: string) => void;

type HistoryEventRowProps = { event: HistoryEvent; onOpenLoot?: OpenLoot };

export function HistoryEventRow({ event, onOpenLoot }: HistoryEventRowProps) {
  const date = calendarDate(event.occurredAt);
  switch (event.kind) {
    case 'activity': {
      const tone = activityTone(event.status);
      return (
        <ContentRow
          tone={tone}
          icon={<CalendarCheck className="size-5" />}
          eyebrow={date}
          badge={<StatusBadge tone={tone}>{capitalized(event.status.toLowerCase())}</StatusBadge>}
          title={event.title}
        />
      );
    }
    case 'reward': {
      const tone = event.amount >= 0 ? 'success' : 'destructive';
      return (
        <ContentRow
          tone={tone}
          icon={<Coins className="size-5" />}
          eyebrow={`${date} · ${event.metricName}`}
          badge={<StatusBadge tone={tone}>{signedAmount(event.amount)}</StatusBadge>}
          title={event.title}
        />
      );
    }
    default: {
      const { lootKind, lootId, outcome, title, itemImage } = event;
      const won = outcome === 'won';
      return (
        <ContentRow
          tone="primary"
          icon={<LootItemImage item={{ name: title, image: itemImage }} />}
          eyebrow={`${date} · ${lootKind === 'auction' ? 'Auction' : 'Loot roll'}`}
          badge={
            <StatusBadge tone={won ? 'success' : 'neutral'}>{won ? 'Won' : 'Not won'}</StatusBadge>
          }
          title={title}
          onOpen={onOpenLoot && (() => onOpenLoot(lootKind, lootId))}
        />
      );
    }
  }
}

/** Two events may carry one id: the pages of a record are joined as they came. */
export function HistoryEventRows({
  events,
  empty,
  onOpenLoot,
}: {
  events: readonly HistoryEvent[];
  empty: string;
  onOpenLoot?: OpenLoot;
}) {
  if (events.length === 0) return <p className="px-3.5 py-4 text-muted text-sm">{empty}</p>;
  return events.map((event, index) => (
    <HistoryEventRow key={`${event.id} ${index}`} event={event} onOpenLoot={onOpenLoot} />
  ));
}
