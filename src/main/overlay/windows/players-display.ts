import { type Display, type Rectangle, screen } from 'electron';
import type { Front } from '@/main/overlay/facts';
import { canBeSeen, foregroundWindowBounds } from '@/main/overlay/input/foreground-window';

/** The display with a window whose place is told in the screen's own pixels, as Windows does. */
export function displayWith({ x, y, width, height }: Rectangle): Display {
  const middle = { x: Math.round(x + width / 2), y: Math.round(y + height / 2) };
  return screen.getDisplayNearestPoint(screen.screenToDipPoint(middle));
}

/** The display with the game that the player is in; null when nobody can tell. */
export function gameDisplay({ kind, window }: Front): Display | null {
  const inGame = kind === 'game' && window !== null && canBeSeen(window.handle);
  const game = inGame ? foregroundWindowBounds(window.handle) : null;
  return game && displayWith(game);
}

/**
 * Who comes back to the game by keys has left the pointer somewhere else, so that counts only as long
 * as nobody can tell where the game is.
 */
export function playersDisplay(front: Front): Display {
  return gameDisplay(front) ?? screen.getDisplayNearestPoint(screen.getCursorScreenPoint());
}
