/*
 * Exercises supportReport at both stages of fitting a text into its byte limit. The helper builds
 * a context whose size is set by two numbers: how many entries it has, and how many fields each of
 * the latest events carries. The first test makes the entries too big, so removing some is enough;
 * the second makes the latest events too big, so entries and then the line breaks have to go.
 */
import { expect, test } from 'vitest';
import type { DiagnosticContext } from '@/shared/capture/aion2-diagnostics';
import { supportReport } from './aion2-support-report';

const MAX_BYTES = 131_072;

function context(entries: number, latestFields: number): DiagnosticContext {
  const fields = (count: number) =>
    Object.fromEntries(Array.from({ length: count }, (_, i) => [`opcode${1000 + i}`, 1_000_000]));
  const entry = (at: number) => ({ at, event: 'party-diagnostic', fields: fields(40) });
  const latest = Array.from({ length: 23 }, (_, i) => [
    `event${i}`,
    { at: 1, event: `event${i}`, fields: fields(latestFields) },
  ]);
  return {
    version: 1,
    metadata: {
      vantorVersion: '1.2.3',
      platform: 'linux',
      arch: 'x64',
      osRelease: '6',
      sessionId: 'run',
      collectorProtocol: 1,
    },
    fromAt: 0,
    toAt: 1000,
    truncated: false,
    entries: Array.from({ length: entries }, (_, at) => entry(at)),
    latest: Object.fromEntries(latest),
  };
}

test('a long report gives up entries, but never those of the log itself', () => {
  const known = context(160, 1);
  // Each entry takes roughly 1.4 KB when indented, so 160 of them far exceed the limit. The lower
  // bound below shows that removal stops soon after the text fits.
  const text = supportReport(known);
  const report = JSON.parse(text);
  expect(Buffer.byteLength(text)).toBeLessThanOrEqual(MAX_BYTES);
  expect(Buffer.byteLength(text)).toBeGreaterThan(MAX_BYTES - 3000);
  expect(text).toContain('\n  "game": "aion-2"');
  expect(report.limits.contextTruncated).toBe(true);
  expect(report.context.fromAt).toBe(report.context.entries[0].at);
  expect(known).toMatchObject({ truncated: false, entries: { length: 160 } });
});

test('a report that is still too long gives up its indentation', () => {
  // The 23 latest events hold 4600 fields, at about 33 bytes each indented and 21 compact. With no
  // entries left, fromAt falls back to toAt, which is 1000.
  const text = supportReport(context(10, 200));
  expect(text).not.toContain('\n');
  expect(JSON.parse(text).context).toMatchObject({ entries: [], fromAt: 1000 });
});
