/*
 * Draws a chart definition as SVG, with a marker and a tooltip above it, and lets pointer and keys
 * go through its rows. The measured width and the definition give a scene from `placeChart`, which
 * feeds `Drawing` and `Inspection` alike. The inspected position lives in a small store outside
 * React state: pointer and key handlers write it and `Inspection` alone subscribes, so moving
 * about doesn't draw the chart again. Clicks, Enter and Space pass a row on to `onSelect`.
 */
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
} from 'react';
import {
  type ChartDefinition,
  type ChartPoint,
  chartTheme,
  type LineMark,
} from '@/lib/chart-definitions';
import { cn } from '@/lib/utils';
import { externalValue } from '../hooks/external-value';
import { followSize } from '../hooks/follow-size';
import { useStore } from '../hooks/use-store';
import { type ChartScene, type PlacedAxis, placeChart, TICK_SIZE } from './chart-layout';
import { bars, linePaths } from './chart-shapes';

interface Focus {
  position: number;
  /** Whoever moves by keys may not see the tooltip. */
  byKey: boolean;
}

/** The rows under the pointer change with every frame, so they aren't state of the chart itself. */
function createFocus() {
  const { current, set, subscribe } = externalValue<Focus | null>(null);
  return {
    current,
    subscribe,
    move(next: Focus | null) {
      // Each pointer event brings a new object, so the fields are compared; subscribers hear
      // nothing while the pointer stays with the same row.
      const last = current();
      if (next?.position !== last?.position || next?.byKey !== last?.byKey) set(next);
    },
  };
}

interface PointGroup<Row> {
  position: number;
  points: ChartPoint<Row>[];
}

/** What can be inspected together, from first to last. */
function groupPoints<Row>({ marks }: ChartDefinition<Row>): PointGroup<Row>[] {
  // Rows of different marks that share a position end up in one group, so one tooltip covers them
  // all.
  const groups = new Map<number, ChartPoint<Row>[]>();
  for (const mark of marks) {
    for (const observation of mark.type === 'bar' ? mark.groups.flat() : mark.observations) {
      // A gap can't be inspected, and a position with nothing but gaps gets no group.
      if (observation.value === null) continue;
      const points = groups.get(observation.position);
      if (points) points.push(observation as ChartPoint<Row>);
      else groups.set(observation.position, [observation as ChartPoint<Row>]);
    }
  }
  // The map keeps the order in which the marks brought their positions. The arrow keys go by
  // index, so it has to be sorted.
  return [...groups]
    .map(([position, points]) => ({ position, points }))
    .sort((one, other) => one.position - other.position);
}

const ANCHORS = { left: 'end', right: 'start', bottom: 'middle' } as const;

function Axis({ axis, area }: { axis: PlacedAxis; area: ChartScene<unknown>['area'] }) {
  const { side, ticks, label, grid } = axis;
  const right = area.x + area.width;
  const bottom = area.y + area.height;
  // Labels stand 8 px outside the plot, and `ANCHORS` makes them grow away from it.
  const edge = side === 'left' ? area.x - 8 : right + 8;
  const upright = side !== 'bottom';
  // The first line of a bottom label stands 16 px below the plot and a second one at 30. An axis
  // title there stands at 34. These offsets go with the margins that `placeChart` leaves, so
  // change both together.
  return (
    <g fill={chartTheme.muted} fontSize={TICK_SIZE} textAnchor={ANCHORS[side]}>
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

function Line({
  mark,
  scene,
  className,
}: {
  mark: LineMark<unknown>;
  scene: ChartScene<unknown>;
  className?: string;
}) {
  // The first observation's colour serves for the whole line; without observations there is none.
  const color = mark.observations[0]?.color;
  const { line, area, dots } = linePaths(mark, scene);
  // Round caps would add 1 px to both ends of a dash, turning dashes of 4 and gaps of 3 into 6 and
  // 1, so a dashed line gets flat ones.
  return (
    <>
      {area && <path d={area} fill={color} fillOpacity={0.12} className={className} />}
      <path
        d={line}
        fill="none"
        stroke={color}
        strokeWidth={2}
        strokeLinejoin="round"
        strokeLinecap={mark.dashed ? 'butt' : 'round'}
        strokeDasharray={mark.dashed ? '4 3' : undefined}
        className={className}
      />
      {dots && (
        <path d={dots} stroke={color} strokeWidth={7} strokeLinecap="round" className={className} />
      )}
    </>
  );
}

/**
 * The scene is memoized by the chart, so a parent that renders again with the same definition and
 * size doesn't cause a new drawing.
 */
const Drawing = memo(function Drawing({
  scene,
  animated,
}: {
  scene: ChartScene<unknown>;
  animated: boolean;
}) {
  const { definition, area, axes, across } = scene;
  const { horizontal, marks } = definition;
  // Lets a path glide from its old shape to the new one; the stable keys below keep the elements
  // for it.
  const turns = animated ? 'transition-[d] duration-200' : undefined;
  return (
    <svg
      aria-hidden="true"
      className="pointer-events-none absolute inset-0 size-full overflow-visible"
    >
      {axes.map((axis) => (
        <Axis key={axis.id} axis={axis} area={area} />
      ))}
      {marks.map((mark) => {
        // Where zero lies in px. It is the origin of the scaling, so that marks grow out of the
        // zero line when they first appear. The mark's scale must be among the value scales of the
        // scene.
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

type Tooltip<Row> = (points: readonly ChartPoint<Row>[]) => ReactNode;

interface InspectionProps<Row> {
  focus: ReturnType<typeof createFocus>;
  scene: ChartScene<Row>;
  groups: PointGroup<Row>[];
  tooltip: Tooltip<Row>;
}

/**
 * Gives one sentence for screen readers, such as "Monday, Sold: 3, Returned: 1".
 */
function spoken<Row>({ tooltip }: ChartDefinition<Row>, points: readonly ChartPoint<Row>[]) {
  const { title, rows } = tooltip(points);
  return [title, ...rows.map(({ label, value }) => `${label}: ${value}`)].join(', ');
}

/**
 * Defined once so that the ref keeps its identity; React would call an inline function again with
 * every render. An open popover lies in the top layer, where no ancestor clips it.
 */
const showPopover = (element: HTMLElement | null) => element?.showPopover();

function Inspection<Row>({ focus, scene, groups, tooltip }: InspectionProps<Row>) {
  const at = useStore(focus);
  // After a change of definition the position may have no group any more; then neither marker nor
  // tooltip is shown.
  const points = at && groups.find(({ position }) => position === at.position)?.points;
  // The live region stays in place even when empty, because screen readers announce changes to a
  // region they already know. It speaks for the keys only; the tooltip itself is hidden from them.
  // The tooltip's width stops at 95% of the plot's right edge, 285 px where that lies at 300, or
  // at 24rem if that is less.
  return (
    <>
      <span className="sr-only" aria-live="polite">
        {at?.byKey && points && spoken(scene.definition, points)}
      </span>
      {points && (
        <>
          <Marker position={at.position} points={points} scene={scene} />
          <div
            ref={showPopover}
            popover="manual"
            aria-hidden="true"
            style={{ maxWidth: `min(24rem, ${(scene.area.x + scene.area.width) * 0.95}px)` }}
            className={cn(
              'bv-chart-tooltip pointer-events-none inset-auto w-max overflow-visible [position-anchor:--chart-marker]',
              scene.definition.horizontal
                ? 'mx-0 my-1 [position-area:bottom] [position-try-fallbacks:flip-block]'
                : 'mx-3 my-0 [position-area:right] [position-try-fallbacks:flip-inline]',
            )}
          >
            {tooltip(points)}
          </div>
        </>
      )}
    </>
  );
}

/** Marks the rows that the tooltip is about. */
function Marker<Row>({
  position,
  points,
  scene: { definition, area, along, across, step },
}: {
  position: number;
  points: readonly ChartPoint<Row>[];
  scene: ChartScene<Row>;
}) {
  const { horizontal, marks } = definition;
  const middle = along(position);
  // Beside bars the marker is a band as wide as a step; otherwise it is a line of 1 px. The
  // minimum keeps it visible on a continuous scale, whose step is 0.
  const thickness = marks.some(({ type }) => type === 'bar') ? Math.max(step, 1) : 1;
  const start = middle - thickness / 2;
  const box = horizontal
    ? { left: area.x, top: start, width: area.width, height: thickness }
    : { left: start, top: area.y, width: thickness, height: area.height };
  return (
    <>
      <div
        style={box}
        className={cn(
          'pointer-events-none absolute [anchor-name:--chart-marker]',
          thickness > 1 ? 'rounded-sm bg-foreground/5' : 'bg-foreground/35',
        )}
      />
      {marks.map(
        (mark) =>
          mark.type !== 'bar' &&
          points
            .filter(({ series }) => series === mark.series)
            .map(({ key, value, color }) => {
              // Every line gets a dot at its own value. In a lying chart values run from left to
              // right, so the two coordinates change places.
              const end = across[mark.scale]!(value);
              const [left, top] = horizontal ? [end, middle] : [middle, end];
              return (
                <span
                  key={key}
                  style={{ left, top, backgroundColor: color }}
                  className="pointer-events-none absolute size-2 -translate-1/2 rounded-full ring-2 ring-background"
                />
              );
            }),
      )}
    </>
  );
}

const BACK_AND_ON = { ArrowLeft: -1, ArrowRight: 1 };
const UP_AND_DOWN = { ArrowUp: -1, ArrowDown: 1 };

interface ChartRendererProps<Row> {
  definition: ChartDefinition<Row>;
  height: number;
  label?: string;
  tooltip: Tooltip<Row>;
  onSelect?: (point: ChartPoint<Row>) => void;
  /** Called with every new drawing. */
  onScene?: (scene: ChartScene<Row>) => void;
}

/** Draws a chart as wide as the place it gets, and lets pointer and keys inspect its rows. */
export function ChartRenderer<Row>({
  definition,
  height,
  label,
  tooltip,
  onSelect,
  onScene,
}: ChartRendererProps<Row>) {
  const box = useRef<HTMLDivElement>(null);
  // The initializer runs once per mounted chart, so the store stays the same across renders.
  const [focus] = useState(createFocus);
  // `drawn` is the definition that was current when the width last changed. While it is still the
  // current one, paths jump to their places, so neither the first drawing nor a resize is
  // animated; a later definition at the same width is.
  const [size, setSize] = useState<{ width: number; drawn: ChartDefinition<Row> } | null>(null);

  // An effect event sees the current definition although the observer is set up once. Returning
  // the last state for an unchanged width avoids a render when just the height differs.
  const measured = useEffectEvent((width: number) => {
    setSize((last) => (last?.width === width ? last : { width, drawn: definition }));
  });
  // Measuring in a layout effect puts the chart on screen with the first paint, instead of an
  // empty box before it.
  useLayoutEffect(() => {
    const element = box.current!;
    measured(element.clientWidth);
    return followSize(element, () => measured(element.clientWidth));
  }, []);

  const width = size?.width;
  // A width of 0, as in a hidden element, counts as not measured and draws nothing.
  const scene = useMemo(
    () => (width ? placeChart(definition, width, height) : null),
    [definition, width, height],
  );
  const groups = useMemo(() => groupPoints(definition), [definition]);

  // Goes through an effect event so that a new `onScene` function alone doesn't cause a call.
  const drawn = useEffectEvent((next: ChartScene<Row>) => onScene?.(next));
  useEffect(() => {
    if (scene) drawn(scene);
  }, [scene]);

  /** The rows nearest to the pointer, as long as it is on the plot. */
  function groupAt({ nativeEvent: { offsetX, offsetY } }: MouseEvent) {
    if (!scene) return null;
    const { area, along } = scene;
    // Offsets count from the element that was hit. The drawing, the marker and the tooltip let the
    // pointer through, so that is the chart's box, whose corner is also the origin of the scene; a
    // layer that took the pointer would shift the result.
    const x = offsetX - area.x;
    const y = offsetY - area.y;
    if (x < 0 || y < 0 || x > area.width || y > area.height) return null;
    const pointer = definition.horizontal ? offsetY : offsetX;
    const distance = ({ position }: PointGroup<Row>) => Math.abs(along(position) - pointer);
    // Of two groups equally far away the earlier one wins; without groups the result is null.
    return groups.reduce<PointGroup<Row> | null>(
      (best, group) => (best && distance(best) <= distance(group) ? best : group),
      null,
    );
  }

  function point(event: MouseEvent) {
    const group = groupAt(event);
    focus.move(group && { position: group.position, byKey: false });
  }

  // A group can hold rows of several series; the first one stands for it.
  function select(group: PointGroup<Row> | null | undefined) {
    const first = group?.points[0];
    if (first) onSelect?.(first);
  }

  function press(event: KeyboardEvent) {
    // It is -1 while nothing is inspected.
    const now = groups.findIndex(({ position }) => position === focus.current()?.position);
    // Home and End go infinitely far and are clamped to the ends below. The page keys move by a
    // tenth, rounded up: 3 of 25 groups.
    const moves: Record<string, number> = {
      ...(definition.horizontal ? UP_AND_DOWN : BACK_AND_ON),
      Home: Number.NEGATIVE_INFINITY,
      End: Number.POSITIVE_INFINITY,
      PageUp: -Math.ceil(groups.length / 10),
      PageDown: Math.ceil(groups.length / 10),
    };
    const move = moves[event.key];
    if (move !== undefined && groups.length > 0) {
      // With nothing inspected, a step forward starts before the first group and ArrowLeft or
      // ArrowUp past the last: of five groups, ArrowRight leads to index 0 and ArrowLeft to 4.
      const from = now < 0 && move < 0 ? groups.length : now;
      const next = Math.min(Math.max(from + move, 0), groups.length - 1);
      focus.move({ position: groups[next]!.position, byKey: true });
    } else if (now >= 0 && event.key === 'Escape') focus.move(null);
    else if (now >= 0 && onSelect && [' ', 'Enter'].includes(event.key)) select(groups[now]);
    else return;
    // Reached just for keys that did something here. Others, such as Escape with nothing
    // inspected, keep their default and go on to the surrounding elements.
    event.preventDefault();
    event.stopPropagation();
  }

  // Pressing inspects as well as moving, since a tap may come without any move before it. Leaving
  // the chart or losing the focus clears the inspection, whichever way it began.
  return (
    <div
      ref={box}
      role="application"
      aria-roledescription="chart"
      aria-label={label}
      // biome-ignore lint/a11y/noNoninteractiveTabindex: its keys go from row to row.
      tabIndex={0}
      onPointerMove={point}
      onPointerDown={point}
      onPointerLeave={() => focus.move(null)}
      onBlur={() => focus.move(null)}
      onClick={(event) => select(groupAt(event))}
      onKeyDown={press}
      style={{ height }}
      className={cn('relative w-full rounded-sm [anchor-scope:all]', onSelect && 'cursor-pointer')}
    >
      {scene && (
        <>
          <Drawing scene={scene} animated={definition.animated && size?.drawn !== definition} />
          <Inspection focus={focus} scene={scene} groups={groups} tooltip={tooltip} />
        </>
      )}
    </div>
  );
}
