import type { CombatDetail } from '@/shared/fights/aion2-combat-detail';
import { HOUR_MS, MINUTE_MS } from '../clock';

export interface FieldBoss {
  faction: 'elyos' | 'asmodians';
  name: string;
  level: number;
  respawnMinutes: number;
  worldMapId: number;
}

export interface FieldBossKill {
  bossCode: number;
  /** Milliseconds from the start of the fight; null when no health reading showed the death. */
  diedAtOffsetMs: number | null;
}

type Row = [code: number, worldMapId: number, name: string, level: number, respawnMinutes: number];

const ROWS: Record<FieldBoss['faction'], Row[]> = {
  elyos: [
    [2100050, 101003, 'Kernon of the West', 45, 30],
    [2100003, 101001, 'Neikel of the East', 45, 30],
    [2100040, 101002, 'Rotten Kutar', 45, 30],
    [2100141, 101007, 'Blooming Korin', 45, 60],
    [2100079, 101006, 'Bodyguard Teegant', 45, 90],
    [2100076, 101004, 'Kusan the Mad Gladiator', 45, 120],
    [2100077, 101005, 'Ritualist Garshim', 45, 120],
    [2100988, 101017, 'Scholar Aulla', 45, 120],
    [2100991, 101019, 'Chaser Taulo', 45, 120],
    [2100989, 101018, 'Forest Warrior Aullamu', 45, 120],
    [2100617, 101011, 'Black Tentacle Lawa', 45, 120],
    [2100708, 101013, 'Centurion Demiros', 45, 120],
    [2100877, 101016, "Sentinel K'nash", 45, 120],
    [2100178, 101009, 'Bloodfang Pnyn', 45, 180],
    [2100177, 101008, 'Furious Saursus', 45, 180],
    [2100582, 101010, 'Heretic Layla', 45, 180],
    [2100876, 101015, 'Harvest Manager Moshav', 45, 180],
    [2101016, 101020, 'Researcher Setram', 45, 360],
    [2100718, 101014, 'Divine Ansas', 45, 360],
    [2100661, 101012, 'Phantasm Kasia', 45, 360],
    [2101120, 101022, 'Silent Dartan', 48, 360],
    [2101122, 101023, 'Soul Ruler Kashapa', 48, 360],
    [2101131, 101024, 'High Commander Lagta', 48, 660],
    [2101074, 101021, 'Eternal Gartua', 51, 660],
  ],
  asmodians: [
    [2400017, 111001, 'Melted Danar', 45, 30],
    [2400074, 111002, 'Black Warrior Aed', 45, 30],
    [2400140, 111003, 'Faithful Rajit', 45, 30],
    [2400141, 111004, 'Berserker Vargor', 45, 60],
    [2400223, 111006, 'Blood Warrior Lannar', 45, 90],
    [2400212, 111005, 'Predator Garsan', 45, 120],
    [2400274, 111007, 'Deceiver Trid', 45, 120],
    [2400335, 111008, 'Blue Wave Kelpina', 45, 120],
    [2400353, 111009, 'High Overseer Nutah', 45, 120],
    [2400358, 111010, 'Advisor Resana', 45, 180],
    [2400419, 111011, 'Special Operations Leader Linx', 45, 180],
    [2400474, 111014, 'Addicted Hardirun', 45, 180],
    [2400607, 111017, 'Veteran Shujakan', 45, 180],
    [2400424, 111012, 'Desecrator Newbold', 45, 240],
    [2400425, 111013, 'Specter Archon Axios', 45, 240],
    [2400504, 111015, 'Executioner Barthien', 45, 240],
    [2400608, 111018, 'Visionary Karuka', 45, 240],
    [2400593, 111016, 'Drakan Battalion Weapon Guruta', 45, 360],
    [2400659, 111019, 'Dark Shadow Vishwada', 45, 360],
    [2400709, 111020, 'Sharp Shylak', 45, 360],
    [2400855, 111024, 'Silent Dartan', 48, 360],
    [2400854, 111023, 'Soul Ruler Kashapa', 48, 360],
    [2400853, 111022, 'High Commander Lagta', 48, 660],
    [2400800, 111021, 'Immortal Gartua', 51, 660],
  ],
};

/** The open-world bosses by their template code. Some names occur in both factions. */
export const aion2FieldBosses: ReadonlyMap<number, FieldBoss> = new Map(
  (['elyos', 'asmodians'] as const).flatMap((faction) =>
    ROWS[faction].map(([code, worldMapId, name, level, respawnMinutes]) => [
      code,
      { faction, name, level, respawnMinutes, worldMapId },
    ]),
  ),
);

export const aion2FieldBossCodesByWorldMapId: ReadonlyMap<number, number> = new Map(
  [...aion2FieldBosses].map(([code, boss]) => [boss.worldMapId, code]),
);

/** A reading of the field-boss map counts for two hours after it was seen. */
export const aion2FieldBossMapReadingAgeMs = 2 * HOUR_MS;

/** Two reports of one boss that lie closer together than this are about the same kill. */
export function aion2FieldBossSameKillMs(boss: FieldBoss) {
  return Math.min(10, boss.respawnMinutes / 2) * MINUTE_MS;
}

export function aion2FieldBossRespawnAt(boss: FieldBoss, killedAt: number) {
  return killedAt + boss.respawnMinutes * MINUTE_MS;
}

/** The field bosses that died in a fight, each once. */
export function aion2FieldBossKills(
  detail: Pick<CombatDetail, 'targets'> | null | undefined,
): FieldBossKill[] {
  const kills = new Map<number, FieldBossKill>();
  for (const { templateCode: bossCode, hpLast, hp } of detail?.targets ?? []) {
    if (bossCode === null || hpLast !== 0 || kills.has(bossCode)) continue;
    if (!aion2FieldBosses.has(bossCode)) continue;
    const death = hp.find(([, remaining]) => remaining === 0);
    kills.set(bossCode, { bossCode, diedAtOffsetMs: death ? death[0] : null });
  }
  return [...kills.values()];
}
