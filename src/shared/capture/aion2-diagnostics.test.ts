import { expect, test } from 'vitest';
import { diagnosticContext, diagnosticFields, hudMeterReading } from './aion2-diagnostics';

const words = (count: number) => Array(count).fill('sequence-gap');

test.each([
  { opcode1A2F: 3 },
  { lootReason7: 1, lootItemReasonOther: 2 },
  { captureClockOffsetMs: -250, button: -1 },
  { reason: 'capture-failed', firstHitAt: null, dps: 10.5 },
  { target: 'button#send.big[2]' },
  { cursor: [1, -2, 3, 4.5], meterAt: 'hidden' },
  { issues: [], ownIssues: words(32) },
  { memberWorlds: '1-20-65535' },
  { memberWorlds: null },
  { exitCode: -1 },
  { exitCode: 4_294_967_295 },
])('diagnostics keep %o', (fields) => {
  expect(diagnosticFields(fields)).toEqual(fields);
});

test.each([
  { playerName: 'Maerwyn' },
  { opcode1a2f: 3 },
  { lootReason1000: 1, lootOther: 1 },
  { damage: -1 },
  { damage: Number.POSITIVE_INFINITY },
  { reason: 'went home' },
  { reason: 'x'.repeat(81) },
  { target: 'x'.repeat(121) },
  { cursor: [1, 2, 3, 4, 5] },
  { cursor: new Array(2) },
  { ownIssues: words(33) },
  { ownIssues: ['Gap'] },
  { memberWorlds: '65536' },
  { memberWorlds: '1-2-3-4-5-6-7-8-9' },
  { lastFrameAt: null },
  { start: null },
  { exitCode: 4_294_967_296 },
  { exitCode: 1.5 },
])('diagnostics drop %o', (fields) => {
  expect(diagnosticFields(fields)).toEqual({});
});

const metadata = {
  vantorVersion: '1.4.0',
  platform: 'linux',
  arch: 'x64',
  osRelease: '6.8.0-41-generic',
  sessionId: 'a1',
  collectorProtocol: 1,
};
const entry = { at: 5, event: 'capture-start', fields: { phase: 'ready' } };
const context = {
  version: 1,
  metadata,
  fromAt: 5,
  toAt: 5,
  truncated: false,
  entries: [entry],
  latest: { 'capture-start': entry },
};

test('a context is rebuilt with its fields filtered', () => {
  const { osRelease: _, ...older } = metadata;
  const chatty = { ...entry, fields: { ...entry.fields, chat: 'hi' } };
  expect(diagnosticContext({ ...context, metadata: older, entries: [chatty] })).toEqual({
    ...context,
    metadata: { ...metadata, osRelease: 'unknown' },
  });
});

const long = { ...entry, fields: { issues: Array(32).fill('a'.repeat(60)) } };

test.each([
  ['161 entries', { entries: Array(161).fill(entry) }],
  ['a digit in the name of an event', { entries: [{ ...entry, event: 'capture-2' }] }],
  ['an entry under the name of another', { latest: { 'capture-end': entry } }],
  ['an end before its start', { toAt: 4 }],
  ['more than 96 KiB', { entries: Array(60).fill(long) }],
])('a context is refused for %s', (_, changes) => {
  expect(diagnosticContext({ ...context, ...changes })).toBeNull();
});

test('a reading of the meter needs its times', () => {
  const figures = { ownDamage: null, ownDps: 1.5, partyDamage: 3, partyDps: null };
  const times = { ownElapsedMs: 0, partyElapsedMs: 10 };
  const reading = { meterScope: 'total', shown: true, ...figures, ...times };
  expect(hudMeterReading({ ...reading, name: 'x' })).toEqual(reading);
  expect(hudMeterReading({ ...reading, ownElapsedMs: null })).toBeNull();
  expect(hudMeterReading({ ...reading, partyDamage: -1 })).toBeNull();
});
