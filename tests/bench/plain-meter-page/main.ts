// What the live meter shows, by the plainest code: the same elements, bars, glides and texts.
import '../meter-page/style.css';
import { partyDamage } from '@/shared/fights/aion2-party-meter';
import { recordStatuses } from '../../support/live-meter';
import type { RecordedMeter } from '../meter';

const PUSH_MS = 100;
const MIN_MOVE_PERCENT = 0.15;

const bars = recordStatuses({ from: 30_000, until: 60_000 }).map(
  ({ party }) => new Map(partyDamage(party!).members.map(({ key, bar }) => [key, bar])),
);
const keys = [...bars[0]!.keys()];

/** Pushes come from another process here too. */
function main() {
  self.onmessage = ({ data: pause }) => {
    let next = 0;
    setInterval(() => postMessage(next++), pause);
  };
}

function play({ html, attributes, texts: changes }: RecordedMeter) {
  for (const [name, value] of attributes) document.documentElement.setAttribute(name, value);
  document.body.innerHTML = html;
  const walker = document.createTreeWalker(document.body, NodeFilter.SHOW_TEXT);
  const texts: Text[] = [];
  while (walker.nextNode()) texts.push(walker.currentNode as Text);
  const fills = [...document.querySelectorAll<HTMLElement>('ol .bv-bar-fill')];
  for (const fill of fills) fill.style.transition = 'transform 120ms linear';
  const drawn = fills.map(() => Number.NaN);

  const source = new Blob([`(${main})()`], { type: 'text/javascript' });
  const pushes = new Worker(URL.createObjectURL(source));
  pushes.onmessage = ({ data }: { data: number }) => {
    const lengths = bars[data % bars.length]!;
    requestAnimationFrame(() => {
      for (const [at, fill] of fills.entries()) {
        const length = lengths.get(keys[at]!) ?? 0;
        if (Math.abs(length - drawn[at]!) < MIN_MOVE_PERCENT) continue;
        drawn[at] = length;
        fill.style.transform = `translateX(${length - 100}%)`;
      }
      for (const [at, text] of changes[data % changes.length]!) texts[at]!.data = text;
    });
  };
  pushes.postMessage(PUSH_MS);
}

Object.assign(window, { play });
