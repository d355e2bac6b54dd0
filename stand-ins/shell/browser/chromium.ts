import { type ChildProcess, spawn } from 'node:child_process';
import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { pathToFileURL } from 'node:url';
import { machine } from '../system';
import { connectDevTools, type DevTools, evaluate } from './devtools-pipe';

/** Where hidden windows wait: outside every screen, but drawn as if they were seen. */
export const OFF_SCREEN = -20_000;

/** The page that the browser starts with; the first window of the app takes it over. */
export const FIRST_PAGE = 'first-page.html';

export interface ChromiumPage {
  targetId: string;
  devtools: DevTools;
}

export interface TargetInfo {
  targetId: string;
  type: string;
  title: string;
  url: string;
  openerId?: string;
}

export interface ScreenInfo {
  left: number;
  top: number;
  width: number;
  height: number;
  availLeft: number;
  availTop: number;
  availWidth: number;
  availHeight: number;
  devicePixelRatio: number;
  isPrimary: boolean;
}

export interface ChromiumEvents {
  /** A page that nobody here asked for: opened by another page, or by a person. */
  pageOpened(page: ChromiumPage, info: TargetInfo): void;
  pageChanged(info: TargetInfo): void;
  pageGone(targetId: string): void;
  ended(): void;
}

export interface Chromium {
  profile: string;
  browser: DevTools;
  screens: ScreenInfo[];
  /** The page that opens all later ones and is never shown. */
  stage(): Promise<ChromiumPage>;
  /** An empty page in a window without browser controls, off the screen. */
  openPage(): Promise<ChromiumPage>;
  closePage(targetId: string): Promise<void>;
  /** An ordinary browser window, for addresses outside the app. */
  openBrowserWindow(url: string): Promise<ChromiumPage>;
  stop(): Promise<void>;
}

/** There the desktop places every window and keeps its keys. Chromium is kept from it if it can be. */
export const isWayland = () => machine === 'linux' && hasDisplay() && !process.env.DISPLAY;

export function hasDisplay() {
  if (process.env.BV_SHELL_HEADLESS === '1') return false;
  if (machine !== 'linux') return true;
  return Boolean(process.env.DISPLAY || process.env.WAYLAND_DISPLAY);
}

/** The displays of a machine without any, in the browser's own words. */
const SCREENS = process.env.BV_SHELL_SCREENS ?? '{1920x1080}';

const firstAddress = (profile: string) => pathToFileURL(join(profile, FIRST_PAGE)).href;

export function flags(profile: string) {
  const isRoot = process.getuid?.() === 0;
  return [
    '--remote-debugging-pipe',
    `--user-data-dir=${profile}`,
    `--app=${firstAddress(profile)}`,
    `--window-position=${OFF_SCREEN},${OFF_SCREEN}`,
    '--window-size=10,10',
    '--allow-file-access-from-files',
    '--autoplay-policy=no-user-gesture-required',
    // Windows off the screen go on drawing, like the app's own windows while they are hidden.
    '--disable-backgrounding-occluded-windows',
    '--disable-background-timer-throttling',
    '--disable-renderer-backgrounding',
    '--disable-features=CalculateNativeWinOcclusion,Translate,MediaRouter,OptimizationHints',
    '--disable-auto-reload',
    '--no-first-run',
    '--no-default-browser-check',
    '--disable-background-networking',
    '--disable-breakpad',
    '--disable-component-update',
    '--disable-default-apps',
    '--disable-extensions',
    '--disable-search-engine-choice-screen',
    '--disable-sync',
    '--hide-crash-restore-bubble',
    '--metrics-recording-only',
    '--password-store=basic',
    '--use-mock-keychain',
    // Chromium refuses to run as root with its sandbox, and then warns about that in every window.
    ...(isRoot ? ['--no-sandbox', '--test-type', '--disable-dev-shm-usage'] : []),
    ...(hasDisplay()
      ? machine === 'linux' && !isWayland()
        ? ['--ozone-platform=x11']
        : []
      : ['--headless', '--disable-gpu', '--mute-audio', `--screen-info=${SCREENS}`]),
  ];
}

async function readScreens(stage: DevTools): Promise<ScreenInfo[]> {
  try {
    const { screenInfos } = await stage.send<{ screenInfos: ScreenInfo[] }>(
      'Emulation.getScreenInfos',
    );
    if (screenInfos.length > 0) return screenInfos;
  } catch {
    // Older browsers only tell about the screen that the page is on.
  }
  const expression = `({ left: 0, top: 0, width: screen.width, height: screen.height,
    availLeft: screen.availLeft, availTop: screen.availTop, availWidth: screen.availWidth,
    availHeight: screen.availHeight, devicePixelRatio, isPrimary: true })`;
  return [await evaluate(stage, expression)];
}

function ended(child: ChildProcess) {
  return child.exitCode !== null || child.signalCode !== null;
}

/** Starts the browser; it ends by itself when the pipes close, however this process ends. */
export async function startChromium(
  program: string,
  profile: string,
  events: ChromiumEvents,
): Promise<Chromium> {
  mkdirSync(profile, { recursive: true });
  writeFileSync(join(profile, FIRST_PAGE), '<title>Brevane</title>');
  const child = spawn(program, flags(profile), {
    stdio: ['ignore', 'ignore', 'ignore', 'pipe', 'pipe'],
    detached: machine !== 'win32',
  });
  const { browser, session, forget } = connectDevTools(
    child.stdio[3] as import('node:stream').Writable,
    child.stdio[4] as import('node:stream').Readable,
  );
  const exit = new Promise<void>((resolve) => {
    child.once('exit', () => resolve());
    child.once('error', () => resolve());
  });

  /** Pages being opened by others; the browser announces them in the same order. */
  const opening: { openerId: string; arrived: (page: ChromiumPage) => void }[] = [];
  const attached = new Map<string, { page: ChromiumPage; sessionId: string }>();
  let hasStarted = (_: ChromiumPage) => {};
  const started = new Promise<ChromiumPage>((resolve, reject) => {
    hasStarted = resolve;
    void exit.then(() => reject(new Error(`The browser did not start: ${program}`)));
  });

  browser.on<{ sessionId: string; targetInfo: TargetInfo }>(
    'Target.attachedToTarget',
    ({ sessionId, targetInfo }) => {
      const devtools = session(sessionId);
      devtools.tell('Runtime.runIfWaitingForDebugger');
      if (targetInfo.type !== 'page') return;
      const page = { targetId: targetInfo.targetId, devtools };
      const isFirst = attached.size === 0;
      attached.set(page.targetId, { page, sessionId });
      const place = opening.findIndex(({ openerId }) => openerId === targetInfo.openerId);
      if (isFirst) hasStarted(page);
      else if (place >= 0) opening.splice(place, 1)[0]?.arrived(page);
      else events.pageOpened(page, targetInfo);
    },
  );
  browser.on<{ targetInfo: TargetInfo }>('Target.targetInfoChanged', ({ targetInfo }) => {
    if (targetInfo.type === 'page') events.pageChanged(targetInfo);
  });
  browser.on<{ targetId: string }>('Target.targetDestroyed', ({ targetId }) => {
    const known = attached.get(targetId);
    if (!known) return;
    attached.delete(targetId);
    events.pageGone(targetId);
    forget(known.sessionId);
  });
  browser.tell('Target.setDiscoverTargets', { discover: true });
  browser.tell('Target.setAutoAttach', {
    autoAttach: true,
    waitForDebuggerOnStart: true,
    flatten: true,
  });

  const first = await started;
  let firstIsFree = true;
  let stage: Promise<ChromiumPage> | null = null;

  async function openFrom({ targetId, devtools }: ChromiumPage): Promise<ChromiumPage> {
    for (let attempt = 1; ; attempt++) {
      const wish = { openerId: targetId, arrived: (_: ChromiumPage) => {} };
      const page = new Promise<ChromiumPage>((resolve) => {
        wish.arrived = resolve;
      });
      opening.push(wish);
      try {
        await devtools.send('Runtime.evaluate', {
          expression: `void open('about:blank', '', 'popup,noopener')`,
          userGesture: true,
        });
        return await page;
      } catch (error) {
        // The opener was just going to another document.
        if (opening.includes(wish)) opening.splice(opening.indexOf(wish), 1);
        if (attempt === 3) throw error;
      }
    }
  }

  function openStage() {
    stage ??= openFrom(first).then(async (page) => {
      // A file, since only secure pages may use the clipboard.
      await page.devtools.send('Page.navigate', { url: firstAddress(profile) });
      return page;
    });
    stage.catch(() => {});
    return stage;
  }

  const screens = await readScreens(first.devtools);
  void exit.then(events.ended);

  return {
    profile,
    browser,
    screens,
    stage: openStage,
    async openPage() {
      if (!firstIsFree) return openFrom(await openStage());
      firstIsFree = false;
      return first;
    },
    async closePage(targetId) {
      // The browser ends with its last window, and the app may want another one later.
      if (targetId === first.targetId) await openStage().catch(() => {});
      browser.tell('Target.closeTarget', { targetId });
    },
    async openBrowserWindow(url) {
      const { targetId } = await browser.send<{ targetId: string }>('Target.createTarget', {
        url,
        newWindow: true,
      });
      const known = attached.get(targetId);
      if (!known) throw new Error(`The browser opened no page for ${url}`);
      return known.page;
    },
    async stop() {
      if (ended(child)) return;
      browser.tell('Browser.close');
      const timer = setTimeout(() => child.kill('SIGKILL'), 3000);
      await exit;
      clearTimeout(timer);
    },
  };
}
