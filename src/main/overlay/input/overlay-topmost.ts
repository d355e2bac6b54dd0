import type { ForegroundKind } from '@/main/overlay/facts';

/** Where nobody can tell who has the keyboard, the game gets the benefit of the doubt. */
export function gameHasKeyboard(foreground: ForegroundKind): boolean {
  return foreground === 'game' || foreground === 'overlay' || foreground === 'unknown';
}

/** The dialog is a window to work in: it drops behind whatever else the player turns to. */
export function staysOnTop(role: 'hud' | 'dialog', foreground: ForegroundKind): boolean {
  return role === 'hud' || gameHasKeyboard(foreground);
}

/** Everything else makes room for other windows only if the player wants it to. */
export function hudStepsAside(foreground: ForegroundKind, onlyAboveGame: boolean): boolean {
  return onlyAboveGame && (foreground === 'app' || foreground === 'other');
}
