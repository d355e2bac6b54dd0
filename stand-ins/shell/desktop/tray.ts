import { EventEmitter } from 'node:events';
import type Electron from 'electron';
import { shellEvent } from '../pages/shell-event';
import type { Menu } from './menu';
import { nativeImage, type ShellImage } from './native-image';
import { pretend, shellState } from './shell-state';

type RealTray = Pick<
  Electron.Tray,
  'setToolTip' | 'setTitle' | 'getTitle' | 'destroy' | 'isDestroyed'
>;

export class Tray extends EventEmitter implements RealTray {
  #menu: Menu | null = null;
  #title = '';
  #destroyed = false;

  constructor(image: ShellImage | string) {
    super();
    pretend('the tray icon');
    this.setImage(image);
    const menu = () => this.#menu;
    shellState.tray = {
      tooltip: '',
      get menu() {
        return menu()?.labels() ?? [];
      },
      click: () => void this.emit('click', shellEvent()),
      choose: (label) => {
        if (!this.#menu) throw new Error('The tray icon has no menu');
        this.#menu.choose(label);
      },
    };
  }

  setImage(image: ShellImage | string) {
    const picture = typeof image === 'string' ? nativeImage.createFromPath(image) : image;
    if (picture.isEmpty()) throw new Error('Failed to load the image of the tray icon');
  }

  setToolTip(tooltip: string) {
    if (shellState.tray) shellState.tray.tooltip = tooltip;
  }

  setContextMenu(menu: Menu | null) {
    this.#menu = menu;
  }

  setTitle(title: string) {
    this.#title = title;
  }

  getTitle() {
    return this.#title;
  }

  isDestroyed() {
    return this.#destroyed;
  }

  destroy() {
    this.#destroyed = true;
    shellState.tray = null;
  }
}
