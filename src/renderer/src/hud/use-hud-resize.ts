import { type KeyboardEvent, type PointerEvent, useRef } from 'react';
import { useMountEffect } from '../ui/hooks/use-mount-effect';
import type { Point, Size } from './hud-geometry';
import { holdPointer } from './pointer-capture';
import { usePointerRest } from './use-pointer-rest';

interface HudResize {
  size: Size;
  min: Size;
  max: Size;
  /** What a press of an arrow key adds or takes. */
  step: number;
  axes: 'width' | 'height' | 'both';
  /** How much larger than its size the window is drawn. */
  scale: number;
  resize: (size: Size) => void;
}

interface RunningResize {
  handle: Element;
  pointerId: number;
  from: Point;
  size: Size;
}

const ARROWS: Record<string, { axis: 'width' | 'height'; sign: 1 | -1 }> = {
  ArrowLeft: { axis: 'width', sign: -1 },
  ArrowRight: { axis: 'width', sign: 1 },
  ArrowUp: { axis: 'height', sign: -1 },
  ArrowDown: { axis: 'height', sign: 1 },
};

/** The handlers of a handle that sizes a window by dragging or with the arrow keys. */
export function useHudResize({ size, min, max, step, axes, scale, resize }: HudResize) {
  const running = useRef<RunningResize | null>(null);

  function end() {
    const ended = running.current;
    if (!ended) return;
    running.current = null;
    const { handle, pointerId } = ended;
    if (handle.hasPointerCapture(pointerId)) handle.releasePointerCapture(pointerId);
    holdPointer(false);
  }
  usePointerRest(end);
  useMountEffect(() => end);

  function resizeTo(wanted: Size) {
    const side = (axis: 'width' | 'height') =>
      axes === 'both' || axes === axis
        ? Math.round(Math.min(Math.max(wanted[axis], min[axis]), max[axis]))
        : size[axis];
    const next = { width: side('width'), height: side('height') };
    if (next.width !== size.width || next.height !== size.height) resize(next);
  }

  return {
    onPointerDown(event: PointerEvent) {
      // The handle often lies inside of what the window is dragged by.
      event.stopPropagation();
      if (event.button !== 0) return;
      event.preventDefault();
      end();
      const { currentTarget: handle, pointerId, screenX, screenY } = event;
      handle.setPointerCapture(pointerId);
      holdPointer(true);
      running.current = { handle, pointerId, from: { x: screenX, y: screenY }, size };
    },
    onPointerMove(event: PointerEvent) {
      if (!running.current) return;
      event.stopPropagation();
      const { from, size: start } = running.current;
      resizeTo({
        width: start.width + (event.screenX - from.x) / scale,
        height: start.height + (event.screenY - from.y) / scale,
      });
    },
    onPointerUp: end,
    onPointerCancel: end,
    onLostPointerCapture: end,
    onKeyDown(event: KeyboardEvent) {
      const arrow = ARROWS[event.key];
      if (!arrow || (axes !== 'both' && axes !== arrow.axis)) return;
      event.preventDefault();
      event.stopPropagation();
      resizeTo({ ...size, [arrow.axis]: size[arrow.axis] + arrow.sign * step });
    },
  };
}

interface HudWidthResize {
  width: number;
  min: number;
  max: number;
  step: number;
  scale: number;
  resize: (width: number) => void;
}

export function useHudWidthResize({ width, min, max, step, scale, resize }: HudWidthResize) {
  const ofWidth = (width: number) => ({ width, height: 0 });
  return useHudResize({
    size: ofWidth(width),
    min: ofWidth(min),
    max: ofWidth(max),
    step,
    axes: 'width',
    scale,
    resize: (size) => resize(size.width),
  });
}
