import { createLucideIcon } from 'lucide-react';

/** Stands for loot, in the style of the other icons. */
export const TreasureChest = createLucideIcon('treasure-chest', [
  ['path', { d: 'M3 11V9a5 5 0 0 1 5-5h8a5 5 0 0 1 5 5v2', key: 'lid' }],
  ['path', { d: 'M3 11h18v8a1 1 0 0 1-1 1H4a1 1 0 0 1-1-1z', key: 'box' }],
  ['path', { d: 'M10 11h4v3a2 2 0 0 1-4 0z', key: 'lock' }],
]);
