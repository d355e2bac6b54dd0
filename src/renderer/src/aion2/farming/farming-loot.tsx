import type { ReactNode } from 'react';
import {
  type FarmedItem,
  type FarmingRateReading,
  type FarmingSession,
  KINA_ITEM_ID,
} from '@/shared/readings/farming';
import { SHOWN_ON_HOVER } from '../../hud/widget-options';
import { cn } from '../../ui/cn';
import { Picture } from '../../ui/picture';
import { TickingText, useSecondStep } from '../../ui/ticking-text';
import { AreaTip } from '../../ui/tip-area';
import { compactMeterNumber } from '../meter/meter-numbers';
import { type Clocked, itemRate, lootHint, rateText } from './farming-rates';
import { useItemSummary } from './item-catalog';
import { PinToggle } from './pin-toggle';

/** How long a row stands out after its item was picked up. */
const FRESH_MS = 8000;

export const RARITY_TEXT: Readonly<Record<string, string>> = {
  uncommon: 'text-success-text',
  rare: 'text-info',
  heroic: 'text-primary',
  epic: 'text-primary',
  legend: 'text-warning',
  legendary: 'text-warning',
  unique: 'text-warning',
  mythic: 'text-destructive-text',
  artifact: 'text-destructive-text',
};

/** The head of a list's columns, or of a part of a page. */
export const COLUMN_BAND =
  'h-5 shrink-0 items-center gap-2 px-2 font-semibold text-2xs text-faint uppercase tracking-wide';
export const LIST = 'min-h-0 flex-1 overflow-y-auto overscroll-contain';
export const LIST_NOTE = 'm-auto max-w-[40ch] text-balance p-4 text-center text-muted text-xs';

interface ItemNameProps {
  name: string;
  rarity?: string | null;
  muted?: boolean;
}

export function ItemName({ name, rarity, muted = false }: ItemNameProps) {
  const color = muted ? 'text-muted' : RARITY_TEXT[rarity?.toLowerCase() ?? ''];
  return <span className={cn('min-w-0 truncate', color)}>{name}</span>;
}

interface ItemIconProps {
  /** The address of a picture. */
  icon: string | null | undefined;
  /** Its first letter takes the place of a missing picture. */
  name: string;
  /** Gives the size. */
  className: string;
}

export function ItemIcon({ icon, name, className }: ItemIconProps) {
  const box = cn('shrink-0 rounded-sm bg-black/30', className);
  return (
    <Picture
      src={icon}
      className={cn('object-cover', box)}
      otherwise={
        <span aria-hidden className={cn('grid place-items-center font-semibold text-muted', box)}>
          {[...name][0]}
        </span>
      }
    />
  );
}

export function RateText({ reading }: { reading: FarmingRateReading }) {
  return (
    <span className={reading.kind === 'rate' ? undefined : 'text-faint'}>{rateText(reading)}</span>
  );
}

interface PerHourProps {
  amount: number | null;
  session: Clocked | null;
}

/** The rate of an amount, which changes while the session's clock runs. */
export function PerHour({ amount, session }: PerHourProps) {
  const running = session?.clock.state === 'running' && amount !== null;
  const kind = useSecondStep((now) => itemRate(amount, session, now).kind, running);
  return (
    <TickingText
      className={kind === 'rate' ? undefined : 'text-faint'}
      running={running}
      read={(now) => rateText(itemRate(amount, session, now))}
    />
  );
}

interface KinaHeadlineProps {
  item: FarmedItem | null;
  session: FarmingSession | null;
  onOpen: () => void;
}

export function KinaHeadline({ item, session, onOpen }: KinaHeadlineProps) {
  const { data: known } = useItemSummary(KINA_ITEM_ID);
  const amount = item?.amount ?? 0;
  const label = 'text-2xs text-faint';
  const figure = 'truncate font-bold text-xl tabular-nums';
  return (
    <AreaTip content={lootHint(item, amount, session)}>
      <button
        type="button"
        className="flex shrink-0 items-center gap-2 px-2 py-1.5 text-left transition-colors hover:bg-white/8 focus-visible:-outline-offset-2"
        onClick={onOpen}
      >
        <ItemIcon icon={known?.icon} name="Kina" className="size-8" />
        <span className="flex min-w-0 flex-1 flex-col">
          <span className={label}>Kina</span>
          <span className={figure}>{compactMeterNumber(amount)}</span>
        </span>
        <span className="flex shrink-0 flex-col text-right">
          <span className={label}>Per hour</span>
          <span className={figure}>
            <PerHour amount={amount} session={session} />
          </span>
        </span>
      </button>
    </AreaTip>
  );
}

interface LootRowProps {
  itemId: number;
  item: FarmedItem | null;
  session: FarmingSession | null;
  /** It has just been picked up. */
  fresh: boolean;
  pinned: boolean;
  onPin: () => void;
  onOpen: () => void;
}

const FIGURE = 'w-14 shrink-0 truncate text-right tabular-nums';

export function LootRow({ itemId, item, session, fresh, pinned, onPin, onOpen }: LootRowProps) {
  const { data: known } = useItemSummary(itemId);
  const name = known?.name ?? `Item ${itemId}`;
  return (
    <li
      data-fresh={fresh || undefined}
      className="group/row flex h-7 items-center rounded-sm transition-colors duration-700 [contain-intrinsic-height:28px] [content-visibility:auto] hover:bg-white/8 data-fresh:bg-primary/25"
    >
      <PinToggle name={name} pinned={pinned} onPin={onPin} />
      <AreaTip content={lootHint(item, item?.amount ?? null, session)}>
        <button
          type="button"
          className="flex h-7 min-w-0 flex-1 items-center gap-2 pr-2 text-left text-xs focus-visible:-outline-offset-2"
          onClick={onOpen}
        >
          <ItemIcon icon={known?.icon} name={name} className="size-5" />
          <span className="flex min-w-0 flex-1 font-medium">
            <ItemName name={name} rarity={known?.rarity} muted={!item} />
          </span>
          <span className={cn(FIGURE, item ? 'font-semibold' : 'text-faint')}>
            {item ? compactMeterNumber(item.amount) : '—'}
          </span>
          <span className={cn(FIGURE, 'text-muted')}>
            <PerHour amount={item?.amount ?? null} session={session} />
          </span>
        </button>
      </AreaTip>
    </li>
  );
}

interface LootProps {
  session: FarmingSession | null;
  /** The heads of the columns only show on hover. */
  compact?: boolean;
  past?: boolean;
  pins: readonly number[];
  onPin: (itemId: number) => void;
  onOpen: (itemId: number) => void;
  /** Said where there is nothing but kina. */
  empty: ReactNode;
}

/** What a session has brought in: kina first, then pinned items, then all others. */
export function Loot({
  session,
  compact = false,
  past = false,
  pins,
  onPin,
  onOpen,
  empty,
}: LootProps) {
  const items = session?.items ?? [];
  const running = session?.clock.state === 'running';
  const isFresh = (item: FarmedItem | undefined, now: number) =>
    running && item !== undefined && now - item.lastAt < FRESH_MS;
  // Until something is looted, rows only ever cease to be fresh, and rates only ever begin.
  useSecondStep((now) => items.filter((item) => isFresh(item, now)).length, running);
  useSecondStep((now) => itemRate(0, session, now).kind, running);

  const now = Date.now();
  const byId = new Map(items.map((item) => [item.itemId, item]));
  const pinned = pins.filter((id) => id !== KINA_ITEM_ID && (!past || byId.has(id)));
  const others = items
    .map(({ itemId }) => itemId)
    .filter((id) => id !== KINA_ITEM_ID && !pinned.includes(id));
  const rows = [...pinned, ...others];
  return (
    <>
      <KinaHeadline
        item={byId.get(KINA_ITEM_ID) ?? null}
        session={session}
        onOpen={() => onOpen(KINA_ITEM_ID)}
      />
      {rows.length === 0 ? (
        <p className={LIST_NOTE}>{empty}</p>
      ) : (
        <>
          <div aria-hidden className={cn(COLUMN_BAND, compact ? SHOWN_ON_HOVER : 'flex')}>
            <span className="flex-1 pl-4">Item</span>
            <span className={FIGURE}>Total</span>
            <span className={FIGURE}>Per hour</span>
          </div>
          <ul aria-label="Loot" className={LIST}>
            {rows.map((itemId) => (
              <LootRow
                key={itemId}
                itemId={itemId}
                item={byId.get(itemId) ?? null}
                session={session}
                fresh={isFresh(byId.get(itemId), now)}
                pinned={pinned.includes(itemId)}
                onPin={() => onPin(itemId)}
                onOpen={() => onOpen(itemId)}
              />
            ))}
          </ul>
        </>
      )}
    </>
  );
}
