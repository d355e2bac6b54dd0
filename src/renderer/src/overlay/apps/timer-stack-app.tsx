import type { TimerGroup } from '@/shared/readings/aion2-own-timers';
import { TimerStackWindow } from '../../timers/timer-stack-window';
import { LocalWidget } from './local-widget';

export function TimerStackApp({ host }: { host: TimerGroup }) {
  return (
    <LocalWidget>
      <TimerStackWindow host={host} />
    </LocalWidget>
  );
}
