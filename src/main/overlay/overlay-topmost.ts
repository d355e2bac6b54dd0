import type { ForegroundKind } from './overlay-state';

/** The dialog is a window to work in: it drops behind whatever else the player turns to. */
export function staysOnTop(role: 'hud' | 'dialog', foreground: ForegroundKind): boolean {
  return role === 'hud' || ['unknown', 'game', 'overlay'].includes(foreground);
}

/** Everything else makes room for other windows only if the player wants it to. */
export function hudStepsAside(foreground: ForegroundKind, onlyAboveGame: boolean): boolean {
  return onlyAboveGame && (foreground === 'app' || foreground === 'other');
}
