import type { BrowserWindow } from 'electron';
import { type AppPages, confineToAppPages } from '@/main/system/app-pages';
import { hasLivePage } from '@/main/system/page-push';
import type { OverlayWidget } from '@/shared/overlay/overlay';
import { pageQuery } from '@/shared/page-settings';

const RELOAD_MS = 5000;

export interface PageSource {
  pages: AppPages;
}

export interface PageEvents {
  /** The page goes away or another takes its place: nothing that it reported holds any longer. */
  left(): void;
  loaded(): void;
  /** The page's process ended. It loads again by itself. */
  gone(): void;
}

/**
 * Loads the overlay's page into a window. A page that hangs would leave its window above the game
 * with nobody to close it, so its process is ended and the page starts over.
 */
export function loadOverlayPage(
  window: BrowserWindow,
  { pages }: PageSource,
  widget: OverlayWidget | null,
  { left, loaded, gone }: PageEvents,
): void {
  const page = window.webContents;
  const tag = widget ? `overlay:${widget}` : 'overlay';

  window.on('page-title-updated', (event) => event.preventDefault());
  confineToAppPages(page, pages);
  page.on('console-message', ({ level, message }) => console.info(`[${tag}:${level}] ${message}`));
  page.on('did-start-navigation', ({ isMainFrame, isSameDocument }) => {
    if (isMainFrame && !isSameDocument) left();
  });
  page.on('did-finish-load', loaded);
  page.on('unresponsive', () => page.forcefullyCrashRenderer());
  page.on('render-process-gone', () => {
    gone();
    setTimeout(() => {
      if (hasLivePage(window)) page.reload();
    }, RELOAD_MS).unref();
  });

  const address = new URL(pages.overlay);
  address.search = pageQuery();
  if (widget) address.searchParams.set('widget', widget);
  window.loadURL(address.href).catch((error) => {
    if (hasLivePage(window)) console.warn(`[${tag}] could not load the page`, error);
  });
}
