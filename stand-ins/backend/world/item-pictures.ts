/*
 * Draws a simple icon for an item from its name and rarity. Words in the name choose the outline,
 * the rarity chooses the colour, and the resulting SVG can be had as markup or packed into a data
 * address.
 */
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
  [/pendant|amulet/i, 'M5 4c0 6 3 9 7 10 4-1 7-4 7-10M12 14l3 3-3 4-3-4z'],
  [/mantle|spaulders|pauldrons|shoulderpads/i, 'M3 16c0-7 4-10 9-10s9 3 9 10l-5 1-1-5H9l-1 5z'],
  [/cloak|cape/i, 'M9 4h6l4 15c-3-1-4 2-7 1s-4 0-7-1zM10 4l2 5 2-5'],
  [/shirt|tabard/i, 'M8 4l4 2 4-2 5 4-3 4-1-1v9H7v-9l-1 1-3-4z'],
  [/cuffs|bracers/i, 'M7 5h10l-1 14H8zM7 9h10M8 15h8'],
  [/gloves|grips|gauntlets/i, 'M8 20v-4l-4-5c2-2 3-1 4 1V7a4 4 0 0 1 8 0v9l-1 4zM8 16h8'],
  [/cord|sash|belt|cinch/i, 'M3 9h18v6H3zM9 7h6v10H9z'],
  [/leggings|trousers/i, 'M7 4h10l1 16h-4l-2-9-2 9H6zM7 8h10'],
  [/axe/i, 'M7 21 15 5M14 4c4 0 6 3 6 7-3 0-5-1-7-3z'],
  [/\bbar\b/i, 'M7 9h10l4 7H3zM7 9l2 7M17 9l-2 7'],
  [/\bore\b|stone/i, 'M6 18l-3-6 5-6 7-1 6 6-3 7-6 2zM8 6l4 6 9-1M12 12l0 8'],
  [/petal|herb|root/i, 'M5 20C4 10 10 4 20 4c0 10-5 15-13 14M5 20l9-10'],
  [/bolt of|bandage/i, 'M4 8c0-2 3-3 8-3s8 1 8 3-3 3-8 3-8-1-8-3zM4 8v8c0 2 3 3 8 3s8-1 8-3V8'],
  [/thread/i, 'M7 4h10M7 20h10M9 4v16M15 4v16M9 8l6 2M9 12l6 2'],
  [/hide|pelt/i, 'M7 4l5 2 5-2 1 5 2 2-2 2 1 7-7-2-7 2 1-7-2-2 2-2z'],
  [/lantern/i, 'M9 9h6l2 3v6l-2 3H9l-2-3v-6zM10 9V5a2 2 0 0 1 4 0v4M12 13v3'],
  [/eel|trout/i, 'M3 12c4-6 10-6 14-2l4-4v12l-4-4c-4 4-10 4-14-2zM8 11v1'],
];
/**
 * A diamond, for names that match none of the patterns.
 */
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
  // Order decides when several patterns match: "Lanternkeeper Blade" gets the blade, which comes
  // before the lantern, and a gemstone is caught before the plain stone. Parts of words count too,
  // unless a pattern has word boundaries, so put a narrow pattern ahead of a wider one. The
  // patterns have no global flag, so testing them leaves no state behind for the next name.
  const path = SHAPES.find(([words]) => words.test(name))?.[1] ?? OTHER;
  // The view reaches four units beyond the 24 by 24 field on each side, and the dark square fills
  // it all. The name itself never enters the markup.
  return `<svg xmlns="http://www.w3.org/2000/svg" viewBox="-4 -4 32 32"><rect x="-4" y="-4" width="32" height="32" fill="#20232c"/><path d="${path}" fill="${COLORS[rarity]}" fill-opacity=".18" stroke="${COLORS[rarity]}" stroke-width="1.8" stroke-linecap="round" stroke-linejoin="round"/></svg>`;
}

/** A sample picture of an item, as an address. */
export function itemPicture(item: Pictured): string {
  // Encoding is needed for the colours above all: a bare "#" would start the fragment and cut the
  // picture off there, so "#20232c" travels as "%2320232c".
  return `data:image/svg+xml,${encodeURIComponent(itemDrawing(item))}`;
}
