import { BrowserWindow, type Display, screen } from 'electron';
import { hasLivePage, sendToPage } from '@/main/system/page-push';
import { placeWindow } from '@/main/system/place-window';
import type { PushChannel, Pushes } from '@/shared/channels';
import type { DisplayRect, OverlayViewport } from '@/shared/overlay/overlay';
import { sameBounds } from '@/shared/overlay/overlay-displays';
import { loadOverlayPage, type PageEvents, type PageSource } from './overlay-page';
import { overlayWindowOptions, raiseAboveGames, showOverlayWindow } from './widget-window';

const STAGE_CURSOR_MS = 33;

/** What the stage does with the mouse: nothing, watch it pass by, or take its clicks. */
export type MouseMode = 'ignore' | 'forward' | 'accept';

export interface StageWindowOptions extends PageSource, PageEvents {
  preloadPath: string;
  playersDisplay(): Display;
  /** Somebody else closed the window. */
  closed(): void;
}

/** Lies over a whole display, for alerts and guides. The game has the clicks that its page doesn't want. */
export class StageWindow {
  readonly id = 'stage';
  readonly window: BrowserWindow;
  private readonly playersDisplay: () => Display;
  private mouseMode: MouseMode = 'ignore';
  private display: DisplayRect;
  private placed: DisplayRect | null = null;
  private sentViewport = '';
  private sentCursor: { x: number; y: number } | null = null;
  private cursorTimer: NodeJS.Timeout | undefined;

  constructor({ preloadPath, playersDisplay, closed, ...page }: StageWindowOptions) {
    this.playersDisplay = playersDisplay;
    this.display = playersDisplay().bounds;
    const look = overlayWindowOptions(preloadPath);
    this.window = new BrowserWindow({
      ...look,
      // Alerts sound without anybody having touched the page.
      webPreferences: { ...look.webPreferences, autoplayPolicy: 'no-user-gesture-required' },
      ...this.display,
      title: '',
    });
    raiseAboveGames(this.window);
    this.window.setIgnoreMouseEvents(true);
    this.window.on('closed', () => {
      this.followCursor(false);
      closed();
    });
    loadOverlayPage(this.window, page, null, {
      ...page,
      left: () => {
        this.sentViewport = '';
        page.left();
      },
    });
  }

  senderId(): number | null {
    return hasLivePage(this.window) ? this.window.webContents.id : null;
  }

  /** Whether its page is there, and not only on its way. */
  hears(): boolean {
    return hasLivePage(this.window) && !this.window.webContents.isLoading();
  }

  visible(): boolean {
    return hasLivePage(this.window) && this.window.isVisible();
  }

  send<Channel extends PushChannel>(channel: Channel, ...payload: Pushes[Channel]): void {
    sendToPage(this.window, channel, ...payload);
  }

  mouse(): MouseMode | 'hidden' {
    return this.visible() ? this.mouseMode : 'hidden';
  }

  viewport(): OverlayViewport {
    return { x: 0, y: 0, width: this.display.width, height: this.display.height };
  }

  /** Moves to the display with this id, or else to the one where the player is. */
  chooseDisplay(id: string | undefined): void {
    const chosen = screen.getAllDisplays().find((known) => String(known.id) === id);
    this.display = (chosen ?? this.playersDisplay()).bounds;
    if (this.visible()) this.place();
  }

  private place() {
    if (!this.placed || !sameBounds(this.placed, this.display)) {
      this.placed = this.display;
      placeWindow(this.window, this.display);
    }
    const viewport = this.viewport();
    const text = JSON.stringify(viewport);
    if (text === this.sentViewport) return;
    this.sentViewport = text;
    this.send('overlay:viewport', viewport);
  }

  /** Answers whether the stage has come on screen just now. */
  show(takesClicks: boolean): boolean {
    if (!hasLivePage(this.window)) return false;
    this.place();
    this.setMouseMode(takesClicks ? 'accept' : 'forward');
    if (this.visible()) return false;
    showOverlayWindow(this.window);
    this.send('overlay:shown');
    return true;
  }

  hide(): void {
    if (this.visible()) this.window.hide();
    this.setMouseMode('ignore');
  }

  private setMouseMode(mode: MouseMode) {
    if (!hasLivePage(this.window) || mode === this.mouseMode) return;
    this.mouseMode = mode;
    if (mode === 'accept') this.window.setIgnoreMouseEvents(false);
    else this.window.setIgnoreMouseEvents(true, { forward: mode === 'forward' });
    this.followCursor(mode !== 'ignore');
  }

  private followCursor(follow: boolean) {
    if (follow) {
      this.cursorTimer ??= setInterval(() => this.sendCursor(), STAGE_CURSOR_MS).unref();
      return;
    }
    clearInterval(this.cursorTimer);
    this.cursorTimer = undefined;
    this.sentCursor = null;
  }

  private sendCursor() {
    if (!this.visible()) return;
    const cursor = screen.getCursorScreenPoint();
    if (cursor.x === this.sentCursor?.x && cursor.y === this.sentCursor.y) return;
    this.sentCursor = cursor;
    const { x, y } = this.placed ?? this.window.getBounds();
    this.send('overlay:cursor', { x: cursor.x - x, y: cursor.y - y });
  }
}
