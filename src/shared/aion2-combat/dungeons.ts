export interface Dungeon {
  name: string;
  kind: 'party' | 'raid';
  difficulty: 'easy' | 'normal' | 'hard' | null;
  level: number;
  /** Template codes, as the game's data writes them. */
  bosses: readonly string[];
}

/** A dungeon as lists name it. */
export interface DungeonRef {
  dungeonId: number;
  name: string;
  difficulty: string | null;
}

type Row = [
  id: number,
  name: string,
  kind: Dungeon['kind'],
  difficulty: Dungeon['difficulty'],
  level: number,
  bosses: string[],
];

const ROWS: Row[] = [
  [600_001, 'Krao Cave', 'party', 'normal', 45, ['2300104', '2300108', '2300171']],
  [600_002, 'Krao Cave', 'party', 'easy', 22, ['2310104', '2310108', '2310171']],
  [600_004, 'Krao Cave', 'party', null, 70, ['2320104', '2320108', '2320171']],
  [600_011, 'Urugugu Canyon', 'party', 'easy', 30, ['2310206', '2310207', '2310218']],
  [600_012, 'Urugugu Canyon', 'party', 'normal', 54, ['2300206', '2300207', '2300218']],
  [600_013, 'Urugugu Canyon', 'party', null, 72, ['2320206', '2320207', '2320218']],
  [600_021, 'Fire Temple', 'party', 'easy', 37, ['2310311', '2310312', '2310371']],
  [600_022, 'Fire Temple', 'party', 'normal', 63, ['2300311', '2300312', '2300371']],
  [600_023, 'Fire Temple', 'party', null, 74, ['2320311', '2320312', '2320371']],
  [600_031, 'Draupnir', 'party', 'easy', 45, ['2310401', '2310403', '2310471']],
  [600_033, 'Draupnir', 'party', null, 70, ['2320401', '2320403', '2320471']],
  [600_053, 'Deus Research Base', 'party', 'hard', 56, ['2320601', '2320615', '2320616']],
  [600_055, 'Deus Research Base', 'party', 'hard', 60, ['2340601', '2340615', '2340616']],
  [600_058, 'Deus Research Base', 'party', 'hard', 64, ['2343601', '2343615', '2343616']],
  [600_063, 'Shattered Arkanis', 'party', 'hard', 56, ['2330707', '2330708', '2330709']],
  [600_065, 'Shattered Arkanis', 'party', 'hard', 60, ['2350707', '2350708', '2350709']],
  [600_068, 'Shattered Arkanis', 'party', 'hard', 64, ['2353707', '2353708', '2353709']],
  [600_071, 'Vakron Sky Island', 'party', 'easy', 54, ['2310810', '2310811', '2310812']],
  [600_072, 'Vakron Sky Island', 'party', 'normal', 54, ['2300810', '2300811', '2300812']],
  [600_073, 'Vakron Sky Island', 'party', null, 72, ['2320810', '2320811', '2320812']],
  [600_082, 'Abyssal Forge: Ludra', 'raid', 'normal', 75, ['2301014']],
  [600_091, 'Ferocious Horn Den', 'party', 'easy', 63, ['2310908', '2310909', '2310910']],
  [600_092, 'Ferocious Horn Den', 'party', 'normal', 63, ['2300908', '2300909', '2300910']],
  [600_093, 'Ferocious Horn Den', 'party', null, 74, ['2320908', '2320909', '2320910']],
  [610_052, 'Deus Research Base', 'party', 'hard', 68, ['2346601', '2346615', '2346616']],
  [610_062, 'Shattered Arkanis', 'party', 'hard', 68, ['2356707', '2356708', '2356709']],
];

/** By ascending id. */
export const aion2DungeonCatalog: ReadonlyMap<number, Dungeon> = new Map(
  ROWS.map(([id, name, kind, difficulty, level, bosses]) => [
    id,
    { name, kind, difficulty, level, bosses },
  ]),
);

export const dungeonByBoss: ReadonlyMap<string, number> = new Map(
  [...aion2DungeonCatalog].flatMap(([id, { bosses }]) => bosses.map((code) => [code, id] as const)),
);

export function difficultyLabel({
  difficulty,
  level,
}: Pick<Dungeon, 'difficulty'> & { level?: number | null }): string | null {
  if (difficulty) return difficulty[0]!.toUpperCase() + difficulty.slice(1);
  return level ? `Lv ${level}` : null;
}

export function dungeonById(dungeonId: number | null | undefined): DungeonRef | null {
  if (dungeonId == null) return null;
  const dungeon = aion2DungeonCatalog.get(dungeonId);
  return dungeon ? { dungeonId, name: dungeon.name, difficulty: difficultyLabel(dungeon) } : null;
}

/** The dungeon in which a boss is met. */
export function bossDungeon(templateCode: number | string | null | undefined): DungeonRef | null {
  return templateCode == null ? null : dungeonById(dungeonByBoss.get(String(templateCode)));
}

export function bossDungeonLabel({ name, difficulty }: DungeonRef) {
  return difficulty ? `${name} · ${difficulty}` : name;
}
