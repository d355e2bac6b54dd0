import { useLayoutEffect, useState } from 'react';
import type { DisplayRect } from '@/shared/overlay/overlay';
import {
  type OverlaySurface,
  unscaledRoom,
  widgetSurface,
} from '@/shared/overlay/overlay-appearance';
import { displayEdges, roomBelow } from './hud-geometry';
import { type HudPlacementOptions, hudPlacement } from './hud-placement';
import { useCurrentViewport, useWidgetDisplay } from './overlay-state';
import { useOverlayScale, usePopupScale } from './use-overlay-appearance';
import { usePointerRest } from './use-pointer-rest';

interface UseHudPlacement extends HudPlacementOptions {
  visible: boolean;
  /** Whose size the player has chosen for this widget; the widget's own unless it says otherwise. */
  surface?: OverlaySurface;
}

/** Places the window of this page's widget over the game, where the player can move it. */
export function useHudPlacement({ visible, surface, ...options }: UseHudPlacement) {
  const { widget, meterDocked = false, positionLocked = false } = options;
  const [element, ref] = useState<HTMLElement | null>(null);
  const [rect, showRect] = useState<DisplayRect | null>(null);
  const [hud] = useState(() => hudPlacement(options, showRect));
  const viewport = useCurrentViewport();
  const display = useWidgetDisplay();
  const scale = useOverlayScale(surface ?? widgetSurface(widget));

  usePopupScale(scale);
  useLayoutEffect(() => hud.update(options));
  useLayoutEffect(() => hud.drawAt(scale), [hud, scale]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: another widget is placed anew
  useLayoutEffect(() => {
    if (visible && element) return hud.follow(element);
  }, [hud, visible, element, widget]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the report tells of it
  useLayoutEffect(() => hud.report(), [hud, meterDocked]);
  usePointerRest(hud.rest);

  const region = positionLocked ? {} : { 'data-window-drag': '' };
  return {
    ref,
    scale,
    rect,
    edges: displayEdges(rect, viewport),
    roomBelow: roomBelow(rect, viewport),
    /** The room on the display, in the window's own pixels. */
    maxSize: unscaledRoom(display, scale),
    moveTo: hud.moveTo,
    /** Keeps the window's corner where it is: for whoever lets the player size it. */
    stay: hud.stay,
    nudge: hud.nudge,
    dragHandlers: window.bvOverlay.compositorPlacement === 'region' ? region : hud.dragHandlers,
  };
}
