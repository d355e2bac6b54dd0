interface PvpWorld {
  /** The game's map id. */
  id: number;
  name: string;
  kind: 'abyss' | 'arena' | 'battlefield';
}

/** The maps on which players fight one another. */
export const PVP_WORLDS: readonly PvpWorld[] = [
  { id: 20, name: 'Chaotic Lower Reshanta', kind: 'abyss' },
  { id: 22, name: 'Chaotic Middle Reshanta', kind: 'abyss' },
  { id: 23, name: 'Chaotic Upper Reshanta', kind: 'abyss' },
  { id: 60, name: 'Fire Temple Arena', kind: 'arena' },
  { id: 61, name: 'Impetusium Arena', kind: 'arena' },
  { id: 62, name: 'Odyle Shard Cradle', kind: 'battlefield' },
  { id: 63, name: 'Stormslumber Snowfield', kind: 'battlefield' },
  { id: 64, name: 'Sandstorm Temple', kind: 'battlefield' },
];

export function pvpWorld(mapId: number | null | undefined): PvpWorld | null {
  return PVP_WORLDS.find((world) => world.id === mapId) ?? null;
}
