import {
  POINTER_REPORT_LIMITS,
  type PointerReport,
  pointerReportBudget,
} from '@/shared/overlay/overlay-pointer-report';
import { pointerHeld } from './pointer-capture';
import { HOVER_GROUP } from './widget-options';

const POINTER_CHECK_MS = 250;
const POINTER_SEEN_MS = 400;
const PRESS_AIM_MS = 3000;
const PRESS_TRAVEL_PX = 8;
const PRESS_LOSS_WINDOW_MS = 8000;
const PRESS_LOSS_STRIKES = 2;

const REPORTED_CONTROL = 'button, [role="separator"], [role="toolbar"]';
const REPORTED_ROLE = /^[a-z]{1,20}$/;

/** Listens to the whole page until `stop` is called, whatever its views do with the events. */
function pageListener() {
  const listening = new AbortController();
  const { signal } = listening;
  return {
    stop: () => listening.abort(),
    on<Type extends keyof DocumentEventMap>(
      type: Type,
      listener: (event: DocumentEventMap[Type]) => void,
    ) {
      document.addEventListener(type, listener, { capture: true, passive: true, signal });
    },
    onLeave(listener: () => void) {
      document.documentElement.addEventListener('pointerleave', listener, { signal });
    },
  };
}

function followWindowReset(listener: () => void) {
  const stopShown = window.bvOverlay.onShown(listener);
  const stopReset = window.bvOverlay.onInputReset(listener);
  return () => {
    stopShown();
    stopReset();
  };
}

/** Marks the hover groups under the pointer, which show more of their controls. */
export function followPointerPresence(): () => void {
  const root = document.documentElement;
  const { on, onLeave, stop } = pageListener();
  let checking: ReturnType<typeof setInterval> | undefined;
  /** The pointer has left without a word, and the page takes it to be where it was last seen. */
  let away = false;

  function stopChecking() {
    clearInterval(checking);
    checking = undefined;
  }

  async function check() {
    if (!document.querySelector(`[${HOVER_GROUP}][data-hovered="true"]`)) return stopChecking();
    const inside = await window.bvOverlay.pointerInside().catch(() => true);
    // What is dragged takes the pointer anywhere.
    if (inside || pointerHeld()) return;
    away = true;
    pointerGone();
  }

  /** Without a word to the page: it is told as of a window that is left, and closes its tooltips. */
  function pointerGone() {
    markOver(null);
    // One that is about to open waits for the pointer to leave its button.
    for (const left of document.querySelectorAll(':hover'))
      left.dispatchEvent(new PointerEvent('pointerleave'));
    window.dispatchEvent(new Event('blur'));
  }

  function markOver(target: EventTarget | null) {
    const element = target instanceof Element ? target : null;
    let hovered = false;
    for (const group of document.querySelectorAll(`[${HOVER_GROUP}]`)) {
      const over = element !== null && group.contains(element);
      hovered ||= over;
      if (group.getAttribute('data-hovered') !== String(over))
        group.setAttribute('data-hovered', String(over));
    }
    if (!hovered) stopChecking();
    // The page doesn't always hear that the pointer has left for the game.
    else if (!window.bvOverlay.compositorPlacement)
      checking ??= setInterval(check, POINTER_CHECK_MS);
  }

  const markNothing = () => markOver(null);
  root.dataset.input = 'pointer';
  on('pointermove', ({ target }) => {
    away = false;
    markOver(target);
  });
  // What comes to lie where the pointer rests is entered without a move.
  on('pointerover', ({ target }) => {
    if (!away) markOver(target);
  });
  on('pointerdown', ({ target }) => {
    root.dataset.input = 'pointer';
    markOver(target);
  });
  on('keydown', () => {
    root.dataset.input = 'keyboard';
  });
  on('visibilitychange', markNothing);
  onLeave(markNothing);
  const stopResets = followWindowReset(pointerGone);
  return () => {
    markNothing();
    stop();
    stopResets();
  };
}

function reportedTarget(element: Element | null) {
  if (!element) return 'none';
  const role = element.getAttribute('role') ?? '';
  const tag = element.tagName.toLowerCase();
  return REPORTED_ROLE.test(role) ? `${tag}[${role}]` : tag;
}

function holdsCapture(event: Event) {
  const surface = document.querySelector('[data-hud-surface]');
  return event instanceof PointerEvent && surface?.hasPointerCapture(event.pointerId) === true;
}

function pointerReport(kind: PointerReport['kind'], event: Event): PointerReport {
  const element = event.target instanceof Element ? event.target : null;
  const label = element?.closest(REPORTED_CONTROL)?.getAttribute('aria-label');
  return {
    kind,
    target: reportedTarget(element),
    control: label?.slice(0, POINTER_REPORT_LIMITS.text) || null,
    button: kind !== 'move' && event instanceof MouseEvent ? event.button : -1,
    captured: holdsCapture(event),
  };
}

/** Tells the support log what the pointer does in this window, sparingly. */
export function reportPointerEvents(): () => void {
  const { on, stop } = pageListener();
  const withinBudget = pointerReportBudget();
  let lastMove = Number.NEGATIVE_INFINITY;

  const report = (kind: PointerReport['kind']) => (event: Event) => {
    if (withinBudget()) window.bvOverlay.reportPointer(pointerReport(kind, event));
  };
  on('pointerdown', report('down'));
  on('pointerup', report('up'));
  on('click', report('click'));
  on('pointercancel', report('cancel'));
  on('gotpointercapture', report('capture'));
  on('lostpointercapture', report('release'));
  on('pointermove', (event) => {
    const now = performance.now();
    if (now - lastMove < POINTER_REPORT_LIMITS.moveEveryMs) return;
    lastMove = now;
    report('move')(event);
  });
  return stop;
}

/** Lets the main process notice a window that no longer hears the mouse. */
export function reportPointerSeen(): () => void {
  const { on, stop } = pageListener();
  let lastSeen = Number.NEGATIVE_INFINITY;

  function seen() {
    const now = performance.now();
    if (now - lastSeen < POINTER_SEEN_MS) return;
    lastSeen = now;
    window.bvOverlay.pointerSeen();
  }
  on('pointermove', seen);
  on('pointerdown', seen);
  on('mousemove', seen);
  return stop;
}

/** Notices that the window hears the mouse button's releases but not its presses. */
export function reportMissingPresses(): () => void {
  const { on, onLeave, stop } = pageListener();
  let pressHeard = false;
  let restedAt = Number.NEGATIVE_INFINITY;
  let heldFrom: { x: number; y: number } | null = null;
  let losses: number[] = [];

  function lookAway() {
    restedAt = Number.NEGATIVE_INFINITY;
    heldFrom = null;
  }

  function countLoss() {
    const now = performance.now();
    losses = [...losses.filter((at) => now - at < PRESS_LOSS_WINDOW_MS), now];
    if (losses.length < PRESS_LOSS_STRIKES) return;
    losses = [];
    window.bvOverlay.reportInputLoss();
  }

  on('pointermove', ({ pointerType, buttons, screenX: x, screenY: y }) => {
    if (pointerType !== 'mouse') return;
    if (buttons === 0) {
      restedAt = performance.now();
      heldFrom = null;
    } else if (buttons & 1) heldFrom ??= { x, y };
  });
  on('pointerdown', ({ pointerType, button }) => {
    if (pointerType === 'mouse' && button === 0) pressHeard = true;
  });
  on('pointerup', ({ pointerType, button, screenX, screenY }) => {
    if (pointerType !== 'mouse' || button !== 0) return;
    const from = heldFrom ?? { x: screenX, y: screenY };
    const heard = pressHeard;
    heldFrom = null;
    pressHeard = false;
    // Without a moment of aiming, or with a drag, the press was meant for another window.
    const aimed = performance.now() - restedAt < PRESS_AIM_MS;
    const travel = Math.hypot(screenX - from.x, screenY - from.y);
    if (!heard && aimed && travel <= PRESS_TRAVEL_PX) countLoss();
  });
  on('pointercancel', ({ pointerType }) => {
    if (pointerType !== 'mouse') return;
    pressHeard = false;
    heldFrom = null;
  });
  on('visibilitychange', lookAway);
  onLeave(lookAway);
  const stopResets = followWindowReset(() => {
    lookAway();
    pressHeard = false;
    losses = [];
  });
  return () => {
    stop();
    stopResets();
  };
}
