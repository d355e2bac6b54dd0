import { on } from '../kernel/events';
import type { Cleanup } from '../kernel/types';

const MOVING = ['scroll', 'load', 'transitionstart', 'animationstart'];
const MOVING_PAGE = [...MOVING, 'input', 'pointermove', 'focusin'];

interface Waker {
  /** What happens inside of it moves nothing. */
  popup: Element | undefined;
  glance: () => void;
}

/** By the wake functions of the positionings. */
const wakers = new Map<() => void, Waker>();

const shadowRoots = new Map<ShadowRoot, { count: number; stop: Cleanup }>();

let stopPage: Cleanup = () => {};

function wakeOutside({ target }: Event) {
  for (const [wake, { popup }] of wakers) {
    if (!(target instanceof Node) || !popup?.contains(target)) wake();
  }
}

function wakeForChanges(records: MutationRecord[]) {
  // Written on every keyboard step of a list, and it moves nothing.
  const moving = records.filter((record) => record.attributeName !== 'aria-activedescendant');
  for (const { popup, glance } of wakers.values()) {
    if (moving.some((record) => !popup?.contains(record.target))) glance();
  }
}

function listen(root: Document | ShadowRoot, types: readonly string[]): Cleanup {
  const options = { capture: true, passive: true };
  const stops = types.map((type) => on(root, type, wakeOutside, options));
  const observer = new MutationObserver(wakeForChanges);
  observer.observe(root, {
    subtree: true,
    childList: true,
    attributes: true,
    characterData: true,
  });
  return () => {
    for (const stop of stops) stop();
    observer.disconnect();
  };
}

function listenToPage(): Cleanup {
  const options = { capture: true, passive: true };
  const stops = [
    listen(document, MOVING_PAGE),
    on(window, 'resize', wakeOutside, options),
    on(document.fonts, 'loadingdone', wakeOutside, options),
  ];
  const { visualViewport } = window;
  if (visualViewport) {
    for (const type of ['resize', 'scroll']) {
      stops.push(on(visualViewport, type, wakeOutside, options));
    }
  }
  return () => {
    for (const stop of stops) stop();
  };
}

/**
 * Wakes a positioning whenever something may have moved its anchor or resized its popup. Changes of
 * the document seldom do, and live texts make many: for these it may only take a glance.
 */
export function watchMoves(
  wake: () => void,
  popup?: Element | null,
  glance: () => void = wake,
): Cleanup {
  if (!wakers.size) stopPage = listenToPage();
  const observer = typeof ResizeObserver === 'undefined' ? undefined : new ResizeObserver(wake);
  if (popup) observer?.observe(popup);
  wakers.set(wake, { popup: observer && popup ? popup : undefined, glance });
  return () => {
    observer?.disconnect();
    if (wakers.delete(wake) && !wakers.size) stopPage();
  };
}

/** The document hears and sees nothing of what happens inside shadow roots. */
export function watchShadowRoots(roots: readonly ShadowRoot[]): Cleanup {
  for (const root of roots) {
    const watched = shadowRoots.get(root);
    if (watched) watched.count++;
    else shadowRoots.set(root, { count: 1, stop: listen(root, MOVING) });
  }
  let released = false;
  return () => {
    if (released) return;
    released = true;
    for (const root of roots) {
      const watched = shadowRoots.get(root);
      if (!watched || --watched.count > 0) continue;
      watched.stop();
      shadowRoots.delete(root);
    }
  };
}

/** Innermost first, with those of the slots through which the node is shown. */
export function shadowRootsAround(node: Node): ShadowRoot[] {
  const roots: ShadowRoot[] = [];
  let at: Node | null = node;
  while (at) {
    if (at instanceof ShadowRoot) {
      roots.push(at);
      at = at.host;
    } else {
      at = (at as Partial<Element>).assignedSlot ?? at.parentNode;
    }
  }
  return roots;
}
