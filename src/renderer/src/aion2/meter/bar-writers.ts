import type { MeterStatus } from '@/shared/fights/aion2-meter-status';
import { fillTransform } from './meter-bars';
import type { MeterFrames } from './meter-frames';

const RETARGET_MS = 200;
/** Bars don't move by less than this many pixels. */
const MIN_MOVE_PX = 0.5;
const FALLBACK_WIDTH = 300;
/**
 * Shorter moves are set at once: ten a second look like a glide, without a new picture for every
 * refresh of the screen while there is a fight.
 */
const GLIDE_PX = 8;

function glide(element: HTMLElement, moved: number) {
  const transition = moved < GLIDE_PX * 100 ? 'none' : '';
  if (element.style.transition !== transition) element.style.transition = transition;
}

type FrameSource = Pick<MeterFrames, 'latest' | 'onFrame'>;

export interface LiveFillSource {
  frames: FrameSource;
  /** How full each row's bar is, in percent. */
  fills: (status: MeterStatus) => ReadonlyMap<string, number>;
}

export interface LiveHealthSource {
  frames: FrameSource;
  read: (status: MeterStatus) => { key: string; percent: number } | null | undefined;
}

type Stop = () => void;

function watchWidth(element: Element, onWidth: (pixels: number) => void): Stop {
  if (typeof ResizeObserver === 'undefined') return () => {};
  const observer = new ResizeObserver(([entry]) => onWidth(entry?.contentRect.width ?? 0));
  observer.observe(element);
  return () => observer.disconnect();
}

/** Calls back now and with every status from now on. */
function follow({ latest, onFrame }: FrameSource, write: (status: MeterStatus) => void): Stop {
  write(latest());
  return onFrame(write);
}

/** Moves the bars of one list with every status, without drawing a component. */
export function createFillWriter(watch = watchWidth) {
  const rows = new Map<string, { element: HTMLElement; written: number }>();
  const callbacks = new Map<string, (element: HTMLElement | null) => Stop>();
  let fills: ReadonlyMap<string, number> = new Map();
  let width = FALLBACK_WIDTH;
  let lastBasis: string | null = null;
  let retarget: ReturnType<typeof setTimeout> | undefined;

  function write(key: string) {
    const row = rows.get(key);
    if (!row) return;
    const percent = fills.get(key) ?? 0;
    const moved = Math.abs(percent - row.written) * width;
    if (moved < MIN_MOVE_PX * 100) return;
    row.written = percent;
    glide(row.element, moved);
    row.element.style.transform = fillTransform(percent);
  }

  /** Only what the callback itself has put in place is taken away again. */
  function attacher(key: string) {
    return function attachRow(element: HTMLElement | null): Stop {
      if (!element) return () => {};
      const row = { element, written: fills.get(key) ?? Number.NaN };
      rows.set(key, row);
      if (!Number.isNaN(row.written)) element.style.transform = fillTransform(row.written);
      return () => {
        if (rows.get(key) === row) rows.delete(key);
        if (callbacks.get(key) === attachRow) callbacks.delete(key);
      };
    };
  }

  return {
    attach(list: HTMLElement, source: LiveFillSource | null | undefined, basis: string): Stop {
      if (lastBasis !== null && basis !== lastBasis) {
        clearTimeout(retarget);
        list.toggleAttribute('data-retarget', true);
        retarget = setTimeout(() => list.removeAttribute('data-retarget'), RETARGET_MS);
      }
      lastBasis = basis;
      if (!source) return () => {};
      const stopFollowing = follow(source.frames, (status) => {
        fills = source.fills(status);
        for (const key of rows.keys()) write(key);
      });
      const stopWatching = watch(list, (pixels) => {
        if (pixels > 0) width = pixels;
      });
      return () => {
        stopFollowing();
        stopWatching();
      };
    },
    /** The ref of one row's fill, always the same one. */
    fill(key: string) {
      let callback = callbacks.get(key);
      if (!callback) {
        callback = attacher(key);
        callbacks.set(key, callback);
      }
      return callback;
    },
  };
}

/** Moves a health bar with every status. Another target's bar is there at once. */
export function createHealthWriter(
  frame: (draw: () => void) => void = (draw) => void requestAnimationFrame(draw),
) {
  let shownKey: string | null = null;
  let written = Number.NaN;
  return {
    attach(element: HTMLElement, { frames, read }: LiveHealthSource): Stop {
      written = Number.NaN;
      return follow(frames, (status) => {
        const health = read(status);
        if (!health) return;
        const moved = Math.abs(health.percent - written) * FALLBACK_WIDTH;
        // The last bit of health is worth a move of its own.
        const still = moved < MIN_MOVE_PX * 100 && health.percent > 0;
        if (health.key === shownKey && still) return;
        if (health.key === shownKey) glide(element, moved);
        if (shownKey !== null && health.key !== shownKey) {
          element.style.transition = 'none';
          frame(() => {
            element.style.transition = '';
          });
        }
        shownKey = health.key;
        written = health.percent;
        element.style.transform = fillTransform(health.percent);
      });
    },
  };
}
