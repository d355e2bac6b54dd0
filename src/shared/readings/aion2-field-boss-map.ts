import { aion2FieldBossCodesByWorldMapId } from '@/shared/aion2-combat/field-bosses';
import { boolean, every, made, maybe, named, number, only, or, record, whole } from '../readers';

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

const timestamp = whole(1, Number.MAX_SAFE_INTEGER);
const anyNumber = only((value) => typeof value === 'number');
const shownBoss = record({ worldMapId: or(number, 0), up: boolean, timeMs: anyNumber });

const worldMap = record({
  serverId: whole(0, 65_535),
  seenAt: made(number, (seenAt, at) => timestamp(Math.floor(seenAt), at)),
  bosses: every(shownBoss, MAX_BOSSES),
});

export function fieldBossMapReading(input: unknown): FieldBossMapReading | null {
  const reading = maybe(named('field boss map', worldMap))(input);
  const bosses: FieldBossReading[] = [];
  for (const { worldMapId, up, timeMs: respawnAt } of reading?.bosses ?? []) {
    const bossCode = aion2FieldBossCodesByWorldMapId.get(worldMapId);
    // The world map also shows bosses that don't roam, and some without a time.
    const isKnown = bossCode !== undefined && respawnAt > 0 && Number.isSafeInteger(respawnAt);
    if (isKnown) bosses.push({ bossCode, up, respawnAt });
  }
  return reading && bosses.length > 0 ? { ...reading, bosses } : null;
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
