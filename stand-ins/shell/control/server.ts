import { rmSync, writeFileSync } from 'node:fs';
import { createServer } from 'node:net';
import { setFlagsFromString } from 'node:v8';
import { runInNewContext } from 'node:vm';
import { app } from '../app/app';
import { outsidePages } from '../browser/browser';
import { type DevTools, evaluate } from '../browser/devtools-pipe';
import { click, drag, movePointer, press, type } from '../browser/page-input';
import { taken } from '../browser/process-figures';
import { isWindowHandle } from '../browser/window-handle';
import { shellState } from '../desktop/shell-state';
import { shellEvent } from '../pages/shell-event';
import { type WebContents, webContents } from '../pages/web-contents';
import { machine } from '../system';
import { BrowserWindow } from '../windows/browser-window';
import type { ControlledPage, ControlName, ControlRequests, HeldMemory } from './protocol';

type Handlers = {
  [Name in ControlName]: (
    values: ControlRequests[Name]['with'],
  ) => ControlRequests[Name]['gives'] | Promise<ControlRequests[Name]['gives']>;
};

async function pages(): Promise<ControlledPage[]> {
  const own = webContents.getAllWebContents().flatMap((contents): ControlledPage[] => {
    if (!contents.targetId) return [];
    const window = BrowserWindow.fromWebContents(contents);
    return [
      {
        id: contents.targetId,
        kind: window ? 'window' : 'view',
        title: contents.getTitle(),
        url: contents.getURL(),
        visible: window?.isVisible() ?? true,
        focused: contents.isFocused(),
        bounds: window?.getBounds() ?? null,
      },
    ];
  });
  const outside = await Promise.all(
    [...outsidePages.values()].map(
      async ({ targetId, url, devtools }): Promise<ControlledPage> => ({
        id: targetId,
        kind: 'outside',
        title: String(await evaluate(devtools, 'document.title').catch(() => '')),
        url: url.replace(/^data:.*/s, 'data:'),
        visible: true,
        focused: false,
        bounds: null,
      }),
    ),
  );
  return [...own, ...outside];
}

const contentsOf = (id: string) =>
  webContents.getAllWebContents().find(({ targetId }) => targetId === id);

async function devtoolsOf(id: string): Promise<DevTools> {
  const contents = contentsOf(id);
  const page = contents ? await contents.page : outsidePages.get(id);
  if (!page) throw new Error('This page is closed.');
  return page.devtools;
}

/** Runs an input on a page, which may be closed by it. */
async function input(id: string, act: (page: DevTools) => Promise<void>) {
  const page = await devtoolsOf(id);
  try {
    await act(page);
  } catch (error) {
    const open = await devtoolsOf(id).catch(() => null);
    if (open === page) throw error;
  }
  return null;
}

/** The app's window that shows a page, unless nobody could reach it with the mouse. */
function windowUnderMouse(id: string) {
  const window = BrowserWindow.fromWebContents(contentsOf(id));
  if (window && !window.isVisible()) throw new Error('This window is not on the screen.');
  if (window?.look.ignoresMouse) throw new Error('This window lets the mouse through.');
  return window;
}

/** Presses a point as a hand does, with all that comes between it and the page. */
async function pressPoint(id: string, where: { x: number; y: number; count?: number }) {
  const window = windowUnderMouse(id);
  if (
    window &&
    (await evaluate(await devtoolsOf(id), `(${isWindowHandle})(${where.x}, ${where.y})`))
  ) {
    throw new Error('A press there moves the window.');
  }
  if (window?.press() === false)
    throw new Error('This window loses a press that finds it without the keyboard.');
  return input(id, (page) => click(page, where));
}

/** Keys go to the window that has the keyboard. */
function typeInto(id: string, act: (page: DevTools) => Promise<void>) {
  const window = BrowserWindow.fromWebContents(contentsOf(id));
  if (window && !window.isFocused()) throw new Error('This window does not have the keyboard.');
  return input(id, act);
}

async function heldBy(contents: WebContents): Promise<HeldMemory[]> {
  const page = await contents.page;
  if (!page) return [];
  const { devtools } = page;
  // What the first collection sets free may let go of more.
  for (const _ of [1, 2]) await devtools.send('HeapProfiler.collectGarbage');
  const { usedSize } = await devtools.send<{ usedSize: number }>('Runtime.getHeapUsage');
  const counts = await devtools.send<{ nodes: number; jsEventListeners: number }>(
    'Memory.getDOMCounters',
  );
  const { nodes, jsEventListeners: listeners } = counts;
  return [{ url: contents.getURL(), heapBytes: usedSize, nodes, listeners }];
}

async function held(): Promise<HeldMemory[]> {
  setFlagsFromString('--expose-gc');
  runInNewContext('gc')();
  const own = { url: null, heapBytes: process.memoryUsage().heapUsed, nodes: 0, listeners: 0 };
  const pages = await Promise.all(webContents.getAllWebContents().map(heldBy));
  return [own, ...pages.flat()];
}

const done = (act: () => void) => {
  act();
  return null;
};

const handlers: Handlers = {
  pages,
  evaluate: async ({ page, expression }) =>
    (await evaluate(await devtoolsOf(page), expression)) ?? null,
  click: ({ page, ...where }) => pressPoint(page, where),
  move: ({ page, ...where }) => input(page, (devtools) => movePointer(devtools, where)),
  drag: ({ page, from, to }) => input(page, (devtools) => drag(devtools, from, to)),
  press: ({ page, keys }) => typeInto(page, (devtools) => press(devtools, keys)),
  type: ({ page, text }) => typeInto(page, (devtools) => type(devtools, text)),
  close: ({ page }) => done(() => windowUnderMouse(page)?.close()),
  async screenshot({ page, file }) {
    const devtools = await devtoolsOf(page);
    const { data } = await devtools.send<{ data: string }>('Page.captureScreenshot');
    writeFileSync(file, Buffer.from(data, 'base64'));
    return null;
  },
  state: () => ({
    notifications: shellState.notifications.map(({ id, title, body, silent }) => ({
      id,
      title,
      body,
      silent,
    })),
    dialogs: shellState.dialogs.map((dialog) => ({ ...dialog, options: { ...dialog.options } })),
    openedAddresses: shellState.openedAddresses,
    openedPaths: shellState.openedPaths,
    shortcuts: [...shellState.shortcuts.keys()],
    loginItem: shellState.loginItem,
  }),
  answerDialog: ({ answer }) =>
    done(() => {
      const [open] = shellState.dialogs;
      if (open) shellState.answerDialog(open.id, answer);
      else shellState.answers.push(answer);
    }),
  pressShortcut: ({ keys }) => done(() => shellState.pressShortcut(keys)),
  pressTray: () => done(() => shellState.tray?.press()),
  endSession: () =>
    done(() => {
      for (const window of BrowserWindow.getAllWindows()) window.emit('session-end', shellEvent());
      process.kill(process.pid, 'SIGKILL');
    }),
  taken,
  held,
  quit: () => done(() => setImmediate(() => app.quit())),
};

/** Answers tests in another process: one request and one answer a line, both JSON. */
export function serveControl(path: string) {
  const server = createServer((socket) => {
    let rest = '';
    socket.setEncoding('utf8');
    socket.on('error', () => {});
    socket.on('data', (chunk: string) => {
      const lines = (rest + chunk).split('\n');
      rest = lines.pop() ?? '';
      for (const line of lines) void answer(line);
    });

    async function answer(line: string) {
      const { id, name, values } = JSON.parse(line) as {
        id: number;
        name: ControlName;
        values: never;
      };
      try {
        const result = await handlers[name](values);
        socket.write(`${JSON.stringify({ id, result })}\n`);
      } catch (error) {
        socket.write(`${JSON.stringify({ id, error: (error as Error).message })}\n`);
      }
    }
  });
  server.on('error', (error) => console.error('[shell] no remote control:', error.message));
  if (machine !== 'win32') {
    const remove = () => rmSync(path, { force: true });
    remove();
    process.once('exit', remove);
  }
  server.listen(path);
  server.unref();
}
