import type { CSSProperties, Ref } from 'react';
import type { CombatCatalog } from '@/shared/fights/aion2-combat-catalog';
import type { TimerGroup } from '@/shared/readings/aion2-own-timers';
import { cn } from '../../ui/cn';
import type { CombatLabel } from '../meter/combat-labels';
import type { BuffTimerPreferences } from './buff-timer-preferences';
import {
  GROUP_TONE,
  liveTiles,
  type ShownTimers,
  TIMER_GROUP_LABELS,
  TIMER_GROUP_SWITCH,
} from './shown-timers';
import type { TimerLayout, TimerStack } from './timer-layout';
import { sampleSlots } from './timer-samples';
import { TimerTile } from './timer-tile';

/** Marks the part of a stack that one group is drawn in. */
export const TIMER_GROUP_MARK = 'data-timer-group';

interface TimerStackViewProps {
  stack: TimerStack;
  styles: TimerLayout['styles'];
  shown: ShownTimers;
  now: number;
  catalog: CombatCatalog | null;
  preferences: BuffTimerPreferences;
  arranging: boolean;
  /** What to show in place of live timers while the player arranges them. */
  samples: Readonly<Record<TimerGroup, readonly CombatLabel[]>>;
  onGroupEnter: (group: TimerGroup) => void;
  ref: Ref<HTMLDivElement>;
}

export function TimerStackView({
  stack,
  styles,
  shown,
  now,
  catalog,
  preferences,
  arranging,
  samples,
  onGroupEnter,
  ref,
}: TimerStackViewProps) {
  function tilesOf(group: TimerGroup) {
    const { iconSize: size } = styles[group];
    if (!arranging) return liveTiles(group, shown, now, catalog, size);
    return sampleSlots(samples[group], now).map((label, code) => ({
      code,
      label,
      until: null,
      lengthMs: null,
      tone: GROUP_TONE[group],
      now,
      size,
      sample: true,
    }));
  }

  return (
    <div
      ref={ref}
      className={cn(
        'flex min-h-0 w-max max-w-full items-start gap-1.5 overflow-hidden',
        stack.axis === 'column' && 'flex-col',
      )}
    >
      {stack.groups.map((group) => {
        const tiles = preferences[TIMER_GROUP_SWITCH[group]] ? tilesOf(group) : [];
        if (tiles.length === 0) return null;
        const { flow, iconSize } = styles[group];
        const gap: CSSProperties = { gap: Math.max(Math.round(iconSize / 9), 2) };
        return (
          <section
            key={group}
            {...{ [TIMER_GROUP_MARK]: group }}
            aria-label={TIMER_GROUP_LABELS[group]}
            className={cn(
              'max-w-full',
              arranging &&
                'rounded-sm bg-black/25 outline-1 outline-white/60 outline-dashed -outline-offset-1',
            )}
            onPointerEnter={() => onGroupEnter(group)}
          >
            {arranging && (
              <p className="px-1 py-0.5 font-semibold text-2xs text-white [text-shadow:0_0_2px_#000,0_1px_2px_#000]">
                {TIMER_GROUP_LABELS[group]}
              </p>
            )}
            <ul
              className={cn('flex flex-wrap', flow === 'column' && 'max-h-(--stack-room) flex-col')}
              style={gap}
            >
              {tiles.map(({ code, ...tile }) => (
                <li key={code}>
                  <TimerTile {...tile} />
                </li>
              ))}
            </ul>
          </section>
        );
      })}
    </div>
  );
}
