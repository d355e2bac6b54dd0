import { aion2FieldBossCodesByWorldMapId } from '@/shared/aion2-combat/field-bosses';
import { cleanList, isRecord, isWholeBetween } from '../value-rules';

const MAX_BOSSES = 200;

export interface FieldBossReading {
  bossCode: number;
  up: boolean;
  respawnAt: number;
}

/** What the game's world map shows of the field bosses. Times are epoch milliseconds. */
export interface FieldBossMapReading {
  serverId: number;
  seenAt: number;
  bosses: FieldBossReading[];
}

/** Every reading of one server during one run of the capture, put together. */
export interface OwnFieldBossMap {
  serverId: number;
  playSessionId: string;
  bosses: (FieldBossReading & { seenAt: number })[];
}

function isTimestamp(value: unknown): value is number {
  return isWholeBetween(value, 1, Number.MAX_SAFE_INTEGER);
}

export function fieldBossMapReading(input: unknown): FieldBossMapReading | null {
  if (!isRecord(input) || !isWholeBetween(input.serverId, 0, 65_535)) return null;
  const seenAt = typeof input.seenAt === 'number' ? Math.floor(input.seenAt) : null;
  if (!isTimestamp(seenAt)) return null;
  const entries = cleanList(input.bosses, MAX_BOSSES, (entry) => {
    if (!isRecord(entry)) return null;
    const { worldMapId, up, timeMs } = entry;
    return typeof up === 'boolean' && typeof timeMs === 'number'
      ? { worldMapId, up, timeMs }
      : null;
  });
  const bosses: FieldBossReading[] = [];
  for (const { worldMapId, up, timeMs: respawnAt } of entries ?? []) {
    const bossCode = aion2FieldBossCodesByWorldMapId.get(worldMapId as number);
    // The world map also shows bosses that don't roam, and some without a time.
    if (bossCode !== undefined && isTimestamp(respawnAt)) bosses.push({ bossCode, up, respawnAt });
  }
  return bosses.length > 0 ? { serverId: input.serverId, seenAt, bosses } : null;
}

export function ownFieldBossMapWith(
  map: OwnFieldBossMap | null,
  { serverId, seenAt, bosses }: FieldBossMapReading,
  playSessionId: string,
): OwnFieldBossMap {
  const same = map?.serverId === serverId && map.playSessionId === playSessionId;
  const known = new Map(same ? map.bosses.map((boss) => [boss.bossCode, boss]) : []);
  for (const boss of bosses) {
    const held = known.get(boss.bossCode);
    // What was seen in the future was seen before the clock was set back.
    const isNews = !held || held.seenAt <= seenAt || held.seenAt > Date.now();
    if (isNews) known.set(boss.bossCode, { ...boss, seenAt });
  }
  return { serverId, playSessionId, bosses: [...known.values()] };
}
