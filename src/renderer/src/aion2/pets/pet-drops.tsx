import { ChevronRight } from 'lucide-react';
import { useCallback } from 'react';
import type { PetCatalogEntry, PetSoulSource } from '@/lib/aion2-pets/catalog';
import { type PetProgress, petSourceMarkers } from '@/lib/aion2-pets/hunting';
import type { MapRelease } from '@/shared/readings/aion2-pet-map';
import { LIST, LIST_NOTE } from '../farming/farming-loot';
import { PageHeader } from '../farming/page-header';
import { MAX_LEVEL } from './pet-list';
import { PetIcon, SoulBar } from './pet-progress';
import { SpawnMap } from './spawn-map';

function progressText(progress: PetProgress | null) {
  if (!progress) return 'Progress not read yet';
  return progress.level === MAX_LEVEL ? 'Level 3 reached' : `${progress.remaining} souls to Lv 3`;
}

interface PetDropsProps {
  pet: PetCatalogEntry;
  progress: PetProgress | null;
  onBack: () => void;
  /** Is given the place of a source among the pet's. */
  onOpen: (source: number) => void;
}

/** The monsters that drop a pet's souls. */
export function PetDrops({ pet, progress, onBack, onOpen }: PetDropsProps) {
  return (
    <>
      <PageHeader title={pet.name} onBack={onBack} />
      <div className="flex shrink-0 items-center gap-3 px-2 py-1.5">
        <PetIcon pet={pet} className="size-12" />
        <div className="flex min-w-0 flex-1 flex-col gap-1 text-xs">
          <span className="text-faint">{pet.genus}</span>
          <SoulBar progress={progress} className="w-full" />
          <span className="text-muted">{progressText(progress)}</span>
        </div>
      </div>
      {pet.sources.length === 0 ? (
        <p className={LIST_NOTE}>No monster drops listed for this pet.</p>
      ) : (
        <ul aria-label="Soul drops" className={LIST}>
          {pet.sources.map((source, place) => (
            <li key={place}>
              <SourceButton source={source} onOpen={() => onOpen(place)} />
            </li>
          ))}
        </ul>
      )}
    </>
  );
}

function joined(...facts: (string | null | false)[]) {
  return facts.filter(Boolean).join(' · ');
}

function SourceButton({ source, onOpen }: { source: PetSoulSource; onOpen: () => void }) {
  const { name, level, zone, world, chance } = source;
  return (
    <button
      type="button"
      className="flex w-full items-center gap-2 rounded-sm px-2 py-1 text-left text-xs transition-colors hover:bg-white/8 focus-visible:-outline-offset-2"
      onClick={onOpen}
    >
      <span className="flex min-w-0 flex-1 flex-col">
        <span className="truncate">
          <span className="font-medium">{name}</span>{' '}
          {level !== null && <span className="ml-0.5 text-muted">Lv {level}</span>}
        </span>
        <span className="truncate text-2xs text-muted">
          {joined(zone, world) || 'Location not listed'}
        </span>
      </span>
      <span className="shrink-0 font-semibold tabular-nums">{chance}</span>
      <ChevronRight aria-hidden className="size-3.5 shrink-0 text-faint" />
    </button>
  );
}

/** Where one of these monsters is found. */
export function SourceMap({ source, onBack }: { source: PetSoulSource; onBack: () => void }) {
  const { name, level, chance, kibelisk } = source;
  const markers = useCallback((release: MapRelease) => petSourceMarkers(release, source), [source]);
  return (
    <>
      <PageHeader title={name} onBack={onBack} />
      <p className="shrink-0 px-2 text-muted text-xs">
        {joined(level !== null && `Lv ${level}`, chance, kibelisk && `Kibelisk ${kibelisk}`)}
      </p>
      <div className="flex min-h-0 flex-1 flex-col overflow-y-auto p-2">
        <SpawnMap label={name} markers={markers} />
      </div>
    </>
  );
}
