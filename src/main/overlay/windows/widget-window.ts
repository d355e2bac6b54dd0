import { app, BrowserWindow, type BrowserWindowConstructorOptions } from 'electron';
import { foregroundWindow, giveKeyboardTo } from '@/main/overlay/input/foreground-window';
import type { PanelSession } from '@/main/overlay/widgets/overwolf-panel';
import { hasLivePage, sendToPage } from '@/main/system/page-push';
import { placeWindow } from '@/main/system/place-window';
import { isShuttingDown } from '@/main/system/shutdown';
import type { PushChannel, Pushes } from '@/shared/channels';
import { COMPOSITOR_PLACEMENT_SWITCH } from '@/shared/overlay/compositor';
import type { DisplayRect, OverlayViewport, OverlayWidget } from '@/shared/overlay/overlay';
import { sameBounds, widgetBounds } from '@/shared/overlay/overlay-displays';
import { compositorPlacesWindows } from './compositor';
import { hyprlandAnchor } from './hyprland';
import { loadOverlayPage, type PageSource } from './overlay-page';

const DRAG_SETTLE_MS = 250;
/** Linux settles for good whether a window takes the keyboard when it opens. */
const TYPED_INTO: readonly OverlayWidget[] = ['toolbar', 'farming', 'tools'];

export interface WidgetWindowOptions extends PageSource {
  preloadPath: string;
  /** A window like any other, with a place in the taskbar. */
  switchable?: boolean;
  /** The window that had the keyboard before the overlay's, usually the game's. */
  keyboardFrom(): bigint | null;
  /** Called when the page goes, whatever comes after it. */
  onLeft(): void;
  /** Called with every page that finished loading. */
  onLoad(): void;
  /** Called when the page's process ended. */
  onGone(): void;
  /** Called when the player closes the window, which is kept: without it he could never open it again. */
  onClosed(): void;
  /** Called when the page begins to draw something, and when it ends. */
  onDrawn(): void;
  /** Called when the window has moved into a game, or out of it. */
  onMoved(): void;
}

/** The displays as a page sees them: measured from the top left corner of its home display. */
export function relativeDisplays(
  home: DisplayRect,
  all: readonly DisplayRect[] = [],
): DisplayRect[] {
  return (all.length > 0 ? all : [home]).map(({ x, y, width, height }) => ({
    x: x - home.x,
    y: y - home.y,
    width,
    height,
  }));
}

/** Shows a window without taking the keyboard from the game. */
export function showOverlayWindow(window: BrowserWindow): void {
  if (process.platform !== 'win32' || window.isVisible()) {
    window.showInactive();
    return;
  }
  // Windows draws a page that comes back on screen anew only if it was allowed to sleep.
  window.webContents.setBackgroundThrottling(true);
  try {
    window.showInactive();
  } finally {
    if (hasLivePage(window)) window.webContents.setBackgroundThrottling(false);
  }
}

/** What every window of the overlay has in common. */
export function overlayWindowOptions(
  preloadPath: string,
  additionalArguments: string[] = [],
): BrowserWindowConstructorOptions {
  return {
    show: false,
    frame: false,
    thickFrame: false,
    transparent: true,
    backgroundColor: '#00000000',
    hasShadow: false,
    resizable: false,
    movable: false,
    minimizable: false,
    maximizable: false,
    fullscreenable: false,
    skipTaskbar: true,
    focusable: false,
    // Linux would cut off the corners of what the page draws.
    ...(process.platform === 'linux' && { roundedCorners: false }),
    // A press on a window without the keyboard doesn't reach its page otherwise.
    ...(process.platform === 'darwin' && { type: 'panel', acceptFirstMouse: true }),
    webPreferences: {
      devTools: !app.isPackaged,
      preload: preloadPath,
      contextIsolation: true,
      nodeIntegration: false,
      sandbox: true,
      backgroundThrottling: false,
      additionalArguments,
    },
  };
}

/** Above the game, even one that fills the screen, and on every desktop. */
export function raiseAboveGames(window: BrowserWindow): void {
  window.setAlwaysOnTop(true, 'screen-saver');
  window.setVisibleOnAllWorkspaces(true, {
    visibleOnFullScreen: true,
    skipTransformProcessType: true,
  });
}

/**
 * A widget over the game in a window of its own, which lies where its page draws. It shows, takes
 * the keyboard and gives it back only when it is told to.
 */
export class WidgetWindow {
  readonly id: OverlayWidget;
  private readonly options: WidgetWindowOptions;
  private readonly anchor: ReturnType<typeof hyprlandAnchor>;
  private current: BrowserWindow;

  private gamePanel: PanelSession | null = null;
  /** Tells the latest request for a place inside the game from those before it. */
  private panelRequest = 0;

  /** Where the page draws, from the corner of the home display; null while it draws nothing. */
  private rect: DisplayRect | null = null;
  /** A click on the window may bring the keyboard to it. */
  private focusable: boolean;
  private display: DisplayRect | null = null;
  private displays: DisplayRect[] = [];
  private placedBounds: DisplayRect | null = null;
  private movedAt = Number.NEGATIVE_INFINITY;
  private dragSettleTimer: NodeJS.Timeout | undefined;
  private sentViewport = '';

  constructor(id: OverlayWidget, options: WidgetWindowOptions) {
    this.id = id;
    this.options = options;
    this.focusable = options.switchable === true;
    this.anchor = compositorPlacesWindows() ? hyprlandAnchor(this.title()) : null;
    this.current = new BrowserWindow(this.windowOptions());
    this.loadWindow(this.current);
  }

  get window(): BrowserWindow {
    return this.current;
  }

  get inGame(): boolean {
    return this.gamePanel !== null;
  }

  /** Hyprland finds a window by its title alone. */
  private title() {
    if (this.options.switchable) return 'Brevane overlay';
    return compositorPlacesWindows() ? `Brevane widget: ${this.id}` : '';
  }

  private windowOptions(): BrowserWindowConstructorOptions {
    const { preloadPath, switchable = false } = this.options;
    const placement = this.anchor ? 'hyprland' : 'region';
    return {
      ...overlayWindowOptions(
        preloadPath,
        compositorPlacesWindows() ? [`${COMPOSITOR_PLACEMENT_SWITCH}=${placement}`] : [],
      ),
      width: 1,
      height: 1,
      title: this.title(),
      skipTaskbar: !switchable,
      focusable: this.focusable || (process.platform === 'linux' && TYPED_INTO.includes(this.id)),
    };
  }

  private loadWindow(window: BrowserWindow) {
    const whileCurrent = (act: () => void) => () => {
      if (window === this.current) act();
    };
    window.setTitle(this.title());
    if (!this.inGame) {
      raiseAboveGames(window);
      window.on('close', (event) => {
        if (isShuttingDown()) return;
        event.preventDefault();
        this.options.onClosed();
      });
    }
    loadOverlayPage(window, this.options, this.id, {
      left: whileCurrent(() => this.forgetRenderer()),
      loaded: whileCurrent(() => {
        this.sentViewport = '';
        this.sendViewport();
        this.options.onLoad();
      }),
      gone: whileCurrent(() => {
        this.forgetRenderer();
        this.options.onGone();
      }),
    });
  }

  /** The id of the page, by which its messages are known. */
  senderId(): number | null {
    return hasLivePage(this.current) ? this.current.webContents.id : null;
  }

  visible(): boolean {
    return !this.current.isDestroyed() && this.current.isVisible();
  }

  send<Channel extends PushChannel>(channel: Channel, ...payload: Pushes[Channel]): void {
    sendToPage(this.current, channel, ...payload);
  }

  drawn(): boolean {
    return this.rect !== null;
  }

  /** Takes the place that the page draws in, or null when it draws nothing. */
  report(rect: DisplayRect | null): void {
    const before = this.rect;
    const resized = before?.width !== rect?.width || before?.height !== rect?.height;
    const moved = before?.x !== rect?.x || before?.y !== rect?.y;
    if (before && rect && moved && !resized) this.movedAt = performance.now();
    this.rect = rect;
    if (!rect) this.hide();
    else if (this.visible()) this.placeWindow();
    if ((before === null) !== (rect === null)) this.options.onDrawn();
  }

  private forgetRenderer() {
    this.sentViewport = '';
    this.options.onLeft();
    this.report(null);
  }

  /** Leaves the keyboard where it is; answers whether the window has come on screen just now. */
  show(): boolean {
    if (!hasLivePage(this.current) || !this.rect || !this.display) return false;
    this.placeWindow();
    if (this.visible()) return false;
    this.showInactive();
    this.send('overlay:shown');
    return true;
  }

  hide(): void {
    // A page that went away in the middle of a drag never says that it ended.
    this.anchor?.stopDrag();
    if (!this.visible()) return;
    const next = this.options.keyboardFrom();
    // Windows would give the keyboard to any other widget that can be typed into.
    if (next && this.current.isFocused()) giveKeyboardTo(next);
    this.current.hide();
  }

  private showInactive() {
    if (this.inGame) this.current.showInactive();
    else showOverlayWindow(this.current);
  }

  setDisplay(display: DisplayRect, all: readonly DisplayRect[] = [display]): void {
    const displays = relativeDisplays(display, all);
    const unchanged =
      this.display !== null &&
      sameBounds(this.display, display) &&
      JSON.stringify(displays) === JSON.stringify(this.displays);
    this.display = display;
    this.displays = displays;
    if (unchanged) return;
    if (this.visible()) this.placeWindow();
    else this.sendViewport();
  }

  private placeWindow() {
    const { current: window, display, rect, displays, placedBounds: placed } = this;
    if (!display || !rect || window.isDestroyed()) return;

    let target = widgetBounds(display, rect, displays);
    const resized = placed?.width !== target.width || placed.height !== target.height;
    if (placed && resized && this.isDragged()) {
      // Resizing a window at every step of a drag makes it flicker.
      const { width, height } = placed;
      target = { ...widgetBounds(display, { ...rect, width, height }, displays), width, height };
      this.settleDrag();
    }

    if (!placed || !sameBounds(placed, target)) {
      this.placedBounds = target;
      const { width, height } = target;
      if (this.anchor && placed && window.isVisible()) {
        if (width !== placed.width || height !== placed.height)
          this.anchor.resize({ width, height });
      } else {
        placeWindow(window, target);
        if (this.anchor) {
          window.setMinimumSize(0, 0);
          window.setMaximumSize(0, 0);
        }
      }
    }
    this.sendViewport();
  }

  private isDragged() {
    return performance.now() - this.movedAt < DRAG_SETTLE_MS;
  }

  private settleDrag() {
    clearTimeout(this.dragSettleTimer);
    this.dragSettleTimer = setTimeout(() => {
      if (!this.visible()) return;
      if (this.isDragged()) this.settleDrag();
      else this.placeWindow();
    }, DRAG_SETTLE_MS);
  }

  /** Has the compositor move the window with the pointer that holds it at `grab`. */
  drag(grab: { x: number; y: number } | null): void {
    if (grab && this.visible()) this.anchor?.startDrag(grab);
    else this.anchor?.stopDrag();
  }

  viewport(): OverlayViewport | null {
    const { display, displays, placedBounds } = this;
    if (!display || !hasLivePage(this.current)) return null;
    return {
      x: placedBounds ? placedBounds.x - display.x : 0,
      y: placedBounds ? placedBounds.y - display.y : 0,
      width: display.width,
      height: display.height,
      ...(displays.length > 1 && { displays }),
    };
  }

  private sendViewport() {
    const viewport = this.viewport();
    const text = JSON.stringify(viewport);
    if (!viewport || text === this.sentViewport) return;
    this.sentViewport = text;
    this.send('overlay:viewport', viewport);
  }

  takeFocus(): void {
    const window = this.current;
    if (window.isDestroyed()) return;
    if (this.gamePanel) {
      this.gamePanel.holdInput();
    } else {
      this.focusable = true;
      window.setFocusable(true);
      // Windows lists a window that can be typed into.
      window.setSkipTaskbar(!this.options.switchable);
    }
    window.focus();
  }

  releaseFocus(): void {
    if (this.gamePanel) {
      this.gamePanel.releaseInput();
      return;
    }
    const window = this.current;
    if (!hasLivePage(window)) return;
    const held = window.isFocused();
    const next = held ? this.options.keyboardFrom() : foregroundWindow()?.handle;
    // Windows hands the keyboard to any of its windows then, so it is told whose turn it is.
    if (!this.options.switchable) {
      this.focusable = false;
      window.setFocusable(false);
    }
    if ((next && giveKeyboardTo(next)) || !held) return;
    // A compositor would put the window somewhere else.
    if (compositorPlacesWindows()) return;
    // Elsewhere hiding is what gives the keyboard back to the window below.
    window.hide();
    showOverlayWindow(window);
  }

  /**
   * Brings a window back to life that no longer hears the mouse; the thorough way is a new one.
   * Answers whether the window had the keyboard, which it loses.
   */
  recoverInput(rebuild: boolean): boolean {
    const window = this.current;
    if (this.inGame || !hasLivePage(window) || !window.isVisible()) return false;
    const hadKeyboard = window.isFocused();
    if (rebuild) {
      this.replaceWindow(new BrowserWindow(this.windowOptions()));
    } else {
      window.hide();
      showOverlayWindow(window);
      this.send('overlay:shown');
    }
    return hadKeyboard;
  }

  /** Ends a page that no longer answers. Its window leaves the screen until the page is back. */
  restartPage(): void {
    if (hasLivePage(this.current)) this.current.webContents.forcefullyCrashRenderer();
  }

  resumeInput(): void {
    if (!this.inGame && hasLivePage(this.current) && this.current.isVisible())
      this.current.setIgnoreMouseEvents(false);
  }

  private replaceWindow(window: BrowserWindow) {
    const old = this.current;
    clearTimeout(this.dragSettleTimer);
    this.current = window;
    this.placedBounds = null;
    this.movedAt = Number.NEGATIVE_INFINITY;
    if (!old.isDestroyed()) old.destroy();
    // It begins above the game: whoever wants it elsewhere has to hear of it after that.
    this.loadWindow(window);
    this.forgetRenderer();
  }

  /** Moves the widget into a game, or back to the desktop when there is none. */
  async presentInGame(panel: PanelSession | null): Promise<void> {
    this.panelRequest += 1;
    const request = this.panelRequest;
    if (this.inGame) this.returnToDesktop();
    if (!panel) return;
    try {
      const window = await panel.createWindow({ ...this.windowOptions(), focusable: true });
      if (request !== this.panelRequest || !hasLivePage(this.current)) {
        if (!window.isDestroyed()) window.destroy();
        return;
      }
      if (window.isDestroyed()) return;
      this.gamePanel = panel;
      this.replaceWindow(window);
      this.options.onMoved();
      window.once('closed', () => {
        if (window === this.current && panel === this.gamePanel) this.returnToDesktop();
      });
    } catch (error) {
      console.warn('[overwolf-panel] Could not create the game panel', error);
    }
  }

  private returnToDesktop() {
    this.gamePanel?.releaseInput();
    this.gamePanel = null;
    this.focusable = this.options.switchable === true;
    this.replaceWindow(new BrowserWindow(this.windowOptions()));
    this.options.onMoved();
  }

  destroy(): void {
    this.panelRequest += 1;
    const panel = this.gamePanel;
    this.gamePanel = null;
    panel?.releaseInput();
    this.anchor?.stopDrag();
    clearTimeout(this.dragSettleTimer);
    if (!this.current.isDestroyed()) this.current.destroy();
  }
}
