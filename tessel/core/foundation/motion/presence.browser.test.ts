/*
 * Plays short CSS transitions on a fresh element per case and checks which attributes the motion
 * functions set, when they take them away and when they call back. It needs an engine that really
 * computes styles and runs animations. `show` builds the page and `flags` and `opacity` read it
 * back, while polling waits for callbacks that depend on frames and timers. Several cases act
 * before the next frame or microtask on purpose, so an added `await` can change what they test.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { animateIn, animateOut, durationOf, whenFinished, writeOpen } from './presence';

afterEach(() => {
  document.body.replaceChildren();
});

/**
 * The linear 80 ms make progress easy to predict: at 40 ms the opacity is half way. The child
 * moves by a mark on its parent, so animations in the subtree count as well.
 */
const CSS_TEXT = `
  .fade { transition: opacity 80ms linear; }
  .fade[data-starting-style], .fade[data-ending-style] { opacity: 0; }
  .child { transition: translate 80ms linear; }
  [data-starting-style] .child { translate: 50px 0; }
  .endless { animation: spin 40ms infinite; }
  @keyframes spin { to { rotate: 360deg; } }
`;

function show(html: string) {
  // The style element comes first, so that the last child is the element under test.
  document.body.innerHTML = `<style>${CSS_TEXT}</style>${html}`;
  const el = document.body.lastElementChild as HTMLElement;
  // Transitions lead from a style that has been computed.
  void getComputedStyle(el).opacity;
  return el;
}

/**
 * Names come in the order in which they were set, and the comparisons depend on it: the ending
 * mark precedes `inert`.
 */
const flags = (el: Element) => el.getAttributeNames().filter((name) => name !== 'class');
const opacity = (el: Element) => Number(getComputedStyle(el).opacity);

test('without animations an exit is over at once', () => {
  const el = show('<div></div>');
  // Nothing is running, so the callback comes before `animateOut` returns, with the marks already
  // cleared.
  const done = vi.fn(() => expect(flags(el)).toEqual([]));
  animateOut(el, done);
  expect(done).toHaveBeenCalledOnce();
});

test('an element enters from its starting style and leaves to its ending style', async () => {
  const el = show('<div class="fade"><p class="child">x</p></div>');
  const entered = vi.fn();
  animateIn(el, entered);
  // Setting the mark would itself start a transition from 1 to 0; `animateIn` finishes that one,
  // so the starting style applies at once.
  expect(opacity(el)).toBe(0);
  expect(getComputedStyle(el.firstElementChild!).translate).toBe('50px');
  await expect.poll(() => entered.mock.calls.length, { interval: 10 }).toBe(1);
  expect(opacity(el)).toBe(1);
  expect(flags(el)).toEqual([]);

  const left = vi.fn(() => {
    // A busy page draws its last frame a little after the time is over.
    expect(opacity(el)).toBeLessThan(0.2);
    expect(flags(el)).toEqual(['data-ending-style', 'inert']);
  });
  animateOut(el, left);
  expect(opacity(el)).toBeGreaterThan(0.5);
  expect(el.inert).toBe(true);
  await expect.poll(() => left.mock.calls.length, { interval: 10 }).toBe(1);
  // The marks outlast the callback by two animation frames, which gives the owner time to hide the
  // element.
  await expect.poll(() => flags(el)).toEqual([]);
});

test('entering right after an exit first ends it', async () => {
  const el = show('<div class="fade">x</div>');
  // The continuation runs in a microtask, before the frames that would clear the marks, so the
  // exit is over but not yet reset.
  await new Promise<void>((resolve) => animateOut(el, resolve));
  expect(el.inert).toBe(true);
  const stop = animateIn(el);
  expect(flags(el)).toEqual(['data-starting-style']);
  stop();
  expect(flags(el)).toEqual([]);
});

test('a stopped exit turns round where it is, and its late stop harms no other', async () => {
  const el = show('<div class="fade">x</div>');
  const left = vi.fn();
  const stop = animateOut(el, left);
  // Half of the 80 ms puts the opacity at 0.5, from where the stopped exit must turn back.
  el.getAnimations()[0]!.currentTime = 40;
  stop();
  expect(flags(el)).toEqual([]);
  expect(opacity(el)).toBeLessThan(1);
  animateIn(el);
  // A transition of the element itself is under way, so `animateIn` doesn't jump to the starting
  // style and the opacity stays above 0.
  expect(opacity(el)).toBeGreaterThan(0);

  const next = vi.fn();
  animateOut(el, next);
  // This stop belongs to the first exit, which has already been reset, so it must leave the marks
  // of the second alone.
  stop();
  expect(flags(el)).toEqual(['data-ending-style', 'inert']);
  await expect.poll(() => next.mock.calls.length, { interval: 10 }).toBe(1);
  expect(left).not.toHaveBeenCalled();
});

test('an inert mark that belongs to others stays as they left it', async () => {
  const el = show('<div class="fade" inert>x</div>');
  await new Promise<void>((resolve) => animateOut(el, resolve));
  await expect.poll(() => flags(el)).toEqual(['inert']);

  const other = show('<div class="fade">x</div>');
  const stop = animateOut(other, () => {});
  // The observer hasn't run yet when `stop` follows; the exit finds this change among its
  // undelivered records.
  other.setAttribute('inert', '');
  stop();
  expect(flags(other)).toEqual(['inert']);

  const stopAgain = animateOut(other, () => {});
  other.removeAttribute('inert');
  // One microtask lets the observer see the removal, put `inert` back for the exit and remember
  // that nobody else wants it.
  await Promise.resolve();
  expect(other.inert).toBe(true);
  stopAgain();
  expect(flags(other)).toEqual([]);
});

test('an endless animation holds an exit for one round only', async () => {
  const el = show('<div class="endless">x</div>');
  const done = vi.fn();
  // Its `finished` promise never resolves, so the timer ends the wait: one round of 40 ms plus the
  // grace of 50 ms.
  whenFinished(el, done);
  expect(done).not.toHaveBeenCalled();
  await expect.poll(() => done.mock.calls.length, { interval: 10 }).toBe(1);
});

test.each([
  [['150ms, 0.3s', '50ms'], ['0s', '0s', '1'], 350],
  [['0s', '0s'], ['1s', '0s', 'infinite'], 1000],
  [['0s', '0s'], ['1s, 200ms', '-100ms', '2, 3'], 1900],
  [['0.1s', '-1s'], ['auto', '0s', '0'], 0],
])('transitions %j and animations %j take %i ms', (transition, animation, time) => {
  const [transitionDuration = '', transitionDelay = ''] = transition;
  const [animationDuration = '', animationDelay = '', animationIterationCount = ''] = animation;
  const style = { transitionDuration, transitionDelay, animationDuration, animationDelay };
  // Shorter lists repeat: 0.3s with the only delay of 50ms ends at 350. Two rounds of 1s less
  // 100ms give 1900, and a negative end counts as 0.
  expect(durationOf({ ...style, animationIterationCount })).toBe(time);
});

test('an element is open or closed', () => {
  const el = show('<div></div>');
  writeOpen(el, true);
  expect(flags(el)).toEqual(['data-open']);
  writeOpen(el, false);
  expect(flags(el)).toEqual(['data-closed']);
});
