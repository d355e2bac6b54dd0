import { motionReduced } from '../../../hud/use-overlay-appearance';
import { followSize } from '../../../ui/hooks/follow-size';

export const REORDER_MS = 220;
export const ENTER_MS = 160;
export const LEAVE_MS = 120;
export const EASE_OUT = 'cubic-bezier(0.16, 1, 0.3, 1)';

type Stop = () => void;

interface Row {
  element: HTMLElement | null;
  /** As last observed, in pixels. */
  height: number;
  unobserve?: Stop;
  slide?: { from: number; animation: Animation };
}

interface Ghost {
  done: () => void;
  attach: (element: HTMLElement | null) => Stop | undefined;
}

interface RankMotionOptions {
  /** The space between two rows, in pixels. */
  gap: number;
  reduced?: () => boolean;
  observe?: (element: HTMLElement, onHeight: (pixels: number) => void) => Stop;
}

export type RankMotion = ReturnType<typeof createRankMotion>;

function observeHeight(element: HTMLElement, onHeight: (pixels: number) => void): Stop {
  if (typeof ResizeObserver === 'undefined') return () => {};
  const tell = ([entry]: ResizeObserverEntry[]) =>
    onHeight(entry?.borderBoxSize[0]?.blockSize ?? 0);
  return followSize(element, tell, 'border-box');
}

/** How far from its place a row is drawn at this moment, in pixels. */
function offsetOf(row: Row | undefined) {
  const progress = row?.slide?.animation.effect?.getComputedTiming().progress;
  return row?.slide && typeof progress === 'number' ? row.slide.from * (1 - progress) : 0;
}

/** Shows how a ranking changes: rows slide to their new places, come and go. */
export function createRankMotion({
  gap,
  reduced = motionReduced,
  observe = observeHeight,
}: RankMotionOptions) {
  const rows = new Map<string, Row>();
  const callbacks = new Map<string, (element: HTMLElement | null) => void>();
  const ghosts = new Map<string, Ghost>();
  let committed: readonly string[] | null = null;
  /** A new row is first observed after it has been painted; until then it is taken for one like the others. */
  let usualHeight = 0;
  let departureTops = new Map<string, number>();

  function attachRow(key: string, element: HTMLElement | null) {
    const row = rows.get(key) ?? { element, height: 0 };
    rows.set(key, row);
    row.unobserve?.();
    row.element = element;
    row.unobserve = element
      ? observe(element, (height) => {
          row.height = height;
          usualHeight = height || usualHeight;
        })
      : undefined;
  }

  function topsOf(order: readonly string[]) {
    let top = 0;
    return new Map(
      order.map((key) => {
        const entry = [key, top] as const;
        top += (rows.get(key)?.height || usualHeight) + gap;
        return entry;
      }),
    );
  }

  function slide(row: Row, element: HTMLElement, from: number) {
    row.slide?.animation.cancel();
    const frames = [{ transform: `translateY(${from}px)` }, { transform: 'none' }];
    const animation = element.animate(frames, { duration: REORDER_MS, easing: EASE_OUT });
    row.slide = { from, animation };
  }

  function commit(next: readonly string[], quiet = false) {
    const previous = committed;
    committed = [...next];
    const before = topsOf(previous ?? []);
    const after = topsOf(next);

    departureTops = new Map();
    for (const [key, top] of before) {
      if (!after.has(key)) departureTops.set(key, top + offsetOf(rows.get(key)));
    }
    for (const [key, { element }] of rows) {
      if (element || after.has(key)) continue;
      rows.delete(key);
      callbacks.delete(key);
    }
    const unchanged =
      previous?.length === next.length && previous.every((key, at) => key === next[at]);
    if (!previous || unchanged) return;

    const still = quiet || reduced();
    for (const [key, top] of after) {
      const row = rows.get(key);
      if (!row?.element || !('animate' in row.element)) continue;
      const topBefore = before.get(key);
      if (topBefore === undefined) {
        if (still) continue;
        row.element.animate({ opacity: [0, 1] }, { duration: ENTER_MS, easing: 'ease-out' });
      } else if (still) {
        row.slide?.animation.cancel();
        row.slide = undefined;
      } else if (topBefore !== top) {
        slide(row, row.element, topBefore - top + offsetOf(row));
      }
    }
  }

  function ghostTop(key: string) {
    const top = committed && topsOf(committed).get(key);
    return top == null ? (departureTops.get(key) ?? 0) : top + offsetOf(rows.get(key));
  }

  function fadeOut(key: string, element: HTMLElement): Stop | undefined {
    function finish() {
      const ghost = ghosts.get(key);
      ghosts.delete(key);
      ghost?.done();
    }
    if (reduced() || !('animate' in element) || !committed) {
      finish();
      return;
    }
    element.style.transform = `translateY(${ghostTop(key)}px)`;
    const fade = element.animate(
      { opacity: [1, 0] },
      { duration: LEAVE_MS, easing: 'ease-out', fill: 'forwards' },
    );
    const end = setTimeout(finish, LEAVE_MS);
    return () => {
      clearTimeout(end);
      fade.cancel();
    };
  }

  return {
    /** The ref of one row, always the same one. */
    row(key: string) {
      let callback = callbacks.get(key);
      if (!callback) {
        callback = (element) => attachRow(key, element);
        callbacks.set(key, callback);
      }
      return callback;
    },
    /** Takes the order in which the rows stand in the document, before it is painted. */
    commit,
    /** The ref of a row that is leaving; `done` follows its fade-out. */
    ghost(key: string, done: () => void) {
      let ghost = ghosts.get(key);
      if (ghost) {
        ghost.done = done;
      } else {
        ghost = { done, attach: (element) => (element ? fadeOut(key, element) : undefined) };
        ghosts.set(key, ghost);
      }
      return ghost.attach;
    },
  };
}

/** Remembers rows that have left a list until they have faded out. */
export function createDepartures<Row extends { key: string }>() {
  let last = new Map<string, Row>();
  const gone = new Map<string, Row>();
  return {
    /** The rows that are still fading, in the order in which they left. */
    rows(current: readonly Row[], animate: boolean): Row[] {
      const now = new Map(current.map((row) => [row.key, row]));
      if (animate) {
        for (const [key, row] of last) if (!now.has(key)) gone.set(key, row);
        for (const key of now.keys()) gone.delete(key);
      } else {
        gone.clear();
      }
      last = now;
      return [...gone.values()];
    },
    drop(key: string) {
      gone.delete(key);
    },
  };
}
