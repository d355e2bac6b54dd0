/*
 * Drives the overlay's tools from end to end: a small local web server plays the site, a shell
 * opened for the tests provides the windows, and each test gets its own facts, windows and tools.
 * Tests change facts or call the tools as the app would, then read the status, the view or the
 * recorded calls. Page loads and styles arrive by events, so checks on them poll, while checks on
 * plain state follow at once. The server and the spy on the browser are shared by the tests; the
 * rest is torn down after each one.
 */
import { once } from 'node:events';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { app, BrowserWindow } from 'electron';
import { afterAll, afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { createFacts } from '@/main/overlay/facts';
import { screenPlan } from '@/main/overlay/screen-plan';
import { createOverlayWindows } from '@/main/overlay/windows/overlay-windows';
import { createScreen } from '@/main/overlay/windows/screen';
import { createWindowOrder } from '@/main/overlay/windows/window-order';
import {
  DEFAULT_OVERLAY_SETTINGS,
  type OverlaySettings,
  type ToolsStatus,
} from '@/shared/overlay/overlay';
import { openShell, testPages } from '../../../../tests/support/shell-windows';
import { createTools } from './tools';

vi.mock('electron', async () => {
  await import('../../../../tests/support/shell-windows');
  return import('stand-ins/shell/electron');
});

/**
 * Has to return a promise, because the view chains a catch on the result.
 */
const openExternal = vi.fn(async () => {});
const MAP = '/tools/aion-2/map';
const ITEMS = '/tools/aion-2/database/item';
/**
 * The fractions are there for the rounding: 10.4 becomes 10 and 300.6 becomes 301.
 */
const area = { x: 10.4, y: 20, width: 300.6, height: 200 };

/** Says what it was asked for; paths under /moved lead somewhere else. */
const site = createServer((request, response) => {
  // A request carries only a path, so the parser needs some base; its host plays no part.
  const { pathname, searchParams } = new URL(request.url ?? '/', 'http://localhost');
  // With to=/account the answer is a redirect to /account, and whatever else stood in the query is
  // lost on the way.
  if (pathname === '/tools/moved') {
    response.writeHead(302, { location: searchParams.get('to') ?? '/' }).end();
    return;
  }
  response.setHeader('content-type', 'text/html');
  // The title repeats the path without its query, so the status tells which page has arrived. The
  // nav gives the overlay's style something to hide.
  response.end(`<!doctype html><title>${pathname}</title><nav data-site-chrome>Site</nav>`);
});
/**
 * Known only once the server listens, so it must be read inside a test or its setup, not while the
 * module loads.
 */
let origin = '';

beforeAll(async () => {
  // Port 0 lets the system pick a free one; the address can be read only after the server is
  // listening.
  site.listen(0, '127.0.0.1');
  await once(site, 'listening');
  origin = `http://127.0.0.1:${(site.address() as AddressInfo).port}`;
  await openShell(app);
  const { shell } = await import('electron');
  vi.spyOn(shell, 'openExternal').mockImplementation(openExternal);
});

afterAll(() => site.close());

/** An overlay over the desktop, on which Mira looks at the tools of Aion 2. */
function openTools() {
  const options = { webOrigin: origin, followGuide: vi.fn(), recordFeatureUse: vi.fn() };
  const facts = createFacts({ ...DEFAULT_OVERLAY_SETTINGS, systemNotifications: false });
  facts.change({ user: 'mira', toolsGame: 'aion-2' });
  const windows = createOverlayWindows(facts, {
    ...testPages,
    loaded: () => {},
    stageClosed: () => {},
  });
  const screen = createScreen(facts, windows, createWindowOrder(facts, windows, vi.fn()), {
    mainWindow: () => null,
    shown: () => {},
  });
  const tools = createTools(facts, windows, options);
  const stops = [screen.start(), facts.follow(tools.follow)];
  // The settings are replaced as a whole, so the current ones are merged in first.
  const choose = (change: Partial<OverlaySettings>) =>
    facts.change({ settings: { ...facts.now().settings, ...change } });
  // A path of null is what makes the tools drop their view; closing alone would only hide it.
  const end = () => facts.change({ toolPath: null, toolOpen: false });
  return { ...options, facts, windows, tools, stops, choose, end };
}

let overlay: ReturnType<typeof openTools>;

beforeEach(() => {
  overlay = openTools();
});

afterEach(() => {
  // This must come before the stops: the tools hear of the missing path through the subscription
  // that the stops end.
  overlay.end();
  for (const stop of overlay.stops) stop();
  overlay.windows.closeAll();
  // Clears the recorded calls but keeps the implementations, so the spy set up once for the whole
  // run goes on working.
  vi.clearAllMocks();
});

function toolPage() {
  const frame = overlay.windows.widget('tools')?.window;
  // The view is a child of the frame's window only after it was first shown, and no longer once
  // its page was ended.
  const [view] = (frame?.contentView.children ?? []) as Electron.WebContentsView[];
  if (!view) throw new Error('No tool is shown.');
  return view;
}

/** Real windows take their time on a busy machine. */
const soon = (check: () => void | Promise<void>) => vi.waitFor(check, { timeout: 10_000 });

const settled = (status: Partial<ToolsStatus>) =>
  soon(() => expect(overlay.tools.status()).toMatchObject(status));

/**
 * Both calls are needed, in this order: opening only notes the path, and showing does nothing for
 * a path that isn't open. The page loads on the first show.
 */
async function showMap() {
  expect(overlay.tools.open(MAP)).toBe(true);
  overlay.tools.show(MAP, area);
  await settled({ title: MAP, loading: false });
  return toolPage();
}

/** As the player does before he follows a link. */
const press = () =>
  toolPage().webContents.emit('before-mouse-event', {}, { type: 'mouseDown', x: 1, y: 1 });

const address = () => new URL(toolPage().webContents.getURL());

/** Leads the page to an address as its own script would. */
const goTo = (url: string) =>
  toolPage().webContents.executeJavaScript(`void (location.href = ${JSON.stringify(url)})`);

test('only tools open, only for a player who is signed in, and only while the overlay is on', () => {
  const { tools, facts, choose } = overlay;
  expect(tools.open('/account')).toBe(false);
  facts.change({ user: null });
  expect(tools.open(MAP)).toBe(false);
  facts.change({ user: 'mira' });
  choose({ mode: 'off' });
  expect(tools.open(MAP)).toBe(false);
  // A refused call returns before a view is made, so there is no window and no request is counted.
  expect(BrowserWindow.getAllWindows()).toEqual([]);
  expect(tools.status()).toMatchObject({ open: false, requestId: 0 });
});

test('a tool shows inside its frame, looks like the overlay and stays loaded while hidden', async () => {
  const { tools, choose } = overlay;
  const view = await showMap();
  expect(address().search).toBe('?presentation=overlay');
  expect(view.getBounds()).toEqual({ x: 10, y: 20, width: 301, height: 200 });
  const page = view.webContents;
  const look = () =>
    page.executeJavaScript(`[
      getComputedStyle(document.querySelector('nav')).display,
      getComputedStyle(document.body).opacity]`);
  await soon(async () => expect(await look()).toEqual(['none', '1']));
  // The second change may come while the first style is still on its way into the page. Whichever
  // arrives late has to be removed, so that 0.55 is what remains.
  choose({ toolsOpacity: 40 });
  choose({ toolsOpacity: 55 });
  await soon(async () => expect(await look()).toEqual(['none', '0.55']));

  tools.hide();
  expect(view.getVisible()).toBe(false);
  // Spied on only after the first load, so a call from here on would be a reload.
  const load = vi.spyOn(page, 'loadURL');
  // Another path than the open one is ignored, and the view stays hidden.
  tools.show(ITEMS, area);
  expect(view.getVisible()).toBe(false);
  tools.show(MAP, area);
  expect(view.getVisible()).toBe(true);
  expect(load).not.toHaveBeenCalled();
});

test('links stay among the tools or leave for the browser', async () => {
  await showMap();
  // This address lacks the presentation parameter, so the view stops the navigation and loads the
  // same address again with it.
  await goTo('/tools/aion-2/armory');
  await settled({ title: '/tools/aion-2/armory', canGoBack: true });
  expect(address().search).toBe('?presentation=overlay');

  // The second entry is the address expected in the browser, and defaults to the link itself; a
  // redirect needs both. The toolshed path is there because it begins like the tools but lacks the
  // slash after the word.
  for (const [link, opened = link] of [
    [`${origin}/account`],
    [`${origin}/toolshed`],
    ['https://example.com/tools/x'],
    ['/tools/moved?presentation=overlay&to=/account', `${origin}/account`],
  ] as [string, string?][]) {
    openExternal.mockClear();
    // Needed for every link, as following one outside uses up the press.
    press();
    await goTo(link);
    await soon(() => expect(openExternal.mock.calls).toEqual([[opened]]));
  }
  // Each of those navigations was prevented, so the view still stands on the last tool.
  expect(address().pathname).toBe('/tools/aion-2/armory');

  // The redirect drops the presentation parameter, so the view breaks it off and loads the target
  // itself. A load given up in this way must not count as a failure.
  await goTo('/tools/moved?presentation=overlay&to=/tools/aion-2/crafting');
  await settled({ title: '/tools/aion-2/crafting', failed: false });
  expect(address().search).toBe('?presentation=overlay');
});

test('a page that nobody pressed leads nowhere', async () => {
  const page = (await showMap()).webContents;
  press();
  // The handler reads only the address and the way to prevent it, so a plain object will do as the
  // event. The first tab uses up the one press, and the other fourteen find none.
  for (let tab = 1; tab <= 15; tab++)
    page.emit('will-navigate', { url: `https://example.com/${tab}`, preventDefault() {} });
  expect(openExternal.mock.calls).toEqual([['https://example.com/1']]);
});

test('a guide link is followed, and nothing but the web goes to the browser', async () => {
  const page = (await showMap()).webContents;
  const guide = 'brevane-desktop://follow?kind=daevanion&region=global&code=abc';
  // The last address has the scheme of a guide but a kind that yields none. It then meets the same
  // check as the file: only http and https go to the browser.
  for (const url of [guide, 'file:///etc/passwd', 'brevane-desktop://follow?kind=none']) {
    const event = { url, preventDefault: vi.fn() };
    press();
    page.emit('will-navigate', event);
    expect(event.preventDefault).toHaveBeenCalled();
  }
  expect(openExternal).not.toHaveBeenCalled();
  expect(overlay.followGuide).toHaveBeenCalledExactlyOnceWith(
    expect.objectContaining({ kind: 'daevanion', code: 'abc' }),
  );
});

test('a tool that failed is hidden and loads again when it is opened again', async () => {
  const { tools } = overlay;
  const view = await showMap();
  // Takes the error code and whether the main frame failed; the handler looks at nothing else.
  const failure = (code: number, isMainFrame: boolean) =>
    view.webContents.emit('did-fail-load', {}, code, '', '', isMainFrame);
  // Code -3 is an aborted load, and the next call fails only in an inner frame. Neither may hide
  // the tool.
  failure(-3, true);
  failure(-105, false);
  expect(tools.status()).toMatchObject({ failed: false, requestId: 1 });
  failure(-105, true);
  expect(tools.status()).toMatchObject({ failed: true, open: true });
  expect(view.getVisible()).toBe(false);

  const load = vi.spyOn(view.webContents, 'loadURL');
  // Opening the same path after a failure counts as a new request, from 1 to 2, and forgets the
  // loaded page, so that the next show loads it again.
  tools.open(MAP);
  expect(tools.status()).toMatchObject({ failed: false, requestId: 2 });
  tools.show(MAP, area);
  expect(load).toHaveBeenCalledOnce();
  // Nothing has failed since, so the same path adds no request.
  tools.open(MAP);
  expect(tools.status().requestId).toBe(2);
});

test('the error page of a server in trouble is no tool', async () => {
  const view = await showMap();
  // A server error is a finished navigation and no failed load, so only its status gives it away:
  // 200 passes, 503 is at or above the limit of 500.
  view.webContents.emit('did-navigate', {}, MAP, 200, '');
  expect(overlay.tools.status().failed).toBe(false);
  view.webContents.emit('did-navigate', {}, MAP, 503, '');
  expect(overlay.tools.status().failed).toBe(true);
});

test('escape gives the keyboard back and leaves the tool open; closing its frame closes it', async () => {
  const view = await showMap();
  const widget = overlay.windows.widget('tools');
  const release = vi.spyOn(widget!, 'releaseFocus');
  // Emitted on the tool's page, because that is where the keyboard is while the player uses the
  // tool.
  view.webContents.emit('before-input-event', {}, { type: 'keyDown', key: 'Escape' });
  expect(release).toHaveBeenCalledOnce();
  expect(overlay.tools.status().open).toBe(true);
  widget?.window.close();
  expect(overlay.tools.status().open).toBe(false);
  expect(view.getVisible()).toBe(false);
});

test('a tool stays open until the page around it is back from a crash', async () => {
  await showMap();
  // The crash is that of the frame's page. A crash of the tool's own page would mark the tool as
  // failed instead.
  overlay.windows.widget('tools')?.window.webContents.emit('render-process-gone', {}, {});
  expect(overlay.facts.now().toolOpen).toBe(true);
});

test('a tool is wanted while its game is played, or chosen while none is', () => {
  const { tools, facts } = overlay;
  const wanted = () => screenPlan(facts.now()).allowed.includes('tools');
  facts.change({ toolsGame: null });
  tools.open(MAP);
  expect(wanted()).toBe(false);
  facts.change({ toolsGame: 'aion-2' });
  expect(wanted()).toBe(true);
  // With no id and no process ids, the label alone can tell whether this is the game of the tool:
  // AION2 has to match aion-2.
  const game = { id: null, pids: [], source: 'custom' } as const;
  facts.change({ presentGame: { ...game, pids: [], label: 'Throne and Liberty' } });
  expect(wanted()).toBe(false);
  facts.change({ presentGame: { ...game, pids: [], label: 'AION2' } });
  expect(wanted()).toBe(true);
  facts.change({ toolOpen: false });
  expect(wanted()).toBe(false);
});

test('each tool counts once until the panel opens or closes', () => {
  const { tools, facts, recordFeatureUse } = overlay;
  // Four calls, two counts: the query is cut off before comparing, so both maps are one tool, and
  // the items repeat the last one.
  for (const path of [MAP, `${MAP}?region=eu`, ITEMS, ITEMS]) tools.open(path);
  facts.change({ panelOpen: true });
  // The panel has opened since, so the same tool counts a third time.
  tools.open(ITEMS);
  const use = { feature: 'overlay_tool', action: 'opened' };
  // Of a longer path only the part after the game is reported, hence database and not item.
  expect(recordFeatureUse.mock.calls).toEqual([
    [use, { tool: 'map', game_slug: 'aion-2' }],
    [use, { tool: 'database', game_slug: 'aion-2' }],
    [use, { tool: 'database', game_slug: 'aion-2' }],
  ]);
});

test('a tool that may not show for minutes takes no memory, and is back when it may', async () => {
  const { facts, tools, windows } = overlay;
  const { webContents } = await showMap();
  // The real clock is taken before the spy replaces it; otherwise the replacement would call
  // itself.
  const now = performance.now.bind(performance);
  facts.change({ toolsGame: null });
  // Puts the clock six minutes ahead, so the wait needn't really pass.
  const clock = vi.spyOn(performance, 'now').mockImplementation(() => now() + 6 * 60_000);
  // Changes nothing, but makes the followers run while the clock is ahead.
  facts.change();
  // Restored before any waiting starts, so that nothing later reads the shifted time.
  clock.mockRestore();
  expect(windows.widget('tools')).toBeUndefined();
  expect(webContents.isDestroyed()).toBe(true);

  facts.change({ toolsGame: 'aion-2' });
  // The path and the open state outlive the page; the title is empty because there is no page to
  // ask.
  expect(tools.status()).toMatchObject({ open: true, path: MAP, title: '' });
  tools.show(MAP, area);
  await settled({ title: MAP, loading: false });
  expect(toolPage().getVisible()).toBe(true);
}, 30_000);

test('the end of the tools takes their window with it', async () => {
  const { webContents } = await showMap();
  // Unlike a hidden tool, this one loses its view as well, so the status falls back to the closed
  // one.
  overlay.end();
  expect(webContents.isDestroyed()).toBe(true);
  expect(overlay.windows.widget('tools')).toBeUndefined();
  expect(overlay.tools.status()).toMatchObject({ open: false, path: null });
});
