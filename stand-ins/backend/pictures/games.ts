import { lit } from './paint';

const GOLD = 'fill="url(#m)" stroke="hsl(45 60% 12%)" stroke-width="1.6" stroke-linejoin="round"';
const RING = `<path d="M32 4a28 28 0 1 1 0 56 28 28 0 0 1 0-56zM32 9a23 23 0 1 0 0 46 23 23 0 0 0 0-46z" fill-rule="evenodd" ${GOLD}/>`;

/** The emblems of the two games of the local world: a winged spire, and axes before a shield. */
const EMBLEMS = {
  'aion-2': `${RING}<path d="M32 8l5 20-3 26h-4l-3-26zM25 30C15 30 10 24 9 15c9 1 14 5 17 10zM39 30c10 0 15-6 16-15-9 1-14 5-17 10zM26 42c-6 1-11-2-14-8 6-1 10 0 13 3zM38 42c6 1 11-2 14-8-6-1-10 0-13 3z" ${GOLD}/>`,
  'wow-forever': `${RING}<path d="M32 14l15 5v12c0 10-6 17-15 21-9-4-15-11-15-21V19z" ${GOLD}/><path d="M15 51 43 17l3 3-28 34zM49 51 21 17l-3 3 28 34zM40 10c8 0 13 5 14 13-6-1-10-3-15-8zM24 10c-8 0-13 5-14 13 6-1 10-3 15-8z" ${GOLD}/>`,
};

export function gameEmblem(game: keyof typeof EMBLEMS): string {
  return lit(game === 'aion-2' ? 222 : 18, 10, EMBLEMS[game], 45);
}
