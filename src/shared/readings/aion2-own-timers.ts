import { skillCooldownIdentity } from '@/shared/aion2-combat/skill-cooldowns';
import { cleanList, isMoment, isRecord, isWholeBetween } from '../value-rules';

export const MAX_EFFECTS = 256;
export const MAX_COOLDOWNS = 128;
const MAX_CODE = 4_294_967_295;
const MAX_INSTANCE = 2_147_483_647;
/** 400 days. */
const MAX_LENGTH_MS = 34_560_000_000;
const MAX_COOLDOWN_MS = 3_600_000;
const MAX_CHARGES = 20;

/** The overlay's timer windows. */
export const TIMER_GROUPS = ['buffs', 'debuffs', 'cooldowns'] as const;

export type TimerGroup = (typeof TIMER_GROUPS)[number];

/** A buff or debuff on the player's character. Times are epoch milliseconds. */
export interface OwnEffect {
  /** The game's id of this application of the effect. */
  instance: number;
  code: number;
  /** Null, as is `lengthMs`, for an effect without a known end. */
  endsAt: number | null;
  lengthMs: number | null;
  /** Applied by the player. */
  self: boolean;
}

export interface OwnCooldown {
  code: number;
  readyAt: number;
  lengthMs: number;
  charges: number | null;
  updatedAt: number;
}

export interface OwnTimers {
  classId: string | null;
  effects: OwnEffect[];
  cooldowns: OwnCooldown[];
  updatedAt: number;
}

export function ownEffect(input: unknown): OwnEffect | null {
  if (!isRecord(input)) return null;
  const { instance, code, endsAt, lengthMs, self } = input;
  if (!isWholeBetween(instance, 0, MAX_INSTANCE) || !isWholeBetween(code, 1, MAX_CODE)) return null;
  if (typeof self !== 'boolean') return null;
  if (endsAt === null && lengthMs === null) return { instance, code, endsAt, lengthMs, self };
  if (!isMoment(endsAt) || !isWholeBetween(lengthMs, 0, MAX_LENGTH_MS)) return null;
  return { instance, code, endsAt, lengthMs, self };
}

export function ownCooldown(input: unknown): OwnCooldown | null {
  if (!isRecord(input)) return null;
  const { code, readyAt, lengthMs, charges, updatedAt } = input;
  if (!isWholeBetween(code, 1, MAX_CODE) || !isMoment(readyAt) || !isMoment(updatedAt)) return null;
  if (!isWholeBetween(lengthMs, 1, MAX_COOLDOWN_MS)) return null;
  if (charges !== null && !isWholeBetween(charges, 0, MAX_CHARGES)) return null;
  return { code, readyAt, lengthMs, charges, updatedAt };
}

export function ownTimers(input: unknown): OwnTimers | null {
  if (!isRecord(input) || !isMoment(input.updatedAt)) return null;
  const { classId, updatedAt } = input;
  const effects = cleanList(input.effects, MAX_EFFECTS, ownEffect);
  const cooldowns = cleanList(input.cooldowns, MAX_COOLDOWNS, ownCooldown);
  if (!effects || !cooldowns) return null;
  const knownClass = typeof classId === 'string' && /^[a-z]{3,16}$/.test(classId);
  return { classId: knownClass ? classId : null, effects, cooldowns, updatedAt };
}

/** What a timer window draws for all effects of one code. */
export interface EffectTimer extends Omit<OwnEffect, 'instance'> {
  stacks: number;
}

/** Timers without an end come last. */
function byEnd(one: number | null, other: number | null) {
  if (one === other) return 0;
  if (one === null) return 1;
  return other === null ? -1 : one - other;
}

/** One timer for each effect code that still runs, with the latest end of its effects. */
export function effectTimers(effects: readonly OwnEffect[], now: number): EffectTimer[] {
  const timers = new Map<number, EffectTimer>();
  for (const { code, endsAt, lengthMs, self } of effects) {
    if (endsAt !== null && endsAt <= now) continue;
    const timer = timers.get(code);
    if (!timer) {
      timers.set(code, { code, endsAt, lengthMs, self, stacks: 1 });
      continue;
    }
    timer.stacks += 1;
    timer.self ||= self;
    if (byEnd(endsAt, timer.endsAt) > 0) Object.assign(timer, { endsAt, lengthMs });
  }
  return [...timers.values()].sort(
    (one, other) => byEnd(one.endsAt, other.endsAt) || one.code - other.code,
  );
}

export interface CooldownGroup extends Pick<OwnCooldown, 'readyAt' | 'lengthMs' | 'charges'> {
  groupCode: number;
  /** The skill that stands for the group. */
  skillCode: number;
}

/** One cooldown for each group of skills that share it, as it was reported last. */
export function cooldownGroups(cooldowns: readonly OwnCooldown[]): CooldownGroup[] {
  const groups = new Map<number, CooldownGroup & Pick<OwnCooldown, 'updatedAt'>>();
  for (const { code, readyAt, lengthMs, charges, updatedAt } of cooldowns) {
    const { groupCode, skillCode } = skillCooldownIdentity(code);
    const held = groups.get(groupCode);
    if (held && held.updatedAt > updatedAt) continue;
    groups.set(groupCode, {
      groupCode,
      // The variant that was cast tells more than the skill that the group is named after.
      skillCode: held && skillCode === groupCode ? held.skillCode : skillCode,
      readyAt,
      lengthMs,
      charges,
      updatedAt,
    });
  }
  return [...groups.values()]
    .map(({ updatedAt: _, ...group }) => group)
    .sort((one, other) => one.readyAt - other.readyAt || one.groupCode - other.groupCode);
}

export function cooldownTimers(cooldowns: readonly OwnCooldown[], now: number): CooldownGroup[] {
  return cooldownGroups(cooldowns).filter(({ readyAt }) => readyAt > now);
}

/** Whether a timer window has something that changes from second to second. */
export function countingDown(timers: OwnTimers | null, now: number): boolean {
  if (!timers) return false;
  return (
    timers.effects.some(({ endsAt }) => endsAt !== null && endsAt > now) ||
    timers.cooldowns.some(({ readyAt }) => readyAt > now)
  );
}
