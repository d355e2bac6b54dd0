/*
 * Crosses the manners with the kinds to build a list of sample pets, and gives the wild ones
 * monsters that drop their souls. The list is built on the first request and then kept, so later
 * callers share the same array. A single random source runs through the whole build, so adding or
 * moving a draw changes what is drawn after it. Ids follow the list order, which is how a name is
 * found again from an id.
 */
import type { PetCatalogEntry, PetSoulSource } from '@/lib/aion2-pets/catalog';
import { WORLD_IDS } from '@/shared/readings/aion2-pet-map';
import { nameAndGroup } from '../backend/world/map-worlds';
import { createRandom, type Random } from '../backend/world/random';
import { WILD_MONSTERS, type WildMonster } from '../backend/world/wild-monsters';

const FIRST_PET = 1001;
const SITE = 'https://example.com/aion-2';

const MANNERS = [
  'Bashful',
  'Bold',
  'Cloudy',
  'Dozing',
  'Gilded',
  'Humming',
  'Inky',
  'Jolly',
  'Lost',
  'Mossy',
];
const KINDS = [
  ['Puffling', 'Natura'],
  ['Cinderpup', 'Fera'],
  ['Clockmouse', 'Cogni'],
  ['Dewfrog', 'Natura'],
  ['Fluffhorn', 'Fera'],
  ['Gearbeetle', 'Cogni'],
  ['Lampkin', 'Varian'],
  ['Mothwing', 'Natura'],
  ['Nightkit', 'Fera'],
  ['Orbling', 'Varian'],
  ['Paperfox', 'Varian'],
  ['Quillet', 'Fera'],
  ['Rootling', 'Natura'],
  ['Tinwhistle', 'Cogni'],
  ['Wisp', 'Varian'],
] as const;
const ZONES = ['Low Meadows', 'Old Quarry', 'Reed Banks', 'Signal Hill', 'Windbreak'];
const STONES = ['Hollow Gate', 'Lantern Rest', "Miller's Ford", 'Northern Watch'];

function soulSource(
  { code, name, level, world }: WildMonster,
  sourceUrl: string,
  { int, pick, shuffled }: Random,
): PetSoulSource {
  const [worldName] = nameAndGroup(WORLD_IDS[world]!);
  const zone = shuffled(ZONES).slice(0, int(1, 2)).join(' and ');
  return {
    name,
    level,
    chance: `${int(1, 40)}%`,
    location: `${zone} · ${worldName} · ${int(3, 60)} spawns`,
    zone,
    world: worldName,
    kibelisk: `${pick(STONES)} · ${int(80, 2400).toLocaleString('en-US')} m`,
    mapUrl: `${SITE}/map/${WORLD_IDS[world]}?npc=${code}`,
    monsterId: code,
    monsterUrl: `${SITE}/npc/${code}`,
    sourceUrl,
  };
}

function makePets(): PetCatalogEntry[] {
  const random = createRandom('pets');
  const names = MANNERS.flatMap((manner) =>
    KINDS.map(([kind, genus]) => ({ name: `${manner} ${kind}`, genus })),
  );
  return names.map(({ name, genus }, index) => {
    const petId = FIRST_PET + index;
    const sourceUrl = `${SITE}/pet/${petId}`;
    // A few pets aren't found in the wild.
    const wild = index % 12 !== 11;
    // Deals the monsters out by position: with 150 names, index 3 takes places 3, 153 and so on,
    // as far as the list reaches. A pet outside the wild, such as index 11, starts and stays
    // empty.
    const monsters = WILD_MONSTERS.filter((_, place) => wild && place % names.length === index);
    // These extra picks can repeat a monster that the pet already has.
    for (let more = wild ? random.int(1, 6) : 0; more > 0; more--) {
      monsters.push(random.pick(WILD_MONSTERS));
    }
    const sources = monsters.map((monster) => soulSource(monster, sourceUrl, random));
    return { petId, name, genus, sourceUrl, soulUrl: `${SITE}/item/soul-${petId}`, sources };
  });
}

let made: PetCatalogEntry[] | null = null;

/** Sample pets, whose souls the monsters of the local world's map drop. */
export function samplePets(): readonly PetCatalogEntry[] {
  made ??= makePets();
  return made;
}

export function samplePetName(petId: number) {
  // Id 1016 is index 15, the first kind with the second manner: Bold Puffling. An id outside the
  // list gives undefined.
  return samplePets()[petId - FIRST_PET]?.name;
}
