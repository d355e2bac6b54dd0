import { EventEmitter } from 'node:events';
import { serialize } from 'node:v8';
import type { BrowserWindow } from 'electron';
import { sampleFight } from 'stand-ins/collector/sample-fight';
import { expect, test } from 'vitest';
import type { MeterStatus } from '@/shared/aion2-meter-status';
import { meterReceiver, type SentMeterStatus } from '@/shared/meter-details';
import { followMainMeter } from './main-meter';

const MAIN_THREAD_MS = 2;

const fight = sampleFight({ durationMs: 600_000 });

const status = (pingMs: number): MeterStatus => ({
  totals: { revision: 1, own: null, party: null },
  party: fight.party(),
  resources: null,
  ping: { pingMs, measuredAt: 1, source: 'game' },
  automatic: true,
  enabled: true,
  available: true,
  encounter: fight.own(),
});

function openWindow() {
  const sent: SentMeterStatus[] = [];
  const page = Object.assign(new EventEmitter(), {
    isDestroyed: () => false,
    send(_channel: string, message: SentMeterStatus) {
      // What the shell does with it.
      serialize(message);
      sent.push(message);
    },
  });
  const look = { visible: true, minimized: false };
  const window = Object.assign(new EventEmitter(), {
    webContents: page,
    isDestroyed: () => false,
    isVisible: () => look.visible,
    isMinimized: () => look.minimized,
  });
  return { sent, page, look, window };
}

test('a minimized window waits for the end of a fight, and gets everything when it is back', () => {
  const { sent, page, look, window } = openWindow();
  let now: MeterStatus | null = status(1);
  const publish = followMainMeter(window as unknown as BrowserWindow, () => now);
  look.minimized = true;
  publish(status(1));
  publish(status(2));
  expect(sent).toHaveLength(1);
  expect(sent[0]?.encounter).not.toHaveProperty('detail');

  now = status(3);
  look.minimized = false;
  window.emit('restore');
  expect(meterReceiver()(sent[1]!)).toEqual(now);
  page.emit('did-finish-load');
  expect(meterReceiver()(sent[2]!)).toEqual(now);

  window.emit('closed');
  window.emit('show');
  page.emit('did-finish-load');
  expect(sent).toHaveLength(3);
});

test('a ping after a long fight costs no more than a ping', () => {
  const { sent, window } = openWindow();
  const publish = followMainMeter(window as unknown as BrowserWindow, () => null);
  const finished = status(0);
  const unpack = meterReceiver();
  const spans = Array.from({ length: 50 }, (_, pingMs) => {
    const next = { ...finished, ping: { ...finished.ping!, pingMs } };
    const startedAt = performance.now();
    publish(next);
    const span = performance.now() - startedAt;
    expect(unpack(sent.at(-1)!).party?.detail).toBe(finished.party?.detail);
    return span;
  });
  const median = spans.toSorted((a, b) => a - b)[spans.length >> 1];
  expect(median).toBeLessThan(MAIN_THREAD_MS);
});
