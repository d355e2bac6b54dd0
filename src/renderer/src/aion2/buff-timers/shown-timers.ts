import type { CombatCatalog } from '@/shared/fights/aion2-combat-catalog';
import {
  type CooldownGroup,
  cooldownTimers,
  type EffectTimer,
  effectTimers,
  type OwnTimers,
  type TimerGroup,
} from '@/shared/readings/aion2-own-timers';
import { type CombatLabel, effectLabel, skillLabel } from '../meter/combat-labels';
import type { BuffTimerPreferences } from './buff-timer-preferences';

export const TIMER_GROUP_LABELS: Record<TimerGroup, string> = {
  buffs: 'Buffs',
  debuffs: 'Debuffs',
  cooldowns: 'Cooldowns',
};

/** The preference that shows or hides each group. */
export const TIMER_GROUP_SWITCH = {
  buffs: 'showBuffs',
  debuffs: 'showDebuffs',
  cooldowns: 'showCooldowns',
} as const satisfies Record<TimerGroup, keyof BuffTimerPreferences>;

export type TimerTone = 'buff' | 'debuff' | 'cooldown';

export const GROUP_TONE: Record<TimerGroup, TimerTone> = {
  buffs: 'buff',
  debuffs: 'debuff',
  cooldowns: 'cooldown',
};

export interface ShownTimers {
  buffs: readonly EffectTimer[];
  debuffs: readonly EffectTimer[];
  cooldowns: readonly CooldownGroup[];
}

/** One icon, with what counts down on it. */
export interface TimerTileContent {
  label: CombatLabel;
  /** When it ends or is ready, in epoch milliseconds; null for what has no end. */
  until: number | null;
  lengthMs: number | null;
  stacks?: number;
  /** Null for what has none. */
  charges?: number | null;
  tone: TimerTone;
  /** The time at which it is drawn; from there on it counts down by itself. */
  now: number;
  /** The edge of the icon, in pixels. */
  size: number;
  /** Only shows what a timer looks like. */
  sample?: boolean;
}

/** What the player wants to see of the effects and cooldowns that run at this time. */
export function shownTimers(
  timers: OwnTimers | null,
  now: number,
  catalog: CombatCatalog | null,
  preferences: BuffTimerPreferences,
): ShownTimers {
  const buffs: EffectTimer[] = [];
  const debuffs: EffectTimer[] = [];
  if (!timers) return { buffs, debuffs, cooldowns: [] };
  const { hiddenEffects, hiddenCooldowns, showEndless, showCooldowns } = preferences;

  for (const effect of effectTimers(timers.effects, now)) {
    if (hiddenEffects.includes(effect.code)) continue;
    const { icon, debuff, passive } = effectLabel(catalog, effect.code);
    // The game's inner workings are effects too; only those for the player's eyes have an icon.
    if (catalog && !icon) continue;
    if (!showEndless && (effect.endsAt === null || passive)) continue;
    const group = debuff ? 'debuffs' : 'buffs';
    if (preferences[TIMER_GROUP_SWITCH[group]]) (debuff ? debuffs : buffs).push(effect);
  }
  const cooldowns = showCooldowns
    ? cooldownTimers(timers.cooldowns, now).filter(
        ({ groupCode }) => !hiddenCooldowns.includes(groupCode),
      )
    : [];
  return { buffs, debuffs, cooldowns };
}

/** The icons of one group, each with a code that tells it from the others. */
export function liveTiles(
  group: TimerGroup,
  shown: ShownTimers,
  now: number,
  catalog: CombatCatalog | null,
  size: number,
): (TimerTileContent & { code: number })[] {
  const look = { tone: GROUP_TONE[group], now, size };
  if (group === 'cooldowns')
    return shown.cooldowns.map(({ groupCode, skillCode, readyAt, lengthMs, charges }) => ({
      ...look,
      code: groupCode,
      label: skillLabel(catalog, skillCode),
      until: readyAt,
      lengthMs,
      charges,
    }));
  return shown[group].map(({ code, endsAt, lengthMs, stacks }) => ({
    ...look,
    code,
    label: effectLabel(catalog, code),
    until: endsAt,
    lengthMs,
    stacks,
  }));
}
