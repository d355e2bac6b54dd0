import { EventEmitter, once } from 'node:events';
import {
  mkdirSync,
  mkdtempSync,
  readFileSync,
  renameSync,
  rmSync,
  symlinkSync,
  writeFileSync,
} from 'node:fs';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { testChannels } from '../../../tests/support/channel-tester';

interface Sent {
  event: string;
  distinct_id: string;
  properties: Record<string, unknown>;
}

const { killed } = vi.hoisted(() => ({ killed: { next: false } }));

vi.mock('node:fs', async (load) => {
  const fs = await load<typeof import('node:fs')>();
  return {
    ...fs,
    /** Writes half of it when the process is to die in the middle. */
    writeFileSync(...[file, contents, ...rest]: Parameters<typeof fs.writeFileSync>) {
      if (!killed.next) return fs.writeFileSync(file, contents, ...rest);
      const text = String(contents);
      fs.writeFileSync(file, text.slice(0, text.length / 2));
      throw new Error('killed');
    },
  };
});

let folder: string;
let version: string;
let app: EventEmitter;
vi.mock('electron', () => ({
  get app() {
    return app;
  },
}));

let answer = 200;
let hold: Promise<unknown> | null = null;
const batches: Sent[][] = [];
const server = createServer(async (request, response) => {
  let body = '';
  for await (const chunk of request) body += chunk;
  batches.push(JSON.parse(body).batch);
  await hold;
  response.writeHead(answer).end();
}).listen(0, '127.0.0.1');
await once(server, 'listening');
vi.stubEnv('BV_ANALYTICS_ORIGIN', `http://127.0.0.1:${(server.address() as AddressInfo).port}/`);
afterAll(() => void server.close());

const stateFile = () => join(folder, 'usage-analytics.json');
const stored = () => JSON.parse(readFileSync(stateFile(), 'utf8'));
const names = (events: Sent[] | undefined) => events?.map(({ event }) => event);

/** A run of the app; the one before has ended, however it did. */
/** The app that was started last ends. */
async function quit() {
  const { shutDown } = await import('@/main/system/shutdown');
  await shutDown({ final: true });
}

async function startRun() {
  vi.clearAllTimers();
  vi.resetModules();
  killed.next = false;
  app = Object.assign(new EventEmitter(), {
    isPackaged: true,
    getPath: () => folder,
    getVersion: () => version,
  });
  const usage = await import('./usage-analytics');
  usage.startUsageAnalytics();
  await vi.advanceTimersByTimeAsync(0);
  return usage;
}

beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'usage-'));
  version = '1.0.0';
  answer = 200;
  hold = null;
  batches.length = 0;
  vi.useFakeTimers({ toFake: ['setTimeout', 'setInterval', 'setImmediate'] });
  vi.spyOn(console, 'warn').mockImplementation(() => {});
});
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
  rmSync(folder, { recursive: true, force: true });
});

test('an installation introduces itself once, and later says what changed', async () => {
  const first = await startRun();
  await first.flushUsage();
  expect(names(batches[0])).toEqual(['desktop_app_installed', 'desktop_app_opened']);
  const { distinct_id: id, properties } = batches[0]![1]!;
  expect(properties).toMatchObject({
    reason: 'launch',
    source: 'desktop_app',
    app_version: '1.0.0',
    installation_id: id,
    $set: { desktop_app_version: '1.0.0' },
    $set_once: { desktop_app_first_seen_at: expect.any(String) },
  });

  await (await startRun()).flushUsage();
  expect(names(batches[1])).toEqual(['desktop_app_opened']);
  version = '1.1.0';
  await (await startRun()).flushUsage();
  expect(batches[2]?.[0]).toMatchObject({
    event: 'desktop_app_updated',
    distinct_id: id,
    properties: { from_version: '1.0.0', to_version: '1.1.0' },
  });

  mkdirSync(join(folder, 'Partitions'));
  writeFileSync(stateFile(), '{}');
  await (await startRun()).flushUsage();
  expect(batches[3]?.[0]).toMatchObject({
    event: 'desktop_app_updated',
    properties: { from_version: null },
  });
  expect(batches[3]?.[0]?.distinct_id).not.toBe(id);
});

test('who opted out stays out, whatever happens to the app', async () => {
  const usage = await startRun();
  expect(usage.setUsageSharing(false)).toBe(false);
  // The process is killed right after the answer, and again in the middle of later writes.
  const next = await startRun();
  expect(next.usageSharing()).toBe(false);
  killed.next = true;
  next.identifyUsageUser('mira');
  await vi.advanceTimersByTimeAsync(0);
  await quit();
  const last = await startRun();
  expect(last.usageSharing()).toBe(false);
  last.recordUsage('desktop_app_screen_opened');
  await last.flushUsage();
  expect(batches).toEqual([]);

  // Earlier versions could leave half a file.
  writeFileSync(stateFile(), readFileSync(stateFile(), 'utf8').slice(0, -14));
  expect((await startRun()).usageSharing()).toBe(false);
  rmSync(stateFile());
  mkdirSync(stateFile());
  expect((await startRun()).usageSharing()).toBe(false);
});

test('a file that is locked at the start shares nothing, and what it says holds later', async () => {
  const first = await startRun();
  first.recordUsage('left over');
  await quit();
  const before = stored();
  renameSync(stateFile(), `${stateFile()}.held`);
  symlinkSync(stateFile(), stateFile());
  const usage = await startRun();
  usage.identifyUsageUser('mira');
  usage.recordUsage('not yet');
  expect(usage.usageSharing()).toBe(false);
  await usage.flushUsage();
  expect(batches).toEqual([]);

  renameSync(`${stateFile()}.held`, stateFile());
  await vi.advanceTimersByTimeAsync(2001);
  expect(usage.usageSharing()).toBe(true);
  expect(stored()).toEqual({ ...before, userId: 'mira', pending: [] });
  await usage.flushUsage();
  expect(names(batches[0])).toEqual([...names(before.pending)!, 'desktop_app_opened', '$identify']);
});

test('a choice that could not be written is no success, and shares nothing', async () => {
  const usage = await startRun();
  const choose = (sharing: boolean) => {
    killed.next = true;
    expect(() => usage.setUsageSharing(sharing)).toThrow('could not be saved');
    killed.next = false;
    expect(usage.usageSharing()).toBe(false);
  };
  choose(false);
  expect(stored().sharing).toBe(true);
  await vi.advanceTimersByTimeAsync(60_000);
  expect(stored().sharing).toBe(false);
  choose(true);
  expect(stored().sharing).toBe(false);
});

test('opting out takes back what has not arrived', async () => {
  const usage = await startRun();
  let release = () => {};
  hold = new Promise<void>((resolve) => {
    release = resolve;
  });
  answer = 503;
  const sending = usage.flushUsage();
  await vi.waitFor(() => expect(batches).toHaveLength(1));
  usage.setUsageSharing(false);
  usage.setUsageSharing(true);
  release();
  await sending;
  await usage.flushUsage();
  expect(batches).toHaveLength(1);
  await quit();
  expect(stored().pending).toEqual([]);
});

test('a batch that is under way when the app ends goes out again in the next run', async () => {
  const usage = await startRun();
  hold = new Promise(() => {});
  void usage.flushUsage();
  await vi.waitFor(() => expect(batches).toHaveLength(1));
  usage.recordUsage('counted');
  await quit();
  expect(names(stored().pending)).toEqual([...names(batches[0])!, 'counted']);
});

test('batches go out one after the other, come back when the service fails, and are capped', async () => {
  const usage = await startRun();
  answer = 503;
  const record = (from: number, to: number) => {
    for (let n = from; n < to; n++) usage.recordUsage('counted', { n });
  };
  record(2, 21);
  await vi.waitFor(() => expect(console.warn).toHaveBeenCalledOnce());
  expect(batches.map((batch) => batch.length)).toEqual([20]);

  answer = 400;
  await usage.flushUsage();
  expect(batches[1]?.map(({ properties }) => properties.n)).toEqual([
    undefined,
    undefined,
    ...Array.from({ length: 19 }, (_, i) => i + 2),
  ]);
  await usage.flushUsage();
  expect(batches).toHaveLength(2);

  answer = 503;
  record(0, 600);
  await vi.waitFor(() => expect(console.warn).toHaveBeenCalledTimes(2));
  await quit();
  expect(stored().pending).toHaveLength(500);
  expect(stored().pending.at(-1).properties.n).toBe(599);

  answer = 200;
  batches.length = 0;
  await startRun();
  await vi.waitFor(() => expect(batches[0]).toHaveLength(500));
  expect(batches[0]?.at(-1)?.event).toBe('desktop_app_opened');
});

test('an installation follows its account', async () => {
  const usage = await startRun();
  usage.identifyUsageUser('mira');
  usage.identifyUsageUser('mira');
  usage.recordUsage('as mira');
  usage.identifyUsageUser(null);
  usage.recordUsage('as nobody');
  await usage.flushUsage();
  const [, opened, identify, asMira, asNobody] = batches[0] ?? [];
  expect(batches[0]).toHaveLength(5);
  expect(identify).toMatchObject({
    event: '$identify',
    distinct_id: 'mira',
    properties: { $anon_distinct_id: opened?.distinct_id },
  });
  expect([asMira?.distinct_id, asNobody?.distinct_id]).toEqual(['mira', opened?.distinct_id]);
});

test('the time in the main window is told every half hour and at the end', async () => {
  const usage = await startRun();
  await usage.flushUsage();
  let visible = true;
  usage.followWindowTime(() => ({ visible, focused: true }));
  await vi.advanceTimersByTimeAsync(10 * 60_000);
  visible = false;
  await vi.advanceTimersByTimeAsync(35 * 60_000);
  await quit();
  await quit();
  await usage.flushUsage();
  const reports = await vi.waitFor(() => {
    const sent = batches.flat().filter(({ event }) => event === 'desktop_app_window_time');
    expect(sent).toHaveLength(2);
    return sent;
  });
  const minutes = ['running_minutes', 'visible_minutes', 'focused_minutes'];
  expect(reports.map(({ properties }) => minutes.map((name) => properties[name]))).toEqual([
    [30, 10, 10],
    [15, 0, 0],
  ]);
});

test('pages report only what is known, and only a real yes shares', async () => {
  await startRun();
  const usage = await import('./usage-analytics');
  const { testChannels: open } = await import('../../../tests/support/channel-tester');
  const channels: ReturnType<typeof testChannels> = open();
  const { registerUsageChannels } = await import('./usage-channels');
  let pageShown = true;
  registerUsageChannels(channels, (shown) => {
    pageShown = shown;
  });
  channels.send('main', 'usage:screen', 'guild:roster');
  channels.send('main', 'usage:screen', 'GUILD:ROSTER');
  channels.send('toolbar', 'usage:feature', { feature: 'addon', action: 'installed', path: '/me' });
  channels.send('main', 'usage:feature', { feature: 'roster', action: 'uploaded' });
  channels.send('main', 'usage:feature', { feature: 'constructor', action: 'name' });
  channels.send('toolbar', 'usage:page-shown', false);
  expect(pageShown).toBe(true);
  channels.send('main', 'usage:page-shown', 'yes');
  expect(pageShown).toBe(false);
  await usage.flushUsage();
  const [screen, feature, ...others] = batches[0]?.slice(2) ?? [];
  expect(others).toEqual([]);
  expect(screen?.properties).toMatchObject({ screen: 'guild:roster' });
  expect(feature?.properties).toMatchObject({ feature_action: 'addon installed' });
  expect(feature?.properties).not.toHaveProperty('path');

  expect(await channels.request('main', 'usage:get-sharing')).toBe(true);
  expect(await channels.request('main', 'usage:set-sharing', 'true')).toBe(false);
  expect(await channels.request('main', 'usage:get-sharing')).toBe(false);
});
