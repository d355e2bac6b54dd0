import type { Cleanup } from '../kernel/types';
import { activeElement } from '../platform/platform';
import { bindFindable } from './findable';
import { animateIn, animateOut, writeOpen } from './presence';

interface CollapsiblePanel {
  /** Shows the panel's size to its styles: lengths, or "auto" while nothing moves. */
  size(el: HTMLElement, height: string, width: string): void;
  isOpen(): boolean;
  isExiting(): boolean;
  isFindable(): boolean;
  /** How an open panel comes up: it always was open, it must show at once, or it may take its time. */
  opening(): 'mount' | 'instant' | 'animate';
  reveal(event: Event): void;
  /** What controls the panel, and takes the focus that would vanish with it. */
  trigger(): HTMLElement | undefined;
  subscribe(listener: () => void): Cleanup;
  settled(open: boolean): void;
  exited(): void;
}

function finishAnimations(el: HTMLElement) {
  for (const animation of el.getAnimations()) {
    // An endless one can't be finished.
    if (animation.effect?.getComputedTiming().endTime !== Number.POSITIVE_INFINITY) {
      animation.finish();
    }
  }
}

/** Opens and shuts a panel with its styles' animations, between no size and that of its content. */
export function bindPanel(el: HTMLElement, panel: CollapsiblePanel): Cleanup {
  let open = panel.isOpen();
  let stopAnimation: Cleanup | undefined;
  const resize = (height: string, width = height) => panel.size(el, height, width);

  function show() {
    const opening = panel.opening();
    if (opening === 'mount') {
      const frame = requestAnimationFrame(() => finishAnimations(el));
      stopAnimation = () => cancelAnimationFrame(frame);
      resize('auto');
    } else if (opening === 'instant') {
      resize('auto');
      finishAnimations(el);
      panel.settled(true);
    } else {
      // Boxes inside may take their size from the panel's, and have none while it is hidden.
      if (el.hidden) resize('auto');
      el.removeAttribute('hidden');
      writeOpen(el, true);
      stopAnimation = animateIn(el, () => {
        resize('auto');
        panel.settled(true);
      });
      resize(`${el.scrollHeight}px`, `${el.scrollWidth}px`);
    }
  }

  function shut() {
    if (el.contains(activeElement(el.ownerDocument))) {
      panel.trigger()?.focus({ preventScroll: true });
    }
    if (!panel.isExiting()) {
      resize('0px');
      panel.settled(false);
      return;
    }
    writeOpen(el, false);
    const { height, width } = getComputedStyle(el);
    resize(height, width);
    // Styles can only lead away from a size that has been laid out.
    void el.offsetHeight;
    stopAnimation = animateOut(el, () => {
      resize('0px');
      panel.exited();
      panel.settled(false);
    });
  }

  const findable = bindFindable(el, {
    shown: () => panel.isOpen() || panel.isExiting(),
    findable: panel.isFindable,
    reveal: panel.reveal,
  });
  if (open) show();
  else resize('0px');
  const unsubscribe = panel.subscribe(() => {
    findable.check();
    if (panel.isOpen() === open) return;
    open = !open;
    stopAnimation?.();
    stopAnimation = undefined;
    if (open) show();
    else shut();
  });
  return () => {
    unsubscribe();
    findable();
    stopAnimation?.();
  };
}
