import { EventEmitter } from 'node:events';
import { sampleFight } from 'stand-ins/collector/sample-fight';
import { expect, test, vi } from 'vitest';
import { detailInspection } from '@/shared/fights/aion2-combat-detail';
import type { MeterStatus } from '@/shared/fights/aion2-meter-status';
import { meterSender } from '@/shared/fights/meter-details';

const { pushes } = vi.hoisted(() => ({ pushes: {} as EventEmitter }));
vi.mock('electron', () => ({ ipcRenderer: pushes }));
Object.assign(pushes, new EventEmitter());
Object.setPrototypeOf(pushes, EventEmitter.prototype);

const { onAion2Meter } = await import('./meter');

const encounter = sampleFight({ durationMs: 2000 }).own();
const status = { encounter, party: null } as MeterStatus;

test('a page hears the figures of a fight at once, and its detail right after', async () => {
  const tell = vi.fn(() => pushes.emit('aion2:meter', {}, pack(status)));
  const { pack } = meterSender(tell);
  const early = vi.fn();
  onAion2Meter(early);
  tell();
  const { detail, ...figures } = encounter;
  const light = { ...figures, inspection: detailInspection(detail!) };
  expect(early.mock.calls).toEqual([[{ encounter: light, party: null }]]);
  await vi.waitFor(() => expect(tell).toHaveBeenCalledTimes(2));
  expect(early).toHaveBeenLastCalledWith(status);

  // The detail has come by then, and does not come again.
  const late = vi.fn();
  onAion2Meter(late);
  tell();
  tell();
  expect(late.mock.calls).toEqual([[status], [status]]);
  expect(tell).toHaveBeenCalledTimes(4);
});
