import { EventEmitter } from 'node:events';
import type Electron from 'electron';
import { needReady } from '../app/ready';
import { hasDisplay } from '../browser/chromium';
import type { Menu } from './menu';
import { shellState } from './shell-state';

type RealTray = Pick<Electron.Tray, 'setToolTip' | 'destroy' | 'isDestroyed'>;

/** An icon that a browser can't show. Where nobody looks, tests press it. */
export class Tray extends EventEmitter implements RealTray {
  constructor(_image: unknown) {
    super();
    needReady('Cannot create Tray');
    // People couldn't press it, so the app has to do without.
    if (hasDisplay()) throw new Error('A browser has no place among the icons of the system.');
    shellState.tray = { items: [], press: () => void this.emit('click') };
  }

  setToolTip(_text: string) {}

  setContextMenu(menu: Menu | null) {
    if (shellState.tray) shellState.tray.items = menu?.items ?? [];
  }

  destroy() {
    shellState.tray = null;
  }

  isDestroyed() {
    return shellState.tray === null;
  }
}
