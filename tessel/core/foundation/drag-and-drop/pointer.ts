import { on } from '../kernel/events';
import type { Cleanup } from '../kernel/types';

/** The same record for every delivery of a drag: read it at once. */
interface MoveSample {
  x: number;
  y: number;
  /** How far the pointer came since the last delivery. */
  movementX: number;
  movementY: number;
  locked: boolean;
  event: PointerEvent;
}

export interface DragOptions {
  /** The distance in pixels that makes a press a drag. */
  threshold?: number;
  /** May answer false, which refuses the drag. */
  onStart?(event: PointerEvent): unknown;
  onMove?(sample: MoveSample): void;
  onEnd?(event: PointerEvent, canceled: boolean): void;
  cancelOnEscape?: boolean;
  /** Lets a mouse drag go on at the edge of the screen. */
  lock?: boolean;
}

export interface WaitingOptions extends DragOptions {
  /** Whether the press is a drag; nothing while that can't be told. */
  pick(event: PointerEvent): boolean | undefined;
  onTap?(event: PointerEvent): void;
}

interface DragSession {
  /** Whether a press may start a drag now. It ends a drag whose release was lost. */
  accepts(press: PointerEvent): boolean;
  start(el: HTMLElement, press: PointerEvent, options: DragOptions): void;
  startOnMove(el: HTMLElement, press: PointerEvent, options: WaitingOptions): void;
  cancel(): void;
}

const DRAG_DISTANCE = 3;

const followed = new WeakSet<Event>();

export function isDragPress(event: Event) {
  return followed.has(event);
}

function isFar(from: MouseEvent, to: MouseEvent, distance = DRAG_DISTANCE) {
  return (
    Math.abs(to.clientX - from.clientX) >= distance ||
    Math.abs(to.clientY - from.clientY) >= distance
  );
}

/** The button went up where the page couldn't see it. */
export function isReleased({ pointerType, buttons }: PointerEvent) {
  return pointerType === 'mouse' && buttons === 0;
}

function isSecondary({ isPrimary, pointerType }: PointerEvent) {
  return !isPrimary && pointerType !== 'mouse' && pointerType !== '';
}

export function requestLock(el: HTMLElement) {
  try {
    // Older browsers answer nothing.
    Promise.resolve(el.requestPointerLock?.()).catch(() => {});
  } catch {
    // The drag works without it.
  }
}

/** Keeps the click that ends a drag from pressing what lies under the pointer. */
export function swallowNextClick(doc: Document, untilRelease = false, pointerId?: number) {
  const stops: Cleanup[] = [];
  const forget = () => {
    for (const stop of stops) stop();
  };
  // The click comes in the same task as the release.
  const forgetSoon = () => setTimeout(forget);
  const listen = (type: string, listener: (event: Event) => void) => {
    const ours = (event: Event) => {
      const id = (event as Partial<PointerEvent>).pointerId;
      if (pointerId === undefined || id === undefined || id === pointerId) listener(event);
    };
    stops.push(on(doc, type, ours, true));
  };
  listen('click', (event) => {
    event.preventDefault();
    event.stopPropagation();
    forget();
  });
  listen('pointerdown', forget);
  if (untilRelease) {
    listen('pointerup', forgetSoon);
    listen('pointercancel', forgetSoon);
  } else {
    forgetSoon();
  }
}

/** Follows a press as a drag. The answer ends it without a word. */
export function bindDrag(el: HTMLElement, press: PointerEvent, options: DragOptions): Cleanup {
  const { threshold = 0, onStart, onMove, onEnd, cancelOnEscape, lock } = options;
  const { pointerId } = press;
  const doc = el.ownerDocument;
  const stops: Cleanup[] = [];
  const sample: MoveSample = {
    x: press.clientX,
    y: press.clientY,
    movementX: 0,
    movementY: 0,
    locked: false,
    event: press,
  };
  let started = !threshold && !onStart;
  let dragged = false;
  let frame: number | undefined;

  const isLocked = () => doc.pointerLockElement === el;

  function capture() {
    try {
      el.setPointerCapture(pointerId);
    } catch {
      // The drag goes on for as long as the pointer stays in the page.
    }
  }

  function deliver() {
    if (frame === undefined) return;
    cancelAnimationFrame(frame);
    frame = undefined;
    onMove?.(sample);
    sample.movementX = 0;
    sample.movementY = 0;
  }

  function stop() {
    if (frame !== undefined) cancelAnimationFrame(frame);
    frame = undefined;
    for (const end of stops.splice(0)) end();
    if (el.hasPointerCapture?.(pointerId)) el.releasePointerCapture(pointerId);
    if (isLocked()) doc.exitPointerLock();
  }

  function end(event: PointerEvent, canceled: boolean) {
    deliver();
    // That may have ended the drag already.
    if (!stops.length) return;
    stop();
    onEnd?.(event, canceled);
  }

  function escaped(event: KeyboardEvent) {
    if (event.key !== 'Escape') return;
    event.preventDefault();
    event.stopPropagation();
    if (dragged) swallowNextClick(doc, true, pointerId);
    end(sample.event, true);
  }

  function watchEscape() {
    if (cancelOnEscape) stops.push(on(doc, 'keydown', escaped, true));
  }

  /** Answers whether the drag may go on. */
  function start(event: PointerEvent) {
    if (threshold && !isFar(press, event, threshold)) return false;
    if (onStart?.(event) === false) {
      stop();
      return false;
    }
    started = true;
    if (threshold) capture();
    watchEscape();
    return true;
  }

  function moved(event: PointerEvent) {
    if (isReleased(event)) {
      end(event, false);
      return;
    }
    if (!started && !start(event)) return;
    if (!dragged && isFar(press, event)) {
      dragged = true;
      if (lock && press.pointerType === 'mouse') requestLock(el);
    }
    sample.locked = isLocked();
    sample.movementX += sample.locked ? event.movementX : event.clientX - sample.x;
    sample.movementY += sample.locked ? event.movementY : event.clientY - sample.y;
    sample.x = event.clientX;
    sample.y = event.clientY;
    sample.event = event;
    frame ??= requestAnimationFrame(deliver);
  }

  const listen = (type: string, listener: (event: PointerEvent) => void) => {
    const ours = (event: Event) => {
      if ((event as PointerEvent).pointerId === pointerId) listener(event as PointerEvent);
    };
    stops.push(on(doc, type, ours));
  };

  followed.add(press);
  if (!threshold) capture();
  listen('pointermove', moved);
  listen('pointerup', (event) => {
    if (dragged) swallowNextClick(doc);
    end(event, false);
  });
  listen('pointercancel', (event) => end(event, true));
  if (started) watchEscape();
  return stop;
}

interface Entry {
  press: PointerEvent;
  cancel(): void;
}

/** Lets a component follow one press at a time. */
export function createDragSession(onDestroy?: (cleanup: Cleanup) => void): DragSession {
  let entry: Entry | undefined;
  const cancel = () => entry?.cancel();
  const clear = (ended: Entry) => {
    if (entry === ended) entry = undefined;
  };
  onDestroy?.(cancel);

  function start(el: HTMLElement, press: PointerEvent, options: DragOptions) {
    const { onStart, onEnd } = options;
    let stop: Cleanup | undefined;
    const drag: Entry = {
      press,
      cancel() {
        clear(drag);
        stop?.();
        onEnd?.(press, true);
      },
    };
    entry = drag;
    stop = bindDrag(el, press, {
      ...options,
      onStart:
        onStart &&
        ((event) => {
          const answer = onStart(event);
          if (answer === false) clear(drag);
          return answer;
        }),
      onEnd(event, canceled) {
        clear(drag);
        onEnd?.(event, canceled);
      },
    });
  }

  function startOnMove(el: HTMLElement, press: PointerEvent, options: WaitingOptions) {
    const { pick, onTap, ...dragOptions } = options;
    const doc = el.ownerDocument;
    const stops: Cleanup[] = [];
    const waiting: Entry = {
      press,
      cancel() {
        clear(waiting);
        for (const stop of stops.splice(0)) stop();
      },
    };

    function begin(first: PointerEvent) {
      start(el, first, {
        ...dragOptions,
        onEnd(event, canceled) {
          // The drag itself only knows how far it came from its own start.
          if (!canceled && isFar(press, event) && !isFar(first, event)) swallowNextClick(doc);
          dragOptions.onEnd?.(event, canceled);
        },
      });
    }

    const listen = (type: string, listener: (event: PointerEvent) => void) => {
      const ours = (event: Event) => {
        const pointer = event as PointerEvent;
        if (pointer.pointerId === press.pointerId) listener(pointer);
      };
      stops.push(on(doc, type, ours));
    };
    entry = waiting;
    listen('pointermove', (event) => {
      if (isReleased(event)) {
        waiting.cancel();
        return;
      }
      const answer = pick(event);
      if (answer === undefined) return;
      waiting.cancel();
      if (answer) begin(event);
    });
    listen('pointerup', (event) => {
      waiting.cancel();
      onTap?.(event);
    });
    listen('pointercancel', waiting.cancel);
  }

  return {
    accepts(press) {
      if (press.button !== 0 || isSecondary(press) || press.defaultPrevented) return false;
      const isStale = entry && entry.press !== press;
      if (isStale && entry?.press.pointerType === press.pointerType) cancel();
      return entry === undefined;
    },
    start,
    startOnMove,
    cancel,
  };
}
