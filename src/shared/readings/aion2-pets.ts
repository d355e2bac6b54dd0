import { cleanList, distinct, isCount, isRecord, isWholeBetween } from '../value-rules';

const MAX_PETS = 512;
const MAX_PET_ID = 4_294_967_295;
const MAX_POINTS = 1_000_000;
const MAX_LEVEL = 3;
const MAX_NEARBY = 2048;
const MAX_TEMPLATE_CODE = 16_777_215;
/** The soul points that end each level below the last. */
const LEVEL_POINTS = [5, 25, 75];

export interface PetReading {
  petId: number;
  level: number;
  /** Soul points towards the next level. */
  points: number;
}

export interface PetEntry extends PetReading {
  /** False when only the souls picked up since are known. */
  exact: boolean;
}

export type PetEvent =
  | { kind: 'snapshot'; pets: PetReading[] }
  | { kind: 'soul'; petId: number; amount: number }
  | { kind: 'level'; petId: number; level: number };

export interface SoulPickup {
  petId: number;
  amount: number;
  at: number;
}

/** The pets on one game server. */
export interface PetCollection {
  serverId: number;
  pets: PetEntry[];
  /** The full list has been read; every pet is exact then. */
  complete: boolean;
  source: 'capture' | 'saved';
  readAt: number;
  lastSoul: SoulPickup | null;
}

function isPetId(value: unknown): value is number {
  return isWholeBetween(value, 1, MAX_PET_ID);
}

function isLevel(value: unknown): value is number {
  return isWholeBetween(value, 0, MAX_LEVEL);
}

function isAmount(value: unknown): value is number {
  return isWholeBetween(value, 1, MAX_POINTS);
}

function petReading(value: unknown): PetReading | null {
  if (!isRecord(value)) return null;
  const { petId, level, points } = value;
  if (!isPetId(petId) || !isLevel(level) || !isWholeBetween(points, 0, MAX_POINTS)) return null;
  return { petId, level, points };
}

export function petEntries(value: unknown): PetReading[] | null {
  const pets = cleanList(value, MAX_PETS, petReading);
  return pets && distinct(pets.map((pet) => pet.petId)) ? pets : null;
}

export function petEvent(input: unknown): PetEvent | null {
  if (!isRecord(input)) return null;
  const { kind, petId, amount, level } = input;
  if (kind === 'snapshot') {
    const pets = petEntries(input.pets);
    return pets && { kind, pets };
  }
  if (!isPetId(petId)) return null;
  if (kind === 'soul') return isAmount(amount) ? { kind, petId, amount } : null;
  if (kind === 'level') return isLevel(level) ? { kind, petId, level } : null;
  return null;
}

function soulPickup(value: unknown): SoulPickup | null {
  if (!isRecord(value)) return null;
  const { petId, amount, at } = value;
  return isPetId(petId) && isAmount(amount) && isCount(at) ? { petId, amount, at } : null;
}

export function storedPets(input: unknown): PetCollection | null {
  if (!isRecord(input)) return null;
  const { serverId, complete, readAt } = input;
  if (!isWholeBetween(serverId, 0, 65_535) || !isCount(readAt)) return null;
  if (typeof complete !== 'boolean') return null;
  const readings = petEntries(input.pets);
  if (!readings) return null;
  const pets: PetEntry[] = [];
  for (const [index, pet] of readings.entries()) {
    const { exact } = (input.pets as Record<string, unknown>[])[index]!;
    if (typeof exact !== 'boolean' || (complete && !exact)) return null;
    pets.push({ ...pet, exact });
  }
  const lastSoul = soulPickup(input.lastSoul);
  if (!lastSoul && input.lastSoul !== null) return null;
  return { serverId, pets, complete, source: 'saved', readAt, lastSoul };
}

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
export function nearbyMonsterIds(input: unknown): number[] | null {
  return cleanList(input, MAX_NEARBY, (code) =>
    isWholeBetween(code, 1, MAX_TEMPLATE_CODE) ? code : null,
  );
}
