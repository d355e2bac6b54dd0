import type Electron from 'electron';
import { app } from '../app/app';
import type { PageKey } from '../pages/page-runtime';
import { system } from '../system';
import { type BrowserWindow, windowEvents } from '../windows/browser-window';

type Item = Electron.MenuItemConstructorOptions;

const zoomBy = (steps: number) => (window: BrowserWindow) =>
  window.webContents.setZoomFactor(window.webContents.getZoomFactor() * 1.2 ** (steps / 2));

/** The key of an item that has a role, besides the one that all of them share, and its work. */
const ROLES: Partial<Record<string, [key: string, act: (window: BrowserWindow) => void]>> = {
  close: ['w', (window) => window.close()],
  minimize: ['m', (window) => window.minimize()],
  quit: ['q', () => app.quit()],
  reload: ['r', (window) => window.reload()],
  resetZoom: ['0', (window) => window.webContents.setZoomFactor(1)],
  zoomIn: ['+', zoomBy(1)],
  zoomOut: ['-', zoomBy(-1)],
};

export class Menu {
  readonly items: Item[];

  constructor(items: Item[] = []) {
    this.items = items;
  }

  static buildFromTemplate = (template: Item[]) => new Menu(template);
  static setApplicationMenu = (menu: Menu | null) => {
    applicationMenu = menu;
  };
}

/** The real shell has this one until the app chooses another, and its keys work without a frame. */
let applicationMenu: Menu | null = new Menu(Object.keys(ROLES).map((role) => ({ role }) as Item));

const withSubmenus = (items: Item[]): Item[] =>
  items.flatMap((item) => [item, ...withSubmenus((item.submenu as Item[] | undefined) ?? [])]);

windowEvents.on('created', (window: BrowserWindow) => {
  // What a page makes of a key comes before the menu.
  window.webContents.on('key-left', ({ key, control, meta }: PageKey) => {
    if (!(system().menuKey === 'Control' ? control : meta)) return;
    for (const { role, accelerator } of withSubmenus(applicationMenu?.items ?? [])) {
      const [usual, act] = ROLES[role ?? ''] ?? [];
      const letter = accelerator ? accelerator.slice(-1) : usual;
      if (letter === key.toLowerCase()) act?.(window);
    }
  });
});
