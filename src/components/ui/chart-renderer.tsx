import {
  type KeyboardEvent,
  type MouseEvent,
  memo,
  type ReactNode,
  useEffect,
  useEffectEvent,
  useLayoutEffect,
  useMemo,
  useRef,
  useState,
  useSyncExternalStore,
} from 'react';
import { type ChartDefinition, type ChartPoint, chartTheme } from '@/lib/chart-definitions';
import { cn } from '@/lib/utils';
import { type ChartScene, type PlacedAxis, placeChart, TICK_SIZE } from './chart-layout';
import { bars, linePaths } from './chart-shapes';

interface Focus {
  position: number;
  /** Whoever moves by keys may not see the tooltip. */
  byKey: boolean;
}

/** The rows under the pointer change with every frame, so they aren't state of the chart itself. */
function createFocus() {
  let focus: Focus | null = null;
  const listeners = new Set<() => void>();
  return {
    current: () => focus,
    move(next: Focus | null) {
      if (next?.position === focus?.position && next?.byKey === focus?.byKey) return;
      focus = next;
      for (const listener of listeners) listener();
    },
    subscribe(listener: () => void) {
      listeners.add(listener);
      return () => void listeners.delete(listener);
    },
  };
}

interface PointGroup<Row> {
  position: number;
  points: ChartPoint<Row>[];
}

/** What can be inspected together, from first to last. */
function groupPoints<Row>({ marks }: ChartDefinition<Row>): PointGroup<Row>[] {
  const groups = new Map<number, ChartPoint<Row>[]>();
  for (const mark of marks) {
    for (const observation of mark.type === 'bar' ? mark.groups.flat() : mark.observations) {
      if (observation.value === null) continue;
      const points = groups.get(observation.position);
      if (points) points.push(observation as ChartPoint<Row>);
      else groups.set(observation.position, [observation as ChartPoint<Row>]);
    }
  }
  return [...groups]
    .map(([position, points]) => ({ position, points }))
    .sort((one, other) => one.position - other.position);
}

function Axis({ axis, area }: { axis: PlacedAxis; area: ChartScene<unknown>['area'] }) {
  const { side, ticks, label, grid } = axis;
  const right = area.x + area.width;
  const bottom = area.y + area.height;
  const anchor = { left: 'end', right: 'start', bottom: 'middle' }[side];
  const edge = side === 'left' ? area.x - 8 : right + 8;
  const upright = side !== 'bottom';
  return (
    <g fill={chartTheme.muted} fontSize={TICK_SIZE} textAnchor={anchor}>
      {grid &&
        ticks.map(({ at }) => (
          <path
            key={at}
            d={upright ? `M${area.x} ${at}H${right}` : `M${at} ${area.y}V${bottom}`}
            stroke={chartTheme.grid}
          />
        ))}
      {ticks.map(({ at, lines }) =>
        lines.map((line, i) => (
          <text
            key={`${at} ${i}`}
            x={upright ? edge : at}
            y={upright ? at : bottom + 16 + i * 14}
            dy={upright ? '0.35em' : undefined}
          >
            {line}
          </text>
        )),
      )}
      {label && (
        <text
          x={side === 'left' ? 0 : side === 'right' ? '100%' : right}
          y={upright ? TICK_SIZE : bottom + 34}
          textAnchor={side === 'left' ? 'start' : 'end'}
        >
          {label}
        </text>
      )}
    </g>
  );
}

const Drawing = memo(function Drawing({
  scene,
  animated,
}: {
  scene: ChartScene<unknown>;
  animated: boolean;
}) {
  const { definition, area, axes, across } = scene;
  const { horizontal, marks } = definition;
  const turns = animated ? 'transition-[d] duration-200' : undefined;
  return (
    <svg aria-hidden="true" className="absolute inset-0 size-full overflow-visible">
      {axes.map((axis) => (
        <Axis key={axis.id} axis={axis} area={area} />
      ))}
      {marks.map((mark) => {
        const base = across[mark.scale]!(0);
        return (
          <g
            key={`${mark.type} ${mark.type === 'bar' ? mark.scale : mark.series}`}
            style={{ transformOrigin: horizontal ? `${base}px 0` : `0 ${base}px` }}
            className={cn(
              definition.animated && 'transition-[scale] duration-200',
              definition.animated && (horizontal ? 'starting:scale-x-0' : 'starting:scale-y-0'),
            )}
          >
            {mark.type === 'bar' ? (
              bars(mark, scene).map(({ observation: { key, color }, path }) => (
                <path key={key} d={path} fill={color} className={turns} />
              ))
            ) : (
              <Line mark={mark} scene={scene} className={turns} />
            )}
          </g>
        );
      })}
    </svg>
  );
});
