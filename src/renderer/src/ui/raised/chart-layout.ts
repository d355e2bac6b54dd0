/*
 * Turns a chart definition and a size into pixel positions for the plot, its axes and its rows.
 * `placeChart` has to go in order: the value labels and names are measured first, because their
 * widths set the margins; the margins give the plot area, and the area gives the scales that place
 * ticks and marks. Text is measured on one canvas context, kept for the whole module.
 */
import type { ChartAxis, ChartDefinition, ChartScale } from '@/lib/chart-definitions';
import { clockStep, type Domain, linearScale, roundStep, ticks } from '@/lib/chart-scales';

export interface PlotArea {
  x: number;
  y: number;
  width: number;
  height: number;
}

export interface PlacedAxis extends Pick<ChartAxis, 'side' | 'label' | 'grid'> {
  id: string;
  ticks: { at: number; lines: string[] }[];
}

/** A definition laid out in a size; everything in px. */
export interface ChartScene<Row> {
  definition: ChartDefinition<Row>;
  area: PlotArea;
  axes: PlacedAxis[];
  /** The middle of a row's place along the categories. */
  along: (position: number) => number;
  /** How much of it belongs to the row; nothing where the scale is continuous. */
  step: number;
  /**
   * One function per value scale, by the scale's id, from a value to its px.
   */
  across: Record<string, (value: number) => number>;
}

export const TICK_SIZE = 11;
const LINE_HEIGHT = 14;
const TITLE_HEIGHT = 18;
/**
 * The share of a step that is left free at the ends of the categories.
 */
const PADDING = 0.25;
const VALUE_TICKS = 4;
const TICK_SPACING = 60;
const LABEL_GAP = 16;
/** Names stand below their own bars, so they may come closer. */
const NAME_GAP = 8;
/** A cut name still says something. */
const SHORTEST_NAME = 44;
const EDGE = 8;
/** What the names beside a lying chart may take. */
const MOST_OF_WIDTH = 0.4;

/**
 * Undefined until first needed; null once the browser has refused a context, so it isn't asked
 * again.
 */
let context: CanvasRenderingContext2D | null | undefined;

function textWidth(text: string) {
  if (context === undefined) {
    context = document.createElement('canvas').getContext('2d');
    // The font is read once; a later change of the page's font isn't picked up.
    if (context) context.font = `${TICK_SIZE}px ${getComputedStyle(document.body).fontFamily}`;
  }
  // Without a canvas each character counts as 0.6 × 11 = 6.6 px.
  return context?.measureText(text).width ?? text.length * TICK_SIZE * 0.6;
}

function widest(texts: string[]) {
  return texts.reduce((width, text) => Math.max(width, textWidth(text)), 0);
}

function cut(text: string, room: number) {
  if (textWidth(text) <= room) return text;
  // Spreading splits by code point, so a surrogate pair isn't cut in half.
  const letters = [...text];
  // One letter stays even where it doesn't fit.
  while (letters.length > 1 && textWidth(`${letters.join('').trimEnd()}…`) > room) letters.pop();
  return `${letters.join('').trimEnd()}…`;
}

/** A label in up to two lines. */
function wrap(text: string, room: number) {
  if (textWidth(text) <= room) return [text];
  const words = text.split(' ');
  // The first word takes the first line even if it is too wide; `cut` shortens it afterwards. The
  // loop ends at the latest with all words, since the whole text is known not to fit.
  let fitting = 1;
  while (textWidth(words.slice(0, fitting + 1).join(' ')) <= room) fitting += 1;
  return [words.slice(0, fitting), words.slice(fitting)]
    .filter((line) => line.length > 0)
    .map((line) => cut(line.join(' '), room));
}

function categoryScale(scale: ChartScale, from: number, length: number) {
  if (scale.type === 'linear') {
    return { along: linearScale(scale.domain, from, from + length), step: 0 };
  }
  const { type, count } = scale;
  // A single row takes the whole length and stands in its middle.
  if (count < 2) return { along: () => from + length / 2, step: length };
  // Four bands in 425 px: 425 / 4.25 gives a step of 100, with the first middle at 62.5 and the
  // last at 362.5. Five points in 450 px: 450 / 4.5 gives 100 too, from 25 to 425.
  const step = length / (type === 'band' ? count + PADDING : count - 1 + 2 * PADDING);
  const first = type === 'band' ? (1 + PADDING) / 2 : PADDING;
  return { along: (position: number) => from + step * (first + position), step };
}

function categoryTicks(
  scale: ChartScale,
  { along, step }: Pick<ChartScene<unknown>, 'along' | 'step'>,
  length: number,
  /** For labels that stand one below the other. */
  room: number | null,
) {
  if (!scale.axis) return [];
  const { format } = scale.axis;
  if (scale.type === 'linear') {
    const [first, last] = scale.domain;
    const labels = room === null ? widest([format(first), format(last)]) : 0;
    // Labels 50 px wide need 66 px with their gap, so 660 px hold at most ten.
    const most = length / Math.max(TICK_SPACING, labels + LABEL_GAP);
    // A domain of one value has no span to divide, so it gets a single tick.
    const at = first === last ? [first] : ticks(scale.domain, clockStep(last - first, most));
    return at.map((value) => ({ at: along(value), lines: [format(value)] }));
  }
  const labels = Array.from({ length: scale.count }, (_, index) => format(index));
  const gap = room === null && scale.type === 'band' ? NAME_GAP : LABEL_GAP;
  const least = room === null ? Math.min(widest(labels), SHORTEST_NAME) : 0;
  // Names up to 70 px wide count as 44 here. With a gap of 8 and a step of 20, 52 / 20 rounds up
  // to 3: every third name is shown, wrapped or cut to 3 × 20 - 8 = 52 px.
  const every = Math.ceil((least + gap) / step);
  return labels.flatMap((label, index) => {
    if (index % every !== 0) return [];
    const lines = room === null ? wrap(label, every * step - gap) : [cut(label, room)];
    return { at: along(index), lines };
  });
}

/** Round values, as many as their labels can tell apart. */
function valueTicks(domain: Domain, axis: ChartAxis | undefined) {
  for (let count = VALUE_TICKS; ; count -= 1) {
    const at = ticks(domain, roundStep(domain[1] - domain[0], count));
    const texts = axis ? at.map(axis.format) : [];
    // If 0, 0.5 and 1 are shown without decimals, two labels are the same, so fewer ticks are
    // tried. One tick is accepted as it is, which ends the loop; without an axis there are no
    // texts, and the first try stands.
    if (count === 1 || new Set(texts).size === texts.length) return { at, texts };
  }
}

/** Lays a chart out so that the labels of its axes have the room they need. */
export function placeChart<Row>(
  definition: ChartDefinition<Row>,
  width: number,
  height: number,
): ChartScene<Row> {
  const { horizontal, scales } = definition;
  const { [horizontal ? 'y' : 'x']: category, ...others } = scales;
  const values = Object.entries(others).flatMap(([id, scale]) => {
    if (scale.type !== 'linear') return [];
    const { axis, domain } = scale;
    return { id, axis, domain, ...valueTicks(domain, axis) };
  });
  const titled = values.some(({ axis }) => axis?.label);
  const labelsAt = (side: ChartAxis['side']) =>
    widest(values.flatMap(({ axis, texts }) => (axis?.side === side ? texts : [])));

  const room = horizontal ? width * MOST_OF_WIDTH : null;
  // A first pass just to measure the names, before the plot's height is known. A step equal to the
  // gap gives 16 / 16 = 1, so no name is skipped, and the positions aren't used.
  const names = horizontal
    ? categoryTicks(category!, { along: Number, step: LABEL_GAP }, height, width * MOST_OF_WIDTH)
    : [];
  const left = EDGE + (horizontal ? widest(names.flatMap(({ lines }) => lines)) : labelsAt('left'));
  // Value labels below a lying chart are centred on their ticks, so the last may reach half its
  // width past the plot.
  const right = EDGE + (horizontal ? labelsAt('bottom') / 2 : labelsAt('right'));
  const top = EDGE + (titled && !horizontal ? TITLE_HEIGHT : 0);
  const bottom = EDGE + LINE_HEIGHT + (titled && horizontal ? TITLE_HEIGHT : 0);
  const area = {
    x: left,
    y: top,
    width: Math.max(1, width - left - right),
    height: Math.max(1, height - top - bottom),
  };

  const [from, length] = horizontal ? [area.y, area.height] : [area.x, area.width];
  const placed = categoryScale(category!, from, length);
  const categories = categoryTicks(category!, placed, length, room);
  // Wrapped names take a second line from the plot. This must come before the value scales read
  // the height; the categories run along the width and stay valid.
  if (!horizontal && categories.some(({ lines }) => lines.length > 1)) area.height -= LINE_HEIGHT;

  // Pixels count downwards, so in an upright chart the values start at the bottom edge.
  const [start, end] = horizontal ? [area.x, area.x + area.width] : [area.y + area.height, area.y];
  const across = Object.fromEntries(
    values.map(({ id, domain }) => [id, linearScale(domain, start, end)]),
  );
  // A scale without an axis still places its marks through `across`, but draws no ticks.
  const valueAxes = values.flatMap(({ id, axis, at, texts }) => {
    if (!axis) return [];
    const { side, label, grid } = axis;
    return {
      id,
      side,
      label,
      grid,
      ticks: at.map((value, i) => ({ at: across[id]!(value), lines: [texts[i]!] })),
    };
  });
  const side = horizontal ? 'left' : 'bottom';
  return {
    definition,
    area,
    ...placed,
    across,
    axes: [...valueAxes, { id: 'categories', side, ticks: categories }],
  };
}
