/*
 * Gives a map world a name and a group from its id. Known arenas come first, then the lands
 * written down here; what remains is taken for a dungeon and named after a hall.
 */
import { PVP_WORLDS } from '@/shared/aion2-pvp-worlds';
import { type MapWorld, WORLD_IDS } from '@/shared/readings/aion2-pet-map';

const LANDS: Record<string, [name: string, group: MapWorld['group']]> = {
  1000: ['Larkwater Vale', 'elyos'],
  1010: ['Amberfield', 'elyos'],
  1011: ['Heronshore', 'elyos'],
  1100: ['Frostmere', 'asmodians'],
  1110: ['Cinderpine', 'asmodians'],
  1111: ['Ravenreach', 'asmodians'],
  50: ['Shattered Causeway', 'abyss'],
};

const HALLS = [
  'Archive',
  'Aqueduct',
  'Belfry',
  'Catacombs',
  'Foundry',
  'Garden',
  'Granary',
  'Harbour',
  'Labyrinth',
  'Mine',
  'Observatory',
  'Prison',
  'Shrine',
];

/** What a sample world of the map is called, and where it is listed. */
export function nameAndGroup(id: string): [string, MapWorld['group']] {
  const arena = PVP_WORLDS.find((world) => String(world.id) === id);
  if (arena) return [arena.name, arena.kind === 'abyss' ? 'abyss' : 'pvp'];
  const land = LANDS[id];
  if (land) return land;
  // The position among six-digit ids with the same second digit picks the hall, so the third one
  // gets Belfry. After thirteen the halls repeat. The id has to be in WORLD_IDS.
  const dungeons = WORLD_IDS.filter((other) => other.length === 6 && other[1] === id[1]);
  const hall = HALLS[dungeons.indexOf(id) % HALLS.length];
  if (id.startsWith('20')) return [`Forgotten ${hall}`, 'dungeons'];
  return id.startsWith('21')
    ? [`Sunlit ${hall}`, 'elyos-dungeons']
    : [`Moonlit ${hall}`, 'asmodian-dungeons'];
}
