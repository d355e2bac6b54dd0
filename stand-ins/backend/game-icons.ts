/** Sample pictures by the game's names for its icons: a hue and what a pen draws. */
const ICONS: Readonly<Record<string, [hue: number, path: string]>> = {
  trade_herbalism: [110, 'M4 20c0-9 5-15 16-16 0 11-6 16-13 15M4 20 14 10'],
  trade_mining: [35, 'M4 11C8 4 16 4 20 11M12 6v15'],
  inv_misc_pelt_wolf_01: [20, 'M7 3l5 2 5-2 1 4 3 3-2 2 1 7-4-1-4 3-4-3-4 1 1-7-2-2 3-3z'],
  trade_alchemy: [165, 'M10 3h4M10 3v5l-5 9a3 3 0 0 0 3 4h8a3 3 0 0 0 3-4l-5-9V3M8 15h8'],
  trade_blacksmithing: [215, 'M3 7h18c0 4-3 5-6 5v3l3 4H7l3-4v-3C6 12 3 11 3 7z'],
  trade_engraving: [275, 'M12 2l2.5 7.5L22 12l-7.5 2.5L12 22l-2.5-7.5L2 12l7.5-2.5z'],
  trade_engineering: [
    45,
    'M12 8a4 4 0 1 0 0 8 4 4 0 0 0 0-8zM12 2v4M12 18v4M2 12h4M18 12h4M5 5l3 3M16 16l3 3M19 5l-3 3M8 16l-3 3',
  ],
  inv_misc_armorkit_17: [25, 'M8 3c1 2 7 2 8 0l5 4-3 4v10H6V11L3 7zM10 12h4M10 16h4'],
  trade_tailoring: [325, 'M6 3h12M6 21h12M8 3v18M16 3v18M8 8l8 2M8 12l8 2M8 16l8 2'],
  inv_misc_head_dragon_01: [
    0,
    'M4 5c4 0 5 2 8 2s4-2 8-2c0 4-2 5-2 8l-3 3v4l-3 2-3-2v-4l-3-3c0-3-2-4-2-8zM9 11l2 1M15 11l-2 1',
  ],
  inv_misc_food_15: [
    10,
    'M3 11h18M5 11v6a4 4 0 0 0 4 4h6a4 4 0 0 0 4-4v-6M9 7c0-2 2-2 2-4M14 7c0-2 2-2 2-4',
  ],
  spell_holy_sealofsacrifice: [355, 'M9 3h6v6h6v6h-6v6H9v-6H3V9h6z'],
  trade_fishing: [200, 'M3 12c4-7 11-7 14-2l4-4v12l-4-4c-3 5-10 5-14-2zM8 11v1'],
};

/**
 * Builds the picture as SVG text from the icon's hue and path, or returns null for a name that
 * isn't in the table, so callers have to bring their own fallback.
 */
export function gameIconDrawing(name: string): string | null {
  // Checks own keys only, since a name such as constructor would otherwise find something
  // inherited from Object and break the destructuring below.
  if (!Object.hasOwn(ICONS, name)) return null;
  const [hue, path] = ICONS[name]!;
  // The paths are drawn within 0 to 24, and the view runs from -6 to 30, which leaves a margin of
  // 6 on each side. One hue gives the dark ground, the light stroke and the faint fill, so an icon
  // needs just a single colour number.
  return `<svg xmlns="http://www.w3.org/2000/svg" viewBox="-6 -6 36 36"><rect x="-6" y="-6" width="36" height="36" fill="hsl(${hue} 34% 24%)"/><path d="${path}" fill="hsl(${hue} 70% 80%)" fill-opacity=".16" stroke="hsl(${hue} 70% 82%)" stroke-width="2" stroke-linecap="round" stroke-linejoin="round"/></svg>`;
}
