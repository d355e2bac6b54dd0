/*
 * Records the app's shortcuts in shellState under their accelerator strings, where pressShortcut
 * can call them, instead of taking keys from the system.
 */
import type Electron from 'electron';
import { app } from '../app/app';
import { needReady } from '../app/ready';
import { pretend, shellState } from './shell-state';

type RealShortcuts = Pick<Electron.GlobalShortcut, 'register' | 'isRegistered' | 'unregister'>;

export const globalShortcut: RealShortcuts = {
  register(accelerator, pressed) {
    needReady('globalShortcut cannot be used');
    // The desktop keeps the keys there, whatever the real shell says.
    if (app.commandLine.getSwitchValue('ozone-platform') === 'wayland') return true;
    pretend('keys that work in every program');
    // A combination that the app itself has registered counts as taken too, so a second register
    // returns false and the first callback stays.
    const isTaken =
      shellState.takenShortcuts.has(accelerator) || shellState.shortcuts.has(accelerator);
    if (!isTaken) shellState.shortcuts.set(accelerator, pressed);
    return !isTaken;
  },
  isRegistered: (accelerator) => shellState.shortcuts.has(accelerator),
  unregister: (accelerator) => void shellState.shortcuts.delete(accelerator),
};
