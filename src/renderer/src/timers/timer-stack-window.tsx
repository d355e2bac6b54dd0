import { useLayoutEffect } from 'react';
import type { TimerGroup } from '@/shared/readings/aion2-own-timers';
import { useBuffTimerPreferences } from '../aion2/buff-timers/buff-timer-preferences';
import { EndArrangingOnEscape } from '../aion2/buff-timers/end-arranging';
import { timerStackOf } from '../aion2/buff-timers/timer-layout';
import { publishTimerStackPlace } from '../aion2/buff-timers/timer-stack-places';
import { useGameFeatures, useOverlayStatus } from '../hud/overlay-state';
import { FloatingTimerStack } from './floating-timer-stack';

/** The window of the stack that begins with this group; empty while there is no such stack. */
export function TimerStackWindow({ host }: { host: TimerGroup }) {
  const { enabled, layout } = useBuffTimerPreferences().preferences;
  const { timersArranging, settings } = useOverlayStatus();
  const { damageMeter } = useGameFeatures();
  const stack =
    enabled && damageMeter && settings.mode !== 'off' ? timerStackOf(host, layout) : undefined;

  const shown = stack !== undefined;
  useLayoutEffect(() => {
    // A window that was shut from outside has left its place behind.
    if (!shown) publishTimerStackPlace(host, null);
  }, [host, shown]);

  if (!stack) return null;
  return (
    <>
      <FloatingTimerStack host={host} stack={stack} />
      {timersArranging && <EndArrangingOnEscape />}
    </>
  );
}
