import {
  forgiving,
  json,
  number,
  optional,
  type Read,
  type Reader,
  record,
} from '@/shared/readers';
import type { TimerGroup } from '@/shared/readings/aion2-own-timers';
import {
  extent,
  type Point,
  type PositionMemory,
  type Size,
  savedPoint,
} from '../../hud/hud-geometry';
import { currentViewport } from '../../hud/overlay-state';
import { windowPlacement } from '../../hud/window-placement';
import { readStored, storeText } from '../../ui/hooks/stored-value';
import {
  type PlacedStack,
  splitTimerLayout,
  type TimerLayout,
  timerStackHosts,
  timerStackOf,
} from './timer-layout';

export const TIMER_STACK_PLACES_KEY = 'bv-overlay:timer-stack-rects';

const STACK_GAP = 4;
const ANY_SIZE: Size = { width: 1, height: 1 };

const byGroup = <Value>(read: Reader<Value>) =>
  forgiving({ buffs: optional(read), debuffs: optional(read), cooldowns: optional(read) });

/** Where a stack is drawn at this moment, and where in it each of its groups begins. */
const savedPlace = record({
  x: number,
  y: number,
  width: extent,
  height: extent,
  groups: byGroup(savedPoint),
});
export type TimerStackPlace = Read<typeof savedPlace>;

/** By the stacks' hosts; a stack that isn't drawn has no place. */
export const savedTimerStackPlaces = json(byGroup(savedPlace));
type TimerStackPlaces = Read<typeof savedTimerStackPlaces>;

export function readTimerStackPlaces(): TimerStackPlaces {
  return readStored(TIMER_STACK_PLACES_KEY, savedTimerStackPlaces);
}

export function timerStackPlacesWith(
  places: TimerStackPlaces,
  host: TimerGroup,
  place: TimerStackPlace | null,
): TimerStackPlaces {
  const { [host]: _replaced, ...others } = places;
  return place ? { ...others, [host]: place } : others;
}

/** Tells the other stacks' windows where this one is drawn, or that it no longer is. */
export function publishTimerStackPlace(host: TimerGroup, place: TimerStackPlace | null) {
  const places = readTimerStackPlaces();
  if (JSON.stringify(places[host] ?? null) === JSON.stringify(place)) return;
  storeText(TIMER_STACK_PLACES_KEY, JSON.stringify(timerStackPlacesWith(places, host, place)));
}

export function otherTimerStacks(
  places: TimerStackPlaces,
  layout: TimerLayout,
  host: TimerGroup,
): PlacedStack[] {
  return timerStackHosts(layout).flatMap((group) => {
    const place = group === host ? undefined : places[group];
    if (!place) return [];
    const { x, y, width, height } = place;
    return [{ group, rect: { x, y, width, height } }];
  });
}

export function timerStackPlacementKey(host: TimerGroup) {
  return `bv-overlay:timer-${host}-placement`;
}

/** Read anew each time: a join or a split in another window moves this one too. */
export function timerStackPosition(host: TimerGroup): PositionMemory {
  const stored = () => windowPlacement(timerStackPlacementKey(host), ANY_SIZE, ANY_SIZE).position;
  return {
    saved: (display) => stored().saved(display),
    save: (point, display) => stored().save(point, display),
  };
}

export function timerDisplay(): Size {
  const { width, height } = currentViewport();
  return { width, height };
}

/**
 * Where the groups go that get a window of their own: where they were drawn, unless others close up
 * into that place.
 */
export function newTimerHostPoints(
  before: TimerLayout,
  after: TimerLayout,
  places: TimerStackPlaces,
): { host: TimerGroup; point: Point }[] {
  const known = timerStackHosts(before);
  return timerStackHosts(after).flatMap((host) => {
    const stack = before.stacks.find(({ groups }) => groups.includes(host));
    const place = stack?.groups[0] && places[stack.groups[0]];
    if (known.includes(host) || !stack || !place) return [];
    const behind = stack.groups[stack.groups.indexOf(host) + 1];
    const closesUp = behind !== undefined && !timerStackOf(host, after)?.groups.includes(behind);
    const below = { x: place.x, y: place.y + place.height + STACK_GAP };
    return [{ host, point: (!closesUp && place.groups[host]) || below }];
  });
}

export function splitTimerStack(
  layout: TimerLayout,
  group: TimerGroup,
  saveLayout: (layout: TimerLayout) => void,
) {
  const split = splitTimerLayout(layout, group);
  if (split === layout) return;
  const display = timerDisplay();
  const places = readTimerStackPlaces();
  // A window that was never moved would be centred anew at its smaller size.
  for (const host of timerStackHosts(layout)) {
    const place = places[host];
    const position = timerStackPosition(host);
    if (place && !position.saved(display)) position.save({ x: place.x, y: place.y }, display);
  }
  for (const { host, point } of newTimerHostPoints(layout, split, places))
    timerStackPosition(host).save(point, display);
  saveLayout(split);
}
