import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { startWorld, type World } from 'stand-ins/backend/start-world';
import { fightBackups } from 'stand-ins/backend/world/fights';
import { sampleFight } from 'stand-ins/collector/sample-fight';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { openAccountHistory } from '@/main/fights/history/account-history';
import type { Aion2CombatHistory } from '@/main/fights/history/aion2-combat-history';
import { registerHistoryChannels } from '@/main/fights/history/aion2-history-channels';
import { buildSettings } from '@/shared/build-settings';
import type { RequestChannel } from '@/shared/channels';
import { combatOutline } from '@/shared/fights/aion2-combat-detail';
import type { StoredCombat } from '@/shared/fights/aion2-combat-summary';
import { SIGNED_OUT } from '@/shared/sign-in';
import { sessionOf, testAccount } from '../../../../tests/support/account';
import { testChannels } from '../../../../tests/support/channel-tester';
import { registerBackupChannels } from './aion2-backup-channels';

const folder = mkdtempSync(join(tmpdir(), 'backups-'));
const pages = testChannels();
const log = vi.fn();
const token = vi.fn(async () => local.world.tokenFor('mira'));
const account = testAccount({ token });
let local: World;
let history: Aion2CombatHistory;
let keys: string[];
let fights: ReturnType<typeof openAccountHistory>;

const ask = (channel: RequestChannel, ...args: unknown[]) =>
  pages.request('main', channel, ...args);

beforeAll(async () => {
  fights = openAccountHistory(account, {
    directory: folder,
    appVersion: '1.2.3',
    supportContext: () => null,
    keeps: () => true,
    mayUpload: () => false,
    fightKept() {},
    catalog: () => null,
    log,
  });
  registerHistoryChannels(pages, account, fights);
  registerBackupChannels(pages, { account, history: fights, log });
  local = await startWorld();
  buildSettings.backendUrl = local.url;
  await expect(ask('aion2:combat-clear')).rejects.toThrow('Sign in to Brevane');
  account.updateSession(sessionOf('mira'));
  history = fights.requireHistoryWindow();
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
  account.updateSession(sessionOf('tamsin'));
  await expect(late).rejects.toThrow('Your Brevane session changed.');
  account.updateSession(sessionOf('mira'));
  history = fights.requireHistoryWindow();
});

test('a list has a fight without its detail, which comes with the fight itself', async () => {
  const { combats } = (await ask('aion2:combat-history')) as { combats: StoredCombat[] };
  const [stored] = await history.combats();
  const { detail, ...figures } = stored!.snapshot;
  expect(combats[0]!.snapshot).toEqual({ ...figures, inspection: combatOutline(detail!) });
  expect(await ask('aion2:combat', keys[0])).toEqual(stored);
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

  // The automatic upload lists it in the moment in which a backup by hand ends.
  const note = history.recordPublication.bind(history);
  vi.spyOn(history, 'recordPublication').mockImplementationOnce(async (...backup) => {
    await note(key!, { uploadId, published: true });
    await note(...backup);
  });
  await ask('aion2:combat-backup', key);
  expect(await publication(key!)).toEqual({ uploadId, published: true });
});

test('a fight that is gone, or never was, has a sentence', async () => {
  await expect(ask('aion2:combat-backup', 'x')).rejects.toThrow('Invalid combat key');
  await expect(ask('aion2:combat-publish', 'f'.repeat(64))).rejects.toThrow(
    'This fight is no longer on this PC.',
  );
  const left = ask('aion2:combat-backup', keys[0]);
  account.updateSession(SIGNED_OUT);
  await expect(left).rejects.toThrow('Your Brevane session changed.');
});
