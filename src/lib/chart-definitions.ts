import { type Domain, roundedDomain } from './chart-scales';

export const chartTheme = {
  foreground: 'var(--foreground)',
  muted: 'var(--muted-foreground)',
  grid: 'var(--border)',
  background: 'transparent',
  palette: Array.from({ length: 12 }, (_, i) => `var(--chart-${i + 1})`),
} as const;

export interface ChartSeries<Row> {
  key: string;
  label?: string;
  value: (row: Row) => number | null | undefined;
  /** A line unless told otherwise. */
  kind?: 'bar' | 'line' | 'area';
  /** The value axis that it is measured on, "y" by default. */
  axis?: string;
  color?: string | ((row: Row) => string);
  /** Of a bar, in px. The first bar series of an axis speaks for all of them. */
  maxThickness?: number;
  /** Goes on across rows without a value. */
  connectNulls?: boolean;
  step?: boolean;
  points?: boolean;
  dashed?: boolean;
}

interface ChartAxisSettings {
  /** Without it, the axis may begin above zero. */
  zero?: boolean;
  domain?: Domain;
  hidden?: boolean;
  label?: string;
  format?: (value: number) => string;
}

export interface CartesianChartOptions<Row> {
  data: readonly Row[];
  x: (row: Row) => string | number;
  series: readonly ChartSeries<Row>[];
  axes?: Readonly<Record<string, ChartAxisSettings>>;
  /** The x values are seconds on one scale; otherwise each row is a category of its own. */
  continuous?: boolean;
  horizontal?: boolean;
  stacked?: boolean;
  xFormat?: (x: string | number) => string;
  tooltipHeading?: (row: Row) => string;
  tooltipValue?: (value: number, series: string) => string;
  animated?: boolean;
}

/** What one series says about one row. */
export interface Observation<Row> {
  key: string;
  row: Row;
  index: number;
  position: number;
  value: number | null;
  series: string;
  label: string;
  color: string;
}

/** An observation that can be drawn and inspected. */
export type ChartPoint<Row> = Observation<Row> & { value: number };

export interface ChartAxis {
  side: 'left' | 'right' | 'bottom';
  grid?: boolean;
  label?: string;
  format: (value: number) => string;
}

export type ChartScale = { axis?: ChartAxis } & (
  | { type: 'linear'; domain: Domain }
  | { type: 'band' | 'point'; count: number }
);

export interface BarMark<Row> {
  type: 'bar';
  scale: string;
  /** The observations of each series. */
  groups: Observation<Row>[][];
  stacked: boolean;
  maxThickness: number;
}

export interface LineMark<Row> {
  type: 'line' | 'area';
  scale: string;
  series: string;
  observations: Observation<Row>[];
  step: boolean;
  points: boolean;
  dashed: boolean;
}

export interface ChartDefinition<Row> {
  horizontal: boolean;
  /** "x" and "y" are always there; a chart that stands upright has further ones for its values. */
  scales: Record<string, ChartScale>;
  marks: (BarMark<Row> | LineMark<Row>)[];
  animated: boolean;
  tooltip(points: readonly ChartPoint<Row>[]): {
    title: string;
    rows: { label: string; value: string; color: string }[];
  };
}

const MAX_THICKNESS = 32;
const NOTHING: ChartScale = { type: 'linear', domain: [0, 1] };

const localText = (value: number) => value.toLocaleString();

function observe<Row>(
  series: ChartSeries<Row>,
  place: number,
  { data, x, continuous }: CartesianChartOptions<Row>,
) {
  const {
    key,
    label = key,
    color = chartTheme.palette[place % chartTheme.palette.length]!,
  } = series;
  const seen = new Map<string | number, number>();
  return data.map((row, index): Observation<Row> => {
    const at = x(row);
    const earlier = seen.get(at) ?? 0;
    seen.set(at, earlier + 1);
    const value = series.value(row);
    return {
      key: `${key}:${typeof at}:${at}:${earlier}`,
      row,
      index,
      position: continuous ? Number(at) : index,
      value: Number.isFinite(value) ? (value as number) : null,
      series: key,
      label,
      color: typeof color === 'function' ? color(row) : color,
    };
  });
}

/** The lowest and the highest of many numbers, which would be too many arguments. */
function extent(
  values: Iterable<number>,
  lowest = Number.POSITIVE_INFINITY,
  highest = Number.NEGATIVE_INFINITY,
): Domain {
  for (const value of values) {
    if (value < lowest) lowest = value;
    if (value > highest) highest = value;
  }
  return [lowest, highest];
}

/** What the bars of each row come to, those above and those below zero. */
function* stackEnds<Row>(bars: Observation<Row>[][]) {
  for (const { index } of bars[0] ?? []) {
    let above = 0;
    let below = 0;
    for (const group of bars) {
      const value = group[index]?.value ?? 0;
      if (value > 0) above += value;
      else below += value;
    }
    yield above;
    yield below;
  }
}

function valueDomain<Row>(
  observations: Observation<Row>[][],
  stacks: Observation<Row>[][],
  zero: boolean,
): Domain {
  const values = observations.flat().flatMap(({ value }) => value ?? []);
  let [lowest, highest] = extent(values, zero ? 0 : undefined, 0);
  [lowest, highest] = extent(stackEnds(stacks), lowest, highest);
  if (lowest === Number.POSITIVE_INFINITY) lowest = 0;
  if (lowest === highest) highest = lowest + Math.max(1, Math.abs(lowest) * 0.05);
  return roundedDomain([lowest, highest]);
}

/** What a chart of these rows is made of, for the renderer to draw in any size. */
export function cartesianChartDefinition<Row>(
  options: CartesianChartOptions<Row>,
): ChartDefinition<Row> {
  const { data, x, series, axes = {}, continuous, horizontal = false, stacked = false } = options;
  const { xFormat = String, tooltipValue, animated = false } = options;
  const heading = options.tooltipHeading ?? ((row: Row) => xFormat(x(row)));
  const observed = series.map((entry, place) => ({
    ...entry,
    axis: entry.axis ?? 'y',
    observations: observe(entry, place, options),
  }));

  const category: ChartScale = {
    ...(continuous
      ? {
          type: 'linear',
          domain: data.length > 0 ? extent(data.map((row) => Number(x(row)))) : [0, 1],
        }
      : { type: series.some(({ kind }) => kind === 'bar') ? 'band' : 'point', count: data.length }),
    axis: {
      side: horizontal ? 'left' : 'bottom',
      format: (at) => {
        if (continuous) return xFormat(at);
        const row = data[at];
        return row === undefined ? '' : xFormat(x(row));
      },
    },
  };
  const scales: Record<string, ChartScale> = { x: NOTHING, y: NOTHING };
  const bars: BarMark<Row>[] = [];
  const lines: LineMark<Row>[] = [];

  for (const [place, axis] of [...new Set(observed.map((entry) => entry.axis))].entries()) {
    const own = observed.filter((entry) => entry.axis === axis);
    const ownBars = own.filter(({ kind }) => kind === 'bar');
    const groups = ownBars.map(({ observations }) => observations);
    const { zero = true, domain, hidden, label, format = localText } = axes[axis] ?? {};
    const scale = horizontal ? 'x' : axis;
    scales[scale] = {
      type: 'linear',
      domain:
        domain ??
        valueDomain(
          own.map(({ observations }) => observations),
          stacked ? groups : [],
          zero,
        ),
      axis: hidden
        ? undefined
        : {
            side: horizontal ? 'bottom' : place === 0 ? 'left' : 'right',
            grid: place === 0,
            label,
            format,
          },
    };
    if (groups.length > 0) {
      const maxThickness = ownBars[0]?.maxThickness ?? MAX_THICKNESS;
      bars.push({ type: 'bar', scale, groups, stacked, maxThickness });
    }
  }
  scales[horizontal ? 'y' : 'x'] = category;

  for (const { key, kind, axis, observations, connectNulls, step, points, dashed } of observed) {
    if (kind === 'bar') continue;
    lines.push({
      type: kind === 'area' ? 'area' : 'line',
      scale: horizontal ? 'x' : axis,
      series: key,
      observations: connectNulls
        ? observations.filter(({ value }) => value !== null)
        : observations,
      step: step === true && kind !== 'area',
      points: points ?? false,
      dashed: dashed === true && kind !== 'area',
    });
  }

  return {
    horizontal,
    scales,
    marks: [...bars, ...lines],
    animated,
    tooltip: (points) => ({
      title: points[0] ? heading(points[0].row) : '',
      rows: points.map(({ value, series: key, label, color }) => ({
        label,
        value: tooltipValue?.(value, key) ?? localText(value),
        color,
      })),
    }),
  };
}
