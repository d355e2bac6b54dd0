import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { startWorld } from 'stand-ins/backend/start-world';
import { OWN_IDENTITY } from 'stand-ins/collector/sample-readings';
import { expect, onTestFinished, test, vi } from 'vitest';
import { installCharacterAttestation } from './aion2-character-attestation';

test('a character is vouched for once an hour and for each account', async () => {
  const local = await startWorld();
  const directory = mkdtempSync(join(tmpdir(), 'attestation-'));
  vi.useFakeTimers({ toFake: ['Date'] });
  onTestFinished(async () => {
    vi.useRealTimers();
    rmSync(directory, { recursive: true });
    await local.stop();
  });

  const log = vi.fn();
  const attest = async (user = 'mira', change = {}) => {
    const { attestOwnCharacter } = installCharacterAttestation({
      directory,
      url: local.url,
      token: async () => local.world.tokenFor('mira'),
      log,
    });
    await attestOwnCharacter({ ...OWN_IDENTITY, ...change }, user, () => true);
    return log.mock.calls.length;
  };
  const minutes = (count: number) => vi.setSystemTime(Date.now() + count * 60_000);

  expect(await attest('mira', { serverId: null })).toBe(0);
  expect(await attest()).toBe(1);
  expect(log).toHaveBeenLastCalledWith('armory-attestation', { verified: true });
  minutes(59);
  expect(await attest()).toBe(1);
  minutes(2);
  expect(await attest()).toBe(2);
  // The clock was wrong, and is set right.
  minutes(-600);
  expect(await attest()).toBe(3);
  expect(await attest('other')).toBe(4);
  expect(await attest('other', { name: 'Nobody' })).toBe(5);
  expect(log).toHaveBeenLastCalledWith('armory-attestation', { verified: false });
});
