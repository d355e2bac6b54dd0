import { app, type BrowserWindow, shell, type WebContents, WebContentsView } from 'electron';
import { AUTH_PARTITION } from '@/main/account/auth-controller';
import { stopwatch } from '@/shared/clock';
import { type GuideHandoff, guideHandoff } from '@/shared/guide-handoff';
import { CLOSED_TOOLS_STATUS, type DisplayRect, type ToolsStatus } from '@/shared/overlay/overlay';
import { TOOL_PAGE_CSS, toolOpacityCss } from './tool-page-styles';

const LOAD_ABORTED = -3;

/** For how long after a press a page may lead the player somewhere else, as in a browser. */
const PRESS_MS = 5000;

export interface ToolsViewEvents {
  changed(): void;
  escapePressed(): void;
  guideFollowed(guide: GuideHandoff): void;
}

/** Shows the web app's tools inside the window that draws the frame around them. */
export class ToolsView {
  private readonly frame: () => BrowserWindow | undefined;
  private readonly webOrigin: string;
  private readonly events: ToolsViewEvents;
  private view: WebContentsView | null = null;

  private toolPath: string | null = null;
  /** What the view has loaded last; the player may have gone on from there. */
  private pagePath: string | null = null;
  private open = false;
  private failed = false;
  private requests = 0;
  /** The time since the player's last press, until a link outside is followed for it. */
  private sincePress: (() => number) | null = null;

  private opacity = 100;
  private textScale = 1;
  /** Tells the latest opacity from those that are still on their way into the page. */
  private appearance = 0;
  private opacityStyle: string | null = null;

  constructor(frame: () => BrowserWindow | undefined, webOrigin: string, events: ToolsViewEvents) {
    this.frame = frame;
    this.webOrigin = webOrigin;
    this.events = events;
  }

  private page(): WebContents | null {
    const page = this.view?.webContents;
    return page && !page.isDestroyed() ? page : null;
  }

  toolsStatus(): ToolsStatus {
    const page = this.page();
    return {
      ...CLOSED_TOOLS_STATUS,
      open: this.open,
      requestId: this.requests,
      path: this.toolPath,
      failed: this.failed,
      ...(page && {
        loading: page.isLoading(),
        title: page.getTitle(),
        canGoBack: page.navigationHistory.canGoBack(),
        canGoForward: page.navigationHistory.canGoForward(),
      }),
    };
  }

  openTool(path: string): void {
    if (path !== this.toolPath || this.failed) this.requests += 1;
    if (this.failed) this.pagePath = null;
    this.failed = false;
    this.toolPath = path;
    this.open = true;
    this.sincePress = stopwatch();
    this.events.changed();
  }

  closeTool(): void {
    this.open = false;
    this.hide();
    this.events.changed();
  }

  show(path: string, bounds: DisplayRect): void {
    const frame = this.frame();
    if (!this.open || path !== this.toolPath || !frame || frame.isDestroyed()) return;
    this.view ??= this.createView();
    const { contentView } = frame;
    if (!contentView.children.includes(this.view)) contentView.addChildView(this.view);
    this.place(bounds);
    this.view.setVisible(true);
    if (path !== this.pagePath || this.failed) {
      this.pagePath = path;
      this.failed = false;
      this.load(new URL(path, this.webOrigin));
    }
    this.events.changed();
  }

  place({ x, y, width, height }: DisplayRect): void {
    this.view?.setBounds({
      x: Math.round(x),
      y: Math.round(y),
      width: Math.max(0, Math.round(width)),
      height: Math.max(0, Math.round(height)),
    });
  }

  hide(): void {
    this.view?.setVisible(false);
  }

  setOpacity(percent: number): void {
    if (percent === this.opacity) return;
    this.opacity = percent;
    void this.applyOpacity();
  }

  setTextScale(scale: number): void {
    this.textScale = scale;
    this.page()?.setZoomFactor(scale);
  }

  /** The tool stays open: its page loads again as soon as it is shown again. */
  endPage(): void {
    const { view } = this;
    if (!view) return;
    const page = this.page();
    const frame = this.frame();
    this.view = null;
    this.pagePath = null;
    this.appearance += 1;
    if (frame && !frame.isDestroyed()) frame.contentView.removeChildView(view);
    page?.close();
    this.events.changed();
  }

  private createView(): WebContentsView {
    const view = new WebContentsView({
      webPreferences: {
        partition: AUTH_PARTITION,
        sandbox: true,
        contextIsolation: true,
        nodeIntegration: false,
        devTools: !app.isPackaged,
      },
    });
    view.setBackgroundColor('#00000000');
    view.setBorderRadius(0);
    const page = view.webContents;
    this.confine(page);

    const pressed = () => {
      this.sincePress = stopwatch();
    };
    page.on('before-input-event', (_event, { type, key }) => {
      if (type !== 'keyDown') return;
      pressed();
      if (key === 'Escape') this.events.escapePressed();
    });
    page.on('before-mouse-event', (_event, { type }) => {
      if (type === 'mouseDown') pressed();
    });
    page.on('input-event', (_event, { type }) => {
      // A finger is no mouse.
      if (type === 'gestureTap') pressed();
    });
    page.on('dom-ready', () => {
      this.opacityStyle = null;
      page.setZoomFactor(this.textScale);
      page.insertCSS(TOOL_PAGE_CSS).catch(() => {});
      void this.applyOpacity();
    });
    page.on('did-fail-load', (_event, code, _description, _address, isMainFrame) => {
      if (isMainFrame && code !== LOAD_ABORTED) this.fail();
    });
    // The error page of a server in trouble would stay there, also once the server is well again.
    page.on('did-navigate', (_event, _address, status) => {
      if (status >= 500) this.fail();
    });
    page.on('render-process-gone', () => this.fail());
    const report = () => {
      if (this.view === view) this.events.changed();
    };
    page.on('did-start-loading', report);
    page.on('did-stop-loading', report);
    return view;
  }

  /** The view never leaves the tools: every other address is somebody else's to open. */
  private confine(page: WebContents) {
    const follow = (event: { preventDefault(): void }, address: string) => {
      if (!this.isTool(address)) {
        event.preventDefault();
        this.followOutside(address);
      } else if (new URL(address).searchParams.get('presentation') !== 'overlay') {
        event.preventDefault();
        this.load(new URL(address));
      }
    };
    page.on('will-navigate', (details) => follow(details, details.url));
    page.on('will-redirect', (details) => {
      if (details.isMainFrame) follow(details, details.url);
    });
    page.setWindowOpenHandler(({ url }) => {
      this.followOutside(url);
      return { action: 'deny' };
    });
  }

  private isTool(address: string) {
    const url = URL.canParse(address) ? new URL(address) : null;
    return url?.origin === this.webOrigin && url.pathname.startsWith('/tools/');
  }

  /** Once for each press: a page could open tabs without end, and bring the app before the game. */
  private followOutside(address: string) {
    const followed = this.sincePress;
    this.sincePress = null;
    if (!followed || followed() > PRESS_MS) return;
    const guide = guideHandoff(address);
    if (guide) this.events.guideFollowed(guide);
    else if (URL.canParse(address) && /^https?:$/.test(new URL(address).protocol))
      shell
        .openExternal(address)
        .catch((error) => console.warn('[overlay] could not open a link', error));
  }

  private load(address: URL) {
    address.searchParams.set('presentation', 'overlay');
    // What goes wrong is heard as an event of the page.
    this.page()
      ?.loadURL(address.href)
      .catch(() => {});
  }

  private fail() {
    if (!this.view) return;
    this.failed = true;
    this.hide();
    this.events.changed();
  }

  private async applyOpacity() {
    const page = this.page();
    if (!page) return;
    this.appearance += 1;
    const { appearance } = this;
    try {
      const style = await page.insertCSS(toolOpacityCss(this.opacity));
      const outdated = appearance !== this.appearance ? style : this.opacityStyle;
      if (appearance === this.appearance) this.opacityStyle = style;
      if (outdated) await page.removeInsertedCSS(outdated);
    } catch {
      // The page went away meanwhile; the next one gets its own style.
    }
  }
}
