/*
 * Runs `position` against real layout: a typical test adds an anchor and a popup to the page,
 * starts the positioning and compares rounded viewport coordinates. The first placement happens
 * within the call and can be read at once, while later moves arrive with frames and are polled
 * through `seen`. Several cases run twice, once with the popup attached by the browser and once
 * placed by coordinates. The numbers follow from an anchor of 80 by 20, a popup of 200 by 100, a
 * gap of 4, an edge padding of 8 and a viewport of 1280 by 800.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { nextFrame } from '../../../../tests/support/touch';
import { type PositionAnchor, type Positioning, type PositionOptions, position } from './position';

/**
 * An inline transition, even one of 1ms on opacity, makes a popup go by coordinates instead of
 * being attached; the first table checks this.
 */
const FIXED = 'transition: opacity 1ms;';

/**
 * Filled by `start`, so that timers and listeners end after a test that failed halfway too.
 */
let stops: Positioning[] = [];

beforeEach(() => {
  document.body.style.margin = '0';
});

// The positionings stop before the page is emptied, so none of them reacts to its anchor being
// removed.
afterEach(() => {
  for (const stop of stops) stop();
  stops = [];
  document.body.replaceChildren();
  document.body.removeAttribute('style');
  window.scrollTo(0, 0);
});

/**
 * Only the first element of the markup is used. Appending moves it out of the holder, which itself
 * never enters the page.
 */
function add(html: string, parent: Element | ShadowRoot = document.body) {
  const holder = document.createElement('div');
  holder.innerHTML = html;
  const el = holder.firstElementChild as HTMLElement;
  parent.append(el);
  return el;
}

/**
 * The coordinates count from the nearest positioned ancestor. Without a parent they equal viewport
 * coordinates as long as the page isn't scrolled.
 */
const addAnchor = (x = 300, y = 300, parent?: Element | ShadowRoot) =>
  add(
    `<button style="position:absolute; box-sizing:border-box; padding:0; border:0;
      left:${x}px; top:${y}px; width:80px; height:20px">Open</button>`,
    parent,
  );

/**
 * A manual popover doesn't close others when it opens, so two popups can stand at once. The given
 * style comes last and can override the defaults.
 */
const addPopup = (style = '', parent?: Element | ShadowRoot) => {
  const popup = add(
    `<div popover="manual" style="box-sizing:border-box; padding:0; border:0; overflow:visible;
      width:200px; height:100px; ${style}">Content</div>`,
    parent,
  );
  // The popup has to be in the document by now, as showing a disconnected popover throws.
  popup.showPopover();
  return popup;
};

function start(
  anchor: PositionAnchor | (() => PositionAnchor),
  popup: HTMLElement,
  options?: PositionOptions | (() => PositionOptions),
) {
  const stop = position(anchor, popup, options);
  stops.push(stop);
  return stop;
}

const corner = (el: Element) => {
  const { x, y } = el.getBoundingClientRect();
  return { x: Math.round(x), y: Math.round(y) };
};

/** What is seen once the popup has settled. */
const seen = (popup: HTMLElement) =>
  expect.poll(() => ({ ...corner(popup), side: popup.dataset.side }), { interval: 10 });

/**
 * An inline `position-anchor` tells an attached popup from one that is placed by coordinates.
 */
const isAttached = (popup: HTMLElement) => !!popup.style.getPropertyValue('position-anchor');

test.each([
  ['attached by the browser', '', true],
  ['placed by coordinates', FIXED, false],
])('a popup %s flips and shifts at every edge while its anchor moves', async (_, style, css) => {
  const anchor = addAnchor();
  const popup = addPopup(style);
  start(anchor, popup);
  // Below the anchor: 300 + 20 + a gap of 4.
  expect(corner(popup)).toEqual({ x: 300, y: 324 });
  expect(isAttached(popup)).toBe(css);

  // At y 770 the popup would end at 894 of 800, so it flips to 770 - 4 - 100 = 666. At x 1190 it
  // shifts back to 1280 - 8 - 200 = 1072, and at x -30 it shifts in to 8. At x -90 the anchor is
  // wholly outside, and the popup stops at the anchor's right edge, -10, instead of keeping the
  // padding.
  for (const [x, y, expected] of [
    [300, 770, { x: 300, y: 666, side: 'top' }],
    [1190, 770, { x: 1072, y: 666, side: 'top' }],
    [1190, 2, { x: 1072, y: 26, side: 'bottom' }],
    [-30, 2, { x: 8, y: 26, side: 'bottom' }],
    [-90, 400, { x: -10, y: 424, side: 'bottom' }],
    [300, 300, { x: 300, y: 324, side: 'bottom' }],
  ] as const) {
    Object.assign(anchor.style, { left: `${x}px`, top: `${y}px` });
    await seen(popup).toEqual(expected);
  }
});

test.each(['', FIXED])('a popup beside its anchor does the same (%j)', async (style) => {
  const anchor = addAnchor();
  const popup = addPopup(style);
  start(anchor, popup, { side: 'right', align: 'center', sideOffset: 10 });
  // Beside the anchor: 300 + 80 + 10 across, and 300 + 10 - 50 to centre it.
  expect(corner(popup)).toEqual({ x: 390, y: 260 });
  // At x 1100 the right side would need room up to 1390, so the popup goes to 1100 - 10 - 200 =
  // 890. Centred on y 790 it would start at 750 and is held at 800 - 8 - 100 = 692.
  for (const [x, y, expected] of [
    [1100, 300, { x: 890, y: 260, side: 'left' }],
    [1100, 790, { x: 890, y: 692, side: 'left' }],
    [10, 0, { x: 100, y: 8, side: 'right' }],
  ] as const) {
    Object.assign(anchor.style, { left: `${x}px`, top: `${y}px` });
    await seen(popup).toEqual(expected);
  }
});

test.each(['', FIXED])('a popup follows its anchor through real scrolling (%j)', async (style) => {
  const list = add(
    '<div style="height:600px; width:600px; overflow:auto; position:relative"></div>',
  );
  // One tall box makes the list scroll and the next one the page, so the anchor is moved by both
  // kinds of scrolling.
  add('<div style="height:3000px"></div>', list);
  add('<div style="height:3000px"></div>');
  const anchor = addAnchor(300, 500, list);
  const popup = addPopup(style);
  start(anchor, popup);
  await seen(popup).toEqual({ x: 300, y: 524, side: 'bottom' });
  await userEvent.wheel(page.elementLocator(list), { delta: { y: 120 } });
  // The list's scroll takes 120 off 524, and the page's then takes 50 more.
  await seen(popup).toEqual({ x: 300, y: 404, side: 'bottom' });
  window.scrollTo(0, 50);
  expect(window.scrollY).toBe(50);
  await seen(popup).toEqual({ x: 300, y: 354, side: 'bottom' });

  // What hasn't been drawn yet doesn't count as its place.
  await nextFrame();
  await nextFrame();
  anchor.remove();
  await expect.poll(() => isAttached(popup)).toBe(false);
  await seen(popup).toEqual({ x: 300, y: 354, side: 'bottom' });
});

test('a popup that loses its anchor stays, and finds it again', async () => {
  const anchor = addAnchor();
  const popup = addPopup();
  start(() => anchor, popup);
  anchor.style.display = 'none';
  await expect.poll(() => isAttached(popup)).toBe(false);
  expect(corner(popup)).toEqual({ x: 300, y: 324 });
  Object.assign(anchor.style, { display: '', left: '400px' });
  // Found again, the popup is placed by coordinates, as one that was detached isn't attached a
  // second time.
  await seen(popup).toEqual({ x: 400, y: 324, side: 'bottom' });
});

test('a popup that grows moves to where it fits', async () => {
  const anchor = addAnchor(300, 600);
  const popup = addPopup(FIXED);
  start(anchor, popup);
  expect(popup.dataset.side).toBe('bottom');
  popup.style.height = '300px';
  // Below, it would now end at 924, so it goes above: 600 - 4 - 300.
  await seen(popup).toEqual({ x: 300, y: 296, side: 'top' });
});

test('styles learn the room, the size of the anchor and the origin', async () => {
  const popup = addPopup();
  start(addAnchor(), popup, { align: 'end', side: 'top' });
  const value = (name: string) => popup.style.getPropertyValue(name);
  expect(popup.dataset).toMatchObject({ side: 'top', align: 'end' });
  // Above the anchor 300 - 4 - 8 is left, and across the page 1280 - 2 * 8.
  expect(value('--available-height')).toBe('288px');
  expect(value('--available-width')).toBe('1264px');
  expect(value('--anchor-width')).toBe('80px');
  expect(value('--anchor-height')).toBe('20px');
  // With the right edges aligned, the popup spans 180 to 380, so the origin is its bottom right
  // corner. The anchor's middle at 340 lies 160 from its left edge.
  expect(value('--transform-origin')).toBe('200px 100px');
  expect(value('--arrow-offset')).toBe('160px');
});

test('in right-to-left text a popup starts at the right edge', () => {
  const popup = addPopup('direction: rtl');
  start(addAnchor(), popup);
  // The right edges meet at 380, so the popup begins at 180. `data-align` keeps the logical word.
  expect(corner(popup)).toEqual({ x: 180, y: 324 });
  expect(popup.dataset.align).toBe('start');
});

// The scale works from the top left corner and so leaves the corner in place, while the
// translation stays visible: 324 - 10 = 314. The animation is paused and set by hand, which keeps
// the scale fixed during each poll.
test('a popup that grows into view is placed by its full size', async () => {
  const popup = addPopup('transform-origin: 0 0; rotate: 0deg; translate: 0 -10px');
  const growing = popup.animate([{ scale: 0.5 }, { scale: 1 }], { duration: 1000 });
  growing.pause();
  const anchor = addAnchor();
  start(anchor, popup);
  for (const time of [0, 400, 900]) {
    growing.currentTime = time;
    anchor.style.left = `${300 + time / 10}px`;
    await expect.poll(() => corner(popup)).toEqual({ x: 300 + time / 10, y: 314 });
  }
});

test('inside a scaled page part everything is counted in its own units', async () => {
  const scaled = add(
    '<div style="position:absolute; left:100px; top:50px; width:800px; height:600px;' +
      ' transform:scale(0.5); transform-origin:0 0"></div>',
  );
  const anchor = addAnchor(200, 200, scaled);
  // Not a popover, since the top layer would take it out of the scaled box.
  const popup = add(
    '<div style="box-sizing:border-box; width:200px; height:100px">Content</div>',
    scaled,
  );
  start(anchor, popup);
  expect(corner(anchor)).toEqual({ x: 200, y: 150 });
  // The gap of 4 is drawn as 2, so the popup starts at 150 + 10 + 2. The anchor's width is still
  // told as 80px, not as the 40 seen on screen.
  expect(corner(popup)).toEqual({ x: 200, y: 162 });
  expect(popup.style.getPropertyValue('--anchor-width')).toBe('80px');
  anchor.style.left = '300px';
  await seen(popup).toEqual({ x: 250, y: 162, side: 'bottom' });
});

test('an arrow is held off the corner and says so', async () => {
  const popup = addPopup('border: 2px solid');
  const arrow = add('<div style="width:10px; height:5px"></div>', popup);
  const anchor = addAnchor();
  start(anchor, popup, { arrow: () => arrow });
  // The anchor's middle at 340, less 302 for the inside of the border, less half the arrow.
  expect(arrow.style.left).toBe('33px');
  expect(arrow).not.toHaveAttribute('data-arrow-clamped');
  anchor.style.width = '8px';
  // The middle is now at 304, which would put the arrow at -3; the default padding holds it at 6.
  await expect.poll(() => arrow.style.left).toBe('6px');
  expect(arrow).toHaveAttribute('data-arrow-clamped', '');
  expect(arrow.dataset.side).toBe('bottom');
});

test('changed options and a new anchor count at once', async () => {
  const [first, second] = [addAnchor(), addAnchor(500, 500)];
  const popup = addPopup();
  let anchor = first;
  let options: PositionOptions = {};
  const stop = start(
    () => anchor,
    popup,
    () => options,
  );
  options = { side: 'top' };
  // `follow` only asks for a frame, so the move is polled; `place` below works at once.
  stop.follow();
  await seen(popup).toEqual({ x: 300, y: 196, side: 'top' });
  anchor = second;
  stop.place();
  expect(corner(popup)).toEqual({ x: 500, y: 396 });
  // The anchor left behind loses its name, as no other popup is attached to it.
  expect(first.style.getPropertyValue('anchor-name')).toBe('');
});

test('a popup keeps its place when another one leaves the anchor they share', async () => {
  const [shared, other] = [addAnchor(), addAnchor(500, 500)];
  const [popup, tooltip] = [addPopup(), addPopup()];
  start(shared, popup);
  let anchor = shared;
  // The options are unchanged, so `follow` does nothing here. The new anchor is found by the
  // frames that the start has already asked for.
  start(() => anchor, tooltip).follow();
  anchor = other;
  await seen(tooltip).toEqual({ x: 500, y: 524, side: 'bottom' });
  expect(isAttached(popup)).toBe(true);
  expect(shared.style.getPropertyValue('anchor-name')).not.toBe('');
  expect(corner(popup)).toEqual({ x: 300, y: 324 });
});

test('an anchor in a shadow root is followed', async () => {
  const host = add('<div></div>');
  const root = host.attachShadow({ mode: 'open' });
  const anchor = addAnchor(300, 300, root);
  const popup = addPopup();
  start(anchor, popup);
  expect(isAttached(popup)).toBe(false);
  anchor.style.left = '350px';
  await seen(popup).toEqual({ x: 350, y: 324, side: 'bottom' });
});

// The first placement switches transitions off and back on within the call. The shorthand and a
// single property are kept in different ways, so both are tried.
test('inline transitions of the popup survive its placement', () => {
  const popup = addPopup('transition-duration: 150ms');
  start(addAnchor(), popup);
  expect(popup.style.transitionDuration).toBe('150ms');
  const other = addPopup('transition: opacity 200ms ease-in');
  start(addAnchor(), other);
  expect(other.style.transition).toBe('opacity 200ms ease-in');
});

/** Counts the listeners that are added and not removed. */
function countListeners() {
  let count = 0;
  // Taken before the spies are set, as the replacements call the real methods. Calls are counted,
  // so a listener that ends by `once` or a signal would stay counted.
  const { addEventListener, removeEventListener } = EventTarget.prototype;
  vi.spyOn(EventTarget.prototype, 'addEventListener').mockImplementation(function (
    this: EventTarget,
    ...given
  ) {
    count++;
    addEventListener.apply(this, given);
  });
  vi.spyOn(EventTarget.prototype, 'removeEventListener').mockImplementation(function (
    this: EventTarget,
    ...given
  ) {
    count--;
    removeEventListener.apply(this, given);
  });
  return () => count;
}

test('a still popup asks for no frames, and a stopped one leaves nothing behind', async () => {
  const listeners = countListeners();
  const timers = vi.spyOn(window, 'setInterval');
  const cleared = vi.spyOn(window, 'clearInterval');
  const frames = vi.spyOn(window, 'requestAnimationFrame');
  const anchor = addAnchor();
  const stop = position(anchor, addPopup(), {});
  // The second popup shares the anchor and shows that stopping the first leaves its listeners
  // alone.
  const other = position(anchor, addPopup(), {});
  const timer = () => new Promise((resolve) => setTimeout(resolve, 60));
  // Waits for a span of 60ms in which no frame was asked for.
  await expect
    .poll(async () => {
      frames.mockClear();
      await timer();
      return frames.mock.calls.length;
    })
    .toBe(0);

  expect(listeners()).toBeGreaterThan(0);
  stop();
  expect(listeners()).toBeGreaterThan(0);
  other();
  expect(listeners()).toBe(0);
  for (const { value } of timers.mock.results) expect(cleared).toHaveBeenCalledWith(value);
  anchor.style.left = '500px';
  await timer();
  // The calls were last cleared in the poll, so this also covers the move of the anchor after both
  // have stopped.
  expect(frames).not.toHaveBeenCalled();
  vi.restoreAllMocks();
});

test('a measured anchor is followed in every frame, as nothing reports its moves', async () => {
  let x = 100;
  const popup = addPopup();
  start({ getBoundingClientRect: () => new DOMRect(x, 200, 0, 0) }, popup);
  // The loop assigns the outer `x`, which the anchor's function reads at its next measurement.
  for (x of [150, 400]) await seen(popup).toEqual({ x, y: 204, side: 'bottom' });
  start({ x: 50, y: 60 }, popup);
  // Read before the first positioning gets another frame.
  expect(corner(popup)).toEqual({ x: 50, y: 64 });
});
