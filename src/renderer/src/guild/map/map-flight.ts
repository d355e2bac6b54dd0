import { useRef, useState } from 'react';
import {
  clampView,
  type MapFrame,
  type MapPoint,
  type MapView,
  pointAt,
  viewAround,
  zoomAt,
} from './map-places';

const FLY_MS = 450;

const mix = (from: number, to: number, share: number) => from + (to - from) * share;

/** The view at a moment of a flight, from 0 to 1. The zoom changes at an even pace for the eye. */
export function between(from: MapView, to: MapView, t: number): MapView {
  const ease = t < 0.5 ? 4 * t ** 3 : 1 - (2 - 2 * t) ** 3 / 2;
  return {
    width: Math.exp(mix(Math.log(from.width), Math.log(to.width), ease)),
    center: {
      u: mix(from.center.u, to.center.u, ease),
      v: mix(from.center.v, to.center.v, ease),
    },
  };
}

const wantsNoMotion = () => matchMedia('(prefers-reduced-motion: reduce)').matches;

/** What a map shows: everyone at first, then whatever the user moves it to. */
export function useMapView(frame: MapFrame | null, everyone: readonly MapPoint[]) {
  const [chosen, setChosen] = useState<MapView | null>(null);
  /** Each movement ends the flight before it. */
  const movement = useRef(0);

  // A frame that grew may reach past the world until it is clamped.
  const viewIn = (current: MapView | null, space: MapFrame) =>
    clampView(current ?? viewAround(everyone, space), space);

  function update(next: (view: MapView, frame: MapFrame) => MapView) {
    if (!frame) return;
    movement.current += 1;
    setChosen((current) => next(viewIn(current, frame), frame));
  }

  const view = frame && viewIn(chosen, frame);
  return {
    view,
    pan: (dx: number, dy: number) =>
      update((now, space) => {
        const center = pointAt(space.width / 2 + dx, space.height / 2 + dy, now, space);
        return clampView({ ...now, center }, space);
      }),
    zoom: (factor: number, at?: { x: number; y: number }) =>
      update((now, space) =>
        zoomAt(now, factor, at?.x ?? space.width / 2, at?.y ?? space.height / 2, space),
      ),
    flyTo(target: (frame: MapFrame) => MapView) {
      if (!frame || !view) return;
      const to = target(frame);
      movement.current += 1;
      const flight = movement.current;
      if (wantsNoMotion()) return setChosen(to);
      const start = performance.now();
      function step(now: number) {
        if (movement.current !== flight) return;
        const t = Math.min(1, Math.max(0, now - start) / FLY_MS);
        setChosen(between(view!, to, t));
        if (t < 1) requestAnimationFrame(step);
      }
      requestAnimationFrame(step);
    },
  };
}
