import type { DisplayRect } from '@/shared/overlay/overlay';
import { displayOf } from '@/shared/overlay/overlay-displays';
import {
  every,
  forgiving,
  oneOf,
  or,
  type Read,
  type Reader,
  record,
  some,
  where,
  whole,
} from '@/shared/readers';
import { TIMER_GROUPS, type TimerGroup } from '@/shared/readings/aion2-own-timers';
import { distinct } from '@/shared/value-rules';
import type { Point, Size } from '../../hud/hud-geometry';

/** The edge of a timer's icon, in pixels. */
export const TIMER_ICON_SIZE = { min: 20, max: 64, step: 4, default: 36 } as const;

const SNAP_PX = 9;
const DEFAULT_SPACING = 72;
const DEFAULT_HEIGHT_SHARE = 0.62;

const axis = oneOf('row', 'column');
const { min, max, step } = TIMER_ICON_SIZE;

/** How the icons of one group are drawn. */
const savedStyle = forgiving({
  /** Where the next icon goes; they wrap when there is no more room. */
  flow: or(axis, 'row'),
  iconSize: or(
    where(whole(min, max), (size) => (size - min) % step === 0),
    TIMER_ICON_SIZE.default,
  ),
});
export type TimerStyle = Read<typeof savedStyle>;
export const DEFAULT_STYLE: Readonly<TimerStyle> = savedStyle(null);

/** Groups that are drawn in one window, which is named after the first: the stack's host. */
export interface TimerStack {
  axis: Read<typeof axis>;
  groups: readonly TimerGroup[];
}

export interface TimerLayout {
  /** Every group stands in exactly one of them. */
  stacks: readonly TimerStack[];
  styles: Readonly<Record<TimerGroup, TimerStyle>>;
}

const stack = record({
  axis,
  groups: some(oneOf(...TIMER_GROUPS), TIMER_GROUPS.length),
});

const savedStacks: Reader<TimerLayout['stacks']> = or(
  where(every(stack, TIMER_GROUPS.length), (stacks) => {
    const groups = stacks.flatMap((one) => one.groups);
    return groups.length === TIMER_GROUPS.length && distinct(groups);
  }),
  [{ axis: 'column', groups: TIMER_GROUPS }],
);

/** Reads what was stored; what can't be used is the default. */
export const savedTimerLayout: Reader<TimerLayout> = forgiving({
  stacks: savedStacks,
  styles: forgiving({ buffs: savedStyle, debuffs: savedStyle, cooldowns: savedStyle }),
});
export const DEFAULT_TIMER_LAYOUT = savedTimerLayout(null);

/** Where the moving stack lies against the other. */
type StackSide = 'top' | 'bottom' | 'left' | 'right';

export interface PlacedStack {
  /** The stack's host. */
  group: TimerGroup;
  rect: DisplayRect;
}

const hostOf = ({ groups }: TimerStack) => groups[0] as TimerGroup;

export function timerStackHosts(layout: TimerLayout): TimerGroup[] {
  return layout.stacks.map(hostOf);
}

export function timerStackOf(host: TimerGroup, { stacks }: TimerLayout): TimerStack | undefined {
  return stacks.find((stack) => hostOf(stack) === host);
}

export function withTimerStyle(
  layout: TimerLayout,
  group: TimerGroup,
  style: Partial<TimerStyle>,
): TimerLayout {
  const { styles } = layout;
  return { ...layout, styles: { ...styles, [group]: { ...styles[group], ...style } } };
}

/** Null when two stacks can't become one: groups stand in a single row or column. */
export function joinedTimerLayout(
  layout: TimerLayout,
  moving: TimerGroup,
  target: TimerGroup,
  side: StackSide,
): TimerLayout | null {
  const movingStack = timerStackOf(moving, layout);
  const targetStack = timerStackOf(target, layout);
  if (!movingStack || !targetStack || movingStack === targetStack) return null;
  const axis = side === 'top' || side === 'bottom' ? 'column' : 'row';
  if (targetStack.groups.length > 1 && targetStack.axis !== axis) return null;

  const movingFirst = side === 'top' || side === 'left';
  const [first, second] = movingFirst ? [movingStack, targetStack] : [targetStack, movingStack];
  const joined: TimerStack = { axis, groups: [...first.groups, ...second.groups] };
  return {
    ...layout,
    stacks: layout.stacks
      .filter((stack) => stack !== movingStack)
      .map((stack) => (stack === targetStack ? joined : stack)),
  };
}

/** The same layout when the group already has a stack of its own. */
export function splitTimerLayout(layout: TimerLayout, group: TimerGroup): TimerLayout {
  const shared = layout.stacks.find(({ groups }) => groups.length > 1 && groups.includes(group));
  if (!shared) return layout;
  const rest = { ...shared, groups: shared.groups.filter((other) => other !== group) };
  return {
    ...layout,
    stacks: [
      ...layout.stacks.map((stack) => (stack === shared ? rest : stack)),
      { axis: 'column', groups: [group] },
    ],
  };
}

function nearest(value: number, candidates: readonly number[]) {
  let snapped = value;
  let least = SNAP_PX;
  for (const candidate of candidates) {
    const distance = Math.abs(candidate - value);
    if (distance >= least) continue;
    snapped = candidate;
    least = distance;
  }
  return snapped;
}

const overlap = (start: number, length: number, otherStart: number, otherLength: number) =>
  Math.min(start + length, otherStart + otherLength) > Math.max(start, otherStart);

function touchedSide(moving: DisplayRect, rect: DisplayRect): StackSide | null {
  if (overlap(moving.x, moving.width, rect.x, rect.width)) {
    if (moving.y === rect.y + rect.height) return 'bottom';
    if (moving.y + moving.height === rect.y) return 'top';
  }
  if (overlap(moving.y, moving.height, rect.y, rect.height)) {
    if (moving.x + moving.width === rect.x) return 'left';
    if (moving.x === rect.x + rect.width) return 'right';
  }
  return null;
}

/** Draws a stack to the display's edges and middle, and to both ends of each other stack. */
function snapped(
  axis: 'x' | 'y',
  moving: DisplayRect,
  others: readonly PlacedStack[],
  display: DisplayRect,
) {
  const side = axis === 'x' ? 'width' : 'height';
  const length = moving[side];
  const first = display[axis];
  const last = first + display[side] - length;
  const ends = others.flatMap(({ rect }) => {
    const [start, end] = [rect[axis], rect[axis] + rect[side]];
    return [start - length, end, start, end - length];
  });
  const inside = Math.max(Math.min(moving[axis], last), first);
  return nearest(inside, [first, last, Math.round((first + last) / 2), ...ends]);
}

/** Where a dragged stack comes to lie, and the stack that it then touches. */
export function snappedPlacement(
  moving: DisplayRect,
  allOthers: readonly PlacedStack[],
  displays: readonly DisplayRect[],
) {
  const display = displayOf(moving, displays)!;
  // Stacks at both sides of the edge between two displays touch, but don't belong together.
  const others = allOthers.filter(({ rect }) => displayOf(rect, displays) === display);
  const point: Point = {
    x: snapped('x', moving, others, display),
    y: snapped('y', moving, others, display),
  };

  let touching: { group: TimerGroup; side: StackSide } | null = null;
  for (const { group, rect } of others) {
    const side = touchedSide({ ...moving, ...point }, rect);
    touching ??= side && { group, side };
  }
  return { point, touching };
}

export function unionCorner(one: DisplayRect, other: DisplayRect): Point {
  return { x: Math.min(one.x, other.x), y: Math.min(one.y, other.y) };
}

export function steppedIconSize(size: number, direction: 1 | -1): number {
  return Math.min(Math.max(size + direction * step, min), max);
}

/** Below the middle of the display, where the player looks in a fight without aiming there. */
export function defaultTimerStackPoint(host: TimerGroup, display: Size, size: Size): Point {
  const y =
    Math.round(display.height * DEFAULT_HEIGHT_SHARE) +
    TIMER_GROUPS.indexOf(host) * DEFAULT_SPACING;
  return {
    x: Math.max(Math.round((display.width - size.width) / 2), 0),
    y: Math.max(Math.min(y, display.height - size.height), 0),
  };
}
