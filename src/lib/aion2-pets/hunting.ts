import type { MapMarker, MapRelease } from '@/shared/readings/aion2-pet-map';
import type { PetCollection } from '@/shared/readings/aion2-pets';
import type { PetCatalogEntry, PetSoulSource } from './catalog';

/** How far a pet is from its last level, in souls. */
export interface PetProgress {
  level: number;
  points: number;
  /** What the level takes in all; 0 at the last one. */
  threshold: number;
  /** Up to the last level. */
  remaining: number;
}

const LEVEL_SOULS = [5, 25, 75];

/** Null when the collection can't tell. */
export function petProgress(collection: PetCollection | null, petId: number): PetProgress | null {
  const pet = collection?.pets.find((held) => held.petId === petId);
  if (pet ? !pet.exact : !collection?.complete) return null;
  const { level, points } = pet ?? { level: 0, points: 0 };
  const total = LEVEL_SOULS.slice(level).reduce((sum, souls) => sum + souls, 0);
  return {
    level,
    points,
    threshold: LEVEL_SOULS[level] ?? 0,
    remaining: Math.max(0, total - points),
  };
}

/** The monsters nearby that drop a soul, by the pet it belongs to. */
export function nearbySoulMonsters(
  catalog: readonly PetCatalogEntry[],
  monsterIds: Iterable<number>,
): Map<number, string[]> {
  const nearby = new Set<number | null>(monsterIds);
  const found = new Map<number, string[]>();
  if (nearby.size === 0) return found;
  for (const { petId, sources } of catalog) {
    const names = new Set<string>();
    for (const { monsterId, name } of sources) if (nearby.has(monsterId)) names.add(name);
    if (names.size > 0) found.set(petId, [...names]);
  }
  return found;
}

/** Where a monster spawns, by its id in the game's database. */
export function monsterMarkers({ markers }: Pick<MapRelease, 'markers'>, id: string): MapMarker[] {
  return markers.filter(({ type, db }) => type === 'monster' && db?.type === 'npc' && db.id === id);
}

export function petSourceMarkers(
  release: Pick<MapRelease, 'markers'>,
  { monsterId }: Pick<PetSoulSource, 'monsterId'>,
): MapMarker[] {
  return monsterId === null ? [] : monsterMarkers(release, `${monsterId}`);
}
