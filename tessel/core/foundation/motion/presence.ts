import type { Cleanup } from '../kernel/types';

const STARTING = 'data-starting-style';
const ENDING = 'data-ending-style';

/** How long an exit may outlast its styles' own times. */
const GRACE = 50;

/** Exits that are over, but whose element their owner may still be taking out of the page. */
const pendingResets = new WeakMap<Element, Cleanup>();

type Times = Pick<
  CSSStyleDeclaration,
  | 'transitionDuration'
  | 'transitionDelay'
  | 'animationDuration'
  | 'animationDelay'
  | 'animationIterationCount'
>;

function times(list: string): number[] {
  return list.split(',').map((item) => {
    const value = Number.parseFloat(item) || 0;
    return item.trim().endsWith('ms') ? value : value * 1000;
  });
}

function longest(durations: string, delays: string, counts = '1'): number {
  const delay = times(delays);
  // An endless animation must not hold an exit: one round of it counts.
  const count = counts.split(',').map((item) => Number.parseFloat(item) || 1);
  const ends = times(durations).map(
    (duration, at) => duration * count[at % count.length]! + delay[at % delay.length]!,
  );
  return Math.max(0, ...ends);
}

/** The longest transition or animation of a style, in ms. */
export function durationOf(style: Times): number {
  return Math.max(
    longest(style.transitionDuration, style.transitionDelay),
    longest(style.animationDuration, style.animationDelay, style.animationIterationCount),
  );
}

/** The longest time that animations still have to run, in ms. */
export function remaining(animations: readonly Animation[]): number {
  const left = animations.map((animation) => {
    const timing = animation.effect?.getComputedTiming();
    const end = Number(timing?.endTime);
    return Number.isFinite(end) ? end - Number(timing?.localTime ?? 0) : 0;
  });
  return Math.max(0, ...left);
}

export function writeOpen(el: Element, open: boolean) {
  el.toggleAttribute('data-open', open);
  el.toggleAttribute('data-closed', !open);
}

/** Scrolling drives the others, and it may never finish them. */
function runsOnClock({ timeline }: Animation): boolean {
  return !(timeline as { source?: Element | null } | null)?.source;
}

/** Calls `done` when everything that moves the element now has ended; at once if nothing does. */
export function whenFinished(el: Element, done: () => void): Cleanup {
  const animations = el.getAnimations?.({ subtree: true }).filter(runsOnClock) ?? [];
  if (!animations.length) {
    done();
    return () => {};
  }
  let over = false;
  const finish = () => {
    if (over) return;
    stop();
    done();
  };
  const styled = Math.max(
    durationOf(getComputedStyle(el)),
    durationOf(getComputedStyle(el, '::backdrop')),
  );
  const timer = setTimeout(finish, Math.max(styled, remaining(animations)) + GRACE);
  function stop() {
    over = true;
    clearTimeout(timer);
  }
  Promise.allSettled(animations.map((animation) => animation.finished)).then(finish);
  return stop;
}

function transitionsOf(el: Element): CSSTransition[] {
  const animations = el.getAnimations?.({ subtree: true }) ?? [];
  return animations.filter((animation) => animation instanceof CSSTransition);
}

function targetOf(transition: CSSTransition) {
  const { target = null, pseudoElement = null } = (transition.effect ?? {}) as KeyframeEffect;
  return { target, pseudoElement };
}

function isSame(a: CSSTransition, b: CSSTransition): boolean {
  const [one, other] = [targetOf(a), targetOf(b)];
  return (
    a.transitionProperty === b.transitionProperty &&
    one.target === other.target &&
    one.pseudoElement === other.pseudoElement
  );
}

/** Gives the element its starting style for a frame, from which its own transitions lead in. */
export function animateIn(el: Element, done?: () => void): Cleanup {
  pendingResets.get(el)?.();
  const running = transitionsOf(el);
  const isMoving = running.some((transition) => {
    const { target, pseudoElement } = targetOf(transition);
    return target === el && !pseudoElement;
  });
  el.setAttribute(STARTING, '');
  if (!isMoving) {
    // The starting style must apply at once instead of being animated towards.
    for (const transition of transitionsOf(el)) {
      if (!running.some((other) => isSame(other, transition))) transition.finish();
    }
  }
  let timer: ReturnType<typeof setTimeout> | undefined;
  let stopWaiting: Cleanup | undefined;
  const frame = requestAnimationFrame(() => {
    timer = setTimeout(() => {
      el.removeAttribute(STARTING);
      if (done) stopWaiting = whenFinished(el, done);
    });
  });
  return () => {
    cancelAnimationFrame(frame);
    clearTimeout(timer);
    stopWaiting?.();
    el.removeAttribute(STARTING);
  };
}

/** Keeps an element inert; the answer leaves it the mark that others have given it meanwhile. */
function holdInert(el: Element): Cleanup {
  let given = el.hasAttribute('inert');
  el.setAttribute('inert', '');
  const observer = new MutationObserver(() => {
    given = el.hasAttribute('inert');
    if (given) return;
    el.setAttribute('inert', '');
    observer.takeRecords();
  });
  observer.observe(el, { attributeFilter: ['inert'] });
  return () => {
    if (observer.takeRecords().length) given = el.hasAttribute('inert');
    observer.disconnect();
    el.toggleAttribute('inert', given);
  };
}

/** Marks the element as leaving, and calls `done` when it may be hidden or removed. */
export function animateOut(el: Element, done: () => void): Cleanup {
  pendingResets.get(el)?.();
  el.removeAttribute(STARTING);
  el.setAttribute(ENDING, '');
  const release = holdInert(el);

  let frame = 0;
  let isReset = false;
  function reset() {
    if (isReset) return;
    isReset = true;
    cancelAnimationFrame(frame);
    if (pendingResets.get(el) === reset) pendingResets.delete(el);
    el.removeAttribute(ENDING);
    release();
  }

  let isWaiting = false;
  const stopWaiting = whenFinished(el, () => {
    if (isWaiting) {
      // Until its owner has hidden the element, its normal style must not flash up.
      pendingResets.set(el, reset);
      frame = requestAnimationFrame(() => {
        frame = requestAnimationFrame(reset);
      });
    } else {
      reset();
    }
    done();
  });
  isWaiting = true;
  return () => {
    stopWaiting();
    reset();
  };
}
