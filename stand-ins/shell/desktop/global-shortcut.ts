import type Electron from 'electron';
import { pretend, shellState } from './shell-state';

type RealShortcuts = Pick<Electron.GlobalShortcut, 'register' | 'isRegistered' | 'unregister'>;

export const globalShortcut: RealShortcuts = {
  register(accelerator, pressed) {
    pretend('keys that work in every program');
    const isTaken =
      shellState.takenShortcuts.has(accelerator) || shellState.shortcuts.has(accelerator);
    if (!isTaken) shellState.shortcuts.set(accelerator, pressed);
    return !isTaken;
  },
  isRegistered: (accelerator) => shellState.shortcuts.has(accelerator),
  unregister: (accelerator) => void shellState.shortcuts.delete(accelerator),
};
