/*
 * Keeps a popup beside its anchor, letting the browser hold it by CSS anchoring where it can and
 * writing `left` and `top` otherwise. `update` is the centre: it reads the options and the anchor,
 * returns early if nothing differs from last time, and otherwise computes a place, applies it and
 * describes it to the styles and the arrow. For a watched anchor, `wake` starts frames and `step`
 * lets them run out once all is still, while `glance` and a slow timer take single looks.
 * Computation happens in viewport pixels; what is written is divided by the scale of the
 * surrounding page.
 */
import type { Cleanup } from '../kernel/types';
import {
  anchorable,
  anchorStyles,
  fillsLayoutViewport,
  nameAnchor,
  unnameAnchor,
} from './anchoring';
import { shadowRootsAround, watchMoves, watchShadowRoots } from './moves';
import {
  type Align,
  type Anchor,
  type AnchorBox,
  anchorRect,
  arrowOffset,
  type Box,
  computeArrow,
  computePlacement,
  exactSize,
  isVertical,
  type Placed,
  physicalAlign,
  renderedRect,
  type Size,
  transformOrigin,
  untransformed,
  visibleViewport,
} from './placement';
import { physicalSide, type Side } from './sides';
import { ahead, registerUninherited } from './style';

type StyledElement = HTMLElement | SVGElement;

interface Corner {
  x: number;
  y: number;
}

/** Numbers may come as text, from attributes. */
export interface PositionOptions {
  side?: Side | undefined;
  align?: Align | undefined;
  sideOffset?: number | string | undefined;
  alignOffset?: number | string | undefined;
  collisionPadding?: number | string | undefined;
  /**
   * A function is asked again at each update, so the arrow may appear, go or change while the
   * popup stands.
   */
  arrow?: StyledElement | null | undefined | (() => StyledElement | null | undefined);
  arrowPadding?: number | string | undefined;
}

export type PositionAnchor = Anchor | null | undefined;

/** Where a popup stands, and by how much the page around it scales it. */
interface Standing extends Placed {
  /**
   * The size as drawn, already multiplied by the scales.
   */
  width: number;
  height: number;
  scaleX: number;
  scaleY: number;
}

/** Ends the positioning; what it wrote stays. */
export interface Positioning {
  (): void;
  /** Looks whether the options changed, and moves the popup if so. */
  follow: () => void;
  /** Places the popup at once, as if for the first time. */
  place: () => void;
}

/**
 * Milliseconds between the looks that are taken even when no move was reported.
 */
const SLOW_CHECK = 500;
/**
 * So many updates in a row without a change end the frames.
 */
const STILL_FRAMES = 3;
/**
 * A positioning leaves its styles when it stops, so a later one on the same popup takes these off
 * if it goes by coordinates.
 */
const ANCHORING = ['position-anchor', 'position-try-fallbacks', 'position-visibility'];

/** The anchors that popups are attached to, one entry for each popup. */
const attachments = new Set<{ anchor: HTMLElement; name: string }>();

function registerRoom() {
  registerUninherited(['--available-height', '--available-width']);
}

let prepared = false;

/**
 * Optional, as `position` registers the properties itself.
 */
export function preparePosition() {
  if (prepared) return;
  prepared = true;
  ahead(registerRoom);
}

/** Writes only what differs from what it wrote last. */
export function createWriter(el: StyledElement) {
  // Null stands for a removed attribute and a missing entry for one never written, so a first null
  // still removes what the markup had.
  const written = new Map<string, string | null>();
  const isNew = (key: string, value: string | null) => {
    if (written.get(key) === value) return false;
    written.set(key, value);
    return true;
  };
  return {
    style(name: string, value: string) {
      if (isNew(name, value)) el.style.setProperty(name, value);
    },
    attribute(name: string, value: string | null) {
      // The brackets keep attributes apart from style properties in the shared map.
      if (!isNew(`[${name}]`, value)) return;
      if (value === null) el.removeAttribute(name);
      else el.setAttribute(name, value);
    },
    reset: () => written.clear(),
  };
}

function arrowOf({ arrow }: PositionOptions) {
  // Null becomes undefined, so that "no arrow" equals the initial `writtenArrow`.
  return (typeof arrow === 'function' ? arrow() : arrow) ?? undefined;
}

/**
 * Only null and undefined take the defaults: an offset of 0 stays 0, and "12" becomes 12.
 */
function resolve(options: PositionOptions) {
  return {
    side: options.side ?? 'bottom',
    align: options.align ?? 'start',
    sideOffset: Number(options.sideOffset ?? 4),
    alignOffset: Number(options.alignOffset ?? 0),
    collisionPadding: Number(options.collisionPadding ?? 8),
    arrowPadding: Number(options.arrowPadding ?? 6),
  };
}

/** A drawn arrow has no offset size. */
function offsetSize(el: StyledElement) {
  return el instanceof HTMLElement
    ? { width: el.offsetWidth, height: el.offsetHeight }
    : { width: el.clientWidth, height: el.clientHeight };
}

function pixels(value: string) {
  // Keywords such as "auto" count as 0.
  return Number.parseFloat(value) || 0;
}

/**
 * Rounds to whole device pixels: at a ratio of 2, 10.3 becomes 10.5px.
 */
function snapped(value: number) {
  const ratio = window.devicePixelRatio || 1;
  return `${Math.round(value * ratio) / ratio}px`;
}

/** Switches inline transitions off; the answer puts them back, single properties too. */
function holdTransition({ style }: HTMLElement): Cleanup {
  const { transition } = style;
  // The shorthand reads as empty when only some of its properties are set, so those are kept one
  // by one. They have to be read before "none" overwrites them.
  const single = transition ? [] : [...style].filter((name) => name.startsWith('transition'));
  const values = single.map((name) => [name, style.getPropertyValue(name)] as const);
  style.transition = 'none';
  return () => {
    // The shorthand goes first, since it resets the single properties.
    style.transition = transition;
    for (const [name, value] of values) style.setProperty(name, value);
  };
}

/** Places a popup next to its anchor and keeps it there until stopped. */
export function position(
  anchor: PositionAnchor | (() => PositionAnchor),
  el: HTMLElement,
  options: PositionOptions | (() => PositionOptions | undefined) = {},
): Positioning {
  const { style } = el;
  // Live: later reads show the styles of that moment.
  const computed = getComputedStyle(el);
  const writer = createWriter(el);
  let arrowWriter: ReturnType<typeof createWriter> | undefined;
  let writtenArrow: StyledElement | undefined;

  let stopped = false;
  let placed = false;
  // Whether to attach is decided once. A popup that is detached later goes by coordinates from
  // then on.
  let decided = false;
  /** Nothing reports the moves of an anchor that isn't an element. */
  let unwatched = false;
  let releaseTransition: Cleanup | undefined;

  // The inputs of the last placement as text; empty makes the next update run in full.
  let measured = '';
  let insideOf = '';
  let lastBox: AnchorBox | undefined;

  /** Set while the browser keeps the popup on its anchor. */
  let attached: { anchor: HTMLElement; name: string } | undefined;
  // What to take off the popup when it is detached.
  const attachedStyles = new Set<string>();
  let attachedAt = { x: 0, y: 0 };

  let roots: ShadowRoot[] = [];
  let releaseRoots: Cleanup = () => {};

  let frame = 0;
  let still = 0;

  const read = () => (typeof options === 'function' ? options() : options) ?? {};

  function pin() {
    // `inset` has to come before `left` and `top`, as it would reset them.
    Object.assign(style, { position: 'fixed', inset: 'auto', margin: '0', left: '0', top: '0' });
  }

  function measure(size = exactSize(computed, offsetSize(el))) {
    return untransformed(el.getBoundingClientRect(), size, computed);
  }

  /** Moves the popup from where it was measured to a point of the viewport. */
  function moveTo({ x, y }: Corner, from: ReturnType<typeof measure>) {
    const { scaleX, scaleY } = from;
    // The origin is where the popup would lie with `left` and `top` at 0, which differs from the
    // viewport's corner inside a transformed ancestor. If a popup at left 0 is measured at 100
    // with a scale of 0.5, reaching 200 takes (200 - 100) / 0.5 = 200px.
    const originX = from.x - pixels(computed.left) * scaleX;
    const originY = from.y - pixels(computed.top) * scaleY;
    writer.style('left', snapped((x - originX) / scaleX));
    writer.style('top', snapped((y - originY) / scaleY));
  }

  function detach() {
    const held = attached;
    if (!held) return;
    attached = undefined;
    // Deleted before the search below, or the popup's own entry would keep the name alive.
    attachments.delete(held);
    // Another popup may be attached to the same anchor by the same name.
    if (![...attachments].some((other) => other.anchor === held.anchor)) unnameAnchor(held.anchor);
    for (const name of attachedStyles) style.removeProperty(name);
    attachedStyles.clear();
    measured = '';
    pin();
    // The writer still remembers the removed values and would skip writing them again.
    writer.reset();
  }

  /** Decides whether the browser keeps the popup on its anchor, and later whether it still can. */
  function attach(element: HTMLElement | undefined, rendered: Box | undefined, viewport: Box) {
    // Attaching holds for one anchor only, and only while `fillsLayoutViewport` is true.
    if (attached && (attached.anchor !== element || !fillsLayoutViewport(viewport))) detach();
    if (attached) {
      nameAnchor(attached.anchor);
    } else if (!decided) {
      if (element && rendered && anchorable(element, rendered, el, computed, viewport)) {
        attached = { anchor: element, name: nameAnchor(element) };
        attachments.add(attached);
      } else {
        for (const name of ANCHORING) style.removeProperty(name);
      }
    }
    decided = true;
  }

  function endHold() {
    // A second call does nothing.
    releaseTransition?.();
    releaseTransition = undefined;
  }

  /** Tells the popup's styles where it stands and how much room it has. */
  function describe(box: Box, standing: Standing, rtl: boolean) {
    const { side, align, available, scaleX, scaleY } = standing;
    writer.attribute('data-side', side);
    writer.attribute('data-align', align);
    // An anchor 80px wide is drawn 40 wide at a scale of 0.5, and 40 / 0.5 gives the popup its own
    // 80px again.
    writer.style('--available-height', `${available.height / scaleY}px`);
    writer.style('--available-width', `${available.width / scaleX}px`);
    writer.style('--anchor-width', `${box.width / scaleX}px`);
    writer.style('--anchor-height', `${box.height / scaleY}px`);
    const { x, y } = transformOrigin(box, standing, side, align, rtl);
    writer.style('--transform-origin', `${Math.round(x / scaleX)}px ${Math.round(y / scaleY)}px`);
  }

  /** Points from the popup's edge at the middle of the anchor. */
  function pointArrow(
    box: Box,
    standing: Standing,
    arrowPadding: number,
    arrow: StyledElement | undefined,
    arrowSize: Size | undefined,
  ) {
    const { side, align, scaleX, scaleY } = standing;
    // Above or below the anchor the arrow slides sideways, otherwise up and down.
    const scale = isVertical(side) ? scaleX : scaleY;
    const padding = arrowPadding * scale;
    // The corner inside the border, from which an absolutely positioned child counts.
    const corner = {
      x: standing.x + el.clientLeft * scaleX,
      y: standing.y + el.clientTop * scaleY,
    };
    const inner = { ...corner, width: el.clientWidth * scaleX, height: el.clientHeight * scaleY };
    const pointed = arrowOffset(box, inner, side, padding) / scale;
    writer.style('--arrow-offset', `${Math.round(pointed)}px`);

    // A new arrow needs a new writer, as the old one remembers what another element was given.
    if (arrow !== writtenArrow) arrowWriter = arrow && createWriter(arrow);
    writtenArrow = arrow;
    // `--arrow-offset` is already written, so a popup without an arrow element has it too.
    if (!arrowWriter || !arrowSize) return;
    const scaled = { width: arrowSize.width * scaleX, height: arrowSize.height * scaleY };
    const edge = computeArrow(box, { ...standing, ...corner }, scaled, side, padding);
    const shift = `${Math.round(edge.offset / scale)}px`;
    arrowWriter.style('position', 'absolute');
    // The empty value removes the other axis, which a popup that changed from below to beside
    // would otherwise keep.
    arrowWriter.style('left', isVertical(side) ? shift : '');
    arrowWriter.style('top', isVertical(side) ? '' : shift);
    arrowWriter.attribute('data-side', side);
    arrowWriter.attribute('data-align', align);
    arrowWriter.attribute('data-arrow-clamped', edge.clamped ? '' : null);
  }

  function followRoots(element: Element | undefined) {
    const around = element ? shadowRootsAround(element) : [];
    // The watchers stay as long as the roots are the same and in the same order.
    if (around.length === roots.length && around.every((root, at) => root === roots[at])) return;
    releaseRoots();
    roots = around;
    releaseRoots = watchShadowRoots(around);
  }

  // Answers whether it placed the popup anew; `step` counts false as a still frame. False also
  // means that there is nothing to place it by.
  function update(): boolean {
    if (stopped) return false;
    const given = read();
    const settings = resolve(given);
    const target = typeof anchor === 'function' ? anchor() : anchor;
    if (!target) return false;
    const element = target instanceof Element ? (target as HTMLElement) : undefined;
    const rendered = element && renderedRect(element);
    // An anchor that isn't rendered leaves a placed popup where it is. Before the first placement
    // the code goes on with the anchor itself.
    if (placed && element && !rendered) {
      if (attached) {
        detach();
        // Measured after detaching, since that has pinned the popup to 0, 0; then it returns to
        // the last place it had while attached.
        moveTo(attachedAt, measure());
      }
      return false;
    }
    followRoots(element);
    unwatched = !element && 'getBoundingClientRect' in target;
    const viewport = visibleViewport();
    attach(element, rendered, viewport);
    // With a transition running, the measurement below could read a place on the way.
    if (!placed) releaseTransition ??= holdTransition(el);

    const box = anchorRect(rendered ?? target);
    const offset = offsetSize(el);
    const arrow = arrowOf(given);
    const arrowSize = arrow && offsetSize(arrow);
    // Leaves out the popup's own size, so `insideOf` still applies when only the popup grows or
    // shrinks.
    const surroundings = JSON.stringify([box, viewport, settings]);
    const inputs = JSON.stringify([surroundings, offset, arrowSize]);
    // The arrow is compared as an element too, because the text holds only its size.
    if (inputs === measured && arrow === writtenArrow) return false;
    measured = inputs;

    const rtl = computed.direction === 'rtl';
    const asked = physicalSide(settings.side, rtl);
    const exact = exactSize(computed, offset);
    if (attached) {
      const aligned = physicalAlign(settings.align, asked, rtl);
      const styles = anchorStyles(attached.name, asked, aligned, settings, exact);
      for (const [name, value] of Object.entries(styles)) {
        writer.style(name, value);
        attachedStyles.add(name);
      }
    }

    // The anchoring styles are written by now, so for an attached popup this is where the browser
    // puts it.
    const at = measure(exact);
    const { scaleX, scaleY } = at;
    // The side offset runs across the asked side and the align offset along it. Below an anchor
    // the gap is vertical and takes `scaleY`: 4 at a scale of 0.5 is 2 in the viewport.
    const [across, along] = isVertical(asked) ? [scaleY, scaleX] : [scaleX, scaleY];
    const size = { width: exact.width * scaleX, height: exact.height * scaleY };
    const placement = {
      ...settings,
      sideOffset: settings.sideOffset * across,
      alignOffset: settings.alignOffset * along,
      inside: insideOf === surroundings,
      rtl,
    };
    const result = computePlacement(box, size, viewport, placement);
    const before = lastBox;
    insideOf = result.inside ? surroundings : '';
    lastBox = box;

    if (attached) {
      const isAt = ({ x, y }: Corner) => Math.abs(at.x - x) <= 1 && Math.abs(at.y - y) <= 1;
      attachedAt = at;
      if (!isAt(result)) {
        // A popup that still fits the anchor's previous box is only late: after a scroll by 120 it
        // may be measured at 524 while 404 is computed. If it fits neither box, the browser's
        // choice differs from the computed one and coordinates take over.
        if (!before || !isAt(computePlacement(before, size, viewport, placement))) {
          detach();
          endHold();
          // Runs again only once, as the popup is no longer attached and `decided` prevents a new
          // attachment.
          return update();
        }
        // The browser follows a scroll only when it draws, so the next frame looks again.
        measured = '';
        attachedAt = result;
      }
    } else {
      moveTo(result, at);
    }
    if (!placed) {
      placed = true;
      // Reading applies the new place while there is still no transition towards it.
      void computed.left;
      endHold();
    }

    const standing = { ...result, ...size, scaleX, scaleY };
    describe(box, standing, rtl);
    pointArrow(box, standing, settings.arrowPadding, arrow, arrowSize);
    return true;
  }

  function request() {
    // At most one frame is pending at a time.
    if (!frame && !stopped) frame = requestAnimationFrame(step);
  }

  function step() {
    // Cleared first, or `request` would take this frame for one still to come.
    frame = 0;
    // After `wake`, three updates without a change end the frames, and a change starts the count
    // again. An unwatched anchor keeps them running.
    still = update() ? 0 : still + 1;
    if (still < STILL_FRAMES || unwatched) request();
  }

  function wake() {
    still = 0;
    request();
  }

  /** Looks once, and goes on only if something has moved. */
  function glance() {
    if (frame) return;
    // One still update then reaches the limit, while a change sets the count to 0 and keeps the
    // frames going.
    still = STILL_FRAMES - 1;
    request();
  }

  const followed = () => {
    const given = read();
    const { side, align, sideOffset, alignOffset, collisionPadding, arrowPadding } = given;
    // Made from the raw options without measuring anything.
    const key = [side, align, sideOffset, alignOffset, collisionPadding, arrowPadding].join();
    return { key, arrow: arrowOf(given) };
  };

  registerRoom();
  // Comes before the first update, as `moveTo` counts on `left` and `top` of a fixed popup.
  pin();
  const unwatch = watchMoves(wake, el, glance);
  const slowCheck = setInterval(() => {
    // Looks without asking for a frame, and wakes the frames only if the popup was placed anew.
    if (!frame && update()) wake();
  }, SLOW_CHECK);
  update();
  wake();
  let last = followed();

  // The anchor's name stays like the popup's styles. The entry goes, so another popup that leaves
  // the same anchor no longer counts this one.
  function stop() {
    stopped = true;
    cancelAnimationFrame(frame);
    clearInterval(slowCheck);
    unwatch();
    releaseRoots();
    if (attached) attachments.delete(attached);
  }

  return Object.assign(stop, {
    // Compares options and arrow only; a different anchor alone doesn't wake it. The move comes
    // with the next frame.
    follow() {
      const now = followed();
      if (now.key === last.key && now.arrow === last.arrow) return;
      last = now;
      wake();
    },
    // Forgetting what was written makes each value be written again, even if it was changed from
    // outside. Transitions are held as at the start, but whether to attach isn't decided anew.
    place() {
      writer.reset();
      arrowWriter?.reset();
      measured = '';
      placed = false;
      update();
      wake();
    },
  });
}
