import type { MeterStatus } from '@/shared/fights/aion2-meter-status';
import { motionReduced } from '../../../hud/use-overlay-appearance';
import { followSize } from '../../../ui/hooks/follow-size';
import { together } from '../../../ui/hooks/together';
import type { MeterFrames } from '../frames/meter-frames';
import { fillTransform } from './meter-bars';

const RETARGET_MS = 200;
/** Bars don't move by less than this many pixels. */
const MIN_MOVE_PX = 0.5;
const FALLBACK_WIDTH = 300;
/**
 * Shorter moves come with the texts around them, and longer ones in two steps, which the eye joins.
 * A fight has moves all the time, and every new picture costs the game more than it shows the player.
 */
const LONG_PX = 8;
const STEP_MS = 60;

const secondSteps = new WeakMap<HTMLElement, ReturnType<typeof setTimeout>>();

function moveFill(element: HTMLElement, from: number, to: number, long: boolean) {
  clearTimeout(secondSteps.get(element));
  const place = (percent: number) => {
    element.style.transform = fillTransform(percent);
  };
  if (!long || motionReduced()) return place(to);
  place((from + to) / 2);
  secondSteps.set(
    element,
    setTimeout(() => place(to), STEP_MS),
  );
}

type FrameSource = Pick<MeterFrames, 'latest' | 'onFrame' | 'subscribe'>;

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
  return followSize(element, ([entry]) => onWidth(entry?.contentRect.width ?? 0));
}

/** Calls back now, with every status, and for short moves whenever the texts around it change. */
function follow(
  { latest, onFrame, subscribe }: FrameSource,
  write: (status: MeterStatus, withShort: boolean) => void,
): Stop {
  write(latest(), true);
  return together([
    onFrame((status) => write(status, false)),
    subscribe(() => write(latest(), true)),
  ]);
}

/** Moves the bars of one list with every status, without drawing a component. */
export function createFillWriter(watch = watchWidth) {
  const rows = new Map<string, { element: HTMLElement; written: number }>();
  const callbacks = new Map<string, (element: HTMLElement | null) => Stop>();
  let fills: ReadonlyMap<string, number> = new Map();
  let width = FALLBACK_WIDTH;
  let lastBasis: string | null = null;
  let retarget: ReturnType<typeof setTimeout> | undefined;

  function write(key: string, least: number) {
    const row = rows.get(key);
    if (!row) return;
    const percent = fills.get(key) ?? 0;
    const moved = Math.abs(percent - row.written) * width;
    if (moved < least * 100) return;
    const from = row.written;
    row.written = percent;
    moveFill(row.element, from, percent, moved >= LONG_PX * 100);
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
      const stopFollowing = follow(source.frames, (status, withShort) => {
        fills = source.fills(status);
        for (const key of rows.keys()) write(key, withShort ? MIN_MOVE_PX : LONG_PX);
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
export function createHealthWriter() {
  let shownKey: string | null = null;
  let written = Number.NaN;
  return {
    attach(element: HTMLElement, { frames, read }: LiveHealthSource): Stop {
      written = Number.NaN;
      return follow(frames, (status, withShort) => {
        const health = read(status);
        if (!health) return;
        const same = health.key === shownKey;
        const moved = Math.abs(health.percent - written) * FALLBACK_WIDTH;
        const least = withShort ? MIN_MOVE_PX : LONG_PX;
        // The last bit of health is worth a move of its own.
        if (same && moved < least * 100 && health.percent > 0) return;
        moveFill(element, written, health.percent, same && moved >= LONG_PX * 100);
        shownKey = health.key;
        written = health.percent;
      });
    },
  };
}
