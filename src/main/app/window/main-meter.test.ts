import { EventEmitter } from 'node:events';
import type { BrowserWindow } from 'electron';
import { sampleFight } from 'stand-ins/collector/sample-fight';
import { expect, test, vi } from 'vitest';
import { EMPTY_METER_STATUS, type MeterStatus } from '@/shared/fights/aion2-meter-status';
import { meterReceiver, type SentMeterStatus } from '@/shared/fights/meter-details';
import { followMainMeter } from './main-meter';

const fight = sampleFight({ durationMs: 10_000 });

const status = (pingMs: number): MeterStatus => ({
  ...EMPTY_METER_STATUS,
  party: fight.party(),
  ping: { pingMs, measuredAt: 1, source: 'game' },
  enabled: true,
  available: true,
  encounter: fight.own(),
});

function openWindow() {
  const sent: SentMeterStatus[] = [];
  const page = Object.assign(new EventEmitter(), {
    isDestroyed: () => false,
    send: (_channel: string, message: SentMeterStatus) => void sent.push(message),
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

test('a minimized window waits for the end of a fight, and gets everything when it is back', async () => {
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
  for (const back of [() => window.emit('restore'), () => page.emit('did-finish-load')]) {
    sent.length = 0;
    back();
    await vi.waitFor(() => expect(sent).toHaveLength(2));
    expect(meterReceiver()(sent[1]!)).toEqual(now);
  }

  window.emit('closed');
  window.emit('show');
  page.emit('did-finish-load');
  expect(sent).toHaveLength(2);
});

test('after a fight has ended, its detail is not sent again', async () => {
  const { sent, window } = openWindow();
  const publish = followMainMeter(window as unknown as BrowserWindow, () => null);
  const finished = status(0);
  publish(finished);
  await vi.waitFor(() => expect(sent).toHaveLength(2));
  const unpack = meterReceiver();
  unpack(sent[1]!);
  const next = { ...finished, ping: { ...finished.ping!, pingMs: 1 } };
  publish(next);
  expect(sent[2]).toMatchObject({
    party: { detail: 'unchanged' },
    encounter: { detail: 'unchanged' },
  });
  expect(unpack(sent[2]!)).toEqual(next);
});
