import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { startWorld, type World } from 'stand-ins/backend/start-world';
import { fightBackups } from 'stand-ins/backend/world/fights';
import { sampleFight } from 'stand-ins/collector/sample-fight';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { account, openAccount } from '@/main/account/account-session';
import { Aion2CombatHistory } from '@/main/fights/history/aion2-combat-history';
import { registerHistoryChannels } from '@/main/fights/history/aion2-history-channels';
import { testChannels } from '@/main/system/channel-tester';
import { buildSettings } from '@/shared/build-settings';
import type { RequestChannel } from '@/shared/channels';
import { SIGNED_OUT } from '@/shared/sign-in';
import { registerBackupChannels } from './aion2-backup-channels';

const folder = mkdtempSync(join(tmpdir(), 'backups-'));
const pages = testChannels();
const log = vi.fn();
const token = vi.fn(async () => local.world.tokenFor('mira'));
let local: World;
let history: Aion2CombatHistory;
let keys: string[];

const ask = (channel: RequestChannel, ...args: unknown[]) =>
  pages.request('main', channel, ...args);

beforeAll(async () => {
  registerHistoryChannels();
  registerBackupChannels({ log });
  local = await startWorld();
  buildSettings.backendUrl = local.url;
  openAccount({
    readSession: async () => SIGNED_OUT,
    token,
    forgetToken() {},
    packaged: false,
  });
  await expect(ask('aion2:combat-clear')).rejects.toThrow('Sign in to Brevane');
  account.user = 'mira';
  await expect(ask('aion2:combat-clear')).rejects.toThrow('Your fight history is unavailable.');
  history = new Aion2CombatHistory(folder, '1.2.3', 'mira');
  account.history = history;
  for (const startedAt of [1e12, 2e12]) {
    await history.rememberParty(sampleFight({ durationMs: 40_000, startedAt }).party());
  }
  keys = (await history.combats()).map(({ sourceKey }) => sourceKey);
});
afterAll(async () => {
  await local.stop();
  rmSync(folder, { recursive: true });
});

const publication = async (key: string) => (await history.publications())[key];

test('a page gets the history again only when it changed', async () => {
  const whole = await ask('aion2:combat-history');
  expect(whole).toMatchObject({ combats: [{}, {}], favorites: [], publications: {}, error: null });
  const { revision } = whole as { revision: number };
  expect(await ask('aion2:combat-history', revision)).toEqual({
    revision,
    unchanged: true,
    error: null,
  });
  await ask('aion2:combat-favorite', keys[0], true);
  expect(await ask('aion2:combat-history', revision)).toMatchObject({ favorites: [keys[0]] });
  const news = await ask('aion2:combat-history', revision, [keys[0], 'no longer here']);
  expect(news).toMatchObject({ combats: [{ sourceKey: keys[1] }], order: keys });

  const late = ask('aion2:combat-history', revision);
  account.user = 'tamsin';
  await expect(late).rejects.toThrow('Your Brevane session changed.');
  account.user = 'mira';
});

test('two requests for one fight make one backup', async () => {
  token.mockClear();
  const answers = await Promise.all([
    ask('aion2:combat-backup', keys[0]),
    ask('aion2:combat-backup', keys[0]),
  ]);
  expect(answers[0]).toEqual(answers[1]);
  expect(token).toHaveBeenCalledTimes(1);
  const { uploadId } = answers[0] as { uploadId: string };
  expect(await publication(keys[0]!)).toEqual({ uploadId, published: false });
});

test('a fight is published with its backup and taken down again', async () => {
  const [, key] = keys;
  expect(await ask('aion2:combat-publish', key)).toEqual({ state: 'listed' });
  const { uploadId, published } = (await publication(key!))!;
  expect([published, log.mock.lastCall]).toEqual([true, ['fight-published', { state: 'listed' }]]);
  expect(local.world.table(fightBackups).get(uploadId)?.listing).not.toBeNull();
  await ask('aion2:combat-backup', key);
  expect((await publication(key!))?.published).toBe(true);
  await ask('aion2:combat-unpublish', key);
  expect(await publication(key!)).toEqual({ uploadId, published: false });
});

test('a fight that is gone, or never was, has a sentence', async () => {
  await expect(ask('aion2:combat-backup', 'x')).rejects.toThrow('Invalid combat key');
  await expect(ask('aion2:combat-publish', 'f'.repeat(64))).rejects.toThrow(
    'This fight is no longer on this PC.',
  );
  const left = ask('aion2:combat-backup', keys[0]);
  account.signingOut = true;
  await expect(left).rejects.toThrow('Your Brevane session changed.');
  account.signingOut = false;
});
