import { MapPin } from 'lucide-react';
import { useMemo, useState } from 'react';
import { petCatalog } from '@/lib/aion2-pets/catalog';
import { nearbySoulMonsters, type PetProgress, petProgress } from '@/lib/aion2-pets/hunting';
import type { PetCollection } from '@/shared/readings/aion2-pets';
import { cn } from '../../ui/cn';
import { Choice, Pill, RAIL } from '../../ui/dense-controls';
import { usePolledReading } from '../../ui/hooks/use-polled-reading';
import { useStore } from '../../ui/hooks/use-store';
import { useSecondStep } from '../../ui/ticking-text';
import { AreaTip, TipArea } from '../../ui/tip-area';
import { LIST, LIST_NOTE } from '../farming/farming-loot';
import { PinToggle } from '../farming/pin-toggle';
import { SearchField } from '../farming/search-field';
import { PetDrops, SourceMap } from './pet-drops';
import {
  collectionLine,
  farmedPet,
  GENERA,
  MAX_LEVEL,
  type PetRow,
  petChoices,
  petRows,
} from './pet-list';
import { PetIcon, SoulBar } from './pet-progress';

type Page =
  | { kind: 'list' }
  | { kind: 'pet'; petId: number }
  | { kind: 'map'; petId: number; source: number };

/** Keeps the columns below their heads, whether the list has a scrollbar or not. */
const SCROLLBAR_ROOM = '[scrollbar-gutter:stable]';

const LIST_PAGE: Page = { kind: 'list' };
const NONE_NEARBY: ReadonlyMap<number, string[]> = new Map();

/** Which pets still need souls, and where these drop. */
export function PetHunting() {
  const { reading, failed } = usePolledReading(['aion2', 'own-pets'], () =>
    window.bvOverlay.ownPets(),
  );
  const { reading: monsters } = usePolledReading(['aion2', 'nearby-monsters'], () =>
    window.bvOverlay.nearbyMonsters(),
  );
  const nearby = useMemo(
    () => (monsters ? nearbySoulMonsters(petCatalog, monsters) : NONE_NEARBY),
    [monsters],
  );
  const [page, setPage] = useState(LIST_PAGE);
  const collection = reading ?? null;
  const pet = page.kind === 'list' ? null : petCatalog.find(({ petId }) => petId === page.petId);

  function shownPage() {
    if (petCatalog.length === 0) {
      return <p className={LIST_NOTE}>This version has no pet data.</p>;
    }
    if (page.kind === 'list' || !pet) {
      return (
        <PetList
          collection={collection}
          nearby={nearby}
          trackingError={failed}
          onOpen={(petId) => setPage({ kind: 'pet', petId })}
        />
      );
    }
    const { petId } = pet;
    if (page.kind === 'pet') {
      return (
        <PetDrops
          pet={pet}
          progress={petProgress(collection, petId)}
          onBack={() => setPage(LIST_PAGE)}
          onOpen={(source) => setPage({ kind: 'map', petId, source })}
        />
      );
    }
    const source = pet.sources[page.source];
    return source && <SourceMap source={source} onBack={() => setPage({ kind: 'pet', petId })} />;
  }
  return <TipArea className="flex min-h-0 flex-1 flex-col">{shownPage()}</TipArea>;
}

const GENUS_OPTIONS = [
  { value: 'all', label: 'All', title: 'Every genus' },
  ...GENERA.map((genus) => ({ value: genus, label: genus, title: `${genus} pets only` })),
] as const;

interface PetListProps {
  collection: PetCollection | null;
  nearby: ReadonlyMap<number, string[]>;
  trackingError: boolean;
  onOpen: (petId: number) => void;
}

function PetList({ collection, nearby, trackingError, onOpen }: PetListProps) {
  const choices = useStore(petChoices);
  const choose = petChoices.change;
  const [search, setSearch] = useState('');
  const { genus, hideMaxed, sort, pinned } = choices;

  function pin(petId: number) {
    const others = pinned.filter((id) => id !== petId);
    choose({ pinned: pinned.includes(petId) ? others : [...pinned, petId] });
  }

  const farmed = useSecondStep((now) => farmedPet(collection, now), collection?.lastSoul != null);
  const rows = useMemo(
    () => petRows({ collection, nearby, search, choices }, farmed),
    [collection, nearby, search, choices, farmed],
  );
  const line = useMemo(
    () => collectionLine(collection, trackingError),
    [collection, trackingError],
  );

  return (
    <>
      <p
        role="status"
        // While souls come in, it counts every one of them.
        aria-live={trackingError ? 'polite' : 'off'}
        className={cn('shrink-0 px-2 py-1 text-xs', trackingError ? 'text-warning' : 'text-muted')}
      >
        {line}
      </p>
      <div className="flex shrink-0 flex-col gap-1.5 px-2 pb-1">
        <SearchField label="Search pets" value={search} onChange={setSearch} />
        <div className="flex flex-wrap gap-1.5">
          <Choice
            label="Genus"
            value={genus}
            options={GENUS_OPTIONS}
            onChange={(value) => choose({ genus: value })}
          />
          <span className={RAIL}>
            <Pill
              option={{
                value: 'maxed',
                label: 'Hide Lv 3',
                title: 'Hide pets already at level 3',
              }}
              lit={hideMaxed}
              onClick={() => choose({ hideMaxed: !hideMaxed })}
            />
          </span>
        </div>
      </div>
      <div
        className={cn(
          SCROLLBAR_ROOM,
          'flex h-5 shrink-0 items-center gap-2 overflow-hidden pr-2 pl-6 font-semibold text-2xs text-faint',
        )}
      >
        <span className="flex-1">
          <SortHeader
            label="Pet"
            active={sort === 'name'}
            onClick={() => choose({ sort: 'name' })}
          />
        </span>
        <span className="w-24 shrink-0">Souls</span>
        <span className="flex w-13 shrink-0 justify-end">
          <SortHeader
            label="To Lv 3"
            active={sort === 'toGo'}
            onClick={() => choose({ sort: 'toGo' })}
          />
        </span>
      </div>
      {rows.length === 0 && <p className={LIST_NOTE}>No pets match.</p>}
      <ul aria-label="Pets" className={cn(LIST, SCROLLBAR_ROOM)} hidden={rows.length === 0}>
        {rows.map((row) => (
          <PetListRow
            key={row.pet.petId}
            row={row}
            farmed={row.pet.petId === farmed}
            pinned={pinned.includes(row.pet.petId)}
            onPin={() => pin(row.pet.petId)}
            onOpen={() => onOpen(row.pet.petId)}
          />
        ))}
      </ul>
    </>
  );
}

interface SortHeaderProps {
  label: string;
  active: boolean;
  onClick: () => void;
}

function SortHeader({ label, active, onClick }: SortHeaderProps) {
  return (
    <AreaTip content={`Sort by ${label}`}>
      <button
        type="button"
        aria-pressed={active}
        className={cn(
          'whitespace-nowrap rounded-sm transition-colors hover:text-foreground',
          active && 'text-foreground',
        )}
        onClick={onClick}
      >
        {label}
        {active && ' ↑'}
      </button>
    </AreaTip>
  );
}

interface PetListRowProps {
  row: PetRow;
  /** Its souls are being gathered. */
  farmed: boolean;
  pinned: boolean;
  onPin: () => void;
  onOpen: () => void;
}

function PetListRow({ row, farmed, pinned, onPin, onOpen }: PetListRowProps) {
  const { pet, progress, nearby } = row;
  const monsters = nearby.join(', ');
  return (
    <li
      data-farmed={farmed || undefined}
      className="group/row flex rounded-sm transition-colors [contain-intrinsic-height:auto_32px] [content-visibility:auto] hover:bg-white/8 data-farmed:bg-primary/25"
    >
      <PinToggle name={pet.name} pinned={pinned} onPin={onPin} />
      <button
        type="button"
        className="flex min-h-8 min-w-0 flex-1 items-center gap-2 py-0.5 pr-2 text-left text-xs focus-visible:-outline-offset-2"
        onClick={onOpen}
      >
        <PetIcon pet={pet} className="size-6" />
        <span className="flex min-w-0 flex-1 flex-col">
          <span className="truncate font-medium">{pet.name}</span>
          {monsters && (
            <AreaTip content={`Nearby: ${monsters}`}>
              <span className="flex min-w-0 items-center gap-1 text-2xs text-success-text">
                <MapPin aria-hidden className="size-2.5 shrink-0" />
                <span className="sr-only">Nearby: </span>
                <span className="truncate">
                  {progress?.level === 0 && 'New pet · '}
                  {monsters}
                </span>
              </span>
            </AreaTip>
          )}
        </span>
        <SoulBar progress={progress} className="w-24 shrink-0" />
        <span className="w-13 shrink-0 text-right font-semibold tabular-nums">
          <ToGo progress={progress} />
        </span>
      </button>
    </li>
  );
}

function ToGo({ progress }: { progress: PetProgress | null }) {
  if (!progress) return <span className="text-faint">–</span>;
  if (progress.level === MAX_LEVEL) return <span className="text-success-text">Max</span>;
  return progress.remaining;
}
