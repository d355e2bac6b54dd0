import { skillCooldownIdentity } from '@/shared/aion2-combat/skill-cooldowns';
import { DAY_MS, HOUR_MS } from '../clock';
import {
  boolean,
  every,
  matching,
  maybe,
  named,
  nullOr,
  type Read,
  record,
  where,
  whole,
  wholeMoment,
} from '../readers';

export const MAX_EFFECTS = 256;
export const MAX_COOLDOWNS = 128;
const MAX_CODE = 4_294_967_295;
const MAX_INSTANCE = 2_147_483_647;
const MAX_LENGTH_MS = 400 * DAY_MS;
const MAX_COOLDOWN_MS = HOUR_MS;
const MAX_CHARGES = 20;

/** The overlay's timer windows. */
export const TIMER_GROUPS = ['buffs', 'debuffs', 'cooldowns'] as const;

export type TimerGroup = (typeof TIMER_GROUPS)[number];

const code = whole(1, MAX_CODE);

/** A buff or debuff on the player's character. Times are epoch milliseconds. */
const effect = where(
  record({
    /** The game's id of this application of the effect. */
    instance: whole(0, MAX_INSTANCE),
    code,
    /** Null, as is `lengthMs`, for an effect without a known end. */
    endsAt: nullOr(wholeMoment),
    lengthMs: nullOr(whole(0, MAX_LENGTH_MS)),
    /** Applied by the player. */
    self: boolean,
  }),
  ({ endsAt, lengthMs }) => (endsAt === null) === (lengthMs === null),
);
export type OwnEffect = Read<typeof effect>;
export const ownEffect = maybe(named('own effect', effect));

const cooldown = record({
  code,
  readyAt: wholeMoment,
  lengthMs: whole(1, MAX_COOLDOWN_MS),
  charges: nullOr(whole(0, MAX_CHARGES)),
  updatedAt: wholeMoment,
});
export type OwnCooldown = Read<typeof cooldown>;
export const ownCooldown = maybe(named('own cooldown', cooldown));

const timers = record({
  classId: maybe(matching(/^[a-z]{3,16}$/)),
  effects: every(effect, MAX_EFFECTS),
  cooldowns: every(cooldown, MAX_COOLDOWNS),
  updatedAt: wholeMoment,
});
export type OwnTimers = Read<typeof timers>;
export const ownTimers = maybe(named('own timers', timers));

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
