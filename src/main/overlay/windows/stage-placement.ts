import { screen } from 'electron';
import {
  type MouseMode,
  type OverlayState,
  orderedWidgets,
  type PlacementOperations,
} from '@/main/overlay/overlay-state';
import { hasLivePage, sendToPage } from '@/main/system/page-push';
import { placeWindow } from '@/main/system/place-window';
import type { DisplayRect } from '@/shared/overlay/overlay';
import { sameBounds } from '@/shared/overlay/overlay-displays';

const STAGE_CURSOR_MS = 33;

export function createStagePlacement(state: OverlayState): PlacementOperations {
  let displayBounds: DisplayRect | null = null;
  let placedBounds: DisplayRect | null = null;
  let sentViewport = '';
  let sentCursor: { x: number; y: number } | null = null;
  let cursorTimer: NodeJS.Timeout | undefined;

  function stageDisplay() {
    const previewed = state.guidePreview?.calibration.displayId;
    return (
      screen.getAllDisplays().find(({ id }) => String(id) === previewed) ??
      screen.getDisplayNearestPoint(screen.getCursorScreenPoint())
    );
  }

  function fitDisplay() {
    displayBounds = stageDisplay().bounds;
    const home = screen.getPrimaryDisplay().bounds;
    const all = screen.getAllDisplays().map(({ bounds }) => bounds);
    for (const widget of orderedWidgets(state)) {
      if (widget.inGame && state.inGamePanel) widget.setDisplay(state.inGamePanel.viewport);
      else widget.setDisplay(home, all);
    }
    if (hasLivePage(state.stage) && state.stage.isVisible()) placeStage();
  }

  function stageViewport() {
    return (
      displayBounds && { x: 0, y: 0, width: displayBounds.width, height: displayBounds.height }
    );
  }

  function placeStage() {
    const { stage } = state;
    const viewport = stageViewport();
    if (!hasLivePage(stage) || !displayBounds || !viewport) return;
    if (!placedBounds || !sameBounds(placedBounds, displayBounds)) {
      placedBounds = displayBounds;
      placeWindow(stage, displayBounds);
    }
    const text = JSON.stringify(viewport);
    if (text === sentViewport) return;
    sentViewport = text;
    sendToPage(stage, 'overlay:viewport', viewport);
  }

  function sendStageCursor() {
    const { stage } = state;
    if (!hasLivePage(stage)) return followStageCursor(false);
    if (!stage.isVisible()) return;
    const cursor = screen.getCursorScreenPoint();
    if (cursor.x === sentCursor?.x && cursor.y === sentCursor.y) return;
    sentCursor = cursor;
    const { x, y } = placedBounds ?? stage.getBounds();
    sendToPage(stage, 'overlay:cursor', { x: cursor.x - x, y: cursor.y - y });
  }

  function followStageCursor(follow: boolean) {
    if (follow) {
      cursorTimer ??= setInterval(sendStageCursor, STAGE_CURSOR_MS).unref();
      return;
    }
    clearInterval(cursorTimer);
    cursorTimer = undefined;
    sentCursor = null;
  }

  function setMouseMode(mode: MouseMode) {
    const { stage } = state;
    if (!hasLivePage(stage) || mode === state.mouseMode) return;
    state.mouseMode = mode;
    if (mode === 'accept') stage.setIgnoreMouseEvents(false);
    else stage.setIgnoreMouseEvents(true, { forward: mode === 'forward' });
    followStageCursor(mode !== 'ignore');
  }

  return {
    fitDisplay,
    placeStage,
    stageViewport,
    forgetStageViewport() {
      sentViewport = '';
    },
    setMouseMode,
    applyMouseMode: () => setMouseMode(state.pointerCaptured ? 'accept' : 'forward'),
  };
}
