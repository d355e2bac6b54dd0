import { expect, test } from 'vitest';
import type { MapMarker } from '@/shared/readings/aion2-pet-map';
import type { PetCollection } from '@/shared/readings/aion2-pets';
import type { PetCatalogEntry, PetSoulSource } from './catalog';
import { nearbySoulMonsters, petProgress, petSourceMarkers } from './hunting';

function collection(complete: boolean, ...pets: PetCollection['pets']): PetCollection {
  return { serverId: 1, pets, complete, source: 'capture', readAt: 0, lastSoul: null };
}

const pet = (level: number, points: number, exact = true) => ({ petId: 7, level, points, exact });

test.each([
  ['no collection', null, null],
  ['an incomplete one without the pet', collection(false), null],
  ['souls that were only counted', collection(false, pet(1, 4, false)), null],
  ['a pet read exactly', collection(false, pet(1, 10)), [1, 10, 25, 90]],
  ['a complete one without the pet', collection(true), [0, 0, 5, 105]],
  ['the last level', collection(true, pet(3, 12)), [3, 12, 0, 0]],
  ['more points than the level takes', collection(true, pet(2, 80)), [2, 80, 75, 0]],
])('progress from %s', (_name, held, expected) => {
  const progress = petProgress(held, 7);
  expect(progress && Object.values(progress)).toEqual(expected);
});

const source = (name: string, monsterId: number | null) => ({ name, monsterId }) as PetSoulSource;
const entry = (petId: number, ...sources: PetSoulSource[]): PetCatalogEntry => ({
  petId,
  name: '',
  genus: 'Fera',
  sourceUrl: '',
  soulUrl: '',
  sources,
});

test('monsters nearby are named once, in the order of the pet’s sources', () => {
  const catalog = [
    entry(1, source('Moth', 20), source('Crab', 10), source('Moth', 20), source('Ghost', null)),
    entry(2, source('Owl', 30)),
  ];
  expect([...nearbySoulMonsters(catalog, [10, 20])]).toEqual([[1, ['Moth', 'Crab']]]);
  expect(nearbySoulMonsters(catalog, []).size).toBe(0);
});

test('only the monster’s own markers show where it spawns', () => {
  const marker = (type: string, db?: object) => ({ type, db }) as MapMarker;
  const own = marker('monster', { type: 'npc', id: '20' });
  const markers = [
    marker('npc', { type: 'npc', id: '20' }),
    own,
    marker('monster'),
    marker('monster', { type: 'item', id: '20' }),
    marker('monster', { type: 'npc', id: '21' }),
  ];
  expect(petSourceMarkers({ markers }, source('Moth', 20))).toEqual([own]);
  expect(petSourceMarkers({ markers }, source('Moth', null))).toEqual([]);
});
