import { Star } from 'lucide-react';
import { useEffect, useState } from 'react';
import type { CatalogItem } from '../../backend/functions/item-database';
import { cn } from '../../ui/cn';
import { Choice } from '../../ui/dense-controls';
import { AreaTip } from '../../ui/tip-area';
import { FarmingPage } from './farming-item-page';
import { ItemIcon, ItemName, LIST, LIST_NOTE } from './farming-loot';
import { canSearchItems, ITEM_KINDS, type ItemKind, useItemSearch } from './item-catalog';
import { SearchField } from './search-field';

const REST_MS = 300;

const KINDS = ITEM_KINDS.map(({ value, label }) => ({
  value,
  label,
  title: value === 'all' ? 'Every kind of item' : `${label} only`,
}));

/** The value, once it has stayed the same for a moment. */
function useRested(value: string) {
  const [rested, setRested] = useState(value);
  useEffect(() => {
    const timer = setTimeout(() => setRested(value), REST_MS);
    return () => clearTimeout(timer);
  }, [value]);
  return rested;
}

interface PinSearchProps {
  pins: readonly number[];
  onPin: (itemId: number) => void;
  onBack: () => void;
}

export function PinSearch({ pins, onPin, onBack }: PinSearchProps) {
  const [search, setSearch] = useState('');
  const [kind, setKind] = useState<ItemKind>('all');
  return (
    <FarmingPage title="Pin an item" onBack={onBack}>
      <div className="flex shrink-0 flex-col gap-1.5 px-2 py-1">
        <SearchField opened label="Search items" value={search} onChange={setSearch} />
        <Choice label="Kind" value={kind} options={KINDS} onChange={setKind} />
      </div>
      <Results term={useRested(search)} kind={kind} pins={pins} onPin={onPin} />
    </FarmingPage>
  );
}

interface ResultsProps extends Pick<PinSearchProps, 'pins' | 'onPin'> {
  term: string;
  kind: ItemKind;
}

function Results({ term, kind, pins, onPin }: ResultsProps) {
  const { data: items, isError, isPending } = useItemSearch(term, kind);
  let note: string | null = null;
  if (!canSearchItems(term, kind)) note = 'Pinned items stay on top, even before they drop.';
  else if (isError) note = 'Search unavailable. Try again.';
  else if (isPending) note = 'Searching…';
  else if (items?.length === 0) note = 'No items match.';
  if (note) {
    const role = (isError && 'alert') || (isPending && 'status') || undefined;
    return (
      <p role={role} className={LIST_NOTE}>
        {note}
      </p>
    );
  }
  return (
    <ul aria-label="Items" className={LIST}>
      {items?.map((item) => (
        <Result
          key={item.itemId}
          item={item}
          pinned={pins.includes(item.itemId)}
          onPin={() => onPin(item.itemId)}
        />
      ))}
    </ul>
  );
}

interface ResultProps {
  item: CatalogItem;
  pinned: boolean;
  onPin: () => void;
}

function Result({ item: { name, icon, rarity }, pinned, onPin }: ResultProps) {
  return (
    <li className="[contain-intrinsic-height:28px] [content-visibility:auto]">
      <AreaTip content={pinned ? 'Unpin' : 'Pin to top'}>
        <button
          type="button"
          aria-pressed={pinned}
          className="flex h-7 w-full items-center gap-2 rounded-sm px-2 text-left font-medium text-xs transition-colors hover:bg-white/8 focus-visible:-outline-offset-2"
          onClick={onPin}
        >
          <ItemIcon icon={icon} name={name} className="size-5" />
          <span className="flex min-w-0 flex-1">
            <ItemName name={name} rarity={rarity} />
          </span>
          <Star
            role="img"
            aria-label={pinned ? 'Pinned' : 'Not pinned'}
            className={cn('size-3 shrink-0', pinned ? 'fill-current text-warning' : 'text-faint')}
          />
        </button>
      </AreaTip>
    </li>
  );
}
