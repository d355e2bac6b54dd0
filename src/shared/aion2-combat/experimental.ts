import { isCount, isCountOrNull, isRecord } from '@/shared/value-rules';
import { isEntityKey } from './keys';

export const EXPERIMENTAL_COMBAT_LIMITS = { entities: 256, events: 2048 } as const;

const ENTITY_KINDS = ['own', 'party', 'player', 'npc', 'unknown'] as const;

export interface ExperimentalEntity {
  key: string;
  kind: (typeof ENTITY_KINDS)[number];
  templateCode: number | null;
}

interface EventBase {
  /** Milliseconds from the start of the fight. */
  atMs: number;
  /** The entity to which it happened. */
  recipient: string;
}

export interface AmountEvent extends EventBase {
  kind: 'amount';
  source: string;
  amount: number;
  skillCode: number;
  packetKind: 'direct' | 'periodic';
  rawFlags: number;
}

export interface EffectEvent extends EventBase {
  kind: 'effect';
  source: string;
  code: number;
  durationMs: number | null;
}

export interface HealthEvent extends EventBase {
  kind: 'hp';
  remaining: number;
}

export interface DeathEvent extends EventBase {
  kind: 'death';
}

export interface CombatEvent extends EventBase {
  kind: 'combat';
  inCombat: boolean;
}

export type ExperimentalEvent = AmountEvent | EffectEvent | HealthEvent | DeathEvent | CombatEvent;

/** A raw record of what happened between a fight's entities; its figures are not validated yet. */
export interface ExperimentalCombat {
  version: 1;
  metricsEnabled: true;
  metricsValidated: false;
  entities: ExperimentalEntity[];
  events: ExperimentalEvent[];
  truncated: boolean;
}

function entity(value: unknown): ExperimentalEntity | null {
  if (!isRecord(value)) return null;
  const { key, templateCode } = value;
  const kind = value.kind as ExperimentalEntity['kind'];
  if (!isEntityKey(key) || !ENTITY_KINDS.includes(kind) || !isCountOrNull(templateCode)) {
    return null;
  }
  return { key, kind, templateCode };
}

function event(value: unknown, keys: ReadonlySet<unknown>): ExperimentalEvent | null {
  if (!isRecord(value)) return null;
  const { atMs, kind } = value;
  const recipient = value.recipient as string;
  if (!isCount(atMs) || !keys.has(recipient)) return null;
  switch (kind) {
    case 'amount': {
      const { amount, skillCode, packetKind, rawFlags, restorationBit } = value;
      const source = value.source as string;
      if (!keys.has(source) || !isCount(amount) || !isCount(skillCode)) return null;
      if (!isCount(rawFlags) || rawFlags > 255) return null;
      if (packetKind !== 'direct' && packetKind !== 'periodic') return null;
      if (restorationBit != null && typeof restorationBit !== 'boolean') return null;
      return { atMs, recipient, kind, source, amount, skillCode, packetKind, rawFlags };
    }
    case 'effect': {
      const { code, durationMs } = value;
      const source = value.source as string;
      if (!keys.has(source) || !isCount(code) || !isCountOrNull(durationMs)) return null;
      return { atMs, recipient, kind, source, code, durationMs };
    }
    case 'hp': {
      const { remaining } = value;
      return isCount(remaining) ? { atMs, recipient, kind, remaining } : null;
    }
    case 'death':
      return { atMs, recipient, kind };
    case 'combat': {
      const { inCombat } = value;
      return typeof inCombat === 'boolean' ? { atMs, recipient, kind, inCombat } : null;
    }
    default:
      return null;
  }
}

export function experimentalCombat(value: unknown): ExperimentalCombat | null {
  if (!isRecord(value) || value.version !== 1) return null;
  if (value.metricsEnabled !== true || value.metricsValidated !== false) return null;
  const { truncated } = value;
  if (typeof truncated !== 'boolean') return null;
  if (!Array.isArray(value.entities) || !Array.isArray(value.events)) return null;
  if (value.entities.length > EXPERIMENTAL_COMBAT_LIMITS.entities) return null;
  if (value.events.length > EXPERIMENTAL_COMBAT_LIMITS.events) return null;
  const entities: ExperimentalEntity[] = [];
  const keys = new Set<string>();
  for (const entry of value.entities) {
    const next = entity(entry);
    if (!next || keys.has(next.key)) return null;
    keys.add(next.key);
    entities.push(next);
  }
  const events: ExperimentalEvent[] = [];
  let previous = 0;
  for (const entry of value.events) {
    const next = event(entry, keys);
    if (!next || next.atMs < previous) return null;
    events.push(next);
    previous = next.atMs;
  }
  return { version: 1, metricsEnabled: true, metricsValidated: false, entities, events, truncated };
}

/** Whether the stream saw anything that makes a fight, even one without damage messages. */
export function hasCombatActivity(
  detail: { experimental?: ExperimentalCombat } | null | undefined,
) {
  const events = detail?.experimental?.events ?? [];
  return events.some(
    (event) => event.kind === 'effect' || (event.kind === 'amount' && event.amount > 0),
  );
}
