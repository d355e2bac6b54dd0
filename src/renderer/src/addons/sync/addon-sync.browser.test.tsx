import { makeFunctionReference } from 'convex/server';
import { ConvexError } from 'convex/values';
import { craftingRequests } from 'stand-ins/backend/world/crafting';
import { gameGuilds } from 'stand-ins/backend/world/game-guilds';
import { taxPayments } from 'stand-ins/backend/world/guild-tax';
import { ranks } from 'stand-ins/backend/world/guilds';
import { listings } from 'stand-ins/backend/world/market';
import { raidReservations } from 'stand-ins/backend/world/raid-reservations';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { renderHook } from 'vitest-browser-react';
import type { VantorBridge } from '@/bridge/api';
import type { AddonIntent } from '@/shared/addon/addon-intents';
import type { RaidLogUpload, UploadState } from '@/shared/addon/raid-logs';
import { openPageBackend } from '../../../../../tests/support/page-backend';
import {
  inGameCharacterName,
  SNAPSHOT_POLL_MS,
  useSavedGameSnapshot,
} from '../../player/addon/use-saved-game-snapshot';
import { claimedRequests } from './claimed-requests';
import { lastPublish, recordPublish } from './roster-publish-log';
import { uploadAndMark, useUploadLoop } from './upload-loop';
import { useAddonGuildData } from './use-addon-guild-data';
import { useAddonReservations } from './use-addon-reservations';
import { useGuildTaxUploader } from './use-guild-tax-uploader';
import { useLocationUpload } from './use-location-upload';
import { useRaidLogUploader } from './use-raid-log-uploader';
import { useRosterPublish } from './use-roster-publish';

const bridge = {
  writeAddonGuildData: vi.fn(async (_payload: unknown, _account: string) => ({
    ok: true,
    error: null,
  })),
  claimAddonIntents: vi.fn(async (): Promise<AddonIntent[]> => []),
  recordAddonIntentResults: vi.fn(async (_results: unknown, _account: string) => {}),
  writeAddonReservations: vi.fn(async ({ raids }: { raids: unknown[] }) => ({ ok: true, raids })),
  getRaidLogUploads: vi.fn(async () => ({ segments: [] as RaidLogUpload[] })),
  markRaidLogUpload: vi.fn(async (_id: string, _end: number, _state: UploadState) => ({
    ok: true,
  })),
  getGuildTaxUploads: vi.fn<() => Promise<object>>(),
  markGuildTaxUpload: vi.fn(async (_id: string, _outcome: object) => ({ ok: true })),
  getSavedSnapshot: vi.fn(),
  onTick: vi.fn((_tick: () => void) => () => {}),
  recordFeatureUse: vi.fn(),
};
window.bvVantor = bridge as unknown as VantorBridge;

const scope = {
  accountId: 'mira',
  guildId: 'longway',
  characterId: 'wow0',
  characterName: 'Mirawen',
};
const synced = { ...scope, enabled: true, hasLinkedCharacter: true, syncRevision: '1' };

function show<Props, Result>(hook: (props: Props) => Result, initialProps: Props) {
  const backend = openPageBackend();
  const wrapper = ({ children }: { children: React.ReactNode }) => backend.around(children);
  return {
    backend,
    view: renderHook<Props, Result>((props) => hook(props ?? initialProps), { wrapper }),
  };
}

const craft = (id: string, itemName = 'Runecloth Bag'): AddonIntent => ({
  id,
  at: 1,
  kind: 'craftingRequest',
  itemName,
  itemId: null,
  quantity: 1,
  profession: null,
  notes: null,
});
const interest = (id: string, listingId: string): AddonIntent => ({
  id,
  at: 1,
  kind: 'marketInterest',
  listingId,
  interested: true,
});

beforeEach(() => {
  vi.clearAllMocks();
  localStorage.clear();
});

test('carries out every request, tells how each ended and what has changed', async () => {
  const intents = [craft('r1', 'First'), interest('r2', 'gone'), craft('r3', 'Third')];
  bridge.claimAddonIntents.mockResolvedValueOnce(intents);
  const { backend } = show(useAddonGuildData, synced);
  await vi.waitFor(() => expect(bridge.recordAddonIntentResults).toHaveBeenCalled());
  expect(bridge.recordAddonIntentResults.mock.lastCall).toEqual([
    [
      { id: 'r1', ok: true, message: 'Request posted.' },
      { id: 'r2', ok: false, message: 'This offer is gone.' },
      { id: 'r3', ok: true, message: 'Request posted.' },
    ],
    'mira',
  ]);
  await vi.waitFor(() =>
    expect(bridge.writeAddonGuildData.mock.lastCall?.[0]).toMatchObject({
      craftingRequests: expect.arrayContaining([expect.objectContaining({ itemName: 'Third' })]),
    }),
  );
  expect(backend.table(craftingRequests).where({ itemName: 'First' })).toHaveLength(1);
});

test('looks for requests with every tick of the app', async () => {
  show(useAddonGuildData, synced);
  await vi.waitFor(() => expect(bridge.claimAddonIntents).toHaveBeenCalledOnce());
  bridge.claimAddonIntents.mockResolvedValueOnce([craft('r1')]);
  const [tick] = bridge.onTick.mock.lastCall!;
  await vi.waitFor(() => {
    tick();
    expect(bridge.recordAddonIntentResults).toHaveBeenCalledOnce();
  });
});

test('without a connection, requests stay where they are', async () => {
  const { backend } = show(useAddonGuildData, synced);
  await vi.waitFor(() => expect(bridge.claimAddonIntents).toHaveBeenCalledOnce());
  const [tick] = bridge.onTick.mock.lastCall!;
  const reconnect = backend.disconnect();
  for (let ticks = 0; ticks < 5; ticks += 1) {
    tick();
    await new Promise((resolve) => setTimeout(resolve, 20));
  }
  expect(bridge.claimAddonIntents).toHaveBeenCalledOnce();
  reconnect();
  await vi.waitFor(() => {
    tick();
    expect(bridge.claimAddonIntents).toHaveBeenCalledTimes(2);
  });
});

test('while nobody looks at the page, a failed look at the guild holds up no request', async () => {
  const seen = vi.spyOn(document, 'visibilityState', 'get').mockReturnValue('hidden');
  onTestFinished(() => seen.mockRestore());
  const { backend } = show(useAddonGuildData, synced);
  await vi.waitFor(() => expect(bridge.writeAddonGuildData).toHaveBeenCalledOnce());
  backend.fail('gameAddon/guildData:guildRoster');
  const [tick] = bridge.onTick.mock.lastCall!;
  for (const id of ['r1', 'r2']) {
    bridge.claimAddonIntents.mockResolvedValueOnce([craft(id)]);
    await vi.waitFor(() => {
      tick();
      expect(bridge.recordAddonIntentResults.mock.lastCall?.[0]).toMatchObject([{ id }]);
    });
  }
});

test('while nobody looks at the page, it hears all the same who is played now', async () => {
  const seen = vi.spyOn(document, 'visibilityState', 'get').mockReturnValue('hidden');
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] });
  onTestFinished(() => {
    seen.mockRestore();
    vi.useRealTimers();
  });
  const play = (name: string) =>
    bridge.getSavedSnapshot.mockResolvedValue({ found: true, db: { character: { name } } });
  play('Mirawen');
  const { result } = await show(useSavedGameSnapshot, true).view;
  const played = () => inGameCharacterName(result.current.snapshot);
  await vi.waitFor(() => expect(played()).toBe('Mirawen'));
  play('Grumbold');
  vi.advanceTimersByTime(SNAPSHOT_POLL_MS);
  await vi.waitFor(() => expect(played()).toBe('Grumbold'));
});

test('requests that an account can no longer make, or that get no answer, are made later', async () => {
  const intents = [craft('r1', 'First'), craft('r2', 'Second'), interest('r3', 'gone')];
  bridge.claimAddonIntents.mockResolvedValueOnce(intents);
  const { backend } = show(useAddonGuildData, synced);
  const create = 'craftingRequests:createRequest';
  const refusal = new ConvexError({ code: 'UNAUTHORIZED', message: 'Sign in first.' });
  const returned = backend.fail(create, refusal);
  const lost = new Error('Connection lost while action was in flight');
  const answered = backend.fail('guildMarket/listings:setInterest', lost);
  const ticksUntil = (check: () => void) =>
    vi.waitFor(() => {
      bridge.onTick.mock.lastCall![0]();
      check();
    });
  await vi.waitFor(() => expect(backend.sent).toHaveLength(1));
  returned();
  await ticksUntil(() => expect(backend.sent.length).toBeGreaterThan(3));
  answered();
  await ticksUntil(() => expect(bridge.recordAddonIntentResults).toHaveBeenCalledOnce());
  expect(bridge.recordAddonIntentResults.mock.lastCall?.[0]).toMatchObject([
    { id: 'r1', ok: true },
    { id: 'r2', ok: true },
    { id: 'r3', message: 'This offer is gone.' },
  ]);
});

test('a page finishes what another one left, without doing anything twice', async () => {
  const done = { id: 'r1', ok: true, message: 'Request posted.' };
  const left = { scope, results: [done], intents: [craft('r1'), craft('r2'), craft('r3', 'New')] };
  claimedRequests('mira').write({ ...left, begun: 'r2', claimedAt: Date.now() });
  const first = show(useAddonGuildData, synced);
  await vi.waitFor(() => expect(bridge.recordAddonIntentResults).toHaveBeenCalled());
  // Whether the second was applied is unknown, and a second one like it can't be taken back.
  expect(bridge.recordAddonIntentResults.mock.lastCall?.[0]).toEqual([done, { ...done, id: 'r3' }]);
  expect(first.backend.sent.map(({ args }) => args.itemName)).toEqual(['New']);
  expect(claimedRequests('mira').read()).toBeNull();
  await (await first.view).unmount();

  const offer = first.backend.table(listings).all().at(-1)!;
  claimedRequests('mira').write({
    scope,
    intents: [interest('r4', offer.id)],
    begun: 'r4',
    results: [],
    claimedAt: Date.now(),
  });
  // The player follows another character by now.
  const second = show(useAddonGuildData, {
    ...synced,
    characterId: 'wow1',
    characterName: 'Other',
  });
  await vi.waitFor(() => expect(bridge.recordAddonIntentResults).toHaveBeenCalledTimes(2));
  expect(second.backend.table(listings).get(offer.id)?.interested).toContain('wow0');
});

test('what an earlier page left for over five minutes is left alone', async () => {
  const done = { id: 'r1', ok: true, message: 'Request posted.' };
  claimedRequests('mira').write({
    scope,
    intents: [craft('r1'), craft('r2')],
    begun: null,
    results: [done],
    claimedAt: Date.now() - 300_000,
  });
  const { backend } = show(useAddonGuildData, synced);
  await vi.waitFor(() => expect(bridge.recordAddonIntentResults).toHaveBeenCalled());
  expect(bridge.recordAddonIntentResults.mock.lastCall?.[0]).toEqual([done]);
  expect(backend.sent).toEqual([]);
});

test('the game forgets the guild of who has none, but not while that is unknown', async () => {
  const nobody = { ...synced, enabled: false, guildId: null, characterId: null };
  const { view } = show(useAddonGuildData, {
    ...nobody,
    hasLinkedCharacter: null as boolean | null,
  });
  const { rerender } = await view;
  expect(bridge.writeAddonGuildData).not.toHaveBeenCalled();
  await rerender({ ...nobody, hasLinkedCharacter: false });
  expect(bridge.writeAddonGuildData.mock.calls).toEqual([[null, 'mira']]);
});

test('final reserves follow every revision into the game', async () => {
  const { backend, view } = show(useAddonReservations, { ...synced, installedVersion: '1' });
  const { result } = await view;
  await vi.waitFor(() => expect(result.current.status).toBe('staged'));
  const raids = () => bridge.writeAddonReservations.mock.lastCall![0].raids;
  expect(raids()).toContainEqual(expect.objectContaining({ revision: 3 }));
  const { id } = backend.table(raidReservations).find({ managed: true })!;
  backend.table(raidReservations).update(id, { revision: 4 });
  await vi.waitFor(() => expect(raids()).toContainEqual(expect.objectContaining({ revision: 4 })));

  const recover = backend.fail('raidReservations/sessions:activitySession', new Error('Broken.'));
  await vi.waitFor(() => expect(result.current).toEqual({ status: 'failed', message: 'Broken.' }));
  recover();
  await vi.waitFor(() => expect(result.current.status).toBe('staged'));
});

test('a raid that the viewer may not export is left out', async () => {
  const hook = { ...synced, installedVersion: '1' };
  const { backend, view } = show(useAddonReservations, hook);
  const refusal = new ConvexError({ code: 'FORBIDDEN', message: 'No.' });
  backend.fail('raidReservations/sessions:exportSnapshot', refusal);
  const { result } = await view;
  await vi.waitFor(() => expect(result.current).toEqual({ status: 'staged', raids: [] }));
});

test('what one guild refuses is offered to the next', async () => {
  const log = { recorderName: 'Mirawen', guildName: 'Ashen Lanterns', members: [] };
  const upload = {
    segmentId: 's',
    startedAt: 1,
    endedAt: 2,
    log,
  } as unknown as RaidLogUpload['upload'];
  let state: UploadState = { status: 'pending' };
  bridge.getRaidLogUploads.mockImplementation(async () => ({ segments: [{ upload, state }] }));
  bridge.markRaidLogUpload.mockImplementation(async (_id, _end, next) => {
    state = next;
    return { ok: true };
  });
  const { view } = show(
    ([guildId, characterId]: string[]) => useRaidLogUploader(guildId!, characterId!, true),
    ['longway', 'wow0'],
  );
  const { result, rerender } = await view;
  const message = 'This raid was played with Ashen Lanterns.';
  await vi.waitFor(() =>
    expect(result.current).toEqual({ pendingCount: 0, rejected: [{ segmentId: 's', message }] }),
  );
  await rerender(['lanterns', 'aion0']);
  await vi.waitFor(() => expect(state.status).toBe('uploaded'));
  state = { status: 'rejected', message: 'Broken.', guildId: null };
  await rerender(['longway', 'wow0']);
  await vi.waitFor(() => expect(result.current.rejected[0]?.message).toBe('Broken.'));
  expect(bridge.markRaidLogUpload).toHaveBeenCalledTimes(2);
});

test('tax payments go to the guild they were made for, each once', async () => {
  const payment = (seq: number) => ({
    clientId: 'addon',
    seq,
    sender: 'Mirawen',
    copper: 100,
    kind: 'player',
    takenAt: 1,
    sentAt: 1,
  });
  const batch = (capturedGuildId: string, records: object[]) => ({
    clientId: 'addon',
    bankCharacterName: 'Barleycorn',
    capturedGuildId,
    inGameGuildName: 'The Long Way Home',
    records,
    bankLogs: [],
    rejected: null,
  });
  const refused = { ...batch('longway', [payment(3)]), rejected: { at: 1, message: 'No.' } };
  const batches = [
    batch('lanterns', [payment(9)]),
    refused,
    batch('longway', [payment(1), payment(2)]),
  ];
  bridge.getGuildTaxUploads
    .mockResolvedValueOnce({ batches, held: 3 })
    .mockResolvedValue({ batches: [], held: 3 });
  const { backend, view } = show(
    (enabled: boolean) => useGuildTaxUploader('longway', enabled),
    true,
  );
  const { result } = await view;
  await vi.waitFor(() => expect(bridge.markGuildTaxUpload).toHaveBeenCalled());
  expect(bridge.markGuildTaxUpload.mock.calls).toEqual([
    ['addon', { status: 'uploaded', capturedGuildId: 'longway', seqs: [1, 2], bankLogReadAts: [] }],
  ]);
  await vi.waitFor(() =>
    expect(result.current).toEqual({ pendingCount: 0, rejected: [], held: 3 }),
  );
  const { path, args } = backend.sent[0]!;
  const again = backend.client.mutation(makeFunctionReference<'mutation'>(path), args);
  expect(await again).toEqual({ skipped: 2 });
  expect(backend.table(taxPayments).all()).toHaveLength(2);
});

test('failed uploads wait longer each time, and keep nothing else from going', async () => {
  const send = async (item: string) => {
    if (item === 'b') throw new ConvexError({ code: 'RATE_LIMITED' });
  };
  const mark = async () => ({ ok: true });
  const upload = vi.fn((item: string) =>
    uploadAndMark({ send: () => send(item), refused: '', mark }),
  );
  const readAgain = vi.fn(async () => {});
  const loop = { guildId: 'g', keyOf: (item: string) => item, upload, readAgain };
  const { view } = show((pending: string[]) => useUploadLoop({ ...loop, pending }), [] as string[]);
  const { rerender } = await view;
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  try {
    await rerender(['a', 'b', 'c']);
    await vi.advanceTimersByTimeAsync(0);
    expect(upload.mock.calls.map(([item]) => item)).toEqual(['a', 'b', 'c']);
    for (const [wait, runs] of [
      [14_999, 1],
      [1, 2],
      [29_999, 2],
      [1, 3],
    ] as const) {
      await vi.advanceTimersByTimeAsync(wait);
      await vi.waitFor(() => expect(readAgain).toHaveBeenCalledTimes(runs));
    }
  } finally {
    vi.useRealTimers();
  }
});

test('what went on while it was sent is sent again', async () => {
  let sent = () => {};
  const upload = vi.fn((_item: string) => new Promise<void>((resolve) => (sent = resolve)));
  const loop = { guildId: 'g', keyOf: (item: string) => item, upload, readAgain: async () => {} };
  const { view } = show((pending: string[]) => useUploadLoop({ ...loop, pending }), ['raid:1']);
  const { rerender } = await view;
  await rerender(['raid:2']);
  sent();
  await vi.waitFor(() => expect(upload.mock.lastCall).toEqual(['raid:2', 'g']));
  await rerender([]);
  sent();
});

test('a saved roster is published once, and one that failed only when asked to', async () => {
  const member = { name: 'Mirawen', level: 60, classFile: 'MAGE', online: true };
  const guild = { name: 'The Long Way Home', updatedAt: 1 };
  const save = (members: object[]) =>
    bridge.getSavedSnapshot.mockResolvedValue({
      found: true,
      updatedAt: members.length,
      db: { character: { name: 'Mirawen' }, guild: { ...guild, members } },
    });
  save([member]);
  recordPublish('The roster of another guild', 1);
  const { backend, view } = show(
    (linked: boolean | null) => useRosterPublish(true, linked, scope),
    null as boolean | null,
  );
  backend.table(gameGuilds).update('longway', { battleNetLinked: false });
  const refusal = new ConvexError({ code: 'FORBIDDEN', message: 'Required rank: Officer.' });
  const recover = backend.fail('guildRoster/snapshot:syncRosterSnapshot', refusal);
  const { result, rerender } = await view;
  await vi.waitFor(() => expect(result.current.rosterSize).toBe(1));
  expect(backend.sent).toHaveLength(0);
  await rerender(false);
  await vi.waitFor(() =>
    expect(result.current.outcome?.message).toBe('Not published. Required rank: Officer.'),
  );
  // Whoever starts the app anew isn't told the other guild's time.
  expect(lastPublish()?.at).toBeNull();
  recover();
  await rerender(null);
  await rerender(false);
  expect(backend.sent).toHaveLength(1);
  // The game has saved since anybody looked, and the older roster must not follow the newer one.
  save([member, { ...member, name: 'Grumbold' }]);
  result.current.publish();
  await vi.waitFor(() =>
    expect(result.current.outcome?.message).toMatch(/^Published at .*: 2 characters/),
  );
  await rerender(null);
  await rerender(false);
  expect(backend.sent).toHaveLength(2);
  backend.table(ranks).update('longway-officer', { permissions: ['view_guild', 'view_members'] });
  await vi.waitFor(() => expect(result.current.canPublish).toBe(false));
});

test('the roster of a client that was played long ago is not published unasked', async () => {
  recordPublish('the roster of the other client', Date.now());
  const save = (updatedAt: number, ...names: string[]) =>
    bridge.getSavedSnapshot.mockResolvedValue({
      found: true,
      updatedAt,
      db: {
        character: { name: 'Mirawen' },
        guild: { name: 'The Long Way Home', members: names.map((name) => ({ name })) },
      },
    });
  save(Date.now() - 86_400_000, 'Mirawen');
  const { backend, view } = show(
    (character: typeof scope) => useRosterPublish(true, false, character),
    scope,
  );
  backend.table(gameGuilds).update('longway', { battleNetLinked: false });
  const { result, rerender } = await view;
  await vi.waitFor(() => expect(result.current.rosterSize).toBe(1));

  save(Date.now(), 'Mirawen', 'Grumbold');
  window.dispatchEvent(new Event('visibilitychange'));
  await vi.waitFor(() => expect(result.current.outcome?.message).toMatch(/: 2 characters/));
  expect(backend.sent).toHaveLength(1);
  expect(result.current.publishedAt).not.toBeNull();
  // Nor is it told of another guild that its roster was.
  await rerender({ ...scope, guildId: 'another' });
  expect(result.current).toMatchObject({ outcome: null, publishedAt: null });
});

test('what the game saved without a connection reaches the guild once there is one', async () => {
  const guild = { name: 'The Long Way Home', members: [{ name: 'Mirawen' }] };
  const locations = [{ name: 'Grumbold', at: 1, map: 1453, x: 0.5, y: 0.5 }];
  const db = { character: { name: 'Mirawen' }, guild, locations };
  bridge.getSavedSnapshot.mockResolvedValue({ found: true, updatedAt: Date.now(), db });
  const { backend, view } = show(
    (linked: boolean | null) => {
      useLocationUpload('longway', 'wow0', linked === false);
      return useRosterPublish(true, linked, scope);
    },
    null as boolean | null,
  );
  backend.table(gameGuilds).update('longway', { battleNetLinked: false });
  const { result, rerender } = await view;
  await vi.waitFor(() => expect(result.current.rosterSize).toBe(1));
  const reconnect = backend.disconnect();
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  await rerender(false);
  // Longer than an order waits for the connection.
  await vi.advanceTimersByTimeAsync(1000);
  vi.useRealTimers();
  reconnect();
  await vi.waitFor(() => expect(result.current.outcome?.message).toMatch(/^Published auto/));
  expect(backend.sent.map(({ path }) => path.split(':')[1])).toEqual([
    'reportLocations',
    'syncRosterSnapshot',
  ]);
});
