import { on } from '../../kernel/events';
import type { Cleanup } from '../../kernel/types';

type Point = readonly [x: number, y: number];

type Edges = Pick<DOMRectReadOnly, 'left' | 'top' | 'right' | 'bottom'>;

/** How far beside the boxes the way between them reaches, in px. */
const PADDING = 4;

/** Positive when the way from `a` over `b` to `c` turns to one side, negative for the other. */
function turn([ax, ay]: Point, [bx, by]: Point, [cx, cy]: Point) {
  return (bx - ax) * (cy - ay) - (by - ay) * (cx - ax);
}

function chain(points: readonly Point[]) {
  const kept: Point[] = [];
  for (const point of points) {
    while (kept.length > 1 && turn(kept.at(-2)!, kept.at(-1)!, point) <= 0) kept.pop();
    kept.push(point);
  }
  return kept.slice(0, -1);
}

export function convexHull(points: readonly Point[]): Point[] {
  const sorted = [...points].sort(([ax, ay], [bx, by]) => ax - bx || ay - by);
  return [...chain(sorted), ...chain(sorted.toReversed())];
}

function corners({ left, top, right, bottom }: Edges, padding: number): Point[] {
  return [
    [left - padding, top - padding],
    [right + padding, top - padding],
    [right + padding, bottom + padding],
    [left - padding, bottom + padding],
  ];
}

/** The area that the pointer crosses on its way from a trigger to its popup. */
export function bridgeBetween(trigger: Edges, popup: Edges, padding = PADDING) {
  const hull = convexHull([...corners(trigger, padding), ...corners(popup, padding)]);
  return (x: number, y: number) =>
    hull.every((from, at) => turn(from, hull[(at + 1) % hull.length]!, [x, y]) >= 0);
}

interface HoverIntentOptions {
  trigger(): Element | undefined;
  popup(): Element | undefined;
  closesOnLeave(): boolean;
  /** In ms. */
  closeDelay(): number;
  close(event: PointerEvent): void;
}

/** Tells resting on a trigger from passing over it, and leaving a popup from moving into it. */
export function createHoverIntent(options: HoverIntentOptions) {
  let opening: ReturnType<typeof setTimeout> | undefined;
  let closing: ReturnType<typeof setTimeout> | undefined;
  let stopWatching: Cleanup | undefined;

  function unwatch() {
    stopWatching?.();
    stopWatching = undefined;
  }

  function stay() {
    clearTimeout(closing);
    unwatch();
  }

  function closeLater(event: PointerEvent) {
    stay();
    closing = setTimeout(() => options.close(event), options.closeDelay());
  }

  return {
    enter(event: PointerEvent, open?: () => void, delay = 0) {
      if (event.pointerType === 'touch') return;
      stay();
      if (!open) return;
      clearTimeout(opening);
      if (delay > 0) opening = setTimeout(open, delay);
      else open();
    },

    leave(event: PointerEvent) {
      if (event.pointerType === 'touch') return;
      clearTimeout(opening);
      if (!options.closesOnLeave()) return;
      const [trigger, popup] = [options.trigger(), options.popup()];
      if (!trigger || !popup) {
        closeLater(event);
        return;
      }
      const isOnWay = bridgeBetween(trigger.getBoundingClientRect(), popup.getBoundingClientRect());
      if (!isOnWay(event.clientX, event.clientY)) {
        closeLater(event);
        return;
      }
      unwatch();
      const doc = popup.ownerDocument;
      const stopMoves = on(doc, 'pointermove', (move) => {
        if (!isOnWay(move.clientX, move.clientY)) closeLater(move);
      });
      // A pointer that leaves the window makes no further moves.
      const stopLeaving = on(doc.documentElement, 'pointerleave', closeLater);
      stopWatching = () => {
        stopMoves();
        stopLeaving();
      };
    },

    clear() {
      clearTimeout(opening);
      stay();
    },
  };
}
