import { type ChildProcess, spawn } from 'node:child_process';
import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { pathToFileURL } from 'node:url';
import { connectDevTools, type DevTools } from './devtools-pipe';

/** Where hidden windows wait: outside every screen, but drawn as if they were seen. */
export const OFF_SCREEN = -20_000;

/** A file rather than an address of its own: only secure pages may use the clipboard. */
const STAGE = 'stage.html';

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
  id: string;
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
  isInternal: boolean;
  label: string;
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
  /** The page that opens all the others and is never shown. */
  stage: ChromiumPage;
  screens: ScreenInfo[];
  /** An empty page in a window without browser controls, off the screen. */
  openPage(): Promise<ChromiumPage>;
  /** An ordinary browser window, for addresses outside the app. */
  openBrowserWindow(url: string): Promise<ChromiumPage>;
  stop(): Promise<void>;
}

export function hasDisplay() {
  if (process.env.BV_SHELL_HEADLESS === '1') return false;
  if (process.platform !== 'linux') return true;
  return Boolean(process.env.DISPLAY || process.env.WAYLAND_DISPLAY);
}

function flags(profile: string) {
  const isRoot = process.getuid?.() === 0;
  return [
    '--remote-debugging-pipe',
    `--user-data-dir=${profile}`,
    `--app=${pathToFileURL(join(profile, STAGE)).href}`,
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
      ? process.env.DISPLAY && process.platform === 'linux'
        ? ['--ozone-platform=x11'] // Wayland lets no program place its windows.
        : []
      : ['--headless', '--disable-gpu', '--mute-audio', '--screen-info={1920x1080}']),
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
  const expression = `({ id: '1', left: 0, top: 0, width: screen.width, height: screen.height,
    availLeft: screen.availLeft, availTop: screen.availTop, availWidth: screen.availWidth,
    availHeight: screen.availHeight, devicePixelRatio, isPrimary: true, isInternal: false, label: '' })`;
  const { result } = await stage.send<{ result: { value: ScreenInfo } }>('Runtime.evaluate', {
    expression,
    returnByValue: true,
  });
  return [result.value];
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
  writeFileSync(join(profile, STAGE), '<title>Brevane</title>');
  const child = spawn(program, flags(profile), {
    stdio: ['ignore', 'ignore', 'ignore', 'pipe', 'pipe'],
    detached: process.platform !== 'win32',
  });
  const { browser, session, forget } = connectDevTools(
    child.stdio[3] as import('node:stream').Writable,
    child.stdio[4] as import('node:stream').Readable,
  );
  const exit = new Promise<void>((resolve) => {
    child.once('exit', () => resolve());
    child.once('error', () => resolve());
  });

  /** Pages being opened from the stage; the browser announces them in the same order. */
  const opening: ((page: ChromiumPage) => void)[] = [];
  const attached = new Map<string, { page: ChromiumPage; sessionId: string }>();
  const expected = new Set<string>();
  let stage: ChromiumPage | null = null;
  let stageReady = (_: ChromiumPage) => {};
  const firstPage = new Promise<ChromiumPage>((resolve, reject) => {
    stageReady = resolve;
    void exit.then(() => reject(new Error(`The browser did not start: ${program}`)));
  });
  firstPage.catch(() => {});

  browser.on<{ sessionId: string; targetInfo: TargetInfo }>(
    'Target.attachedToTarget',
    ({ sessionId, targetInfo }) => {
      const devtools = session(sessionId);
      devtools.tell('Runtime.runIfWaitingForDebugger');
      if (targetInfo.type !== 'page') return;
      const page = { targetId: targetInfo.targetId, devtools };
      attached.set(page.targetId, { page, sessionId });
      if (!stage) {
        stage = page;
        stageReady(page);
      } else if (targetInfo.openerId === stage.targetId && opening.length > 0) {
        opening.shift()?.(page);
      } else {
        // An answer to createTarget comes after this event, so give it its turn first.
        setImmediate(() => {
          if (!expected.delete(page.targetId)) events.pageOpened(page, targetInfo);
        });
      }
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

  const { devtools } = await firstPage;

  function openFromStage() {
    return new Promise<ChromiumPage>((resolve, reject) => {
      opening.push(resolve);
      devtools
        .send('Runtime.evaluate', {
          expression: `void open('about:blank', '', 'popup,noopener')`,
          userGesture: true,
        })
        .catch(reject);
    });
  }

  // The first window will be wanted in a moment.
  let spare: Promise<ChromiumPage> | null = openFromStage();
  spare.catch(() => {});
  const screens = await readScreens(devtools);
  void exit.then(events.ended);

  return {
    profile,
    browser,
    stage: stage as unknown as ChromiumPage,
    screens,
    openPage() {
      const page = spare ?? openFromStage();
      spare = null;
      return page;
    },
    async openBrowserWindow(url) {
      const { targetId } = await browser.send<{ targetId: string }>('Target.createTarget', {
        url,
        newWindow: true,
      });
      expected.add(targetId);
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
