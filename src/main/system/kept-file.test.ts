import { mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';

const refused = vi.hoisted(() => ({ reads: 0, writes: 0 }));
vi.mock('node:fs', async (load) => {
  const fs = await load<typeof import('node:fs')>();
  /** Does it unless a virus scanner holds the file, which it does for some more times. */
  const unlessHeld = (what: keyof typeof refused) => {
    if (refused[what] === 0) return;
    refused[what] -= 1;
    throw Object.assign(new Error('held open'), { code: 'EBUSY' });
  };
  return {
    ...fs,
    readFileSync(...args: Parameters<typeof fs.readFileSync>) {
      unlessHeld('reads');
      return fs.readFileSync(...args);
    },
    renameSync(...args: Parameters<typeof fs.renameSync>) {
      unlessHeld('writes');
      return fs.renameSync(...args);
    },
  };
});
const { keptFile, saveKept } = await import('./kept-file');

interface Settings {
  volume: number;
  shares: boolean;
}

let folder = '';
let path = '';
const warn = vi.spyOn(console, 'warn');
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'kept-'));
  path = join(folder, 'settings.json');
  Object.assign(refused, { reads: 0, writes: 0 });
  warn.mockReset().mockImplementation(() => {});
  vi.useFakeTimers();
});
afterEach(() => {
  vi.useRealTimers();
  rmSync(folder, { recursive: true });
});

function settingsOf(stored: unknown): Settings {
  if (Array.isArray(stored)) throw new Error('No settings');
  return { volume: 70, shares: true, ...(stored as Partial<Settings>) };
}
const open = (options = {}) => keptFile(() => path, settingsOf, options);
const onDisk = () => JSON.parse(readFileSync(path, 'utf8'));
const louder = (settings: Settings) => ({ ...settings, volume: settings.volume + 10 });

test('what changes while the file is held is applied to what it turns out to hold', () => {
  writeFileSync(path, '{"volume":20,"shares":false}');
  refused.reads = 5;
  const settings = open();
  const seen = vi.fn();
  settings.whenKnown(seen);
  settings.change(louder);
  expect(settings.known()).toBeNull();
  expect(settings.current()).toEqual({ volume: 80, shares: true });
  expect(() => settings.commit(louder)).toThrow("settings.json can't be read right now.");
  expect(seen).not.toHaveBeenCalled();

  vi.advanceTimersByTime(2000);
  expect(settings.known()).toEqual({ volume: 30, shares: false });
  expect(onDisk()).toEqual({ volume: 30, shares: false });
  expect(seen.mock.calls).toEqual([[{ volume: 30, shares: false }]]);
  expect(warn).toHaveBeenCalledOnce();
  expect(vi.getTimerCount()).toBe(0);
});

test('a refused write is made later, also by whoever opens the file next', () => {
  refused.writes = 3;
  open({ failure: '[settings] not saved' }).change(louder);
  expect(warn).toHaveBeenCalledExactlyOnceWith('[settings] not saved', expect.any(Error));
  open().change(louder);
  expect(open().current().volume).toBe(90);
  vi.advanceTimersByTime(2000);
  expect(readdirSync(folder)).toEqual([]);
  saveKept();
  expect(onDisk().volume).toBe(90);
  expect(vi.getTimerCount()).toBe(0);
});

test('a change that has to be on disk is made now or not at all', () => {
  const settings = open();
  refused.writes = 1;
  expect(() => settings.commit(louder)).toThrow('held open');
  expect(settings.current().volume).toBe(70);
  settings.commit(louder);
  expect(onDisk().volume).toBe(80);
});

test('nothing is written before something has changed', () => {
  const settings = open();
  settings.change((now) => now);
  expect(readdirSync(folder)).toEqual([]);
});

test.each(['{"volume":', '[]', ''])('a copy of a damaged file is kept: %s', (text) => {
  writeFileSync(path, text);
  expect(open().current().volume).toBe(70);
  open().change(louder);
  const [name, copy, ...others] = readdirSync(folder);
  expect([name, others]).toEqual(['settings.json', []]);
  expect(readFileSync(join(folder, copy!), 'utf8')).toBe(text);
  expect(onDisk().volume).toBe(80);
});

test('a damaged file may tell something, and need not leave a copy', () => {
  writeFileSync(path, '{"shares":false,"volu');
  const salvage = (text: string) => ({ volume: 70, shares: !text.includes('"shares":false') });
  expect(open({ salvage, replaceable: true }).current().shares).toBe(false);
  expect(onDisk().shares).toBe(false);
  expect(readdirSync(folder)).toHaveLength(1);
});

test('of many changes in a row the first and the last are written', () => {
  const settings = open({ gapMs: 500 });
  for (let step = 0; step < 5; step++) settings.change(louder);
  expect(onDisk().volume).toBe(80);
  vi.advanceTimersByTime(500);
  expect(onDisk().volume).toBe(120);
  settings.change(louder);
  saveKept();
  expect(onDisk().volume).toBe(130);
  expect(vi.getTimerCount()).toBe(0);
});

test('a large file is written in the background, and at the end of the app at once', async () => {
  vi.useRealTimers();
  const settings = open({ large: true });
  settings.change(louder);
  settings.change(louder);
  expect(readdirSync(folder)).not.toContain('settings.json');
  await vi.waitFor(() => expect(onDisk().volume).toBe(90));
  settings.change(louder);
  saveKept();
  expect(onDisk().volume).toBe(100);
  // The write that was under way must not bring back what it began with.
  settings.change(louder);
  await vi.waitFor(() => expect(onDisk().volume).not.toBe(100), { interval: 1 });
  expect(onDisk().volume).toBe(110);
  expect(readdirSync(folder)).toEqual(['settings.json']);
});
