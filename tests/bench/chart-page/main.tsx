import { flushSync } from 'react-dom';
import { createRoot } from 'react-dom/client';
import '../../kit-page/app-style.css';
import { FightChart, fightSeconds } from '../../support/fight-chart';

const fight = fightSeconds({ durationMs: 600_000, players: 7 });
const place = document.getElementById('root')!;
let root = createRoot(place);

Object.assign(window, {
  /** Draws the chart from nothing and tells how long that took, in milliseconds. */
  draw() {
    root.unmount();
    root = createRoot(place);
    const started = performance.now();
    flushSync(() => root.render(<FightChart {...fight} />));
    place.getBoundingClientRect();
    return performance.now() - started;
  },
});
