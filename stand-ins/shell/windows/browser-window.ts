import { EventEmitter } from 'node:events';
import type Electron from 'electron';
import { needReady } from '../app/ready';
import { browser } from '../browser/browser';
import { type ChromiumPage, hasDisplay } from '../browser/chromium';
import { pretend } from '../desktop/shell-state';
import { shellEvent } from '../pages/shell-event';
import { WebContents } from '../pages/web-contents';
import { system } from '../system';
import { screen } from './screen';
import { windowPlace } from './window-place';

type RealWindow = Pick<
  Electron.BrowserWindow,
  | 'id'
  | 'loadURL'
  | 'loadFile'
  | 'reload'
  | 'show'
  | 'showInactive'
  | 'hide'
  | 'focus'
  | 'close'
  | 'destroy'
  | 'minimize'
  | 'maximize'
  | 'unmaximize'
  | 'restore'
  | 'moveTop'
  | 'isVisible'
  | 'isFocused'
  | 'isDestroyed'
  | 'isMinimized'
  | 'isMaximized'
  | 'isFullScreen'
  | 'setFullScreen'
  | 'isFocusable'
  | 'getBounds'
  | 'setBounds'
  | 'getNormalBounds'
  | 'setMinimumSize'
  | 'setMaximumSize'
  | 'getTitle'
  | 'setTitle'
  | 'setFocusable'
  | 'setSkipTaskbar'
  | 'setAlwaysOnTop'
  | 'setVisibleOnAllWorkspaces'
  | 'setIgnoreMouseEvents'
  | 'getNativeWindowHandle'
>;

type RealView = Pick<Electron.View, 'setBounds' | 'getBounds' | 'setVisible' | 'getVisible'>;

/** What stands inside a window besides its own page. */
export interface ChildView extends RealView {
  /** The window it stands in moved, changed or went away. */
  follow(window: BrowserWindow | null): void;
}

/** Told of every change that others than the window's own listeners care about. */
export const windowEvents = new EventEmitter();

const all = new Map<number, BrowserWindow>();
let focused: BrowserWindow | null = null;
let lastId = 0;
/** Hidden windows wait for the first one that people see: until then the browser is all its own. */
let firstShown: Promise<unknown> = Promise.resolve();

async function drawn(contents: WebContents) {
  await new Promise<void>((resolve) => {
    const timer = setTimeout(resolve, 3000);
    for (const event of ['did-finish-load', 'did-fail-load', 'destroyed']) {
      contents.once(event, () => {
        clearTimeout(timer);
        resolve();
      });
    }
  });
  const idle = 'new Promise((done) => requestIdleCallback(() => done(), { timeout: 1000 }))';
  await contents.executeJavaScript(idle).catch(() => {});
  // From now on this window may be closed without ending the browser.
  const chromium = await browser();
  chromium.stage().catch(() => {});
}

export class BrowserWindow extends EventEmitter implements RealWindow {
  static getAllWindows = () => [...all.values()];
  static getFocusedWindow = () => focused;
  static fromWebContents = (contents: unknown) =>
    [...all.values()].find((window) => window.webContents === contents) ?? null;

  readonly id = ++lastId;
  readonly webContents: WebContents;
  /** What it was opened with, for tests to read. */
  readonly options: Electron.BrowserWindowConstructorOptions;
  /** What the browser can't do for this window; tests read it. */
  readonly look = {
    frame: true,
    alwaysOnTop: false,
    level: 'normal',
    ignoresMouse: false,
    /** It still sees the mouse pass by. */
    forwardsMouse: false,
    allWorkspaces: false,
    focusable: true,
    inTaskbar: true,
  };

  readonly contentView = {
    children: [] as ChildView[],
    addChildView: (view: ChildView) => {
      this.contentView.removeChildView(view);
      this.contentView.children.push(view);
      view.follow(this);
    },
    removeChildView: (view: ChildView) => {
      const place = this.contentView.children.indexOf(view);
      if (place < 0) return;
      this.contentView.children.splice(place, 1);
      view.follow(null);
    },
  };

  #bounds: Electron.Rectangle;
  #normal: Electron.Rectangle | null = null;
  #minimum: [number, number];
  #maximum: [number, number];
  #title: string;
  #visible = false;
  #minimized = false;
  #fullScreen = false;
  #destroyed = false;
  #place: ReturnType<typeof windowPlace> | null = null;

  constructor(options: Electron.BrowserWindowConstructorOptions = {}) {
    super();
    needReady('Cannot create BrowserWindow');
    this.options = options;
    const { width = 800, height = 600, minWidth = 0, minHeight = 0 } = options;
    this.#minimum = [minWidth, minHeight];
    this.#maximum = [options.maxWidth ?? 0, options.maxHeight ?? 0];
    this.#title = options.title ?? '';
    const { workArea } = screen.getPrimaryDisplay();
    const size = this.#fit({ x: 0, y: 0, width, height });
    this.#bounds = {
      ...size,
      x: options.x ?? Math.round(workArea.x + (workArea.width - size.width) / 2),
      y: options.y ?? Math.round(workArea.y + (workArea.height - size.height) / 2),
    };
    Object.assign(this.look, {
      frame: options.frame ?? true,
      alwaysOnTop: options.alwaysOnTop ?? false,
      focusable: options.focusable ?? true,
      inTaskbar: !options.skipTaskbar,
    });
    if (options.transparent) pretend('transparent windows, which are opaque here');
    const isSeen = hasDisplay();
    const isShown = options.show ?? true;
    this.webContents = new WebContents(options.webPreferences ?? {}, {
      isReal: isSeen,
      after: isShown ? Promise.resolve() : firstShown,
      focus: () => this.focus(),
      isFocused: () => this.isFocused(),
      reported: (event) => void this.#reported(event),
      mayClose: () => this.#mayClose(),
    });
    if (isShown && all.size === 0) firstShown = drawn(this.webContents).catch(() => {});
    all.set(this.id, this);
    this.webContents.once('destroyed', () => this.#finish());
    this.webContents.once('did-finish-load', () => this.emit('ready-to-show', shellEvent()));
    this.webContents.on('page-title-updated', (event, title: string) => {
      this.emit('page-title-updated', event, title, true);
      if (!event.defaultPrevented) this.#title = title;
    });
    this.#followPage(isSeen);
    this.webContents.on('reopened', () => this.#followPage(isSeen));
    this.webContents.setHidden(true);
    if (isShown) this.show();
    windowEvents.emit('created', this);
  }

  #followPage(isSeen: boolean) {
    void this.webContents.page.then(
      (page) => {
        this.#place = windowPlace(page, this.look.frame);
        void this.#apply();
        if (focused === this) this.#takeRealFocus();
        // A new window takes the keyboard, wherever it opens.
        else if (isSeen && focused) focused.#takeRealFocus();
      },
      () => {},
    );
  }

  #fit(bounds: Electron.Rectangle) {
    const limit = (size: number, least: number, most: number) =>
      Math.round(Math.max(most > 0 ? Math.min(size, most) : size, least));
    return {
      x: Math.round(bounds.x),
      y: Math.round(bounds.y),
      width: limit(bounds.width, this.#minimum[0], this.#maximum[0]),
      height: limit(bounds.height, this.#minimum[1], this.#maximum[1]),
    };
  }

  /** Brings the browser's window in line with this one. */
  #apply() {
    const seen = this.#visible && !this.#minimized;
    this.webContents.setHidden(!seen);
    for (const view of this.contentView.children) view.follow(this);
    // On a real screen it would catch every click that was meant for what lies below.
    const mayCover = !(hasDisplay() && this.look.ignoresMouse);
    return this.#place?.put(this.#bounds, seen && mayCover);
  }

  #takeRealFocus() {
    const focus = ({ devtools }: ChromiumPage) => {
      if (hasDisplay()) devtools.tell('Page.bringToFront');
      else devtools.tell('Emulation.setFocusEmulationEnabled', { enabled: focused === this });
    };
    this.webContents.page.then(focus).catch(() => {});
  }

  #setFocused(next: boolean) {
    if (next === (focused === this)) return;
    const before = focused;
    focused = next ? this : null;
    if (before && !before.#destroyed) {
      if (!hasDisplay()) before.#takeRealFocus();
      before.emit('blur', shellEvent());
      windowEvents.emit('blur', before);
    }
    if (!next) return;
    this.emit('focus', shellEvent());
    windowEvents.emit('focus', this);
  }

  async #reported(event: 'focus' | 'blur' | 'place') {
    if (this.#destroyed) return;
    if (event === 'focus' && this.#minimized) this.restore();
    if (event === 'focus' && this.#visible) this.#setFocused(true);
    if (event === 'blur') this.#setFocused(false);
    const moved = await this.#place?.moved().catch(() => null);
    if (!moved || this.#destroyed || !this.#visible || this.#minimized) return;
    const fitted = this.#fit(moved);
    this.#changeBounds(fitted);
    if (fitted.width !== moved.width || fitted.height !== moved.height) void this.#apply();
  }

  #arrival(bounds: Electron.Rectangle) {
    const [from, to] = [this.#bounds, bounds].map((area) => screen.getDisplayMatching(area));
    if (!system().scalesArrivals || !from || !to) return bounds;
    const scale = to.scaleFactor / from.scaleFactor;
    return { ...bounds, width: bounds.width * scale, height: bounds.height * scale };
  }

  #changeBounds(next: Electron.Rectangle) {
    const before = this.#bounds;
    this.#bounds = next;
    if (next.width !== before.width || next.height !== before.height) {
      this.emit('resize', shellEvent());
      this.emit('resized', shellEvent());
    }
    if (next.x !== before.x || next.y !== before.y) {
      this.emit('move', shellEvent());
      this.emit('moved', shellEvent());
    }
  }

  #mayClose() {
    const event = shellEvent();
    this.emit('close', event);
    if (event.defaultPrevented) windowEvents.emit('stays', this);
    return !event.defaultPrevented;
  }

  #finish() {
    if (this.#destroyed) return;
    this.#destroyed = true;
    this.#setFocused(false);
    all.delete(this.id);
    for (const view of [...this.contentView.children]) this.contentView.removeChildView(view);
    this.emit('closed');
    windowEvents.emit('closed', this);
  }

  loadURL(url: string, _options?: Electron.LoadURLOptions) {
    return this.webContents.loadURL(url);
  }

  loadFile(path: string, options?: Electron.LoadFileOptions) {
    return this.webContents.loadFile(path, options);
  }

  reload() {
    this.webContents.reload();
  }

  show() {
    this.showInactive();
    this.focus();
  }

  showInactive() {
    if (this.#destroyed || this.#visible) return;
    this.#visible = true;
    void this.#apply();
    this.emit('show', shellEvent());
  }

  hide() {
    if (this.#destroyed || !this.#visible) return;
    const hadKeyboard = this.isFocused();
    this.#visible = false;
    this.#setFocused(false);
    if (hadKeyboard && system().hidingMovesKeyboard) {
      BrowserWindow.getAllWindows()
        .find((other) => other.isVisible() && other.look.alwaysOnTop && other.look.focusable)
        ?.activate();
    }
    void this.#apply();
    this.emit('hide', shellEvent());
  }

  focus() {
    if (this.look.focusable) this.activate();
  }

  /** The system itself gives it the keyboard, whatever the window thinks of that. */
  activate() {
    if (this.#destroyed || !this.#visible) return;
    this.#setFocused(true);
    this.#takeRealFocus();
  }

  blur() {
    this.#setFocused(false);
  }

  /** Somebody presses it: it takes the keyboard if it can. False when its page hears nothing. */
  press() {
    const hadKeyboard = this.isFocused();
    this.focus();
    return hadKeyboard || !system().losesFirstPress || Boolean(this.options.acceptFirstMouse);
  }

  /** The page is asked as well, so the window lives a moment longer. */
  close() {
    if (!this.#destroyed && this.#mayClose()) setImmediate(() => this.destroy());
  }

  destroy() {
    if (this.#destroyed) return;
    this.#finish();
    this.webContents.close();
  }

  minimize() {
    if (this.#destroyed || this.#minimized) return;
    this.#minimized = true;
    this.#setFocused(false);
    void this.#apply();
    this.emit('minimize', shellEvent());
  }

  restore() {
    if (this.#minimized) {
      this.#minimized = false;
      void this.#apply();
      this.emit('restore', shellEvent());
    } else {
      this.unmaximize();
    }
  }

  maximize() {
    if (this.#destroyed) return;
    if (!this.#normal) {
      this.#normal = this.#bounds;
      this.#changeBounds(screen.getDisplayMatching(this.#bounds).workArea);
      this.emit('maximize', shellEvent());
    }
    this.#visible = true;
    void this.#apply();
  }

  unmaximize() {
    if (!this.#normal) return;
    const normal = this.#normal;
    this.#normal = null;
    this.#changeBounds(normal);
    void this.#apply();
    this.emit('unmaximize', shellEvent());
  }

  moveTop() {
    pretend('the order of windows above one another');
  }

  isVisible() {
    return this.#visible && !this.#minimized;
  }

  isFocused() {
    return focused === this;
  }

  isDestroyed() {
    return this.#destroyed;
  }

  isMinimized() {
    return this.#minimized;
  }

  isMaximized() {
    return this.#normal !== null;
  }

  isFullScreen() {
    return this.#fullScreen;
  }

  setFullScreen(fullScreen: boolean) {
    if (fullScreen === this.#fullScreen) return;
    this.#fullScreen = fullScreen;
    // Windows take their time to grow and shrink.
    setTimeout(() => {
      this.emit(fullScreen ? 'enter-full-screen' : 'leave-full-screen', shellEvent());
    });
  }

  isFocusable() {
    return this.look.focusable;
  }

  getBounds() {
    return { ...this.#bounds };
  }

  setBounds(bounds: Partial<Electron.Rectangle>, _animate?: boolean) {
    if (this.#destroyed) return;
    this.#normal = null;
    this.#changeBounds(this.#fit(this.#arrival({ ...this.#bounds, ...bounds })));
    void this.#apply();
  }

  getNormalBounds() {
    return { ...(this.#normal ?? this.#bounds) };
  }

  setMinimumSize(width: number, height: number) {
    this.#minimum = [width, height];
  }

  setMaximumSize(width: number, height: number) {
    this.#maximum = [width, height];
  }

  getTitle() {
    return this.#title;
  }

  setTitle(title: string) {
    this.#title = title;
  }

  setFocusable(focusable: boolean) {
    const { focusableChanges, focusableMovesKeyboard } = system();
    if (!focusableChanges) return;
    this.look.focusable = focusable;
    if (!focusableMovesKeyboard) return;
    this.look.inTaskbar = focusable;
    const next = BrowserWindow.getAllWindows().find((other) => other !== this && other.isVisible());
    if (next) next.#setFocused(true);
    else this.#setFocused(false);
  }

  setSkipTaskbar(skip: boolean) {
    this.look.inTaskbar = !skip;
  }

  setAlwaysOnTop(flag: boolean, level?: string, _relativeLevel?: number) {
    if (flag) pretend('windows that stay above all others');
    Object.assign(this.look, { alwaysOnTop: flag, level: flag ? (level ?? 'floating') : 'normal' });
    this.emit('always-on-top-changed', shellEvent(), flag);
  }

  setVisibleOnAllWorkspaces(visible: boolean, _options?: Electron.VisibleOnAllWorkspacesOptions) {
    this.look.allWorkspaces = visible;
  }

  setIgnoreMouseEvents(ignore: boolean, options?: Electron.IgnoreMouseEventsOptions) {
    if (ignore) pretend('windows that let the mouse through');
    this.look.ignoresMouse = ignore;
    this.look.forwardsMouse = ignore && (options?.forward ?? false);
    void this.#apply();
  }

  getNativeWindowHandle() {
    const handle = Buffer.alloc(8);
    handle.writeUInt32LE(this.id);
    return handle;
  }

  capturePage(rect?: Electron.Rectangle) {
    return this.webContents.capturePage(rect);
  }
}
