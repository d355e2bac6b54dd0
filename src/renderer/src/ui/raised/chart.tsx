import type { ReactNode } from 'react';
import {
  type CartesianChartOptions,
  type ChartPoint,
  cartesianChartDefinition,
} from '@/lib/chart-definitions';
import { cn } from '@/lib/utils';
import { localeNumber } from '../locale';
import type { PlotArea } from './chart-layout';
import { ChartRenderer } from './chart-renderer';

const LEGEND_HEIGHT = 28;

export type ChartConfig = Readonly<Record<string, { label?: ReactNode; color?: string }>>;

export interface ChartPlotArea extends PlotArea {
  /** Where an x value lies, in px from the chart's left side. */
  xPosition: (x: number) => number;
}

export interface CartesianChartProps<Row>
  extends Omit<CartesianChartOptions<Row>, 'tooltipHeading' | 'tooltipValue'> {
  /** What each series is called, and its colour. */
  config: ChartConfig;
  /** With the legend. */
  height: number;
  legend?: boolean;
  valueFormat?: (value: number, series: string) => ReactNode;
  tooltipTitle?: (row: Row) => ReactNode;
  tooltipDetails?: (row: Row) => ReactNode;
  onSelect?: (row: Row) => void;
  /** Called after every drawing. */
  onPlotArea?: (area: ChartPlotArea) => void;
  ariaLabel?: string;
  className?: string;
}

function plainText(content: ReactNode) {
  return typeof content === 'string' || typeof content === 'number' ? String(content) : null;
}

function Swatch({ color }: { color?: string }) {
  return <span className="size-2 shrink-0 rounded-xs" style={{ backgroundColor: color }} />;
}

export function ChartLegend({ config }: { config: ChartConfig }) {
  return (
    <ul className="mb-2 flex min-h-5 flex-wrap items-center gap-x-4 gap-y-1 text-muted-foreground text-xs">
      {Object.entries(config).map(([key, { label, color }]) => (
        <li key={key} className="flex items-center gap-1.5">
          <Swatch color={color} />
          {label ?? key}
        </li>
      ))}
    </ul>
  );
}

export function ChartTooltipContent({
  title,
  children,
}: {
  title?: ReactNode;
  children?: ReactNode;
}) {
  return (
    <div className="grid min-w-32 gap-1.5 rounded-lg border border-input bg-background px-2.5 py-1.5 text-foreground text-xs shadow-panel">
      {title !== undefined && title !== null && title !== '' && (
        <div className="font-medium">{title}</div>
      )}
      {children}
    </div>
  );
}

/** Bars, lines and areas over the same rows, with the figures of the row that is pointed at. */
export function CartesianChart<Row>({
  config,
  height,
  legend = false,
  valueFormat = localeNumber,
  tooltipTitle,
  tooltipDetails,
  onSelect,
  onPlotArea,
  ariaLabel,
  className,
  ...options
}: CartesianChartProps<Row>) {
  const titleOf = (row: Row) => tooltipTitle?.(row) ?? String(options.x(row));
  const definition = cartesianChartDefinition<Row>({
    ...options,
    series: options.series.map((entry) => ({
      ...entry,
      label: entry.label ?? plainText(config[entry.key]?.label) ?? undefined,
      color: entry.color ?? config[entry.key]?.color,
    })),
    tooltipHeading: (row) => plainText(titleOf(row)) ?? String(options.x(row)),
    tooltipValue: (value, key) => plainText(valueFormat(value, key)) ?? localeNumber(value),
  });

  const tooltip = ([first, ...others]: readonly ChartPoint<Row>[]) =>
    first && (
      <ChartTooltipContent title={titleOf(first.row)}>
        {[first, ...others].map(({ key, series, label, color, value }) => (
          <div key={key} className="flex items-center gap-1.5">
            <Swatch color={color} />
            <span className="mr-auto pr-3 text-muted-foreground">
              {config[series]?.label ?? label}
            </span>
            <span className="font-medium font-mono tabular-nums">{valueFormat(value, series)}</span>
          </div>
        ))}
        {tooltipDetails?.(first.row)}
      </ChartTooltipContent>
    );

  return (
    <div data-slot="chart" className={cn('w-full min-w-0 text-xs', className)}>
      {legend && <ChartLegend config={config} />}
      <ChartRenderer<Row>
        definition={definition}
        height={legend ? height - LEGEND_HEIGHT : height}
        label={ariaLabel}
        tooltip={tooltip}
        onSelect={onSelect && (({ row }) => onSelect(row))}
        onScene={onPlotArea && (({ area, along }) => onPlotArea({ ...area, xPosition: along }))}
      />
    </div>
  );
}
