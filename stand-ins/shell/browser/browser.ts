import { existsSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import { browserProfile, likelyUserData } from '../app/app-paths';
import {
  type Chromium,
  type ChromiumEvents,
  type ChromiumPage,
  startChromium,
  type TargetInfo,
} from './chromium';

/** Whoever shows a page hears what becomes of it. */
export interface PageOwner {
  gone(): void;
  /** The page opened another one. */
  opened(page: ChromiumPage, info: TargetInfo): void;
}

export interface OutsidePage extends ChromiumPage {
  url: string;
}

export const pageOwners = new Map<string, PageOwner>();
/** Pages that belong to no window of the app, such as a sign-in page opened in the browser. */
export const outsidePages = new Map<string, OutsidePage>();

const endListeners = new Set<() => void>();
let running: Promise<Chromium> | null = null;
let stopping = false;

export function keepOutsidePage(page: ChromiumPage, url: string) {
  outsidePages.set(page.targetId, { ...page, url });
  page.devtools.tell('Page.enable');
}

/**
 * The browser of an app that was just killed needs a moment to end, and takes over every start on
 * its profile until then. One that ended with the whole machine leaves its lock behind.
 */
async function startPatiently(program: string, profile: string, events: ChromiumEvents) {
  for (let attempt = 1; ; attempt++) {
    try {
      return await startChromium(program, profile, events);
    } catch (error) {
      if (attempt === 5 || !existsSync(program)) throw error;
      if (attempt === 4) rmSync(join(profile, 'SingletonLock'), { force: true });
      await new Promise((resolve) => setTimeout(resolve, 300));
    }
  }
}

function launch(profile: string) {
  const program = process.env.BV_BROWSER;
  if (!program) {
    return Promise.reject(new Error('BV_BROWSER names no browser to show the windows in.'));
  }
  return startPatiently(program, profile, {
    pageOpened(page, info) {
      const owner = info.openerId ? pageOwners.get(info.openerId) : undefined;
      if (owner) owner.opened(page, info);
      else keepOutsidePage(page, info.url);
    },
    pageChanged(info) {
      const outside = outsidePages.get(info.targetId);
      if (outside) outside.url = info.url;
    },
    pageGone(targetId) {
      outsidePages.delete(targetId);
      pageOwners.get(targetId)?.gone();
    },
    ended() {
      if (!stopping) for (const listener of endListeners) listener();
    },
  });
}

/** Starts the browser where its profile will most likely be, while the app is still loading. */
export function startEarly() {
  running ??= launch(join(likelyUserData(), 'Chromium'));
  running.catch(() => {});
}

/** The browser, on the profile of the data folder that the app chose in the end. */
export function browser(): Promise<Chromium> {
  const profile = browserProfile();
  running = (running ?? launch(profile)).then(async (chromium) => {
    if (chromium.profile === profile || pageOwners.size > 0) return chromium;
    stopping = true;
    await chromium.stop();
    stopping = false;
    return launch(profile);
  });
  running.catch(() => {});
  return running;
}

export async function stopBrowser() {
  stopping = true;
  const chromium = await running?.catch(() => null);
  await chromium?.stop();
}

export function onBrowserEnd(listener: () => void) {
  endListeners.add(listener);
}

/** Opens an address outside the app and brings its window onto the screen. */
export async function openOutside(url: string) {
  const chromium = await browser();
  const page = await chromium.openBrowserWindow(url);
  keepOutsidePage(page, url);
  await placeWindow(chromium, page.targetId, { left: 80, top: 60, width: 1100, height: 800 });
  return page;
}

export async function placeWindow(
  chromium: Chromium,
  targetId: string,
  bounds: { left: number; top: number; width: number; height: number },
) {
  const { windowId } = await chromium.browser.send<{ windowId: number }>(
    'Browser.getWindowForTarget',
    { targetId },
  );
  await chromium.browser.send('Browser.setWindowBounds', { windowId, bounds });
  return windowId;
}
