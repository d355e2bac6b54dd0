import { expect, test, vi } from 'vitest';
import type { EncounterSnapshot } from '@/shared/fights/aion2-encounter';
import { unavailableEncounter } from '@/shared/fights/aion2-encounter';
import { EMPTY_METER_STATUS, type MeterStatus } from '@/shared/fights/aion2-meter-status';
import { createMeterFrames } from './meter-frames';
import { createMeterTicker } from './meter-ticker';

function status(damage: number, fields: Partial<MeterStatus> = {}): MeterStatus {
  const encounter: EncounterSnapshot = {
    ...unavailableEncounter('busy'),
    state: 'active',
    reason: null,
    damage,
    firstHitAt: 1000,
  };
  return {
    ...EMPTY_METER_STATUS,
    enabled: true,
    available: true,
    encounter,
    ...fields,
  };
}

function start() {
  let beat: (() => void) | null = null;
  const ticker = createMeterTicker({
    now: () => 0,
    every(_period, tick) {
      beat = tick;
      return () => {
        beat = null;
      };
    },
  });
  const queue: (() => void)[] = [];
  const frames = createMeterFrames(status(0, { encounter: null }), {
    ticker,
    frame: (draw) => queue.push(draw),
  });
  const shown: (number | undefined)[] = [];
  frames.subscribe(() => shown.push(frames.current().encounter?.damage));
  return {
    frames,
    shown,
    tick: () => beat?.(),
    ticking: () => beat !== null,
    waiting: () => queue.length,
    draw: () => {
      for (const run of queue.splice(0)) run();
    },
  };
}

test('components see a steady stream once a tick, and the first status after a pause at once', () => {
  const { frames, shown, tick, ticking } = start();
  for (const damage of [1, 2, 3]) frames.receive(status(damage));
  expect(shown).toEqual([1]);
  tick();
  expect(shown).toEqual([1, 3]);
  tick();
  expect(ticking()).toBe(false);
  frames.receive(status(4));
  expect(shown).toEqual([1, 3, 4]);
});

test('another shape is shown at once', () => {
  const { frames, shown } = start();
  frames.receive(status(1));
  frames.receive(status(2, { totals: { revision: 2, own: null, party: null } }));
  frames.receive(status(3, { totals: { revision: 2, own: null, party: null } }));
  frames.receive(status(4, { encounter: null }));
  expect(shown).toEqual([1, 2, undefined]);
});

test('writers get the newest status once a frame, and none of what a page changes itself', () => {
  const { frames, shown, draw, waiting } = start();
  const write = vi.fn();
  const leave = frames.onFrame(write);
  for (const damage of [1, 2, 3]) frames.receive(status(damage));
  draw();
  expect(write.mock.calls.map(([{ encounter }]) => encounter.damage)).toEqual([3]);
  frames.update(() => status(9));
  draw();
  expect(shown.at(-1)).toBe(9);
  expect(write).toHaveBeenCalledOnce();
  leave();
  frames.receive(status(10));
  expect(waiting()).toBe(0);
});

test('what was read stays the same object until it changes, also within a millisecond', () => {
  const { frames } = start();
  const receive = (shugoKeys: { count: number; bonus: number } | null) => {
    const odyle = { base: 840, charged: 0 };
    frames.receive(status(1, { resources: { odyle, shugoKeys, readAt: 1000 } }));
    return frames.latest().resources;
  };
  const first = receive(null);
  expect(receive(null)).toBe(first);
  expect(receive({ count: 12, bonus: 3 })?.shugoKeys?.count).toBe(12);
});
