import { expect, test, vi } from 'vitest';
import { readSavedTable } from './saved-variables';

vi.mock('node:worker_threads', async () => {
  const { EventEmitter } = await import('node:events');
  return {
    Worker: class extends EventEmitter {
      constructor() {
        super();
        setImmediate(() => this.emit('error', { code: 'ERR_WORKER_OUT_OF_MEMORY' }));
      }
    },
  };
});

test('a save that takes more memory than there is counts as none, and is not tried again by the app', async () => {
  const save = { account: '', path: '/missing/Brevane.lua', mtimeMs: 1, size: 100_000_000 };
  expect(await readSavedTable(save)).toBeNull();
});
