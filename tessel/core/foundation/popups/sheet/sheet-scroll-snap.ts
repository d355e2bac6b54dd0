/*
 * Moves a bottom sheet by letting its host scroll natively and snap to invisible markers that
 * layout() places, one for each point. When scrolling ends, rest() turns the scroll position into
 * a snap point through the state machine, and settle() records it. For a move by script,
 * animateTo() scrolls the host to the goal at once and animates the sheet there from its old
 * place; this is the flip, and while it runs scroll events are ignored and the extent is read from
 * it. Extents and scroll offsets differ by extentAtTop, which layout() has to set before any
 * offset is used.
 */
import { on } from '../../kernel/events';
import type { Cleanup } from '../../kernel/types';
import {
  initialState,
  largestExtent,
  type MachineState,
  next,
  type SnapReason,
} from '../../motion/machine';
import { nearestIndex } from '../../motion/projection';
import type { SnapPoint } from '../../motion/snap-points';
import { isIOS } from '../../platform/env';
import type { PhysicalSide } from '../../platform/sides';
import {
  afterFirstFrame,
  type DriverOptions,
  followOrphan,
  OPEN_HOLD,
  type SheetDriver,
  sampleTranslate,
  setStyles,
} from './sheet-driver';
import { supportsLinear } from './sheet-effects';
import { fadeFrames, settleMotion } from './sheet-settle';

/** The host reaches this far below the page, so that a closed sheet has a place to scroll to. */
export const HOST_OVERHANG = 120;

/**
 * Closed is an extent of -120 and not 0, so the sheet's edge ends well below that of the page.
 */
const CLOSED = -HOST_OVERHANG;

/** How far the host scrolls beyond the largest point, in px. */
const OVERSCROLL_ROOM = 24;

/**
 * How long, in ms, the host must stay without a scroll event to count as resting.
 */
const REST_TIMEOUT = 120;

/**
 * How far below its place a nudged sheet starts, in px.
 */
const NUDGE_DEPTH = 20;

/**
 * Mandatory snapping makes the browser end a scroll at a marker, and containing the overscroll
 * keeps it from passing on to the page.
 */
const HOST_STYLES = {
  inset: `0 0 calc(var(--keyboard-inset, 0px) - ${HOST_OVERHANG}px) 0`,
  display: 'block',
  'overflow-y': 'scroll',
  'overflow-x': 'hidden',
  'scroll-snap-type': 'y mandatory',
  'scrollbar-width': 'none',
  'overscroll-behavior': 'contain',
  'pointer-events': 'auto',
};

/**
 * The sheet lies inside of the host's scrolled content, and layout() sets its top.
 */
const SHEET_STYLES = { position: 'absolute', left: '0', right: '0' };

/** An animation of the sheet in front of the place that the host has already scrolled to. */
interface Flip {
  animation: Animation;
  /**
   * The extent that the motion ends at.
   */
  target: number;
  /**
   * Not final: open() moves it once the first frame has been shown.
   */
  startTime: number;
  extentAt(elapsed: number): number;
}

interface DriverChoice {
  driver: string;
  side: PhysicalSide;
  modalAbove: SnapPoint | null | undefined;
  expandOnScroll: boolean;
}

/** Whether a sheet is moved by the page's own scrolling, as is best where fingers come first. */
export function usesScrollSnap({ driver, side, modalAbove, expandOnScroll }: DriverChoice) {
  if (side !== 'bottom') return false;
  if (driver !== 'auto') return driver === 'scroll-snap';
  // A driver named outright is taken at its word. The automatic choice also wants no point that
  // modality depends on, expansion by scrolling, and a touch device without hover.
  const isPlain = (modalAbove ?? null) === null && expandOnScroll;
  return isPlain && matchMedia('(hover: none) and (pointer: coarse)').matches;
}

/** What makes a sheet's content scroll, with its own inline setting. */
function createScrollAreas(sheet: HTMLElement) {
  // Holds the inline values from before hold() changed them; an empty value means that there was
  // none.
  const known = new Map<HTMLElement, readonly [value: string, priority: string]>();

  function restore() {
    for (const [area, [value, priority]] of known) {
      if (value) area.style.setProperty('overflow-y', value, priority);
      else area.style.removeProperty('overflow-y');
    }
  }

  return {
    find() {
      // Run at each layout, since content comes and goes.
      for (const area of known.keys()) if (!sheet.contains(area)) known.delete(area);
      for (const el of sheet.querySelectorAll<HTMLElement>('*')) {
        // A known area is not read again: hold() may have set it to hidden, which would then be
        // taken for its own value.
        if (known.has(el) || !el.style) continue;
        if (!/^(auto|scroll)$/.test(getComputedStyle(el).overflowY)) continue;
        const { style } = el;
        const value = style.getPropertyValue('overflow-y');
        known.set(el, [value, style.getPropertyPriority('overflow-y')]);
      }
    },
    /** Below its largest point every swipe moves the sheet. */
    hold() {
      for (const area of known.keys()) area.style.setProperty('overflow-y', 'hidden');
    },
    restore,
  };
}

/** Moves a sheet by the page's own scrolling: its host scrolls, and snaps to markers. */
export function createScrollSnapDriver(options: DriverOptions): SheetDriver {
  const { sheet, host } = options;
  const doc = sheet.ownerDocument;
  const view = doc.defaultView as Window & typeof globalThis;
  // Without this event the end of scrolling is inferred from a pause, through restSoon().
  const hasScrollEnd = 'onscrollend' in host;
  const hasTimelines = typeof view.ScrollTimeline === 'function';
  const areas = createScrollAreas(sheet);
  const restoreStyles = [setStyles(host, HOST_STYLES), setStyles(sheet, SHEET_STYLES)];

  let state: MachineState = initialState(0, -1);
  // The extent at a scroll position of 0: CLOSED for a sheet that can be dismissed, otherwise that
  // of its first point, below which it then can't be scrolled.
  let extentAtTop = CLOSED;
  let markers: HTMLElement[] = [];
  // A passing snap place that holds a caught sheet under a still finger.
  let catchMarker: HTMLElement | undefined;
  let flip: Flip | undefined;
  /** Also that of a closed sheet, which it keeps out of sight. */
  let lastAnimation: Animation | undefined;
  let touching = false;
  let stopTouch: Cleanup | undefined;
  /** Sizes that changed while a finger held the sheet. */
  let missedLayout: (() => void) | undefined;
  // The scrolling ended while a finger was still down, so touchEnd() has to see to the rest.
  let restMissed = false;
  let isDragging = false;
  let closing: 'close' | 'swipe' | null = null;
  let restTimer: ReturnType<typeof setTimeout> | undefined;
  let frame: number | undefined;
  let targetId: string | null = null;

  const points = () => options.config().snapPoints;
  const pointOf = (id: string | null | undefined) => points().find((point) => point.id === id);
  const largest = () => largestExtent(options.config());
  // With extentAtTop at -120 an extent of 300 lies at offset 420. An extent below the top gives 0,
  // as the host can't scroll there.
  const offsetOf = (extent: number) => Math.max(extentAtTop, extent) - extentAtTop;
  // The room beyond the largest point doesn't count: with a top of -120 and a largest point of
  // 500, a scroll position of 630 gives 510 and so 500.
  const scrollExtent = () => Math.min(host.scrollTop + extentAtTop, largest());

  function flipExtent({ extentAt, startTime }: Flip) {
    // The start of an opening still lies ahead, and the time before it counts as 0.
    return extentAt(Math.max(0, performance.now() - startTime));
  }

  // During a flip the host is already at the goal, so its scroll position would give the end and
  // not what shows.
  const presentExtent = () => (flip ? flipExtent(flip) : scrollExtent());

  function nearestTo(extent: number) {
    const extents = points().map((point) => point.extent);
    return points()[nearestIndex(extents, extent)]!;
  }

  // A marker with alignment 'none' is no place to stop and only makes the content longer.
  function addMarker(offset: number, align: 'start' | 'none') {
    const marker = doc.createElement('div');
    marker.setAttribute('aria-hidden', 'true');
    marker.style.cssText =
      `position:absolute;left:0;width:1px;height:1px;top:${offset}px;` +
      `scroll-snap-align:${align};pointer-events:none`;
    host.append(marker);
    return marker;
  }

  // Translates the snap points into markers and places the sheet. It changes extentAtTop, so
  // callers set the scroll position anew afterwards.
  function layout() {
    const { dismissible, dimension, snapPoints } = options.config();
    extentAtTop = dismissible ? CLOSED : snapPoints[0]!.extent;
    // With a dimension of 800 and a top of -120 the sheet starts at 920. Scrolled by 420 its edge
    // is at 500, which shows the 300 of that extent.
    sheet.style.top = `${dimension - extentAtTop}px`;
    const stale = markers;
    const extents = snapPoints.map(({ extent }) => extent);
    if (dismissible) extents.unshift(extentAtTop);
    // The last pixel of content decides how far the host scrolls. For a largest point of 500 and a
    // top of -120 this marker allows 500 + 24 + 120 = 644.
    const end = largest() + OVERSCROLL_ROOM - extentAtTop + host.clientHeight - 1;
    // The new ones first: without any the host would scroll back to its start.
    markers = [
      ...extents.map((extent) => addMarker(extent - extentAtTop, 'start')),
      addMarker(end, 'none'),
    ];
    for (const marker of stale) marker.remove();
    areas.find();
  }

  /** The effects follow the scrolling without a script. */
  function trackScroll() {
    if (!hasTimelines) return;
    // Both values are fixed for this timeline, which is why settle() calls here again after each
    // layout.
    const top = extentAtTop;
    const limit = largest();
    const range = limit + OVERSCROLL_ROOM - top;
    options.onMotion({
      type: 'timeline',
      timeline: new view.ScrollTimeline({ source: host, axis: 'block' }),
      // With a top of -120 and a limit of 500 the range is 644: half way gives 202, and the end
      // gives 524, cut to 500.
      extentAt: (progress) => Math.min(limit, progress * range + top),
    });
  }

  // Makes a point the resting place, after a scroll as after a flip. An unknown id changes
  // nothing.
  function settle(id: string) {
    const at = points().findIndex((point) => point.id === id);
    const point = points()[at];
    if (!point) return;
    state = initialState(point.extent, at);
    targetId = id;
    host.style.pointerEvents = options.isInteractive(id) ? 'none' : 'auto';
    // Only at the last point may the content scroll; at the others a swipe on it has to move the
    // sheet.
    if (at === points().length - 1) areas.restore();
    else areas.hold();
    options.onRest(id);
    trackScroll();
    // Last, because a missed layout can run through settle() again and must find this one
    // complete.
    catchUp();
  }

  function catchUp() {
    const missed = missedLayout;
    // Cleared before the call, since relayout() can come back here through settle() and would
    // repeat itself.
    missedLayout = undefined;
    missed?.();
  }

  // The last animation can outlive its flip on a closed sheet, so it is tracked and cancelled
  // separately. Without it the sheet shows where the host has scrolled.
  function stopFlip() {
    flip = undefined;
    const stopped = lastAnimation;
    lastAnimation = undefined;
    stopped?.cancel();
  }

  // The jump of the host and the first frame of the animation cancel out: going from 100 to 300
  // the sheet starts 200px lower than its new place and ends at 0.
  function animateTo(
    target: number,
    from: number,
    startTime: number,
    onFinish: () => void,
    record?: Flip,
  ) {
    stopFlip();
    const { response, dampingRatio } = options.config().physics;
    const spring = { from, to: target, velocity: 0, response, dampingRatio };
    const motion = settleMotion(spring, CLOSED, options.reducedMotion());
    // At least 1 ms, so that an onfinish follows even without motion and callers need no second
    // path.
    const duration = Math.max(1, motion.duration);
    // The host can't scroll below its top, and the translate covers the rest: closing from a top
    // of 300 to -120 ends at a translate of 420px.
    const place = Math.max(extentAtTop, target);
    host.scrollTop = offsetOf(target);
    const translate = (extent: number) => `0 ${place - extent}px`;
    const isShort = Math.abs(target - from) < 0.5;
    const isSampled = !isShort && !supportsLinear();
    let frames: Keyframe[] | PropertyIndexedKeyframes = {
      translate: [from, target].map(translate),
    };
    if (motion.fades) frames = fadeFrames(motion, CLOSED, translate);
    else if (isSampled) frames = sampleTranslate({ ...motion, duration }, translate);
    // Sampled and fade frames carry the curve in themselves, so an easing on top would bend it
    // twice.
    const isEven = motion.fades || isShort || isSampled;
    const easing = isEven ? 'linear' : motion.easing;
    const animation = sheet.animate(frames, { duration, fill: 'both', easing });
    animation.startTime = startTime;
    const { extentAt } = motion;
    // Whoever waits for its first frame knows the record.
    const started: Flip = Object.assign(record ?? {}, { animation, target, startTime, extentAt });
    flip = started;
    lastAnimation = animation;
    options.onMotion({ type: 'settle', extentAt, startTime, duration });
    animation.onfinish = () => {
      // A newer flip has taken over, perhaps in the same record, hence the comparison of
      // animations.
      if (flip?.animation !== animation) return;
      // Cleared first, because onFinish can lead to relayout(), which treats a sheet with a flip
      // differently.
      flip = undefined;
      onFinish();
      // After a close the filled animation stays and keeps the sheet out of sight. Otherwise it is
      // dropped, unless onFinish has started another, and the scroll position alone holds the
      // sheet.
      if (lastAnimation === animation && closing !== 'close') stopFlip();
    };
    return started;
  }

  function snapTo(id: string, reason: SnapReason) {
    const point = pointOf(id);
    if (!point || closing === 'close') return;
    closing = null;
    if (id !== targetId) {
      targetId = id;
      options.onSnap(id, reason);
    }
    // The present extent is worked out before animateTo() stops the running flip, so the new
    // motion starts from what shows.
    animateTo(point.extent, presentExtent(), performance.now(), () => settle(id));
  }

  // Takes the end of scrolling as an answer to where the sheet belongs. With a finger still down
  // it is only noted, and during a flip or closing the position says nothing.
  function rest() {
    clearTimeout(restTimer);
    if (touching) {
      restMissed = true;
      return;
    }
    if (flip || closing) return;
    const step = next(state, { type: 'rest', extent: scrollExtent() }, options.config());
    state = step.state;
    for (const effect of step.effects) {
      if (effect.type !== 'snap') continue;
      targetId = effect.id;
      options.onSnap(effect.id, effect.reason);
    }
    const rested = points()[state.restingIndex];
    if (rested) settle(rested.id);
  }

  function restSoon() {
    clearTimeout(restTimer);
    restTimer = setTimeout(rest, REST_TIMEOUT);
  }

  function dropCatch() {
    catchMarker?.remove();
    catchMarker = undefined;
  }

  function scrolled() {
    // animateTo() scrolls the host itself, and that must not pass for a drag.
    if (flip || closing) return;
    if (catchMarker && touching) {
      const held = Number.parseFloat(catchMarker.style.top);
      // The finger has really moved, by more than a rounding error, so the extra snap place must
      // go or the sheet would be drawn back to it.
      if (Math.abs(host.scrollTop - held) > 1) dropCatch();
    }
    // A touch becomes a drag with its first scroll event; a mere tap never does.
    if (touching && !isDragging) {
      isDragging = true;
      options.onDragChange(true);
    }
    if (!hasTimelines) {
      // However many scroll events come, the extent is reported once per frame.
      frame ??= view.requestAnimationFrame(() => {
        frame = undefined;
        options.onFrame(scrollExtent());
      });
    }
    clearTimeout(restTimer);
    if (!hasScrollEnd && !touching) restSoon();
  }

  /** Keeps a moving sheet under the finger that has touched it. */
  function catchFlip(caught: Flip) {
    // Read before stopFlip(), after which only the goal would be left.
    const extent = flipExtent(caught);
    const offset = offsetOf(extent);
    stopFlip();
    // The marker comes before the scrolling: with mandatory snapping the host would otherwise be
    // pulled from this offset to a snap point.
    catchMarker = addMarker(offset, 'start');
    host.scrollTop = offset;
    options.onFrame(extent);
    trackScroll();
  }

  function touchStart(event: TouchEvent) {
    touching = true;
    stopTouch?.();
    stopTouch = followOrphan(event, (later) => {
      if (later.type !== 'touchmove') touchEnd(later);
    });
    restMissed = false;
    if (flip && !closing) catchFlip(flip);
  }

  function endDrag() {
    if (!isDragging) return;
    isDragging = false;
    options.onDragChange(false);
  }

  function touchEnd(event: TouchEvent) {
    // Kept from before endDrag(), which resets it.
    const dragged = isDragging;
    touching = false;
    stopTouch?.();
    endDrag();
    // The marker is still there, so the finger never moved the sheet. No scroll will bring it to a
    // point, and it is sent to the nearest one.
    if (catchMarker) {
      dropCatch();
      snapTo(nearestTo(scrollExtent()).id, 'swipe');
      return;
    }
    // A negative position arises where the browser lets a scroller bounce. More than 2px of it
    // counts as an attempt to close.
    if (!options.config().dismissible && host.scrollTop < -2) options.onDismissAttempt(event);
    if (restMissed || !hasScrollEnd) restSoon();
    restMissed = false;
    // After a drag the rest that follows does this in settle().
    if (!dragged) catchUp();
  }

  // Lays out for new sizes, but not under a finger, where a changed scroll position would tear the
  // sheet away.
  function relayout(immediate: boolean, fallback?: string) {
    if (closing || targetId === null) return;
    if (touching) {
      missedLayout = () => relayout(immediate, fallback);
      return;
    }
    const point = pointOf(targetId) ?? pointOf(fallback) ?? nearestTo(presentExtent());
    const { id, extent } = point;
    // Kept to see whether the layout moves the origin of the offsets, which makes the host's
    // position wrong even if the goal is the same.
    const topBefore = extentAtTop;
    layout();
    if (id !== targetId) {
      targetId = id;
      options.onSnap(id, 'content-resize');
    }
    if (!flip) {
      host.scrollTop = offsetOf(extent);
      settle(id);
    } else if (flip.target !== extent || extentAtTop !== topBefore) {
      const from = flipExtent(flip);
      // An opening that still waits for its start must not begin sooner through this.
      const startTime = Math.max(performance.now(), flip.startTime);
      // The same record is passed on, so the callback that open() left waiting still recognizes
      // its flip and starts the new animation.
      animateTo(extent, from, startTime, () => settle(id), flip);
    }
  }

  // Shrinks the observed box from below. With 121 the sheet counts as gone once it is out of the
  // page, while on iOS it has to go down to the host's own end.
  const margin = isIOS() ? 1 : HOST_OVERHANG + 1;
  const observer = new view.IntersectionObserver(
    (entries) => {
      // Several changes may arrive together, and the last entry is the current one.
      const isGone = entries.at(-1)?.isIntersecting === false;
      if (!isGone || flip || closing || targetId === null) return;
      if (!options.config().dismissible) return;
      // Set before the callback, so that target() gives null there. A refused dismissal comes back
      // through snapTo().
      closing = 'swipe';
      targetId = null;
      options.onDismiss();
    },
    { root: host, rootMargin: `0px 0px -${margin}px 0px`, threshold: 0 },
  );
  observer.observe(sheet);

  const passive = { passive: true };
  const stops = [
    on(host, 'scroll', scrolled, passive),
    on(host, 'touchstart', touchStart, passive),
    on(host, 'touchend', touchEnd, passive),
    on(host, 'touchcancel', touchEnd, passive),
  ];
  if (hasScrollEnd) stops.push(on(host, 'scrollend', rest));

  return {
    open(id, animate) {
      closing = null;
      targetId = id;
      layout();
      const point = pointOf(id);
      if (!point) return;
      if (!animate) {
        stopFlip();
        host.scrollTop = offsetOf(point.extent);
        settle(id);
        return;
      }
      // The start lies ahead, and the filled animation keeps the sheet closed until the first
      // frame has been shown.
      const held = performance.now() + OPEN_HOLD;
      const opening = animateTo(point.extent, CLOSED, held, () => settle(id));
      afterFirstFrame(view, (startTime) => {
        if (flip !== opening) return;
        // The animation and the record have to agree, as flipExtent() reckons with the record.
        opening.animation.startTime = startTime;
        opening.startTime = startTime;
        options.onMotionStart(startTime);
      });
    },

    close() {
      const isClosing = closing !== null;
      closing = 'close';
      if (isClosing) return;
      // Without a target relayout() and the observer leave the closing sheet alone.
      targetId = null;
      animateTo(CLOSED, presentExtent(), performance.now(), () => options.onRest(null));
    },

    snapTo,

    nudge() {
      const point = pointOf(targetId);
      if (closing || options.reducedMotion() || !point) return;
      const { id, extent } = point;
      // The goal is the present place, so only the animation moves: at an extent of 300 it starts
      // from 280 and springs back.
      animateTo(extent, extent - NUDGE_DEPTH, performance.now(), () => settle(id));
    },

    relayout,

    target: () => (closing ? null : targetId),
    isMoving: () => flip !== undefined || isDragging,

    destroy() {
      stopFlip();
      dropCatch();
      stopTouch?.();
      clearTimeout(restTimer);
      if (frame !== undefined) view.cancelAnimationFrame(frame);
      observer.disconnect();
      for (const stop of stops) stop();
      for (const marker of markers) marker.remove();
      areas.restore();
      endDrag();
      sheet.style.removeProperty('top');
      // settle() may have switched this to 'none'. The value that setStyles() wrote is back in
      // place before its restore runs.
      host.style.pointerEvents = HOST_STYLES['pointer-events'];
      for (const restore of restoreStyles) restore();
    },
  };
}
