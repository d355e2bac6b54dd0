import { on } from '../kernel/events';
import type { Cleanup } from '../kernel/types';

/** The visual viewport within the layout viewport, in CSS pixels. */
interface ViewportSize {
  width: number;
  layoutHeight: number;
  height: number;
  offsetTop: number;
  scale: number;
}

type ViewportFollower = (size: ViewportSize, event: Event) => void;

/** The scale at which a window showed its whole page. */
const pageZoom = new WeakMap<Window, number>();

const early = new WeakMap<Window, ViewportSize>();

const measurers = new WeakMap<
  VisualViewport,
  { followers: Set<ViewportFollower>; stop: Cleanup }
>();

function measure(view: Window, viewport: VisualViewport): ViewportSize {
  const { width, height, offsetTop, scale } = viewport;
  return { width, layoutHeight: view.innerHeight, height, offsetTop, scale };
}

function coveredHeight({ layoutHeight, offsetTop, height }: ViewportSize): number {
  return Math.max(0, layoutHeight - offsetTop - height);
}

/** The height that an on-screen keyboard covers; 0 while the user has zoomed in. */
export function keyboardInset(view: Window, size: ViewportSize): number {
  if (Math.abs(size.height - size.layoutHeight) <= 1) pageZoom.set(view, size.scale);
  if (size.scale > (pageZoom.get(view) ?? 1) + 0.01) return 0;
  return Math.round(coveredHeight(size));
}

/** Measures before a change that moves the viewport, for a tracker that starts in the same task. */
export function measureViewportEarly(view: Window) {
  if (!view.visualViewport || early.has(view)) return;
  early.set(view, measure(view, view.visualViewport));
  setTimeout(() => early.delete(view));
}

function shareViewport(view: Window, viewport: VisualViewport) {
  const followers = new Set<ViewportFollower>();
  const follow = (event: Event) => {
    const size = measure(view, viewport);
    for (const follower of followers) follower(size, event);
  };
  const stops = [on(viewport, 'resize', follow), on(viewport, 'scroll', follow)];
  return {
    followers,
    stop() {
      for (const stop of stops) stop();
    },
  };
}

/** All followers of a viewport share its listeners and measurements. */
export function followViewport(
  view: Window,
  viewport: VisualViewport,
  follower: ViewportFollower,
): Cleanup {
  const measurer = measurers.get(viewport) ?? shareViewport(view, viewport);
  measurers.set(viewport, measurer);
  measurer.followers.add(follower);
  return () => {
    if (!measurer.followers.delete(follower) || measurer.followers.size) return;
    measurer.stop();
    measurers.delete(viewport);
  };
}

/** Tells an element's styles how much of the page the on-screen keyboard covers. */
export function trackKeyboard(
  el: HTMLElement,
  onChange?: { before?: () => void; after?: () => void },
): Cleanup {
  const view = el.ownerDocument.defaultView;
  const viewport = view?.visualViewport;
  if (!view || !viewport) return () => {};
  let last: number | undefined;

  function apply(size: ViewportSize) {
    const inset = keyboardInset(view!, size);
    const changed = last !== undefined && last !== inset;
    last = inset;
    if (changed) onChange?.before?.();
    el.style.setProperty('--keyboard-inset', `${inset}px`);
    el.style.setProperty('--visual-viewport-height', `${Math.round(size.height)}px`);
    el.toggleAttribute('data-keyboard', inset > 0);
    if (changed) onChange?.after?.();
  }

  const held = early.get(view);
  apply(held && coveredHeight(held) <= 1 ? held : measure(view, viewport));
  const unfollow = followViewport(view, viewport, apply);
  return () => {
    unfollow();
    el.style.removeProperty('--keyboard-inset');
    el.style.removeProperty('--visual-viewport-height');
    el.removeAttribute('data-keyboard');
  };
}
