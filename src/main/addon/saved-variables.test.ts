import { renameSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { saveByHand } from 'stand-ins/addon/game';
import { expect, onTestFinished, test, vi } from 'vitest';
import { gameComputer } from '../../../tests/support/game-computer';
import { readSavedTable, savedVariablesFiles } from './saved-variables';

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

test('what the game saved is found whatever case the letters of its folders have', async () => {
  const { client, dispose } = gameComputer();
  onTestFinished(dispose);
  let folder = dirname(saveByHand(client, 'BrevaneDB = {}'));
  for (const name of ['savedvariables', 'account#1', 'account', 'wtf']) {
    renameSync(folder, join(dirname(folder), name));
    folder = dirname(folder);
  }
  expect(await savedVariablesFiles(client)).toHaveLength(1);
});
