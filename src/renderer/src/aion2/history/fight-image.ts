import type { CombatCatalog } from '@/shared/fights/aion2-combat-catalog';
import type { FightSelection, MeterFight } from '@/shared/fights/aion2-fight-entries';
import { targetLabel } from '../meter/combat-labels';

/** Tells whose image something is about. */
export function imageEncounter({ sourceKey, scope, startedAt }: FightSelection): string {
  return [sourceKey, scope, startedAt ?? ''].join(':');
}

function twoDigits(value: number) {
  return String(value).padStart(2, '0');
}

function localMinute(time: number) {
  const date = new Date(time);
  return [
    date.getFullYear(),
    twoDigits(date.getMonth() + 1),
    twoDigits(date.getDate()),
    `${twoDigits(date.getHours())}${twoDigits(date.getMinutes())}`,
  ].join('-');
}

/** What an image of the fight is called, without its ending. */
export function fightImageName(
  { targetCode, startedAt }: Pick<MeterFight, 'targetCode' | 'startedAt'>,
  catalog: CombatCatalog | null,
): string {
  const target = targetLabel(catalog, { templateCode: targetCode }).name;
  return ['aion2', target, ...(startedAt === null ? [] : [localMinute(startedAt)])].join('-');
}

/** The part of an element that its pane and the window show, in whole pixels of the page. */
export function shownArea(element: Element) {
  const box = element.getBoundingClientRect();
  const pane = element.closest('section')?.getBoundingClientRect() ?? box;
  const left = Math.max(0, box.left, pane.left);
  const top = Math.max(0, box.top, pane.top);
  const right = Math.min(window.innerWidth, box.right, pane.right);
  const bottom = Math.min(window.innerHeight, box.bottom, pane.bottom);
  return {
    x: Math.floor(left),
    y: Math.floor(top),
    width: Math.max(1, Math.ceil(right - left)),
    height: Math.max(1, Math.ceil(bottom - top)),
  };
}

/** Settles when what was drawn last is on screen. */
export function drawn(): Promise<void> {
  return new Promise((resolve) => {
    requestAnimationFrame(() => requestAnimationFrame(() => resolve()));
  });
}
