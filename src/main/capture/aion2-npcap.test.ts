import { mkdtempSync, readdirSync, readFileSync, rmSync } from 'node:fs';
import { createServer, type Server } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { basename, join } from 'node:path';
import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { quotedText } from '@/main/system/powershell';
import { buildSettings } from '@/shared/build-settings';
import { npcapSetupState, UNAVAILABLE_NPCAP } from '@/shared/capture/meter-setup';
import { aion2NpcapStatus, type NpcapHost } from './aion2-npcap';
import {
  authenticodeSignature,
  type InstallMachine,
  installNpcapSetup,
} from './aion2-npcap-install';

const MAX_BYTES = 20_971_520;

test.each([
  [
    '{"service":"running","winPcapCompatible":true,"loopbackSupport":true,"adminOnly":true,"elevated":false}\r\n',
    'admin-only',
  ],
  [
    '{"elevated":true,"adminOnly":true,"loopbackSupport":null,"service":"running","winPcapCompatible":1}',
    'running',
  ],
  ['{"service":"stopped","adminOnly":false,"elevated":false}', 'blocked'],
  ['{"service":"missing"}', 'missing'],
  ['{"service":"paused"}', 'unknown'],
  ['"running"', 'unknown'],
  ['Get-Service : Access denied', 'unknown'],
])('what Windows prints is read: %s', async (output, state) => {
  const host: NpcapHost = {
    platform: 'win32',
    powershell: async () => output,
    linuxStatus: async () => UNAVAILABLE_NPCAP,
  };
  const status = await aion2NpcapStatus(host);
  expect(npcapSetupState(status, null)).toBe(state);
  expect(Object.keys(status)).toEqual(Object.keys(UNAVAILABLE_NPCAP));
  expect(await aion2NpcapStatus({ ...host, platform: 'darwin' })).toEqual(UNAVAILABLE_NPCAP);
});

test('a path with quotes of any kind stays one text of the script', async () => {
  expect(quotedText("C:\\O'Neil\\O’Brien")).toBe("'C:\\O''Neil\\O’’Brien'");
  const run = vi.fn(async () => '{"subject":"CN=Somebody","status":"Valid"}\r\n');
  const signature = await authenticodeSignature("C:\\O'Neil\\a.exe", run);
  expect(signature).toEqual({ status: 'Valid', subject: 'CN=Somebody' });
  expect(run).toHaveBeenCalledWith(
    expect.stringContaining("-LiteralPath 'C:\\O''Neil\\a.exe'\n"),
    expect.anything(),
  );
});

let site: Server;
let address = '';
const page = { status: 200, text: '' };
const installer = { chunks: [] as Buffer[], length: null as number | null };
beforeAll(async () => {
  site = createServer((request, response) => {
    if (!request.url?.startsWith('/dist/')) {
      response.writeHead(page.status).end(page.text);
      return;
    }
    const { length } = installer;
    response.writeHead(200, length === null ? {} : { 'content-length': length });
    for (const chunk of installer.chunks) response.write(chunk);
    response.end();
  });
  await new Promise<void>((resolve) => site.listen(0, '127.0.0.1', resolve));
  address = `http://127.0.0.1:${(site.address() as AddressInfo).port}/`;
});
afterAll(() => {
  site.closeAllConnections();
  site.close();
});

const [SIGNER] = buildSettings.npcapSigners;
const publish = vi.fn();
const opened = vi.fn();
const letGo = vi.fn();
/** The installer that nobody else can change. */
let held = '';
let directory = '';

/** The files below the folder for downloads. */
const downloads = () => readdirSync(directory, { recursive: true });

beforeEach(() => {
  vi.clearAllMocks();
  held = '';
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  Object.assign(page, { status: 200, text: '<a href="dist/npcap-1.90.exe">Npcap</a>' });
  Object.assign(installer, { chunks: [Buffer.alloc(1000), Buffer.alloc(3000)], length: 4000 });
  directory = mkdtempSync(join(tmpdir(), 'npcap-'));
  return () => rmSync(directory, { recursive: true });
});

function setup(change: Partial<InstallMachine> = {}) {
  return installNpcapSetup(publish, {
    platform: 'win32',
    request: (url, init) => fetch(String(url).replace(buildSettings.npcapSite, address), init),
    signature: async () => ({
      status: held ? 'Valid' : 'Unchecked',
      subject: `CN=${SIGNER}, O=${SIGNER}, C=US`,
    }),
    hold(path) {
      held = path;
      return letGo;
    },
    open: async (path) => {
      opened(basename(path), readFileSync(path).length, path === held);
      return '';
    },
    directory,
    ...change,
  });
}

test('the current installer is fetched, checked and opened, once at a time', async () => {
  const npcap = setup();
  const [outcome, second] = await Promise.all([npcap.start(), npcap.start()]);
  expect(outcome).toEqual({ phase: 'launched', version: '1.90' });
  expect(second).toEqual({ phase: 'downloading', percent: null, version: null });
  // Nobody could change it in between.
  expect(opened.mock.calls).toEqual([['npcap-1.90.exe', 4000, true]]);
  expect(letGo).not.toHaveBeenCalled();
  const phases = publish.mock.calls.map(([state]) => state.phase);
  expect([...new Set(phases)]).toEqual(['downloading', 'verifying', 'opening', 'launched']);
  expect(publish).toHaveBeenCalledWith({ phase: 'downloading', percent: 100, version: '1.90' });
});

test('an installer has a folder to itself', async () => {
  await setup().start();
  await setup().start();
  const [one, other] = readdirSync(directory).map((folder) => readdirSync(join(directory, folder)));
  expect([one, other]).toEqual([['npcap-1.90.exe'], ['npcap-1.90.exe']]);
});

test.each([
  ['a page without a link', { text: 'Moved' }],
  ['a page that is down', { status: 503 }],
])('%s leads to the version known to work', async (_what, change) => {
  Object.assign(page, change);
  expect(await setup().start()).toEqual({ phase: 'launched', version: '1.89' });
});

const quoted = `CN="${SIGNER}", O=x`;
test.each([
  ['a signer with a longer name', { subject: `CN=${SIGNER} Imitators, O=x` }, 'signature-invalid'],
  ['a signer named elsewhere', { subject: `O="x, CN=${SIGNER}", CN=Other` }, 'signature-invalid'],
  ['a changed file', { subject: quoted, status: 'HashMismatch' }, 'signature-invalid'],
  ['a quoted name', { subject: quoted }, null],
])('%s: %3$s', async (_what, signature, reason) => {
  const npcap = setup({ signature: async () => ({ status: 'Valid', ...signature }) });
  const outcome = await npcap.start();
  expect(outcome).toMatchObject(reason ? { phase: 'failed', reason } : { phase: 'launched' });
  expect(downloads()).toHaveLength(reason ? 0 : 2);
  expect(letGo).toHaveBeenCalledTimes(reason ? 1 : 0);
  expect(opened).toHaveBeenCalledTimes(reason ? 0 : 1);
});

const large = Array.from({ length: 21 }, () => Buffer.alloc(1_048_576));
test.each([
  ['too large by its own account', { length: MAX_BYTES + 1, chunks: [] }],
  ['too large without saying so', { length: null, chunks: large }],
])('a download that is %s leaves no file', async (_what, change) => {
  Object.assign(installer, change);
  expect(await setup().start()).toEqual({ phase: 'failed', reason: 'download-failed' });
  expect(downloads()).toEqual([]);
});

test('other failures have their own words', async () => {
  const fail = async () => {
    throw new Error('powershell.exe was not found');
  };
  const reasonOf = async (change: Partial<InstallMachine>) => {
    const outcome = await setup(change).start();
    return outcome.phase === 'failed' && outcome.reason;
  };
  expect(await reasonOf({ signature: fail })).toBe('signature-check-failed');
  expect(await reasonOf({ open: async () => 'No application' })).toBe('launch-failed');
  expect(await reasonOf({ platform: 'darwin' })).toBe('windows-only');
});
