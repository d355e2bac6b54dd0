import { HealingWindow } from '../meter/healing-window';
import { LocalWidget } from './local-widget';

export function HealingWindowApp() {
  return (
    <LocalWidget>
      <HealingWindow />
    </LocalWidget>
  );
}
