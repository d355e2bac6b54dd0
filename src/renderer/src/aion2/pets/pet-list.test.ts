import { expect, test, vi } from 'vitest';
import type { PetCatalogEntry } from '@/lib/aion2-pets/catalog';
import type { PetCollection, PetEntry } from '@/shared/readings/aion2-pets';
import { collectionLine, farmedPet, type PetHuntingChoices, petRows } from './pet-list';

vi.stubGlobal('navigator', { language: 'en-US' });

const pet = (petId: number, name: string, genus: PetCatalogEntry['genus'] = 'Fera') =>
  ({ petId, name, genus, sources: [] }) as unknown as PetCatalogEntry;

const CATALOG = [
  pet(1001, 'Ember'),
  pet(1002, 'Birch', 'Cogni'),
  pet(1003, 'Cloud'),
  pet(1004, 'Dune'),
  pet(1005, 'Aster'),
];

const held = (petId: number, level: number, points = 0, exact = true): PetEntry => ({
  petId,
  level,
  points,
  exact,
});

const COLLECTION: PetCollection = {
  serverId: 1,
  pets: [held(1001, 2, 70), held(1002, 1), held(1003, 3), held(1004, 2, 70)],
  complete: true,
  source: 'saved',
  readAt: 0,
  lastSoul: { petId: 1004, amount: 1, at: 1000 },
};

const CHOICES: PetHuntingChoices = { genus: 'all', hideMaxed: true, sort: 'toGo', pinned: [] };

interface Case {
  choices?: Partial<PetHuntingChoices>;
  search?: string;
  nearby?: number[];
  farmed?: number;
  collection?: PetCollection | null;
  shown: string;
}

test.each<Case>([
  { shown: 'Dune Ember Birch Aster' },
  { choices: { sort: 'name' }, shown: 'Aster Birch Dune Ember' },
  { choices: { hideMaxed: false }, shown: 'Cloud Dune Ember Birch Aster' },
  { choices: { genus: 'Cogni' }, shown: 'Birch' },
  { choices: { pinned: [1003, 1005, 1002] }, shown: 'Birch Aster Dune Ember' },
  { farmed: 1005, nearby: [1001, 1002], shown: 'Aster Ember Birch Dune' },
  { nearby: [1005, 1001], shown: 'Aster Ember Dune Birch' },
  { search: ' E ', shown: 'Dune Ember Aster' },
  { search: '1002', shown: 'Birch' },
  { search: '100', shown: '' },
  { collection: null, shown: 'Aster Birch Cloud Dune Ember' },
])('the list with $choices $search $nearby $farmed is $shown', (given) => {
  const { choices, search = '', nearby = [], farmed = null, shown } = given;
  const rows = petRows(
    {
      collection: given.collection === undefined ? COLLECTION : given.collection,
      nearby: new Map(nearby.map((petId) => [petId, ['Moth']])),
      search,
      choices: { ...CHOICES, ...choices },
    },
    farmed,
    CATALOG,
  );
  expect(rows.map((row) => row.pet.name).join(' ')).toBe(shown);
});

test('a pet at its last level has no monsters to hunt', () => {
  const choices = { ...CHOICES, hideMaxed: false };
  const nearby = new Map([[1003, ['Moth']]]);
  const rows = petRows({ collection: COLLECTION, nearby, search: '', choices }, null, CATALOG);
  expect(rows[0]).toMatchObject({ pet: { name: 'Cloud' }, nearby: [] });
});

test('a pet is hunted for half an hour after its last soul', () => {
  expect(farmedPet(COLLECTION, 1000 + 1_799_999)).toBe(1004);
  expect(farmedPet(COLLECTION, 1000 + 1_800_000)).toBeNull();
});

test('the collection sums up what is left to do', () => {
  expect(collectionLine(COLLECTION, false, CATALOG)).toBe(
    '4 to Lv 3 · 215 souls · saved, relog to refresh',
  );
  const read = { ...COLLECTION, source: 'capture' } as const;
  expect(collectionLine(read, false, CATALOG)).toMatch(/ · updated \d\d:\d\d/);
  expect(collectionLine({ ...COLLECTION, complete: false }, false, CATALOG)).toBe(
    'Only souls picked up so far. Relog to read every pet.',
  );
  expect(collectionLine(COLLECTION, true, CATALOG)).toMatch(/^Capture isn't answering/);
});
