import { type PetCatalogEntry, petCatalog } from '@/lib/aion2-pets/catalog';
import { type PetProgress, petProgress } from '@/lib/aion2-pets/hunting';
import { getLocale } from '@/lib/locale';
import {
  boolean,
  forgiving,
  json,
  list,
  made,
  number,
  oneOf,
  or,
  type Read,
  where,
} from '@/shared/readers';
import type { PetCollection } from '@/shared/readings/aion2-pets';
import { storedRecord } from '../../ui/hooks/stored-value';
import { localeNumber } from '../../ui/locale';
import { localFormat } from '../../ui/time';

export const GENERA = ['Cogni', 'Fera', 'Natura', 'Varian'] as const;
export const MAX_LEVEL = 3;

/** How long after its last soul a pet counts as the one that is hunted. */
const FARMING_MS = 1_800_000;
const MAX_PINNED = 200;

const petHuntingChoices = json(
  forgiving({
    genus: or(oneOf('all', ...GENERA), 'all'),
    hideMaxed: or(boolean, true),
    sort: or(oneOf('toGo', 'name'), 'toGo'),
    /** Pet ids, in the order in which they were pinned. */
    pinned: made(list(where(number, Number.isSafeInteger)), (ids) => ids.slice(0, MAX_PINNED)),
  }),
);
export type PetHuntingChoices = Read<typeof petHuntingChoices>;

/** Farming and the dialog both list the pets. */
export const petChoices = storedRecord('bv-overlay:pet-hunting-choices', petHuntingChoices);

export interface PetRow {
  pet: PetCatalogEntry;
  /** Null as long as it hasn't been read. */
  progress: PetProgress | null;
  /** Monsters around the character that drop its soul. */
  nearby: readonly string[];
}

interface PetListInput {
  collection: PetCollection | null;
  nearby: ReadonlyMap<number, string[]>;
  search: string;
  choices: PetHuntingChoices;
}

/** The pet whose soul was picked up last, unless that was long ago. */
export function farmedPet(collection: PetCollection | null, now: number) {
  const last = collection?.lastSoul;
  return last && now - last.at < FARMING_MS ? last.petId : null;
}

let names: Intl.Collator | undefined;

/** The pets to show, with those first that the player can hunt here and now. */
export function petRows(
  { collection, nearby, search, choices }: PetListInput,
  farmed: number | null,
  catalog: readonly PetCatalogEntry[] = petCatalog,
): PetRow[] {
  const { genus, hideMaxed, sort, pinned } = choices;
  const term = search.trim().toLocaleLowerCase();

  function group({ pet: { petId }, progress, nearby: monsters }: PetRow) {
    if (pinned.includes(petId)) return 0;
    if (petId === farmed) return 1;
    if (monsters.length === 0) return 4;
    return progress?.level === 0 ? 2 : 3;
  }
  const rows: { row: PetRow; place: number; toGo: number }[] = [];
  for (const pet of catalog) {
    if (genus !== 'all' && pet.genus !== genus) continue;
    if (term && !pet.name.toLocaleLowerCase().includes(term) && `${pet.petId}` !== term) continue;
    const progress = petProgress(collection, pet.petId);
    const maxed = progress?.level === MAX_LEVEL;
    if (maxed && hideMaxed) continue;
    const row = { pet, progress, nearby: (!maxed && nearby.get(pet.petId)) || [] };
    const toGo = sort === 'name' ? 0 : (progress?.remaining ?? Number.MAX_VALUE);
    rows.push({ row, place: group(row), toGo });
  }
  names ??= new Intl.Collator(getLocale());
  const { compare } = names;
  return rows
    .sort(
      (one, other) =>
        one.place - other.place ||
        one.toGo - other.toGo ||
        compare(one.row.pet.name, other.row.pet.name),
    )
    .map(({ row }) => row);
}

const CLOCK = localFormat(undefined, { hour: '2-digit', minute: '2-digit' });

/** What is known of the player's pets, and how much is left to do. */
export function collectionLine(
  collection: PetCollection | null,
  trackingError: boolean,
  catalog: readonly PetCatalogEntry[] = petCatalog,
) {
  if (trackingError) return "Capture isn't answering. Reopen Pets.";
  if (!collection) {
    return window.bvOverlay.platform === 'darwin'
      ? 'Capture runs on Windows. Drops still work here.'
      : 'Log in to a character with capture running to read your pets.';
  }
  if (!collection.complete) return 'Only souls picked up so far. Relog to read every pet.';
  const unfinished = catalog
    .map(({ petId }) => petProgress(collection, petId))
    .filter((progress) => progress !== null && progress.level < MAX_LEVEL);
  const souls = unfinished.reduce((sum, progress) => sum + (progress?.remaining ?? 0), 0);
  const source =
    collection.source === 'saved'
      ? 'saved, relog to refresh'
      : `updated ${CLOCK.format(collection.readAt)}`;
  return `${unfinished.length} to Lv 3 · ${localeNumber(souls)} souls · ${source}`;
}
