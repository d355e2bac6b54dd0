import { type Aion2ScheduleRegion, aion2ScheduleRegion } from '@/shared/aion2-schedules/regions';

export type ToolKind =
  | 'map'
  | 'database'
  | 'crafting'
  | 'builder'
  | 'planner'
  | 'meter'
  | 'ranking'
  | 'talents'
  | 'reservations';

/** A page of the web app that can be opened over the game. */
export interface OverlayTool {
  /** Differs from those of the other tools of its game. */
  id: string;
  kind: ToolKind;
  label: string;
  path: string;
}

export interface ToolGame {
  slug: string;
  title: string;
  /** What a running game may be called. */
  names: readonly string[];
  tools: readonly OverlayTool[];
}

export const AION2_MAP_PATH = '/tools/aion-2/map';
/** Before the schedule region that the map opens at. */
export const AION2_MAP_REGION = `${AION2_MAP_PATH}?region=`;

export const OVERLAY_TOOL_GAMES: readonly ToolGame[] = [
  {
    slug: 'aion-2',
    title: 'Aion 2',
    names: ['Aion 2', 'AION2', 'Aion2'],
    tools: [
      { id: 'map', kind: 'map', label: 'Map', path: AION2_MAP_PATH },
      {
        id: 'items',
        kind: 'database',
        label: 'Item database',
        path: '/tools/aion-2/database/item',
      },
      { id: 'crafting', kind: 'crafting', label: 'Crafting', path: '/tools/aion-2/crafting' },
      {
        id: 'skills',
        kind: 'builder',
        label: 'Skill builder',
        path: '/tools/aion-2/skill-builder',
      },
      { id: 'armory', kind: 'database', label: 'Armory', path: '/tools/aion-2/armory' },
      {
        id: 'character-builder',
        kind: 'builder',
        label: 'Character builder',
        path: '/tools/aion-2/character-builder',
      },
      { id: 'daevanion', kind: 'planner', label: 'Daevanion', path: '/tools/aion-2/daevanion' },
      { id: 'dps', kind: 'meter', label: 'DPS meter', path: '/tools/aion-2/dps-meter' },
    ],
  },
  {
    slug: 'throne-and-liberty',
    title: 'Throne and Liberty',
    names: ['Throne and Liberty', 'TL'],
    tools: [
      {
        id: 'items',
        kind: 'database',
        label: 'Item database',
        path: '/tools/throne-and-liberty/database/item',
      },
      {
        id: 'wargames',
        kind: 'ranking',
        label: 'Wargames',
        path: '/tools/throne-and-liberty/wargames',
      },
    ],
  },
  {
    slug: 'wow-forever',
    title: 'WoW Forever',
    names: ['WoW Forever', 'World of Warcraft Forever'],
    tools: [
      {
        id: 'items',
        kind: 'database',
        label: 'Item database',
        path: '/tools/wow-forever/database/item',
      },
      { id: 'talents', kind: 'talents', label: 'Talents', path: '/tools/wow-forever/talents' },
    ],
  },
  {
    slug: 'wow-classic',
    title: 'WoW Classic',
    names: ['WoW Classic', 'World of Warcraft Classic'],
    tools: [
      {
        id: 'reservations',
        kind: 'reservations',
        label: 'Reservations',
        path: '/tools/wow-classic/reservations',
      },
    ],
  },
];

const nameKey = (name: string) => name.toLowerCase().replace(/[^a-z0-9]/g, '');

export function toolGameNamed(name: string | null | undefined): ToolGame | null {
  if (!name) return null;
  const key = nameKey(name);
  return OVERLAY_TOOL_GAMES.find(({ names }) => names.some((own) => nameKey(own) === key)) ?? null;
}

export function toolGameBySlug(slug: string | null | undefined): ToolGame | null {
  return OVERLAY_TOOL_GAMES.find((game) => game.slug === slug) ?? null;
}

export function toolByPath(path: string): OverlayTool | null {
  const atRegion =
    path.startsWith(AION2_MAP_REGION) && aion2ScheduleRegion(path.slice(AION2_MAP_REGION.length));
  const plain = atRegion ? AION2_MAP_PATH : path;
  return (
    OVERLAY_TOOL_GAMES.flatMap(({ tools }) => tools).find((tool) => tool.path === plain) ?? null
  );
}

export function aion2MapToolPath(region: Aion2ScheduleRegion): string {
  return AION2_MAP_REGION + region;
}
