import { createRandom } from './random';

export interface WildMonster {
  code: number;
  name: string;
  level: number;
  /** Its place among the worlds of the map release. */
  world: number;
}

const EPITHETS = [
  'Ashen',
  'Bramble',
  'Cliffside',
  'Duskwing',
  'Emberback',
  'Fenland',
  'Glasshorn',
  'Hollow',
];

const CREATURES = [
  'Ambler',
  'Badgerling',
  'Crabbit',
  'Dartfly',
  'Elkhart',
  'Frilljaw',
  'Gnawer',
  'Heronfolk',
  'Ibexling',
  'Jackdaw',
  'Kelpfin',
  'Lantern Moth',
  'Marmotling',
  'Nettlecat',
  'Owlbear Cub',
  'Porcupine',
  'Quillrat',
  'Rockturtle',
  'Saltsnail',
  'Thornhog',
  'Umberfox',
  'Vinecrawler',
  'Woolram',
  'Yarrowbee',
];

const FIRST_CODE = 2_000_902;
const WORLDS = 47;

/** Sample monsters that roam the worlds: they spawn on the map and drop the souls of pets. */
export const WILD_MONSTERS: readonly WildMonster[] = (() => {
  const { int } = createRandom('wild monsters');
  const names = CREATURES.flatMap((creature) => EPITHETS.map((word) => `${word} ${creature}`));
  return [
    { code: FIRST_CODE, name: 'Mossback Grazer', level: 12, world: 0 },
    { code: FIRST_CODE + 1, name: 'Reedmarsh Stalker', level: 27, world: 1 },
    ...names.map((name, index) => ({
      code: FIRST_CODE + 2 + index,
      name,
      level: int(3, 55),
      world: (index + 2) % WORLDS,
    })),
  ];
})();
