import { useEffect, useState } from 'react';
import type { ToolsHost } from '@/shared/overlay/overlay';
import { unscaledRoom } from '@/shared/overlay/overlay-appearance';
import { toolGameNamed } from '@/shared/overlay/overlay-tools';
import { dictionary, json } from '@/shared/readers';
import { displayKey, type Size, savedSize } from '../../hud/hud-geometry';
import { useWidgetDisplay } from '../../hud/overlay-state';
import { useOverlayScale } from '../../hud/use-overlay-appearance';
import { followState } from '../../ui/hooks/follow-state';
import { storedRecord } from '../../ui/hooks/stored-value';
import { useMountEffect } from '../../ui/hooks/use-mount-effect';
import { useStore } from '../../ui/hooks/use-store';

/** What the main process tells of the window that a tool is shown in. */
export type ToolsHostState = ToolsHost;

const DEFAULT_SIZE: Size = { width: 380, height: 480 };
const MIN_SIZE: Size = { width: 320, height: 240 };

interface Told<State> {
  /** Null until known. */
  state: State | null;
  failed: boolean;
}

/** A state of the main process, asked for anew by every view that shows it. */
function useToldState<State>(
  ask: () => Promise<State | null>,
  follow: (listener: (state: State) => void) => () => void,
): Told<State> {
  const [told, setTold] = useState<Told<State>>({ state: null, failed: false });
  const take = (state: State | null) => setTold({ state, failed: state === null });
  useMountEffect(() => followState<State | null>(ask, follow, take, () => take(null)));
  return told;
}

export function useToolsStatus() {
  const { toolsStatus, onToolsState } = window.bvOverlay;
  const { state, failed } = useToldState(toolsStatus, onToolsState);
  return { state, statusError: failed };
}

export function useToolsHost(): ToolsHostState | null {
  const { getToolsHost, onToolsHost } = window.bvOverlay;
  return useToldState(getToolsHost, onToolsHost).state;
}

/** Tells for which game tools are offered: the one that runs, or else the one given by its slug. */
export function useToolsContext(slug: string | null, runningGame: string | null) {
  const context = runningGame === null ? slug : (toolGameNamed(runningGame)?.slug ?? null);
  useEffect(() => {
    window.bvOverlay.setToolsContext(context);
  }, [context]);
}

/** Draws the tool's page as large as the overlay's windows. */
export function useToolsTextScale(scale: number) {
  useEffect(() => {
    window.bvOverlay.setToolsTextScale(scale);
  }, [scale]);
}

const sizeStore = storedRecord('bv-overlay:tools-size', json(dictionary(savedSize)));

/** The tool window's size on the display that it lies on. */
export function useToolsSize() {
  const sizes = useStore(sizeStore);
  const scale = useOverlayScale('windows');
  const display = useWidgetDisplay();

  const key = `detached:${displayKey(display)}`;
  const room = unscaledRoom(display, scale);
  const max = { width: room.width, height: Math.max(room.height, 1) };
  const min = {
    width: Math.min(MIN_SIZE.width, max.width),
    height: Math.min(MIN_SIZE.height, max.height),
  };
  const wanted = sizes[key] ?? DEFAULT_SIZE;
  const size = {
    width: Math.max(Math.min(wanted.width, max.width), min.width),
    height: Math.max(Math.min(wanted.height, max.height), min.height),
  };
  return { size, min, max, resize: (next: Size) => sizeStore.change({ [key]: next }) };
}
