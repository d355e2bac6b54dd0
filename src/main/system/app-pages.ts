import { join } from 'node:path';
import { pathToFileURL } from 'node:url';
import type { IpcMainEvent, IpcMainInvokeEvent, WebContents } from 'electron';

/** The addresses of the two pages that may talk to the main process. */
export interface AppPages {
  main: string;
  overlay: string;
}

export function appPages(developmentServer: string | null, rendererFolder: string): AppPages {
  if (developmentServer)
    return { main: developmentServer, overlay: new URL('/overlay.html', developmentServer).href };
  return {
    main: pathToFileURL(join(rendererFolder, 'index.html')).href,
    overlay: pathToFileURL(join(rendererFolder, 'overlay.html')).href,
  };
}

/** On Windows the app may have been started as "c:\…", which its pages give as "C:". */
function pathOf({ pathname }: URL) {
  return pathname.replace(/^\/[a-z]:/, (drive) => drive.toUpperCase());
}

function samePage(address: string, page: string) {
  if (!URL.canParse(address) || !URL.canParse(page)) return false;
  const [one, other] = [new URL(address), new URL(page)];
  return (
    one.protocol === other.protocol && one.host === other.host && pathOf(one) === pathOf(other)
  );
}

export function isAppPage(address: string, pages: AppPages): boolean {
  return samePage(address, pages.main) || samePage(address, pages.overlay);
}

/** Whether a message comes from the top frame of an app page, not from something embedded in it. */
export function isAppFrame(
  event: Pick<IpcMainEvent | IpcMainInvokeEvent, 'sender' | 'senderFrame'>,
  pages: AppPages,
  page?: 'main',
): boolean {
  const frame = event.senderFrame;
  if (!frame || frame !== event.sender.mainFrame) return false;
  return page === 'main' ? samePage(frame.url, pages.main) : isAppPage(frame.url, pages);
}

export function confineToAppPages(page: WebContents, pages: AppPages): void {
  page.setWindowOpenHandler(() => ({ action: 'deny' }));
  page.on('will-navigate', (details) => {
    if (!isAppPage(details.url, pages)) details.preventDefault();
  });
  page.on('will-redirect', (details) => {
    if (details.isMainFrame && !isAppPage(details.url, pages)) details.preventDefault();
  });
}
