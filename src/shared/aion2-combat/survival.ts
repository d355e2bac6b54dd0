import { isCount, isCountOrNull, isRecord } from '@/shared/value-rules';
import { isEntityKey } from './keys';
import { COMBAT_DETAIL_LIMITS } from './limits';

/** A hit this long before a death no longer explains it. */
const LAST_HIT_MS = 5000;

export interface DamageTaken {
  damage: number;
  hits: number;
}

export interface DeathLastHit {
  atMs: number;
  amount: number;
  skillCode: number;
  source: { key: string; kind: 'npc' | 'player' | 'unknown'; templateCode: number | null };
}

export interface DeathRecord {
  /** Milliseconds from the start of the fight. */
  atMs: number;
  reviveAtMs: number | null;
  lastHit?: DeathLastHit;
}

export function damageTaken(value: unknown): DamageTaken | null {
  if (!isRecord(value)) return null;
  const { damage, hits } = value;
  if (!isCount(damage) || !isCount(hits) || damage > 0 !== hits > 0) return null;
  return { damage, hits };
}

export function deathLastHit(value: unknown, diedAtMs: number): DeathLastHit | undefined {
  if (!isRecord(value) || !isRecord(value.source)) return undefined;
  const { atMs, amount, skillCode } = value;
  const { key, kind, templateCode } = value.source;
  if (!isCount(atMs) || atMs > diedAtMs || diedAtMs - atMs > LAST_HIT_MS) return undefined;
  if (!isCount(amount) || amount === 0 || !isCount(skillCode)) return undefined;
  if (!isEntityKey(key) || !isCountOrNull(templateCode)) return undefined;
  if (kind !== 'npc' && kind !== 'player' && kind !== 'unknown') return undefined;
  return { atMs, amount, skillCode, source: { key, kind, templateCode } };
}

/** A player's deaths in order: nobody dies again before the revival. */
export function deaths(value: unknown): DeathRecord[] | null {
  if (!Array.isArray(value) || value.length > COMBAT_DETAIL_LIMITS.deathsPerActor) return null;
  const kept: DeathRecord[] = [];
  let aliveFrom: number | null = 0;
  for (const entry of value) {
    if (!isRecord(entry)) return null;
    const { atMs, reviveAtMs } = entry;
    if (!isCount(atMs) || aliveFrom === null || atMs < aliveFrom) return null;
    if (!isCountOrNull(reviveAtMs) || (reviveAtMs !== null && reviveAtMs < atMs)) return null;
    const death: DeathRecord = { atMs, reviveAtMs };
    const lastHit = deathLastHit(entry.lastHit, atMs);
    if (lastHit) death.lastHit = lastHit;
    kept.push(death);
    aliveFrom = reviveAtMs;
  }
  return kept;
}
