import { startWorld, type World } from 'stand-ins/backend/start-world';
import { fightBackups } from 'stand-ins/backend/world/fights';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { publishFight, publishingError, unpublishFight } from './aion2-fight-publishing';
import type { BackupAccess } from './backup-client';

let local: World;
beforeAll(async () => {
  local = await startWorld();
});
afterAll(() => local.stop());

function access(change: Partial<BackupAccess> = {}): BackupAccess {
  const token = async () => local.world.tokenFor('mira');
  return { url: local.url, token, current: () => true, ...change };
}

test('a backup is listed and withdrawn', async () => {
  const backups = local.world.table(fightBackups);
  const { id } = backups.where({ accountId: 'mira' }).find((backup) => backup.listing)!;
  await unpublishFight(id, access());
  expect(backups.get(id)?.listing).toBeNull();
  expect(await publishFight(id, access())).toEqual({
    state: expect.stringMatching(/listed|hidden/),
  });
  expect(backups.get(id)?.listing).not.toBeNull();
});

test.each<[string, Partial<BackupAccess>, string]>([
  ['a backup that is gone', {}, 'This backup is gone. Back up the fight again to publish it.'],
  ['no token', { token: async () => null }, 'Reconnect your Brevane account to publish fights.'],
  [
    'another session',
    { current: () => false },
    'Your Brevane session changed. Reopen your fight history.',
  ],
  [
    'no connection',
    { request: () => Promise.reject(new TypeError('fetch failed')) },
    'Could not publish this fight. Check your connection and retry.',
  ],
])('%s', async (_, change, text) => {
  await expect(publishFight('gone', access(change))).rejects.toThrow(text);
});

test.each([
  [{ meta: { reason: 'notABoss' } }, 'Only boss fights can be published.'],
  [{ code: 'FORBIDDEN', meta: { reason: 'new' } }, 'Reconnect your Brevane account'],
  [{ code: 'RATE_LIMITED' }, 'Too many publishing requests.'],
  [{ code: 'constructor', meta: { reason: 'toString' } }, 'fallback'],
])('the refusal %o reads %s', (data, text) => {
  expect(publishingError(Object.assign(new Error(), { data }), 'fallback').message).toContain(text);
});
