import { EventEmitter } from 'node:events';
import { expect, test, vi } from 'vitest';
import type { MeterStatus } from '@/shared/aion2-meter-status';
import { meterSender } from '@/shared/meter-details';

const { pushes } = vi.hoisted(() => ({ pushes: {} as EventEmitter }));
vi.mock('electron', () => ({ ipcRenderer: pushes }));
Object.assign(pushes, new EventEmitter());
Object.setPrototypeOf(pushes, EventEmitter.prototype);

const { onAion2Meter } = await import('./meter');

test('a page that listens late still gets the whole fight', () => {
  const { pack } = meterSender();
  const status = { encounter: { damage: 5, detail: { version: 1 } }, party: null };
  const tell = () => pushes.emit('aion2:meter', {}, pack(status as unknown as MeterStatus));
  tell();
  const listeners = [vi.fn(), vi.fn()];
  for (const listener of listeners) onAion2Meter(listener);
  tell();
  tell();
  for (const { mock } of listeners) expect(mock.calls).toEqual([[status], [status]]);
});
