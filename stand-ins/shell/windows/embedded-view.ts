import type Electron from 'electron';
import { pretend } from '../desktop/shell-state';
import { WebContents } from '../pages/web-contents';
import type { BrowserWindow, ChildView } from './browser-window';
import { windowPlace } from './window-place';

/** A page inside a window: here a window of its own that keeps to its place over the other. */
export class WebContentsView implements ChildView {
  readonly webContents: WebContents;
  #bounds: Electron.Rectangle = { x: 0, y: 0, width: 0, height: 0 };
  #visible = true;
  #window: BrowserWindow | null = null;
  #place: ReturnType<typeof windowPlace> | null = null;

  constructor({ webPreferences = {} }: Electron.WebContentsViewConstructorOptions = {}) {
    pretend('pages inside other windows, which lie above them here');
    this.webContents = new WebContents(webPreferences, {
      isReal: false,
      after: Promise.resolve(),
      focus: () => this.#window?.focus(),
      isFocused: () => false,
      reported() {},
      mayClose: () => true,
    });
    void this.webContents.page.then(
      (page) => {
        this.#place = windowPlace(page, false);
        this.#apply();
      },
      () => {},
    );
  }

  #apply() {
    const window = this.#window;
    const seen = this.#visible && Boolean(window?.isVisible()) && this.#bounds.width > 0;
    const { x, y } = window?.getBounds() ?? { x: 0, y: 0 };
    this.webContents.setHidden(!seen);
    void this.#place?.put({ ...this.#bounds, x: x + this.#bounds.x, y: y + this.#bounds.y }, seen);
  }

  follow(window: BrowserWindow | null) {
    this.#window = window;
    this.#apply();
  }

  setBounds(bounds: Electron.Rectangle) {
    this.#bounds = { ...bounds };
    this.#apply();
  }

  getBounds() {
    return { ...this.#bounds };
  }

  setVisible(visible: boolean) {
    this.#visible = visible;
    this.#apply();
  }

  getVisible() {
    return this.#visible;
  }

  setBackgroundColor(_color: string) {}
  setBorderRadius(_radius: number) {}
}
