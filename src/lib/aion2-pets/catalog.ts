import catalog from './catalog.json';

/** A monster that drops a pet's soul, in one area. */
export interface PetSoulSource {
  name: string;
  level: number | null;
  /** As the item database writes it, like "12%". */
  chance: string;
  location: string;
  zone: string | null;
  world: string | null;
  /** The nearest point of travel, and how far it is. */
  kibelisk: string | null;
  mapUrl: string | null;
  /** The monster's template code, which the spawn map knows it by. */
  monsterId: number | null;
  monsterUrl: string;
  sourceUrl: string;
}

export interface PetCatalogEntry {
  petId: number;
  name: string;
  genus: 'Cogni' | 'Fera' | 'Natura' | 'Varian';
  sourceUrl: string;
  soulUrl: string;
  sources: readonly PetSoulSource[];
}

/** What is known of the game's data set; no code reads it. */
export interface PetCatalogMetadata {
  provider: string;
  indexUrl: string;
  termsUrl: string;
  gameBuild: string;
  region: string;
  language: string;
  acquiredAt: string;
  attribution: string;
  sourceCoverage: string;
}

const { pets }: { metadata: PetCatalogMetadata; pets: readonly PetCatalogEntry[] } = catalog;

/** The pets that can be collected, by their ids. */
export const petCatalog = pets;
