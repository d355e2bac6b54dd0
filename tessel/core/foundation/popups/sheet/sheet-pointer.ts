/*
 * Moves a sheet by feeding touch, mouse and pen input to a state machine and carrying out its
 * answers. The handlers turn positions into points on the sheet's axis and velocity samples, and
 * pass them to dispatch(), which stores the new state and hands the effects to run(). Drag
 * positions are gathered and written once per frame in draw(), while a settle becomes an animation
 * in startSettle(), whose end comes back as a 'settled' event. Touches and pointer presses are
 * kept apart but share the state, the tracker and the scroll context, and neither begins while
 * closing is set.
 */
import { isDragPress, isReleased, swallowNextClick } from '../../drag-and-drop/pointer';
import { on } from '../../kernel/events';
import type { Cleanup } from '../../kernel/types';
import { handoff } from '../../motion/handoff';
import {
  initialState,
  largestExtent,
  type MachineEffect,
  type MachineEvent,
  type MachineState,
  next,
  type SettleEffect,
} from '../../motion/machine';
import { nearestIndex } from '../../motion/projection';
import { createVelocityTracker } from '../../motion/velocity';
import { setStyle } from '../../platform/style';
import {
  type AxisPoint,
  axisPoint,
  type ScrollContext,
  scrollContext,
  scrollForward,
  translateValue,
} from './sheet-axis';
import { createCoast } from './sheet-coast';
import {
  afterFirstFrame,
  type DriverOptions,
  followOrphan,
  OPEN_HOLD,
  type SheetDriver,
  sampleTranslate,
} from './sheet-driver';
import { supportsLinear } from './sheet-effects';
import { fadeFrames, settleMotion } from './sheet-settle';

/** Where a finger or mouse does something of its own. */
const IGNORED =
  'input, textarea, select, [contenteditable]:not([contenteditable="false"]), [data-drawer-no-drag]';

/**
 * The one finger that is followed. The coordinates stay those of its start, so that claimEarly()
 * can measure the whole travel.
 */
interface Touch {
  id: number;
  clientX: number;
  clientY: number;
  stop: Cleanup;
}

/**
 * A mouse or pen press. It counts as dragged only once the machine has entered 'dragging', and
 * only then is the click after it swallowed.
 */
interface Press {
  pointerId: number;
  dragged: boolean;
  /** The point that the sheet was on its way to when it was pressed. */
  caught: string | null;
  stop: Cleanup;
}

/** Moves a sheet by following touch, mouse and pen itself. */
export function createPointerDriver(options: DriverOptions): SheetDriver {
  const { sheet } = options;
  const doc = sheet.ownerDocument;
  const view = doc.defaultView!;
  // The horizon is read once, here: a later change of it in the config doesn't reach the tracker.
  const tracker = createVelocityTracker({ horizon: options.config().physics.velocityHorizon });
  const point: AxisPoint = { x: 0, y: 0 };

  // A resting index of -1 belongs to no snap point and stands for a closed sheet.
  let state: MachineState = initialState(0, -1);
  // The extent last written to the inline style. During a settle that is already the end of the
  // motion, not what is on screen.
  let shown = 0;
  let targetId: string | null = null;
  /** Sizes that changed while the sheet was held. */
  let missedLayout: (() => void) | undefined;
  // Who began the closing. A 'swipe' can be taken back by snapTo(), a 'close' only by open().
  let closing: 'close' | 'swipe' | null = null;
  let wasDragging = false;
  let destroyed = false;

  let frame: number | undefined;
  let pendingExtent: number | undefined;
  // Scroll distance not yet applied, with the fraction that the last frame left over.
  let pendingScroll = 0;
  let coast: ReturnType<typeof createCoast> | undefined;
  let animation: Animation | undefined;

  let context: ScrollContext | undefined;
  let touch: Touch | undefined;
  let releaseArea: Cleanup | undefined;
  // Set by each pointerdown that reaches the sheet, touches included, so that touchStart() and
  // givesUp() can ask whether another drag has claimed it.
  let lastPress: PointerEvent | undefined;
  let press: Press | undefined;
  let releaseSelection: Cleanup | undefined;

  // A pending press counts too: the finger is down, though nothing is decided about its direction
  // yet.
  const isHeld = () => state.phase === 'dragging' || state.phase === 'pending';

  const indexOf = (id: string | null | undefined) =>
    options.config().snapPoints.findIndex((snapPoint) => snapPoint.id === id);

  // Takes how much of the sheet shows and writes how far it is pushed out: with a size of 600, an
  // extent of 400 gives an offset of 200.
  function writeTranslate(extent: number) {
    if (destroyed) return;
    shown = extent;
    sheet.style.translate = translateValue(options.side(), options.size() - extent);
  }

  // Once cancelled, the animation no longer covers the inline translate, which startSettle() has
  // set to the end point. A caller that wants the sheet elsewhere must write its place in the same
  // task.
  function stopAnimation() {
    const stopped = animation;
    animation = undefined;
    stopped?.cancel();
  }

  function draw(now: number) {
    frame = undefined;
    // Browsers round scroll positions: the rest is left for the next frame.
    const scroll = Math.trunc(pendingScroll);
    // Truncation works alike in both directions: 2.7 scrolls by 2 and keeps 0.7, -2.7 scrolls by
    // -2 and keeps -0.7.
    if (scroll && context) {
      scrollForward(context.area, options.side(), scroll);
      pendingScroll -= scroll;
    }
    // The coast runs only as long as it returns true, and asks for its next frame itself. That
    // works because draw() has cleared the frame id first.
    if (coast) {
      if (coast(now)) requestFrame();
      else coast = undefined;
    }
    if (pendingExtent === undefined) return;
    writeTranslate(pendingExtent);
    pendingExtent = undefined;
    options.onFrame(shown);
  }

  // Extents, scrolling and the coast share one frame, however often it is asked for.
  function requestFrame() {
    frame ??= view.requestAnimationFrame(draw);
  }

  // Several moves within a frame leave just the last extent to be drawn. If an animation runs, the
  // sheet is caught at once instead, as waiting for the frame would show the animation's end in
  // between.
  function move(extent: number) {
    if (!animation) {
      pendingExtent = extent;
      requestFrame();
      return;
    }
    stopAnimation();
    writeTranslate(extent);
    options.onFrame(extent);
  }

  // Also called straight from startSettle() when there is nothing to animate, so this dispatch can
  // run inside of another one.
  function finishSettle() {
    stopAnimation();
    dispatch({ type: 'settled' });
    if (state.phase !== 'idle') return;
    const rested = options.config().snapPoints[state.restingIndex];
    // No point at the resting index means that the sheet is closed. The closing is then over and a
    // rest at null is reported.
    if (!rested) closing = null;
    targetId = rested?.id ?? null;
    options.onRest(targetId);
  }

  function startSettle(effect: SettleEffect, startTime: number) {
    stopAnimation();
    // A drag position still waiting for its frame would overwrite the end point written below.
    pendingExtent = undefined;
    const closed = options.closedExtent();
    // An extent of 0 or less means closed, for which closedExtent() has the real value: if that is
    // -40, a settle from 300 to 0 runs from 300 to -40.
    const from = effect.from <= 0 ? closed : effect.from;
    const to = effect.to <= 0 ? closed : effect.to;
    const settle = settleMotion({ ...effect, from, to }, closed, options.reducedMotion());
    const { duration, easing, extentAt } = settle;

    // What shows when the animation is over.
    writeTranslate(to);
    const distance = Math.abs(to - from);
    // With velocity left, even a settle that ends where it starts is animated, as it swings out
    // and back.
    if ((distance < 0.5 && effect.velocity === 0) || duration === 0) {
      finishSettle();
      return;
    }
    const translate = (extent: number) => translateValue(options.side(), options.size() - extent);
    // Filling backwards shows the first frame while the start time still lies ahead, as it does on
    // opening. After the end the inline translate takes over.
    const timing = { duration, fill: 'backwards' } as const;
    let started: Animation;
    if (settle.fades) {
      // Fade frames stay applied beyond their end too, until finishSettle() cancels them.
      started = sheet.animate(fadeFrames(settle, closed, translate), { duration, fill: 'both' });
    } else if (distance < 1 || !supportsLinear()) {
      started = sheet.animate(sampleTranslate(settle, translate), timing);
    } else {
      started = sheet.animate({ translate: [from, to].map(translate) }, { ...timing, easing });
    }
    // The animation and extentAt() must count from the same moment, or effects that follow the
    // reported motion drift away from the sheet.
    started.startTime = startTime;
    started.onfinish = () => {
      // An animation that has been replaced must not report the rest of its successor.
      if (animation === started) finishSettle();
    };
    animation = started;
    options.onMotion({ type: 'settle', extentAt, startTime, duration });
  }

  // The time is that of the event behind the effect, so a settle starts at the release itself and
  // not when the handler got to run.
  function run(effect: MachineEffect, time: number, source?: Event) {
    switch (effect.type) {
      case 'move':
        move(effect.extent);
        break;
      case 'settle':
        startSettle(effect, time);
        break;
      case 'scroll':
        pendingScroll += effect.delta;
        requestFrame();
        break;
      case 'fling-scroll': {
        if (!context) break;
        // The area is held on to here, since a later move can replace the context while the coast
        // still runs.
        const { area } = context;
        coast = createCoast(effect.velocity, time, (delta) =>
          scrollForward(area, options.side(), delta),
        );
        requestFrame();
        break;
      }
      case 'snap':
        // Set before the callback, so that target() already gives the new point in it.
        targetId = effect.id;
        options.onSnap(effect.id, effect.reason, source);
        break;
      case 'dismiss':
        // Whoever asked for the closing knows of it.
        if (effect.reason !== 'swipe') break;
        // From here target() gives null and new presses are refused, until the settle ends or
        // snapTo() takes the dismissal back.
        closing = 'swipe';
        options.onDismiss(source);
        break;
      case 'attempt-dismiss':
        options.onDismissAttempt(source);
        break;
    }
  }

  // The state is replaced before the effects run, so a dispatch made from within an effect or
  // callback builds on the new one.
  function dispatch(event: MachineEvent, source?: Event) {
    if (destroyed) return;
    const step = next(state, event, options.config());
    state = step.state;
    const time = 'time' in event ? event.time : performance.now();
    for (const effect of step.effects) {
      // A callback of the effect before may have destroyed the driver.
      if (destroyed) return;
      run(effect, time, source);
    }
    const isDragging = state.phase === 'dragging';
    if (isDragging !== wasDragging && !destroyed) {
      wasDragging = isDragging;
      options.onDragChange(isDragging);
    }
    if (isHeld()) return;
    // Taken out before the call: relayout() can dispatch in its turn and would otherwise find the
    // same layout again.
    const missed = missedLayout;
    missedLayout = undefined;
    // A sheet that moves on goes to a point of the new sizes.
    if (state.phase === 'idle') missed?.();
  }

  const isIgnored = (target: EventTarget | null): boolean =>
    !options.owns(target) || !!(target as Element).closest?.(IGNORED);

  /** Starts over with the first sample of a press. */
  function startTracking(time: number, clientX: number, clientY: number) {
    // A new press stops a glide that is still running, and the samples of the last one must not
    // count toward its velocity.
    coast = undefined;
    tracker.reset();
    return sample(time, clientX, clientY);
  }

  // Only the coordinate along the sheet's axis counts for the velocity.
  function sample(time: number, clientX: number, clientY: number) {
    const at = axisPoint(options.side(), clientX, clientY, point);
    tracker.add(time, at.y);
    return at;
  }

  function moveTo(event: Event, at: AxisPoint) {
    // Looked up anew for each move, as the area may have scrolled since the last one.
    context = scrollContext(event.target, sheet, options.side());
    dispatch({ type: 'move', time: event.timeStamp, x: at.x, y: at.y, scroll: context }, event);
  }

  const trackedIn = ({ changedTouches }: TouchEvent) =>
    touch && [...changedTouches].find(({ identifier }) => identifier === touch?.id);

  function touchStart(event: TouchEvent) {
    const isTaken = !!lastPress && isDragPress(lastPress);
    lastPress = undefined;
    // Nobody said how an earlier touch ended.
    if (event.touches.length === 1) endTouch(event, 0);
    const finger = event.changedTouches[0];
    if (!finger || touch || event.touches.length > 1 || closing || isTaken) return;
    if (isIgnored(event.target)) return;
    const { identifier, clientX, clientY } = finger;
    // Touch events keep going to the element they began on. Once that has left the page they no
    // longer pass through the document, whose listeners would miss the end.
    const stop = followOrphan(event, (later) =>
      later.type === 'touchmove' ? touchMove(later) : touchEnd(later),
    );
    touch = { id: identifier, clientX, clientY, stop };
    const { x, y } = startTracking(event.timeStamp, clientX, clientY);
    dispatch({ type: 'down', time: event.timeStamp, x, y, pointer: 'touch' }, event);
  }

  /** The browser decides by the first moves whether it scrolls, before the gesture has begun. */
  function claimEarly(event: TouchEvent, start: Touch, finger: globalThis.Touch) {
    if (!event.cancelable) return;
    const { clientX, clientY } = finger;
    const travel = axisPoint(
      options.side(),
      clientX - start.clientX,
      clientY - start.clientY,
      point,
    );
    // A mostly sideways travel is left to the browser: 5 across and 3 along the axis returns here,
    // 3 across and 5 along goes on.
    if (Math.abs(travel.y) < Math.abs(travel.x)) return;
    const config = options.config();
    // Without a scroll area there is nothing for the browser to scroll, so the move is claimed.
    // Half a pixel below the largest point counts as being there.
    const scrolls =
      context &&
      handoff({
        towardMore: travel.y < 0,
        scrollAtStart: context.atStart,
        atLargest: shown >= largestExtent(config) - 0.5,
        expandOnScroll: config.expandOnScroll,
      }) === 'scroll';
    if (!scrolls) event.preventDefault();
  }

  function touchMove(event: TouchEvent) {
    const finger = trackedIn(event);
    if (!touch || !finger) return;
    // Read before the move is dispatched, so that the branch below runs only for the move that
    // begins the drag and sets the style once.
    const dragged = state.phase === 'dragging';
    moveTo(event, sample(event.timeStamp, finger.clientX, finger.clientY));
    if (state.phase === 'pending') {
      claimEarly(event, touch, finger);
    } else if (state.phase === 'dragging') {
      if (event.cancelable) {
        event.preventDefault();
      } else if (!dragged && context) {
        // The browser scrolls already: at least it must not pull the page along.
        releaseArea = setStyle(context.area, 'overscroll-behavior', 'none');
      }
    }
  }

  function endTouch(event: TouchEvent, velocity: number) {
    if (!touch) return;
    touch.stop();
    touch = undefined;
    releaseArea?.();
    releaseArea = undefined;
    // The touch is cleared by now, so a callback that looks at it or ends it again finds nothing
    // to do.
    dispatch({ type: 'up', time: event.timeStamp, velocity }, event);
  }

  function touchEnd(event: TouchEvent) {
    if (!trackedIn(event)) return;
    // A cancelled touch was taken away, not let go, and gives no fling.
    endTouch(event, event.type === 'touchcancel' ? 0 : tracker.velocity(event.timeStamp));
  }

  // Ends the press in one of two ways. With a resumed id that still exists the sheet goes on to
  // that point as if never pressed; otherwise the machine decides by extent and velocity.
  function release(event: PointerEvent, velocity: number, resumed: string | null = null) {
    const released = press;
    if (!released) return;
    press = undefined;
    lastPress = undefined;
    released.stop();
    releaseSelection?.();
    releaseSelection = undefined;
    const time = event.timeStamp;
    const at = indexOf(resumed);
    if (resumed !== null && at >= 0) {
      // Leaves the pressed phase without an 'up', which would choose a point by itself. The extent
      // is kept, so the way on starts where the sheet was caught.
      state = initialState(state.extent, at);
      dispatch({ type: 'snap-to', time, id: resumed, reason: 'imperative' }, event);
    } else {
      dispatch({ type: 'up', time, velocity }, event);
    }
    // The click follows the release, so the guard has to be set up by then.
    if (released.dragged) swallowNextClick(doc);
  }

  /** Whether another drag has taken the press, which the sheet then gives up. */
  function givesUp(event: PointerEvent) {
    if (!press || !lastPress || !isDragPress(lastPress)) return false;
    release(event, 0, press.caught);
    return true;
  }

  function pointerMove(event: PointerEvent) {
    if (event.pointerId !== press?.pointerId || givesUp(event)) return;
    // The button can be let go where no pointerup arrives. The next move then ends the press, with
    // no velocity.
    if (isReleased(event)) {
      release(event, 0);
      return;
    }
    // The browser may merge several moves into one event. The tracker gets them all for a finer
    // velocity, the machine just the latest position.
    const coalesced = event.getCoalescedEvents?.() ?? [];
    for (const each of coalesced.length ? coalesced : [event]) {
      sample(each.timeStamp, each.clientX, each.clientY);
    }
    moveTo(event, axisPoint(options.side(), event.clientX, event.clientY, point));
    // The dispatch may have ended the press through a callback. What follows is done once, at the
    // first move of a drag.
    if (!press || press.dragged || state.phase !== 'dragging') return;
    press.dragged = true;
    doc.getSelection()?.removeAllRanges();
    releaseSelection = setStyle(sheet, 'user-select', 'none');
    try {
      sheet.setPointerCapture(event.pointerId);
    } catch {
      // The drag goes on for as long as the pointer stays in the page.
    }
  }

  function pointerUp(event: PointerEvent) {
    if (event.pointerId !== press?.pointerId || givesUp(event)) return;
    release(event, event.type === 'pointercancel' ? 0 : tracker.velocity(event.timeStamp));
  }

  function pointerDown(event: PointerEvent) {
    // Stored ahead of the checks, since touchStart() needs the press of a finger as well, which
    // the next line turns away.
    lastPress = event;
    const { target, pointerType, pointerId, timeStamp: time } = event;
    if (pointerType === 'touch' || event.button !== 0 || press || closing) return;
    if (isIgnored(target) || !options.canMouseDrag(target as Element)) return;
    const stops = [
      on(doc, 'pointermove', pointerMove, true),
      on(doc, 'pointerup', pointerUp, true),
      on(doc, 'pointercancel', pointerUp, true),
    ];
    // A press on a sheet on its way to a point remembers that point for givesUp(). At rest or on
    // the way to closed there is nothing to resume.
    press = {
      pointerId,
      dragged: false,
      caught: state.phase === 'settling' && state.targetIndex >= 0 ? targetId : null,
      stop() {
        for (const stop of stops) stop();
      },
    };
    const { x, y } = startTracking(time, event.clientX, event.clientY);
    const pointer = pointerType === 'pen' ? 'pen' : 'mouse';
    dispatch({ type: 'down', time, x, y, pointer }, event);
  }

  // Only touchmove is not passive, because its handler calls preventDefault(). Capturing lets the
  // document see touches whose propagation is stopped further in.
  const stops = [
    on(doc, 'touchstart', touchStart, { capture: true, passive: true }),
    on(doc, 'touchmove', touchMove, { capture: true, passive: false }),
    on(doc, 'touchend', touchEnd, { capture: true, passive: true }),
    on(doc, 'touchcancel', touchEnd, { capture: true, passive: true }),
    on(sheet, 'pointerdown', pointerDown),
  ];

  // Fits the sheet to changed sizes. While it is held, closing or without a target it keeps its
  // extent, and only the translate is worked out again for the new size.
  function relayout(immediate: boolean, fallback?: string) {
    const { phase } = state;
    if (closing || targetId === null || isHeld()) {
      writeTranslate(shown);
      if (isHeld()) missedLayout = () => relayout(immediate, fallback);
      return;
    }
    const { snapPoints } = options.config();
    const extents = snapPoints.map(({ extent }) => extent);
    // The target comes first, then the fallback, and if neither exists any more the point nearest
    // to the extent shown.
    const known = [indexOf(targetId), indexOf(fallback)].find((index) => index >= 0);
    const at = known ?? nearestIndex(extents, shown);
    const { id, extent } = snapPoints[at]!;
    if (phase === 'idle') {
      state = initialState(shown, indexOf(targetId));
      // A change of up to half a pixel is not worth a motion: from 400 to 400.4 the sheet is
      // simply placed.
      if (immediate || Math.abs(extent - shown) <= 0.5) {
        state = initialState(extent, at);
        writeTranslate(extent);
        if (!immediate) return;
        const time = performance.now();
        // The state was set by hand above, so the effect is run without asking the machine.
        if (id !== targetId) run({ type: 'snap', id, reason: 'content-resize' }, time);
        options.onRest(id);
        return;
      }
    }
    dispatch({ type: 'snap-to', time: performance.now(), id, reason: 'content-resize' });
  }

  return {
    open(id, animate) {
      closing = null;
      targetId = id;
      stopAnimation();
      const at = indexOf(id);
      const opened = options.config().snapPoints[at];
      if (opened && !animate) {
        state = initialState(opened.extent, at);
        writeTranslate(opened.extent);
        options.onRest(id);
        return;
      }
      const closed = options.closedExtent();
      state = initialState(closed, -1);
      writeTranslate(closed);
      // The start is put off, and the animation holds its first frame until afterFirstFrame()
      // gives the real start. A slow first frame thus takes nothing from the motion.
      const time = performance.now() + OPEN_HOLD;
      dispatch({ type: 'snap-to', time, id, reason: 'imperative' });
      const opening = animation;
      if (!opening) return;
      afterFirstFrame(view, (startTime) => {
        // By then the sheet may have been caught, closed or sent elsewhere, and the new start
        // would belong to another motion.
        if (animation !== opening || state.phase !== 'settling') return;
        opening.startTime = startTime;
        // The machine reckons with the same start as the animation, so both have to be moved.
        state = { ...state, startTime };
        options.onMotionStart(startTime);
      });
    },

    // A close during a swipe's closing starts no second motion, but from then on snapTo() can't
    // take it back.
    close() {
      const isClosing = closing !== null;
      closing = 'close';
      if (!isClosing) dispatch({ type: 'close', time: performance.now() });
    },

    snapTo(id, reason) {
      if (closing === 'close') return;
      closing = null;
      dispatch({ type: 'snap-to', time: performance.now(), id, reason });
    },

    nudge() {
      if (closing || options.reducedMotion()) return;
      dispatch({ type: 'nudge', time: performance.now() });
    },

    relayout,

    target: () => (closing ? null : targetId),
    isMoving: () => state.phase !== 'idle',

    destroy() {
      // Set first, so that callbacks still to come can neither write the translate nor dispatch.
      destroyed = true;
      stopAnimation();
      if (frame !== undefined) view.cancelAnimationFrame(frame);
      for (const stop of stops) stop();
      press?.stop();
      touch?.stop();
      releaseArea?.();
      // Whoever was told of a drag is also told of its end.
      if (wasDragging) options.onDragChange(false);
      for (const name of ['translate', 'user-select', 'opacity']) sheet.style.removeProperty(name);
    },
  };
}
