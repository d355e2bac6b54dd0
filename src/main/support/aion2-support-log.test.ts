import {
  existsSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  rmSync,
  statSync,
  writeFileSync,
} from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { diagnosticContext } from '@/shared/capture/aion2-diagnostics';
import { Aion2SupportLog, debugLog, LOG_MAX_BYTES, openSupportLog } from './aion2-support-log';
import { debugLogTail } from './debug-log-tail';

const run = { vantorVersion: '1.2.3', platform: 'linux', arch: 'x64' };
let folder: string;
let path: string;

beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'support-log-'));
  path = join(folder, 'aion2-debug.log');
});
afterEach(() => {
  vi.restoreAllMocks();
  rmSync(folder, { recursive: true, force: true });
});

const events = ({ entries }: Pick<Aion2SupportLog, 'entries'>) => entries.map(({ event }) => event);
const lines = (file = path) => readFileSync(file, 'utf8').trimEnd().split('\n');

test('a line tells what happened, when and in which run, and the next run reads it back', () => {
  const log = new Aion2SupportLog(path, run);
  log.recordDiagnosticEvent('collector-status', { phase: 'ready', error: null });
  log.recordDiagnosticEvent('fight-published', { state: 'done' });

  const [, time, event, values] = /^(\S{24}) (\S+) (\{.*\})$/.exec(lines()[0]!) ?? [];
  expect(Date.now() - Date.parse(time!)).toBeLessThan(5000);
  expect(event).toBe('collector-status');
  expect(JSON.parse(values!)).toEqual({ phase: 'ready', error: null, ...log.metadata });
  expect(lines()).toHaveLength(2);

  const next = new Aion2SupportLog(path, run);
  expect(next.entries).toMatchObject(log.entries);
  expect(events(next)).toEqual(['collector-status']);
  expect(next.metadata.sessionId).not.toBe(log.metadata.sessionId);
  expect(next.truncated).toBe(false);
});

test('a full file makes way, and only one older file is kept', () => {
  writeFileSync(`${path}.1`, 'the oldest\n');
  writeFileSync(path, `${'x'.repeat(LOG_MAX_BYTES - 101)}\n`);
  const log = new Aion2SupportLog(path, run);
  log.recordDiagnosticEvent('collector-status', { phase: 'ready' });
  expect(statSync(`${path}.1`).size).toBe(LOG_MAX_BYTES - 100);
  expect(lines()).toHaveLength(1);
  log.recordDiagnosticEvent('collector-status', { phase: 'failed' });
  expect(lines()).toHaveLength(2);
  expect(log.size).toBe(statSync(path).size);
  expect(readdirSync(folder)).toHaveLength(2);
});

test('what is damaged in the file is passed over, and the log says so', () => {
  const time = new Date().toISOString();
  const good = `${time} party {"state":"active","name":"Mira"}`;
  writeFileSync(path, `nonsense\n${good}\nnever party {}\n${time} party []\n`);
  const log = new Aion2SupportLog(path, run);
  expect(log.entries.map(({ fields }) => fields)).toEqual([{ state: 'active' }]);
  expect(log.truncated).toBe(false);

  writeFileSync(path, `${good}\n${time} party {"state":"act`);
  expect(new Aion2SupportLog(path, run)).toMatchObject({ truncated: true, entries: [{}] });
});

test('a log belongs to one account', () => {
  const log = new Aion2SupportLog(path, run);
  const recordFor = (user: string | null) => {
    log.switchDiagnosticAccount(user);
    log.recordDiagnosticEvent('session-changed', { signedIn: user !== null });
    return events(log).length;
  };
  expect([recordFor('a'), recordFor('a')]).toEqual([1, 2]);
  writeFileSync(`${path}.1`, 'older lines of a\n');
  expect(new Aion2SupportLog(path, run).entries).toHaveLength(2);
  expect(recordFor('b')).toBe(1);
  expect(existsSync(`${path}.1`)).toBe(false);
  expect(lines()).toHaveLength(1);
  expect(recordFor(null)).toBe(1);
  expect(readFileSync(`${path}.owner`, 'utf8')).toBe('signed-out');
});

test('a log that cannot be emptied is emptied before the next account sees it', () => {
  const log = new Aion2SupportLog(path, run);
  log.switchDiagnosticAccount('a');
  log.recordDiagnosticEvent('party', { state: 'active' });
  // A folder in the file's place can't be removed like a file.
  mkdirSync(join(`${path}.1`, 'held'), { recursive: true });
  log.switchDiagnosticAccount('b');
  expect(log.entries).toEqual([]);
  rmSync(`${path}.1`, { recursive: true });
  writeFileSync(path, `${new Date().toISOString()} party {"state":"active"}\n`);

  const next = new Aion2SupportLog(path, run);
  next.switchDiagnosticAccount('b');
  expect(next.entries).toEqual([]);
  expect(readFileSync(path, 'utf8')).toBe('');
});

test('the context of a fight begins shortly before it and fits into its record', () => {
  vi.useFakeTimers({ now: 1_000_000 });
  const log = new Aion2SupportLog(path, run);
  log.recordDiagnosticEvent('own-identity', { serverId: 1101 });
  vi.setSystemTime(1_100_000);
  log.recordDiagnosticEvent('encounter', { state: 'active' });
  const context = log.supportDiagnostics(1_130_000);
  expect(events(context)).toEqual(['encounter']);
  expect(context.latest['own-identity']?.fields.serverId).toBe(1101);
  expect(context).toMatchObject({ fromAt: 1_100_000, truncated: false });

  // Long entries: the count alone would let them all in.
  const counters = Object.fromEntries(
    Array.from({ length: 100 }, (_, i) => [`opcode${1000 + i}`, 1_000_000]),
  );
  for (let packets = 0; packets < 150; packets++) {
    log.recordDiagnosticEvent('party-diagnostic', { ...counters, packets });
  }
  const full = log.supportDiagnostics();
  expect(full.truncated).toBe(true);
  expect(full.fromAt).toBe(full.entries[0]?.at);
  const bytes = Buffer.byteLength(JSON.stringify(full));
  expect(bytes).toBeLessThanOrEqual(98_304);
  expect(bytes).toBeGreaterThan(98_304 - 3000);
  expect(diagnosticContext(full)).toEqual(full);
  vi.useRealTimers();
});

test('a fight keeps its context although the clock was set back', () => {
  vi.useFakeTimers({ now: 10_000_000 });
  const log = new Aion2SupportLog(path, run);
  log.recordDiagnosticEvent('encounter', { state: 'active' });
  vi.setSystemTime(9_400_000);
  log.recordDiagnosticEvent('encounter', { state: 'finalized' });
  const context = log.supportDiagnostics(9_400_000);
  expect(diagnosticContext(context)).toMatchObject({ fromAt: 9_400_000, toAt: 10_000_000 });
  vi.useRealTimers();
});

test('the log keeps its lines when it gets its new name', () => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
  vi.spyOn(console, 'info').mockImplementation(() => {});
  const former = join(folder, 'aion2-tracking.log');
  const old = `${new Date().toISOString()} party {"state":"active"}\n`;
  writeFileSync(former, old);
  writeFileSync(`${former}.owner`, 'signed-out');
  const log = openSupportLog(folder, run);
  debugLog('party', { state: 'waiting' });
  expect(events(log)).toEqual(['party', 'debug-log-started', 'party']);
  expect(readdirSync(folder).sort()).toEqual(['aion2-debug.log', 'aion2-debug.log.owner']);

  // Another one that turns up later is left alone.
  writeFileSync(former, old);
  openSupportLog(folder, run);
  expect(existsSync(former)).toBe(true);
  expect(warn).not.toHaveBeenCalled();
});

test('a folder that takes no file costs the lines, never the app', () => {
  const log = new Aion2SupportLog(join(folder, 'missing', 'aion2-debug.log'), run);
  log.recordDiagnosticEvent('party', { state: 'active' });
  log.switchDiagnosticAccount(null);
  log.recordDiagnosticEvent('party', { state: 'waiting' });
  expect(log.entries).toHaveLength(1);
  expect(debugLogTail(log.path)).toEqual([]);
});

test('the tail shows whole lines, the last ones', () => {
  const all = Array.from({ length: 2000 }, (_, i) => `line ${i} ${'ü'.repeat(i % 50)}`);
  writeFileSync(path, `${all.join('\n')}\n`);
  expect(debugLogTail(path)).toEqual(all.slice(-200));
  const long = all.map((line) => line.padEnd(1000, '.'));
  writeFileSync(path, `${long.join('\n')}\n`);
  const tail = debugLogTail(path);
  expect(tail).toEqual(long.slice(-tail.length));
  expect(tail.length).toBeGreaterThan(50);
});
