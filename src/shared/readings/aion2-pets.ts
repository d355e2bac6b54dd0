import {
  boolean,
  byKind,
  count,
  every,
  maybe,
  named,
  nullOr,
  type Read,
  type Reader,
  record,
  where,
  whole,
} from '../readers';
import { distinct } from '../value-rules';

const MAX_PETS = 512;
const MAX_PET_ID = 4_294_967_295;
const MAX_POINTS = 1_000_000;
const MAX_LEVEL = 3;
const MAX_NEARBY = 2048;
const MAX_TEMPLATE_CODE = 16_777_215;
/** The soul points that end each level below the last. */
const LEVEL_POINTS = [5, 25, 75];

const petId = whole(1, MAX_PET_ID);
const level = whole(0, MAX_LEVEL);
const amount = whole(1, MAX_POINTS);

const pet = {
  petId,
  level,
  /** Soul points towards the next level. */
  points: whole(0, MAX_POINTS),
};

const petsOf = <Pet extends { petId: number }>(read: Reader<Pet>) =>
  where(every(read, MAX_PETS), (pets) => distinct(pets.map((one) => one.petId)));

const petReadings = petsOf(record(pet));
export const petEntries = maybe(named('pets', petReadings));

export const petChange = byKind({
  snapshot: record({ pets: petReadings }),
  soul: record({ petId, amount }),
  level: record({ petId, level }),
});
export type PetEvent = Read<typeof petChange>;
export const petEvent = maybe(named('pet event', petChange));

/** The pets on one game server. */
export const petCollection = where(
  record({
    serverId: whole(0, 65_535),
    pets: petsOf(
      record({
        ...pet,
        /** False when only the souls picked up since are known. */
        exact: boolean,
      }),
    ),
    /** The full list has been read; every pet is exact then. */
    complete: boolean,
    /** Whatever a file says, what it holds was saved. */
    source: (): 'capture' | 'saved' => 'saved',
    readAt: count,
    lastSoul: nullOr(record({ petId, amount, at: count })),
  }),
  ({ pets, complete }) => !complete || pets.every((one) => one.exact),
);
export type PetCollection = Read<typeof petCollection>;
export type PetEntry = PetCollection['pets'][number];
export const storedPets = maybe(named('pets', petCollection));

function grown(pet: PetEntry, event: Exclude<PetEvent, { kind: 'snapshot' }>): PetEntry {
  if (event.kind === 'level') {
    return event.level > pet.level ? { ...pet, level: event.level, points: 0 } : pet;
  }
  const needed = LEVEL_POINTS[pet.level];
  if (needed === undefined) return pet;
  const points = Math.min(MAX_POINTS, pet.points + event.amount);
  // The game doesn't carry a surplus over to the next level.
  return points >= needed ? { ...pet, level: pet.level + 1, points: 0 } : { ...pet, points };
}

export function petsAfter(
  previous: PetCollection | null,
  event: PetEvent,
  serverId: number,
  now: number,
): PetCollection {
  const before = previous?.serverId === serverId ? previous : null;
  if (event.kind === 'snapshot') {
    return {
      serverId,
      pets: event.pets.map((pet) => ({ ...pet, exact: true })),
      complete: true,
      source: 'capture',
      readAt: now,
      lastSoul: before?.lastSoul ?? null,
    };
  }
  const { petId } = event;
  const held = before?.pets.find((pet) => pet.petId === petId);
  if (before && !held && before.pets.length >= MAX_PETS) return before;
  const complete = before?.complete ?? false;
  const pet = grown(held ?? { petId, level: 0, points: 0, exact: complete }, event);
  const others = before?.pets.filter((other) => other !== held) ?? [];
  return {
    serverId,
    pets: [...others, pet].sort((one, other) => one.petId - other.petId),
    complete,
    source: before?.source ?? 'capture',
    readAt: now,
    lastSoul:
      event.kind === 'soul' ? { petId, amount: event.amount, at: now } : (before?.lastSoul ?? null),
  };
}

/** The template codes of the monsters around the character. */
export const nearbyMonsterIds = maybe(
  named('nearby monsters', every(whole(1, MAX_TEMPLATE_CODE), MAX_NEARBY)),
);
