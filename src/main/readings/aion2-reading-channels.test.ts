import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { startWorld, type World } from 'stand-ins/backend/start-world';
import { bossSightings } from 'stand-ins/backend/world/field-bosses';
import { AION_PLAYERS } from 'stand-ins/backend/world/players';
import { pvpShares } from 'stand-ins/backend/world/pvp';
import { entryReadings, OWN_IDENTITY } from 'stand-ins/collector/sample-readings';
import {
  afterAll,
  afterEach,
  beforeAll,
  beforeEach,
  expect,
  onTestFinished,
  test,
  vi,
} from 'vitest';
import { createOwnReadings } from '@/main/capture/own-readings';
import { buildSettings } from '@/shared/build-settings';
import type { CollectorMessage } from '@/shared/capture/aion2-collector-protocol';
import type { PvpStatus } from '@/shared/readings/aion2-pvp-status';
import type { FarmingSession } from '@/shared/readings/farming';
import { SIGNED_OUT } from '@/shared/sign-in';
import { sessionOf, testAccount } from '../../../tests/support/account';
import { testChannels } from '../../../tests/support/channel-tester';
import { registerReadingChannels } from './aion2-reading-channels';
import { followReadings, type ReadingWindows } from './aion2-reading-followers';

let local: World;
let folder: string;
beforeAll(async () => {
  local = await startWorld();
  buildSettings.backendUrl = local.url;
});
afterAll(() => local.stop());
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'readings-'));
  // Work for an account that has signed out is told there.
  vi.spyOn(console, 'warn').mockImplementation(() => {});
});
afterEach(() => {
  signOut();
  rmSync(folder, { recursive: true });
});

let account: ReturnType<typeof testAccount>;
const signIn = (userId = 'mira') => account.updateSession(sessionOf(userId));
const signOut = () => account.updateSession(SIGNED_OUT);

function open({ captureSupported = true, replaying = false } = {}) {
  const own = createOwnReadings({
    onIdentity: (identity) => readings.characterSeen(identity),
    onResources() {},
  });
  const windows = {
    publishOwnTimers: vi.fn<ReadingWindows['publishOwnTimers']>(),
    publishHiddenCube: vi.fn<ReadingWindows['publishHiddenCube']>(),
    publishPvp: vi.fn<ReadingWindows['publishPvp']>(),
    publishFieldBossMap: vi.fn<ReadingWindows['publishFieldBossMap']>(),
  };
  const log = vi.fn();
  const collector = own.operations;
  const token = vi.fn(async () => local.world.tokenFor('mira'));
  account = testAccount({ token });
  const readings = followReadings({
    account,
    directory: folder,
    playSession: () => 'this one',
    collector,
    captureSupported,
    replaying,
    meterWanted: () => true,
    sharesFieldBosses: () => true,
    windows,
    log,
  });
  const channels = testChannels();
  registerReadingChannels(channels, { account, collector, readings, captureSupported });

  const take = (record: Omit<CollectorMessage, 'protocol'>) =>
    own.take({ ...record, protocol: 1 } as CollectorMessage);
  function enterWorld() {
    for (const record of entryReadings(Date.now())) take(record);
  }
  function goTo(mapId: number) {
    const readAt = Date.now();
    const artifacts = { artifacts: [], occupations: [], artifactsReadAt: null };
    take({ kind: 'pvp-context', context: { mapId, mapReadAt: readAt, readAt, ...artifacts } });
  }
  return { take, windows, log, token, readings, ...channels, enterWorld, goTo };
}

test.each([
  ['stage', 'aion2:own-pets', 'Sign in to use pet hunting.'],
  ['main', 'aion2:pet-map', 'Sign in to use pet hunting.'],
  ['buffs', 'aion2:own-timers', 'Sign in to use buffs and cooldowns.'],
  ['farming', 'aion2:farming', 'Sign in to use the farming tracker.'],
  ['meter', 'aion2:pvp', 'Sign in to Brevane to use your damage HUD.'],
] as const)('signed out, %s asks in vain for %s', async (window, channel, refusal) => {
  await expect(open().request(window, channel)).rejects.toThrow(refusal);
});

test('the windows read what the collector has seen', async () => {
  const { request, enterWorld, windows } = open();
  enterWorld();
  expect(await request('stage', 'aion2:field-boss-map')).toBeNull();
  expect(await request('stage', 'aion2:own-daevanion')).toMatchObject({ complete: true });
  expect(windows.publishHiddenCube).not.toHaveBeenCalled();

  signIn();
  enterWorld();
  expect(await request('main', 'aion2:own-pets')).toMatchObject({ complete: true });
  expect(await request('stage', 'aion2:nearby-monsters')).toHaveLength(12);
  const map = await request('stage', 'aion2:field-boss-map');
  expect(map).toMatchObject({ serverId: 1301 });
  expect(windows.publishFieldBossMap).toHaveBeenLastCalledWith(map);
  expect(await request('main', 'aion2:field-boss-map')).toBeNull();
  signOut();
  expect(windows.publishFieldBossMap).toHaveBeenLastCalledWith(null);
});

test('without capture the windows get their empty answers', async () => {
  const { request, enterWorld, windows } = open({ captureSupported: false });
  signIn();
  enterWorld();
  expect(await request('stage', 'aion2:own-pets')).toBeNull();
  expect(await request('stage', 'aion2:nearby-monsters')).toEqual([]);
  expect(await request('stage', 'aion2:own-daevanion')).toBeNull();
  expect(windows.publishHiddenCube).not.toHaveBeenCalled();
});

test('the backend hears of field bosses and verifies the character', async () => {
  const { log, enterWorld } = open();
  signIn();
  enterWorld();
  await vi.waitFor(() => {
    expect(log).toHaveBeenCalledWith('field-boss-map-report', {
      serverId: 1301,
      bosses: 6,
      // The backend may have heard the same from the test before.
      accepted: expect.any(Number),
    });
    expect(log).toHaveBeenCalledWith('armory-attestation', { verified: true });
  });
  expect(local.world.table(bossSightings).where({ serverId: 1301 }).length).toBeGreaterThan(5);
});

test('an account vouches for no character that only another one has played', async () => {
  const { log, take } = open();
  const verified = () =>
    log.mock.calls.flatMap(([event, fields]) =>
      event === 'armory-attestation' ? [fields.verified] : [],
    );
  const play = (name: string) =>
    take({ kind: 'own-identity', identity: { ...OWN_IDENTITY, name }, source: 'entry' });
  signIn('mira');
  play('Miravel');
  await vi.waitFor(() => expect(verified()).toEqual([true]));
  signIn('tamsin');
  play('Nobody');
  await vi.waitFor(() => expect(verified()).toEqual([true, false]));
});

test('what a replay shows of a character stays off the real backend', async () => {
  buildSettings.backendUrl = 'https://backend.invalid';
  onTestFinished(() => {
    buildSettings.backendUrl = local.url;
  });
  const { token, enterWorld, request } = open({ replaying: true });
  signIn();
  enterWorld();
  expect(await request('main', 'aion2:own-pets')).toMatchObject({ complete: true });
  expect(token).not.toHaveBeenCalled();
});

test('a farming session is steered from its window', async () => {
  const { take, request, enterWorld } = open();
  signIn();
  enterWorld();
  const session = (await request('farming', 'aion2:farming-command', 'start')) as FarmingSession;
  expect(session.character?.name).toBe(AION_PLAYERS[0]);
  take({ kind: 'own-loot', gains: [{ itemId: 7, amount: 2, gainedAt: session.startedAt }] });
  expect(await request('farming', 'aion2:farming-command', 'end')).toBeNull();
  expect(await request('farming', 'aion2:farming-history')).toHaveLength(1);
  expect(await request('farming', 'aion2:farming-forget', session.startedAt)).toEqual([]);
  await expect(request('farming', 'aion2:farming-command', 'stop')).rejects.toThrow(
    'Unknown farming command.',
  );
});

test('a PvP session is followed, stopped, shared and withdrawn', async () => {
  const { request, enterWorld, goTo, windows } = open();
  signIn();
  enterWorld();
  goTo(62);
  const pushed = windows.publishPvp.mock.lastCall?.[0];
  expect(pushed?.current?.mapId).toBe(62);
  const status = (await request('meter', 'aion2:pvp-command', 'finish')) as PvpStatus;
  const [session] = status.history;
  expect([status.current, session?.endReason]).toEqual([null, 'stopped']);

  const shares = () => local.world.table(pvpShares).where({ accountId: 'mira' });
  const before = shares().length;
  const share = (await request('fights', 'aion2:pvp-share', session?.id, 'aion0')) as {
    id: string;
  };
  expect(shares()).toHaveLength(before + 1);
  await request('fights', 'aion2:pvp-revoke', share.id);
  expect(shares()).toHaveLength(before);
  await expect(request('fights', 'aion2:pvp-share', 'gone', 'aion0')).rejects.toThrow(
    'This session is no longer in local history.',
  );
});

test('an open PvP session stays with the account that played it', async () => {
  const { request, enterWorld, goTo } = open();
  signIn();
  enterWorld();
  goTo(62);
  signIn('other');
  const history = async () => ((await request('meter', 'aion2:pvp')) as PvpStatus).history;
  expect(await history()).toEqual([]);
  signIn();
  expect(await history()).toMatchObject([{ endReason: 'capture-ended', partial: true }]);
});

test('a share that outlasts the session fails', async () => {
  const { request, enterWorld, goTo } = open();
  signIn();
  enterWorld();
  goTo(62);
  const { history } = (await request('meter', 'aion2:pvp-command', 'finish')) as PvpStatus;
  const sharing = request('fights', 'aion2:pvp-share', history[0]?.id, 'aion0');
  signOut();
  await expect(sharing).rejects.toThrow('Sign in again before sharing a session.');
});
