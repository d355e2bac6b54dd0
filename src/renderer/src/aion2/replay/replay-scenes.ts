import type { CombatDetail } from '@/shared/fights/aion2-combat-detail';
import { followSize } from '../../ui/hooks/follow-size';
import type { FightReplay } from './fight-replay';
import { type ArenaBounds, type ReplayFrame, replayFrame } from './replay-frame';
import { type PlacedMarker, placedMarkers } from './replay-map';
import { watchReplay } from './use-replay';

/** Everything that the map and the panels beside it show of one moment. */
export interface ReplayScene {
  atMs: number;
  frame: ReplayFrame;
  markers: ReadonlyMap<string, PlacedMarker>;
}

export type ReplayScenes = ReturnType<typeof createReplayScenes>;

/**
 * The scenes of a replay, one after another. What changes with each of them is written straight to
 * its elements: rendering them anew many times a second would cost more than everything else here.
 */
export function createReplayScenes(detail: CombatDetail, arena: ArenaBounds, replay: FightReplay) {
  const listeners = new Set<() => void>();
  let stop: (() => void) | undefined;
  let width = 0;
  let scene: ReplayScene | undefined;

  function current(): ReplayScene {
    const atMs = replay.position() * 1000;
    if (scene?.atMs !== atMs) {
      const frame = replayFrame(detail, atMs);
      const markers = placedMarkers(frame, arena, width).map(
        (marker) => [marker.key, marker] as const,
      );
      scene = { atMs, frame, markers: new Map(markers) };
    }
    return scene!;
  }

  function tell() {
    for (const listener of [...listeners]) listener();
  }

  function subscribe(listener: () => void) {
    listeners.add(listener);
    stop ??= watchReplay(replay, tell);
    return () => {
      listeners.delete(listener);
      if (listeners.size > 0) return;
      stop?.();
      stop = undefined;
    };
  }

  return {
    current,
    subscribe,
    /** A ref that keeps an element up to date with the scene. */
    draw<Drawn extends Element>(write: (element: Drawn, scene: ReplayScene) => void) {
      return (element: Drawn) => {
        const update = () => write(element, current());
        update();
        return subscribe(update);
      };
    },
    /** A ref for the map, whose size decides how far apart markers must stand. */
    measure(map: HTMLDivElement) {
      return followSize(map, () => {
        if (map.clientWidth === width) return;
        width = map.clientWidth;
        scene = undefined;
        tell();
      });
    },
  };
}

/** Writes an attribute, unless it is there already: even the same value would be drawn anew. */
export function writeAttribute(element: Element, name: string, value: string) {
  if (element.getAttribute(name) !== value) element.setAttribute(name, value);
}

/** The same for a text. */
export function writeText(element: Element, text: string) {
  if (element.textContent !== text) element.textContent = text;
}
