import { type ChildProcess, spawn } from 'node:child_process';
import { mkdtempSync, readdirSync, readFileSync, rmSync } from 'node:fs';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { build } from 'vite';
import {
  afterAll,
  afterEach,
  beforeAll,
  beforeEach,
  expect,
  onTestFinished,
  test,
  vi,
} from 'vitest';
import { findBrowser } from '../../scripts/prepare.mjs';
import { connectShell, waitFor } from './control-client';

/** Every test starts a browser or two, and each takes a busy machine many seconds. */
vi.setConfig({ testTimeout: 60_000 });

const folder = mkdtempSync(join(tmpdir(), 'shell-'));
const built = join(folder, 'built');
const running = new Set<ChildProcess>();
let data = '';

beforeAll(async () => {
  await build({
    configFile: false,
    logLevel: 'error',
    build: {
      ssr: true,
      outDir: built,
      rolldownOptions: {
        input: ['register', 'electron'].map((name) => join(import.meta.dirname, `${name}.ts`)),
        output: { format: 'es', entryFileNames: '[name].js', chunkFileNames: 'chunk-[hash].js' },
      },
    },
  });
}, 60_000);

beforeEach(() => {
  data = mkdtempSync(join(folder, 'data-'));
});

afterEach(async () => {
  for (const child of running) child.kill('SIGKILL');
  running.clear();
  await waitFor(() => browsers().length === 0, { what: 'the browser to end' });
});

afterAll(() => rmSync(folder, { recursive: true, force: true, maxRetries: 5 }));

/** The browser's processes that work for this test. */
function browsers() {
  if (process.platform !== 'linux') return [];
  return readdirSync('/proc').filter((id) => {
    try {
      return (
        /^\d+$/.test(id) && readFileSync(`/proc/${id}/cmdline`, 'utf8').includes(`${data}/Chromium`)
      );
    } catch {
      return false;
    }
  });
}

function start(...args: string[]) {
  const control = join(data, 'control');
  const child = spawn(
    process.execPath,
    [
      '--import',
      join(built, 'register.js'),
      join(import.meta.dirname, 'test-app/main.js'),
      `--user-data-dir=${data}`,
      ...args,
    ],
    {
      stdio: ['ignore', 'pipe', 'inherit'],
      env: {
        ...process.env,
        BV_BROWSER: findBrowser() ?? '',
        BV_SHELL_CONTROL: control,
        BV_SHELL_HEADLESS: '1',
      },
    },
  );
  running.add(child);
  let output = '';
  child.stdout.setEncoding('utf8').on('data', (text: string) => {
    output += text;
  });
  const told = () =>
    output
      .split('\n')
      .filter((line) => line.startsWith('{'))
      .map((line) => JSON.parse(line) as { what: string; value: unknown });
  return {
    child,
    ended: new Promise<number | null>((resolve) => child.once('exit', resolve)),
    told,
    hear: (what: string) =>
      waitFor(() => told().find((line) => line.what === what), { what: `"${what}"` }),
    async page() {
      const shell = await connectShell(control);
      const page = await shell.page(({ title }) => title === 'Test page');
      await page.waitFor('document.readyState === "complete"');
      return { shell, page };
    },
  };
}

test('the bridge is there before the first script of the page, and in no frame', async () => {
  const app = start();
  const { page } = await app.page();
  const found = { bridge: 'object', frozen: true };
  expect(await page.evaluate('found')).toEqual(found);
  expect(await page.evaluate('frames[0].found.bridge')).toBe('undefined');
  expect(await page.evaluate('bridge.given')).toBe('--given=yes');
  await page.evaluate('window.old = true; setTimeout(() => location.reload()); 0');
  await page.waitFor('!window.old && window.found');
  expect(await page.evaluate('found')).toEqual(found);
  expect((await app.hear('ready')).value).toBe(true);
});

test('requests keep their values, name their frame and fail with a sentence', async () => {
  const { page } = await start('--subframes').page();
  const kept = await page.evaluate(`(async () => {
    const sent = { map: new Map([['a', new Date(5)]]), set: new Set([undefined]), bytes: new Uint16Array([1, 513]) };
    sent.self = sent;
    const back = await bridge.ask('echo', sent);
    return [back.map.get('a').getTime(), back.set.has(undefined), back.bytes instanceof Uint16Array,
      back.bytes[1], back.self === back];
  })()`);
  expect(kept).toEqual([5, true, true, 513, true]);
  expect(await page.evaluate(`bridge.ask('fail').catch((error) => error.message)`)).toBe(
    "Error invoking remote method 'fail': Error: Not today.",
  );
  const top = { file: 'index.html', isTop: true };
  expect(await page.evaluate(`bridge.ask('sender')`)).toEqual(top);
  const inner = { file: 'frame.html', isTop: false };
  expect(await page.evaluate(`frames[0].bridge.ask('sender')`)).toEqual(inner);
});

test('what a page no longer follows holds nothing of it', async () => {
  const { page } = await start().page();
  await page.evaluate(`(() => {
    window.gone = [];
    window.registry = new FinalizationRegistry((name) => gone.push(name));
    const follow = (name) => {
      const screen = { name };
      registry.register(screen, name);
      return bridge.follow(() => screen);
    };
    follow('kept');
    follow('left')();
  })()`);
  // Only a page that needs room tidies up.
  await page.waitFor('new Uint8Array(2e8) && gone.length > 0', { what: 'the listener to go' });
  expect(await page.evaluate('gone')).toEqual(['left']);
});

test('the pointer and the keyboard reach the page, and links ask before they lead away', async () => {
  const app = start();
  const { page } = await app.page();
  await page.fill({ selector: 'input' }, 'Mira (@b.c)');
  await page.evaluate(`(() => {
    const slip = () => (document.querySelector('button').style.transform = 'translateX(60px)');
    addEventListener('pointerdown', slip, { once: true });
  })()`);
  await page.click({ selector: 'button', text: 'Greet' });
  await page.see('Hello Mira (@b.c)');
  await page.click({ selector: 'a', text: 'Elsewhere' });
  expect((await app.hear('will-navigate')).value).toBe('elsewhere.html');
  await page.click({ selector: 'a', text: 'Popup' });
  expect((await app.hear('open')).value).toBe('popup.html');
  expect(await page.evaluate('document.hidden')).toBe(false);
  await page.evaluate('bridge.hide()');
  await page.waitFor('document.hidden');
});

test('a partition keeps its cookies when the app starts again', async () => {
  const server = createServer((request, response) => {
    if (request.url === '/enter') {
      response.writeHead(302, {
        location: '/',
        'set-cookie': 'account=mira; Max-Age=600; HttpOnly',
      });
    }
    response.end(request.headers.cookie ?? 'nobody');
  });
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
  const origin = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
  const signedIn = { text: 'account=mira', cookies: ['mira'] };
  const first = await start().page();
  expect(await first.page.evaluate(`bridge.ask('fetch', '${origin}/enter')`)).toEqual(signedIn);
  await first.shell.quit();
  const second = await start().page();
  expect(await second.page.evaluate(`bridge.ask('fetch', '${origin}/')`)).toEqual(signedIn);
  server.close();
});

test('timers of a page that nobody sees run together, in the end once a minute', async () => {
  // A minute passes in a tenth of a second.
  vi.stubEnv('BV_SHELL_HIDDEN_PACE', '600');
  onTestFinished(() => void vi.unstubAllEnvs());
  const { page } = await start().page();
  await page.evaluate(
    `window.ticks = []; setInterval(() => ticks.unshift(performance.now()), 5); 0`,
  );
  const pauses = 'ticks.slice(0, 5).map((tick, at) => tick - ticks[at + 1])';
  await page.waitFor(`ticks.length > 5 && ${pauses}.every((pause) => pause < 50)`);
  await page.evaluate('bridge.hide()');
  await page.waitFor(`${pauses}.every((pause) => pause > 90)`);
});

test('an app without a menu has one whose keys count, unless its page takes them', async () => {
  const { page } = await start().page();
  await page.evaluate(`window.old = true; window.onkeydown = (event) => event.preventDefault(); 0`);
  await page.press('Control+R');
  await page.evaluate(`new Promise((done) => setTimeout(done, 50))`);
  expect(await page.evaluate('old')).toBe(true);
  await page.evaluate(`window.onkeydown = null`);
  await page.press('Control+R');
  await page.waitFor('!window.old');
});

test('the app outlives what nobody catches, but not the session of Windows', async () => {
  const app = start();
  const { shell, page } = await app.page();
  await page.evaluate(`bridge.ask('forget')`);
  await page.see('Elsewhere');
  await shell.endSession();
  await app.ended;
  expect(app.told().at(-1)).toEqual({ what: 'session-end', value: null });
  await expect(shell.pages()).rejects.toThrow('The app has ended');
});

test('a second start hands over its arguments, also after the first one was killed', async () => {
  const first = start();
  await first.page();
  // It needs no browser, and one on the same folder would take over from the first one's.
  vi.stubEnv('BV_BROWSER', 'none');
  const second = start('brevane-desktop://guide');
  vi.unstubAllEnvs();
  expect(await second.ended).toBe(0);
  expect(second.told()).toEqual([{ what: 'refused', value: null }]);
  expect((await first.hear('second')).value).toBe('brevane-desktop://guide');

  first.child.kill('SIGKILL');
  await waitFor(() => browsers().length === 0, { what: 'the browser to follow its app' });
  await start().hear('ready');
});

test('an app that was started by somebody who is gone ends with its next word', async () => {
  const app = start();
  const { page } = await app.page();
  app.child.stdout.destroy();
  await page.click({ selector: 'a', text: 'Elsewhere' }).catch(() => {});
  expect(await app.ended).toBe(1);
  await waitFor(() => browsers().length === 0, { what: 'the browser to follow its app' });
});

test('quitting can be held back once, and then leaves nothing running', async () => {
  const app = start('--hold');
  const { shell } = await app.page();
  const quitting = shell.quit();
  await app.hear('held');
  expect(browsers()).not.toEqual([]);
  app.child.kill('SIGTERM');
  await quitting;
  expect(await app.ended).toBe(0);
  expect(app.told().slice(-3)).toEqual([
    { what: 'held', value: null },
    { what: 'will-quit', value: 0 },
    { what: 'quit', value: null },
  ]);
  // The browser has ended; the last of its helpers is on its way out.
  await waitFor(() => browsers().length === 0, { what: 'the browser to end', timeout: 2000 });
});
