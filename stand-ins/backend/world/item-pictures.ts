import type { Rarity, SampleItem } from './names';

/** Drawn with a pen on a field of 24 by 24; the first whose words are in the item's name. */
const SHAPES: [words: RegExp, path: string][] = [
  [/bow/i, 'M6 4c8 2 12 6 14 14zM4 20 15 9'],
  [/ring|signet/i, 'M12 8a6 6 0 1 0 0 12 6 6 0 0 0 0-12zM9 5l3-2 3 2-3 3z'],
  [/orb|gemstone/i, 'M12 4a8 8 0 1 0 0 16 8 8 0 0 0 0-16zM8 10c1-2 2-3 4-3'],
  [/staff|mace/i, 'M6 20 16 8M15 4a4 4 0 1 1 0 8 4 4 0 0 1 0-8z'],
  [/sword|blade|dagger/i, 'M19 5 9 15M6 13l5 5M8 16l-3 3'],
  [/hood|veil|cowl|greathelm/i, 'M5 20c-1-9 2-16 7-16s8 7 7 16l-4-3c0-5-1-7-3-7s-3 2-3 7z'],
  [/plate|bulwark|robe|vest|jerkin|hauberk|cuirass/i, 'M12 3l8 3v6c0 5-4 8-8 9-4-1-8-4-8-9V6z'],
  [/wings/i, 'M12 19C4 18 3 11 4 5c4 1 7 4 8 8 1-4 4-7 8-8 1 6 0 13-8 14z'],
  [/boots|greaves|slippers|treads/i, 'M8 4v10l-3 5h13c0-3-2-4-5-5V4z'],
  [/bag|satchel/i, 'M6 9h12l1 11H5zM9 9V6a3 3 0 0 1 6 0v3'],
  [
    /draught|elixir|potion|flask|vial|poultice/i,
    'M10 3h4v5l4 8a3 3 0 0 1-3 5H9a3 3 0 0 1-3-5l4-8z',
  ],
];
const OTHER = 'M12 4l7 8-7 8-7-8z';

const COLORS: Record<Rarity, string> = {
  common: '#c4c8d2',
  uncommon: '#7fd18b',
  rare: '#6fb2ef',
  legendary: '#5fc7d8',
  unique: '#efc45f',
  epic: '#c79bf2',
};

type Pictured = Pick<SampleItem, 'name' | 'rarity'>;

export function itemDrawing({ name, rarity }: Pictured): string {
  const path = SHAPES.find(([words]) => words.test(name))?.[1] ?? OTHER;
  return `<svg xmlns="http://www.w3.org/2000/svg" viewBox="-4 -4 32 32"><rect x="-4" y="-4" width="32" height="32" fill="#20232c"/><path d="${path}" fill="${COLORS[rarity]}" fill-opacity=".18" stroke="${COLORS[rarity]}" stroke-width="1.8" stroke-linecap="round" stroke-linejoin="round"/></svg>`;
}

/** A sample picture of an item, as an address. */
export function itemPicture(item: Pictured): string {
  return `data:image/svg+xml,${encodeURIComponent(itemDrawing(item))}`;
}
