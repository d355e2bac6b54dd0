import { EventEmitter } from 'node:events';
import { expect, test, vi } from 'vitest';
import { appPages, confineToAppPages, isAppFrame, isAppPage } from './app-pages';

const PAGES = appPages(null, '/opt/app/renderer');
const frame = (url: string) => ({ url }) as Electron.WebFrameMain;

test('only the top frame of an app page speaks for it', () => {
  const main = frame(`${PAGES.main}?web=x#home`);
  const overlay = frame(PAGES.overlay);
  const from = (senderFrame: Electron.WebFrameMain | null, mainFrame = senderFrame) =>
    ({ senderFrame, sender: { mainFrame } }) as Electron.IpcMainInvokeEvent;

  expect(isAppFrame(from(main), PAGES, 'main')).toBe(true);
  expect(isAppFrame(from(overlay), PAGES)).toBe(true);
  expect(isAppFrame(from(overlay), PAGES, 'main')).toBe(false);
  expect(isAppFrame(from(frame(PAGES.main), main), PAGES)).toBe(false);
  expect(isAppFrame(from(null, main), PAGES)).toBe(false);
  expect(isAppFrame(from(frame('https://elsewhere.test/index.html')), PAGES)).toBe(false);
});

test('a window stays on the pages of the app', () => {
  const setWindowOpenHandler = vi.fn();
  const page = Object.assign(new EventEmitter(), { setWindowOpenHandler });
  confineToAppPages(page as unknown as Electron.WebContents, PAGES);
  expect(setWindowOpenHandler.mock.lastCall?.[0]()).toEqual({ action: 'deny' });

  const stopped = (event: string, url: string) => {
    const preventDefault = vi.fn();
    page.emit(event, { url, isMainFrame: true, preventDefault });
    return preventDefault.mock.calls.length > 0;
  };
  expect(stopped('will-navigate', 'https://elsewhere.test/')).toBe(true);
  expect(stopped('will-navigate', 'file:///etc/passwd')).toBe(true);
  expect(stopped('will-redirect', 'https://elsewhere.test/')).toBe(true);
  expect(stopped('will-navigate', `${PAGES.main}?again`)).toBe(false);
});

test('a drive has one name, whichever way its letter is written', () => {
  const pages = { main: 'file:///c:/app/index.html', overlay: 'file:///c:/app/overlay.html' };
  expect(isAppPage('file:///C:/app/index.html?web=x', pages)).toBe(true);
  expect(isAppPage('file:///D:/app/index.html', pages)).toBe(false);
});

test('a development server serves both pages', () => {
  expect(appPages('http://localhost:5173/', '')).toEqual({
    main: 'http://localhost:5173/',
    overlay: 'http://localhost:5173/overlay.html',
  });
});
