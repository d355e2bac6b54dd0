/*
 * Turns pointer events and commands into the motion of a sheet, as a state machine without side
 * effects. The caller passes the last state, an event and the config to next, keeps the state it
 * answers and carries out the effects in order. A press on a resting sheet is pending until it
 * passes the slop, then drags the sheet or scrolls its content. Releases and commands go through
 * settleTo, which starts a spring that lasts until settled or rest is reported, or a finger
 * catches it. Times must come from one clock, since springs are evaluated by elapsed time.
 */
import type { SheetPhysics } from './physics';
import { chooseSnapTarget, nearestIndex } from './projection';
import { rubberBand, rubberBandInverse, rubberBandSlope } from './rubber-band';
import { solveSpring } from './spring';

/** How much of the sheet shows along its axis, in px; 0 is closed. */
type Extent = number;

export interface MachineConfig {
  /** Ascending, never empty. */
  snapPoints: readonly { id: string; extent: Extent }[];
  /** The container's size along the axis, in px. */
  dimension: number;
  /**
   * When set, a drag can reach 0 and a release can dismiss the sheet. Otherwise the rubber band
   * holds it at its smallest point, and a release that asks for closed ends in attempt-dismiss. A
   * close event doesn't look at this.
   */
  dismissible: boolean;
  expandOnScroll: boolean;
  physics: SheetPhysics;
  /** Shares gestures with the sheet's content. */
  contentScroll?: ContentScroll;
}

interface Resting {
  extent: Extent;
  /** The snap point that the sheet rests at, or came from; -1 when that is closed. */
  restingIndex: number;
}

interface IdleState extends Resting {
  phase: 'idle';
}

/**
 * The finger is down but hasn't passed the slop, so the sheet still shows its extent at rest.
 */
interface PendingState extends Resting {
  phase: 'pending';
  originX: number;
  originY: number;
  slop: number;
}

interface DraggingState extends Resting {
  phase: 'dragging';
  /** A place of the finger, and the extent that belongs to it. */
  anchorY: number;
  /**
   * Measured in finger travel, before the rubber band. Beyond the limits it differs from the
   * extent on the screen, because constrainExtent is applied later.
   */
  anchorExtent: Extent;
  lastY: number;
  isScrollingContent: boolean;
}

interface ScrollingState extends Resting {
  phase: 'scrolling';
  lastY: number;
}

/**
 * The extent stays at the spring's start while it runs. What shows at a given time has to be asked
 * of currentMotion.
 */
interface SettlingState extends Resting {
  phase: 'settling';
  /**
   * Becomes the resting index when settled arrives; -1 while the sheet closes.
   */
  targetIndex: number;
  from: Extent;
  to: Extent;
  velocity: number;
  response: number;
  dampingRatio: number;
  startTime: number;
}

export type MachineState =
  IdleState | PendingState | DraggingState | ScrollingState | SettlingState;

export type SnapReason = 'swipe' | 'imperative' | 'content-resize';

export type PointerKind = 'mouse' | 'pen' | 'touch';

/** The scrollable content under the pointer. */
interface ScrollFlags {
  atStart: boolean;
  atEnd: boolean;
}

/** `y` runs along the sheet's axis towards its edge of the screen, `x` across. Times are ms. */
interface DownEvent {
  type: 'down';
  time: number;
  x: number;
  y: number;
  pointer: PointerKind;
}

interface MoveEvent {
  type: 'move';
  time: number;
  x: number;
  y: number;
  scroll?: ScrollFlags | undefined;
}

interface UpEvent {
  type: 'up';
  time: number;
  /** Of `y`, in px per ms. */
  velocity: number;
}

export type MachineEvent =
  | DownEvent
  | MoveEvent
  | UpEvent
  | { type: 'settled' }
  | { type: 'rest'; extent: Extent }
  | { type: 'snap-to'; time: number; id: string; reason: SnapReason }
  | { type: 'nudge'; time: number }
  | { type: 'close'; time: number };

export interface SettleEffect {
  type: 'settle';
  from: Extent;
  to: Extent;
  velocity: number;
  response: number;
  dampingRatio: number;
}

type Outcome =
  | { type: 'dismiss'; reason: 'swipe' | 'imperative' }
  | { type: 'attempt-dismiss'; reason: 'swipe' };

export type MachineEffect =
  | { type: 'move'; extent: Extent }
  | SettleEffect
  | { type: 'snap'; id: string; reason: SnapReason }
  | Outcome
  | { type: 'scroll'; delta: number }
  | { type: 'fling-scroll'; velocity: number };

export interface Transition {
  state: MachineState;
  /** To be carried out in this order. */
  effects: readonly MachineEffect[];
}

/** Decides which part of a gesture belongs to the sheet's content. Nothing: none of it. */
export interface ContentScroll {
  /**
   * Asked once the slop is passed along the axis. A returned state gives the gesture to the
   * content; undefined lets the sheet be dragged.
   */
  claim(
    state: PendingState,
    event: MoveEvent,
    towardMore: boolean,
    config: MachineConfig,
  ): ScrollingState | undefined;
  move(state: ScrollingState, event: MoveEvent): Transition | undefined;
  /**
   * A returned transition replaces the sheet's own step, state and effects alike. A positive delta
   * means that the finger moved towards more: from y 150 to 140 it is 10.
   */
  drag(
    state: DraggingState,
    event: MoveEvent,
    delta: number,
    fingerExtent: Extent,
    config: MachineConfig,
  ): Transition | undefined;
  release(state: DraggingState, event: UpEvent, config: MachineConfig): Transition | undefined;
}

interface Motion {
  extent: Extent;
  velocity: number;
}

/** What a nudge starts with, in px per ms. */
const NUDGE = -1;

const NONE: readonly MachineEffect[] = [];

export function stay(state: MachineState): Transition {
  return { state, effects: NONE };
}

export function initialState(extent: Extent, restingIndex: number): IdleState {
  return { phase: 'idle', extent, restingIndex };
}

export function largestExtent({ snapPoints }: MachineConfig): Extent {
  // Relies on the points being ascending and not empty.
  return snapPoints.at(-1)!.extent;
}

function bandDimension({ physics, dimension }: MachineConfig) {
  // Null counts as absent too, and then the sheet's container sets the limit of the pull.
  return physics.rubberBandDimension ?? dimension;
}

/** The extent that the sheet shows for a finger that has pulled it this far. */
export function constrainExtent(fingerExtent: Extent, config: MachineConfig): Extent {
  const { dismissible, snapPoints, physics } = config;
  const band = (overshoot: number) =>
    rubberBand(overshoot, bandDimension(config), physics.rubberBand);
  const largest = largestExtent(config);
  // With a largest point of 600, a band dimension of 24 and a coefficient of 1.9, a finger at 624
  // shows about 615.7.
  if (fingerExtent > largest) return largest + band(fingerExtent - largest);
  // Closed is a hard stop for a dismissible sheet; the band at the lower end is for the others.
  if (dismissible) return Math.max(0, fingerExtent);
  const smallest = snapPoints[0]!.extent;
  return fingerExtent < smallest ? smallest - band(smallest - fingerExtent) : fingerExtent;
}

/** How far beyond its limits the sheet shows: above the largest point, or below the smallest. */
function overshootOf(extent: Extent, config: MachineConfig) {
  // Positive above the largest point, negative below the smallest, and 0 in between. Callers use
  // the sign to tell the two ends apart.
  const above = extent - largestExtent(config);
  if (above > 0) return above;
  return config.dismissible ? 0 : Math.min(0, extent - config.snapPoints[0]!.extent);
}

/** How far a finger has pulled the sheet that shows this extent. */
export function unconstrainExtent(extent: Extent, config: MachineConfig): Extent {
  const overshoot = overshootOf(extent, config);
  if (!overshoot) return extent;
  const { rubberBand: coefficient } = config.physics;
  const pulled = rubberBandInverse(Math.abs(overshoot), bandDimension(config), coefficient);
  // Goes back to the limit, then out again by the full pull: 615.7 is 15.7 beyond 600, which took
  // a pull of 24, so the answer is about 624.
  return extent - overshoot + Math.sign(overshoot) * pulled;
}

/** How much faster or slower than the finger the sheet moves at this extent. */
export function bandSlope(extent: Extent, config: MachineConfig) {
  const dimension = bandDimension(config);
  const { rubberBand: coefficient } = config.physics;
  const shown = Math.abs(overshootOf(extent, config));
  // The slope is a function of the pull and not of what shows, so the band has to be undone first.
  // Within the limits the pull is 0 and the slope 1.
  const pulled = rubberBandInverse(shown, dimension, coefficient);
  return rubberBandSlope(pulled, dimension, coefficient);
}

export function currentMotion(state: MachineState, time: number): Motion {
  if (state.phase !== 'settling') return { extent: state.extent, velocity: 0 };
  const { response, dampingRatio, from, to, velocity, startTime } = state;
  // The spring works on the distance to its target and runs towards 0, so the target is added
  // again below. From 300 to 600 it starts at -300.
  const spring = solveSpring(response, dampingRatio, from - to, velocity);
  // A time before the start counts as the start.
  const elapsed = Math.max(0, time - startTime);
  return { extent: to + spring.position(elapsed), velocity: spring.velocity(elapsed) };
}

interface Settling {
  /** A snap point; -1 closes the sheet. */
  targetIndex: number;
  motion: Motion;
  time: number;
  reason: SnapReason;
  outcome?: Outcome | undefined;
}

function settleTo(
  state: MachineState,
  { targetIndex, motion, time, reason, outcome }: Settling,
  { snapPoints, physics }: MachineConfig,
): Transition {
  // Index -1 finds no point, which makes the target 0 and leaves out the snap effect.
  const target = snapPoints[targetIndex];
  const { extent: from, velocity } = motion;
  const { response, momentumDampingRatio, minFlingVelocity } = physics;
  // A fast start gets its own damping, whichever way it goes. The ios values damp by 0.88 from 0.5
  // px per ms on, and by 1 below that.
  const isFlick = Math.abs(velocity) >= minFlingVelocity;
  const dampingRatio = isFlick ? momentumDampingRatio : physics.dampingRatio;
  const { restingIndex } = state;
  const spring = { from, to: target?.extent ?? 0, velocity, response, dampingRatio };
  // The same spring goes into the effect and the state, so what is played and what currentMotion
  // computes agree.
  const effects: MachineEffect[] = [{ type: 'settle', ...spring }];
  // Springing back to the point that the sheet came from is no change, so nobody is told of a
  // snap.
  if (target && targetIndex !== restingIndex) effects.push({ type: 'snap', id: target.id, reason });
  if (outcome) effects.push(outcome);
  return {
    state: {
      phase: 'settling',
      extent: from,
      restingIndex,
      targetIndex,
      ...spring,
      startTime: time,
    },
    effects,
  };
}

function onDown(state: MachineState, event: DownEvent, config: MachineConfig): Transition {
  const { restingIndex } = state;
  const { x, y, time, pointer } = event;
  // A closed sheet falls through to the check below and is left as it is.
  if (state.phase === 'idle' && restingIndex >= 0) {
    const { mouseSlop, touchSlop } = config.physics;
    const slop = pointer === 'mouse' ? mouseSlop : touchSlop;
    const { extent } = state;
    return stay({ phase: 'pending', extent, restingIndex, originX: x, originY: y, slop });
  }
  // A further press during a pending, dragging or scrolling gesture is ignored.
  if (state.phase !== 'settling') return stay(state);
  // A sheet in motion is caught where it is now, and dragging starts without slop. Its extent is
  // turned back into finger travel for the anchor; otherwise a stretched sheet would be banded
  // twice and jump at the next move.
  const { extent } = currentMotion(state, time);
  const caught: DraggingState = {
    phase: 'dragging',
    extent,
    restingIndex,
    anchorY: y,
    anchorExtent: unconstrainExtent(extent, config),
    lastY: y,
    isScrollingContent: false,
  };
  return { state: caught, effects: [{ type: 'move', extent }] };
}

function leavePending(state: PendingState, event: MoveEvent, config: MachineConfig): Transition {
  const { extent, restingIndex, originX, originY, slop } = state;
  const across = event.x - originX;
  const along = event.y - originY;
  if (Math.max(Math.abs(across), Math.abs(along)) < slop) return stay(state);
  // Mostly crosswise, so the gesture isn't the sheet's. Being idle again, the sheet ignores
  // further moves until the next press. A tie goes to the sheet.
  if (Math.abs(across) > Math.abs(along)) return stay(initialState(extent, restingIndex));
  const claimed = config.contentScroll?.claim(state, event, along < 0, config);
  if (claimed) return stay(claimed);
  // Taking the slop off the travel prevents a jump. From 500 up to 450 with a slop of 8 the anchor
  // is 492, and the sheet grows by 42 px.
  const anchorY = originY + Math.sign(along) * slop;
  const moved = constrainExtent(extent + anchorY - event.y, config);
  return {
    state: {
      phase: 'dragging',
      extent: moved,
      restingIndex,
      anchorY,
      anchorExtent: extent,
      lastY: event.y,
      isScrollingContent: false,
    },
    effects: [{ type: 'move', extent: moved }],
  };
}

function drag(state: DraggingState, event: MoveEvent, config: MachineConfig): Transition {
  const { isScrollingContent, lastY } = state;
  // The sheet stood still while its content was scrolled.
  const anchorY = isScrollingContent ? lastY : state.anchorY;
  // A new anchor leaves out what the content took. With the sheet at 600 and the finger last at
  // 140, a move to 130 asks for 610, where an old anchor of 300 at 492 would give 662.
  const anchorExtent = isScrollingContent ? state.extent : state.anchorExtent;
  // Computed from the anchor and not from the last extent, so the band acts on the whole pull once
  // and not again with each move.
  const fingerExtent = anchorExtent + anchorY - event.y;
  const delta = lastY - event.y;
  const shared = config.contentScroll?.drag(state, event, delta, fingerExtent, config);
  if (shared) return shared;
  const extent = constrainExtent(fingerExtent, config);
  return {
    state: {
      phase: 'dragging',
      extent,
      restingIndex: state.restingIndex,
      anchorY,
      anchorExtent,
      lastY: event.y,
      isScrollingContent: false,
    },
    effects: [{ type: 'move', extent }],
  };
}

function onMove(state: MachineState, event: MoveEvent, config: MachineConfig): Transition {
  if (state.phase === 'pending') return leavePending(state, event, config);
  if (state.phase === 'dragging') return drag(state, event, config);
  if (state.phase !== 'scrolling') return stay(state);
  return config.contentScroll?.move(state, event) ?? stay(state);
}

function release(state: DraggingState, event: UpEvent, config: MachineConfig): Transition {
  const shared = config.contentScroll?.release(state, event, config);
  if (shared) return shared;
  const { dismissible, snapPoints, physics } = config;
  const { projectionRate: rate, minFlingVelocity, skipSnapPoints } = physics;
  // Closed comes first, which puts each candidate one place after its snap point. That is why 1 is
  // taken off the chosen index below.
  const candidates = [0, ...snapPoints.map(({ extent }) => extent)];
  const choose = (extent: Extent, velocity: number) =>
    chooseSnapTarget({ extent, velocity, candidates, rate, minFlingVelocity, skipSnapPoints });
  const { extent, anchorExtent, anchorY, lastY } = state;

  // A finger's y falls while the extent grows, hence the sign. The slope turns the finger's speed
  // into that of the sheet, so the spring takes over at the speed that shows.
  const velocity = -event.velocity * bandSlope(extent, config);
  const chosen = choose(extent, velocity);
  const settle = (targetIndex: number, outcome?: Outcome) =>
    settleTo(
      state,
      {
        targetIndex,
        motion: { extent, velocity },
        time: event.time,
        reason: 'swipe',
        outcome,
      },
      config,
    );
  if (dismissible) {
    // Candidate 0 becomes index -1, which closes the sheet and adds the dismissal.
    return settle(chosen - 1, chosen ? undefined : { type: 'dismiss', reason: 'swipe' });
  }
  // What the finger asked for, which the rubber band has held back.
  if (choose(anchorExtent + anchorY - lastY, -event.velocity)) {
    // The finger didn't ask for closed. The lower bound keeps a fixed sheet from settling at index
    // -1 even so.
    return settle(Math.max(0, chosen - 1));
  }
  // Pulled from 300 to 118, a fixed sheet shows about 278, which alone would look like a small
  // drag. The finger's own 118 is nearer to 0, so this counts as an attempt.
  return settle(0, { type: 'attempt-dismiss', reason: 'swipe' });
}

function onUp(state: MachineState, event: UpEvent, config: MachineConfig): Transition {
  if (state.phase === 'dragging') return release(state, event, config);
  if (state.phase !== 'pending' && state.phase !== 'scrolling') return stay(state);
  // The sheet hasn't moved in these phases, so there is nothing to settle.
  return stay(initialState(state.extent, state.restingIndex));
}

function onRest(state: MachineState, extent: Extent, config: MachineConfig): Transition {
  const { dismissible, snapPoints } = config;
  // Looks at the reported extent and not at the phase. Less than 1 px is taken for closed and set
  // to exactly 0.
  if (dismissible && extent < 1) {
    return { state: initialState(0, -1), effects: [{ type: 'dismiss', reason: 'swipe' }] };
  }
  const at = nearestIndex(
    snapPoints.map((point) => point.extent),
    extent,
  );
  // Keeps the extent as reported, even when it is a little off the point: 599 stays 599 and
  // belongs to 600.
  const rested = initialState(extent, at);
  if (at === state.restingIndex) return stay(rested);
  return { state: rested, effects: [{ type: 'snap', id: snapPoints[at]!.id, reason: 'swipe' }] };
}

/** One step of a sheet's motion. It reads no clock and changes nothing it is given. */
export function next(state: MachineState, event: MachineEvent, config: MachineConfig): Transition {
  switch (event.type) {
    case 'down':
      return onDown(state, event, config);
    case 'move':
      return onMove(state, event, config);
    case 'up':
      return onUp(state, event, config);
    case 'settled':
      // Word of a spring that a finger has caught meanwhile comes too late and must not end the
      // drag.
      if (state.phase !== 'settling') return stay(state);
      return stay(initialState(state.to, state.targetIndex));
    case 'rest':
      return onRest(state, event.extent, config);
    case 'snap-to': {
      const { time, id, reason } = event;
      const targetIndex = config.snapPoints.findIndex((point) => point.id === id);
      // A finger that drags the sheet wins over the command. While settling, the new spring takes
      // over the current extent and velocity.
      if (state.phase === 'dragging' || targetIndex < 0) return stay(state);
      const motion = currentMotion(state, time);
      return settleTo(state, { targetIndex, motion, time, reason }, config);
    }
    case 'nudge': {
      const { extent, restingIndex: targetIndex } = state;
      if (state.phase !== 'idle' || targetIndex < 0) return stay(state);
      // Start and target are the same point, so the speed alone makes the sheet dip towards closed
      // and spring back.
      const motion = { extent, velocity: NUDGE };
      const { time } = event;
      return settleTo(state, { targetIndex, motion, time, reason: 'imperative' }, config);
    }
    case 'close': {
      const { time } = event;
      const motion = currentMotion(state, time);
      const outcome = { type: 'dismiss', reason: 'imperative' } as const;
      // Accepted in each phase, also during a drag. The dismissal goes out along with the settle
      // effect, before the sheet has arrived at 0.
      const settling = { targetIndex: -1, motion, time, reason: 'imperative', outcome } as const;
      return settleTo(state, settling, config);
    }
  }
}
