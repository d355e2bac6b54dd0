/** This much of a name must stay readable, in characters. */
const NAME_LETTERS = 7;
const ROOM_SLACK = 0.5;

interface Room {
  room: number;
  needed: number;
}

/** A part that gives way when names need its room. */
interface Part {
  space: number;
  shown: boolean;
}

const width = (element: Element) => element.getBoundingClientRect().width;

/** How much larger an element is drawn than it is laid out. */
export function zoomOf(element: HTMLElement) {
  const drawn = width(element);
  const laidOut = element.offsetWidth;
  return drawn > 0 && laidOut > 0 ? drawn / laidOut : 1;
}

function columnGap(element: Element | null | undefined) {
  return (element && Number.parseFloat(getComputedStyle(element).columnGap)) || 0;
}

let surface: CanvasRenderingContext2D | null | undefined;

function ellipsisWidth(element: Element) {
  surface ??= document.createElement('canvas').getContext('2d');
  if (!surface) return 0;
  surface.font = getComputedStyle(element).font;
  return surface.measureText('…').width;
}

function neededWidth(name: HTMLElement, scale: number) {
  const text = name.firstChild;
  if (!text?.textContent) return 0;
  const letters = [...text.textContent];
  const range = document.createRange();
  range.selectNodeContents(text);
  const whole = range.getBoundingClientRect().width / scale;
  if (letters.length <= NAME_LETTERS) return whole;
  range.setEnd(text, letters.slice(0, NAME_LETTERS).join('').length);
  const start = range.getBoundingClientRect().width / scale;
  return Math.min(start + ellipsisWidth(name), whole);
}

/** How wide a name could be, and how wide it must be. */
export function nameRoom(name: HTMLElement, scale: number): Room {
  const needed = neededWidth(name, scale);
  const own = width(name) / scale;
  const parent = name.parentElement;
  if (!parent) return { room: own, needed };
  const taken = [...parent.children].map((child) => width(child) / scale).filter(Boolean);
  const gaps = Math.max(taken.length - 1, 0) * columnGap(parent);
  const free = parent.clientWidth - taken.reduce((sum, part) => sum + part, 0) - gaps;
  return { room: own + Math.max(free, 0), needed };
}

/** Which parts every row has room for; the total gives way first. */
export function rowPartsFit(rows: readonly Room[], total: Part, score: Part) {
  function fits(...kept: Part[]) {
    const freed = [total, score]
      .filter(({ shown }) => shown)
      .reduce((space, part) => space + part.space, 0);
    const used = kept.reduce((space, part) => space + part.space, 0);
    return rows.every(({ room, needed }) => room + freed - used + ROOM_SLACK >= needed);
  }
  if (fits(total, score)) return { total: true, score: true };
  return { total: false, score: fits(score) };
}

/** Parts that are hidden can't be measured: they keep the space that they last had. */
const spaces = new WeakMap<HTMLElement, { total: number; score: number }>();

/** What hiding the parts frees in the row where they take the most: less would bring them back. */
function mostSpace(list: HTMLElement, parts: string, scale: number) {
  const rows = new Map<Element | null, number>();
  for (const part of list.querySelectorAll(parts)) {
    const { parentElement: row } = part;
    rows.set(row, (rows.get(row) ?? 0) + width(part) / scale + columnGap(row));
  }
  return Math.max(0, ...rows.values());
}

function fitRows(list: HTMLElement) {
  const scale = zoomOf(list);
  const space = spaces.get(list) ?? { total: 0, score: 0 };
  spaces.set(list, space);
  const totalShown = list.dataset.total !== 'aside';
  const scoreShown = list.dataset.score !== 'aside';

  if (totalShown) space.total = mostSpace(list, '[data-row-total]', scale);
  if (scoreShown) space.score = mostSpace(list, '[data-row-score]', scale);

  const names = [...list.querySelectorAll<HTMLElement>('[data-row-name]')];
  const fit = rowPartsFit(
    names.map((name) => nameRoom(name, scale)),
    { space: space.total, shown: totalShown },
    { space: space.score, shown: scoreShown },
  );
  list.dataset.total = fit.total ? 'fits' : 'aside';
  list.dataset.score = fit.score ? 'fits' : 'aside';
}

/** Hides what a list has no room for, so that its names stay readable. */
export function followRowRoom(list: HTMLElement | null): () => void {
  if (!list) return () => {};
  const followed = list;
  let frame = 0;
  // Fitting changes sizes, which must not happen while they are being reported.
  function fitSoon() {
    cancelAnimationFrame(frame);
    frame = requestAnimationFrame(() => fitRows(followed));
  }
  const sizes = new ResizeObserver(fitSoon);
  const contents = new MutationObserver(fitSoon);
  let watched = new Set<Element>();

  function watchRows() {
    const names = [...followed.querySelectorAll('[data-row-name]')];
    // A new order alone changes no sizes.
    if (names.length === watched.size && names.every((name) => watched.has(name))) return;
    watched = new Set(names);
    sizes.disconnect();
    contents.disconnect();
    sizes.observe(followed);
    for (const name of names) {
      sizes.observe(name);
      if (!name.parentElement) continue;
      sizes.observe(name.parentElement);
      contents.observe(name.parentElement, {
        childList: true,
        characterData: true,
        subtree: true,
      });
    }
  }

  const rows = new MutationObserver(watchRows);
  rows.observe(followed, { childList: true });
  watchRows();
  fitRows(followed);
  return () => {
    cancelAnimationFrame(frame);
    for (const observer of [sizes, contents, rows]) observer.disconnect();
  };
}
