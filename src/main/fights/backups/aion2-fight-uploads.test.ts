import { startWorld, type World } from 'stand-ins/backend/start-world';
import { preferences } from 'stand-ins/backend/world/accounts';
import { sampleCatalog } from 'stand-ins/backend/world/combat-catalog';
import { fightBackups } from 'stand-ins/backend/world/fights';
import { sampleFight } from 'stand-ins/collector/sample-fight';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { FightPublication, StoredCombat } from '@/shared/fights/aion2-combat-summary';
import {
  type AutoUploadAccess,
  batches,
  type FightAutoUpload,
  fightAutoUpload,
  fightDungeon,
  publishableFight,
  withoutCoveredOwnFights,
} from './aion2-fight-uploads';

const MINUTE = 60_000;
const catalog = sampleCatalog('');
const sample = sampleFight({ durationMs: 40_000 });
const START = sample.own().firstHitAt!;

let local: World;
let uploads: FightAutoUpload;
const saved: StoredCombat[] = [];
const publications: Record<string, FightPublication> = {};
const log = vi.fn();
const request = vi.fn<typeof fetch>();

const history = {
  combat: async (key: string) => saved.find(({ sourceKey }) => sourceKey === key) ?? null,
  publications: async () => ({ ...publications }),
  async recordPublication(sourceKey: string, publication: FightPublication) {
    publications[sourceKey] = publication;
  },
};

function access(change: Partial<AutoUploadAccess> = {}): AutoUploadAccess {
  const token = async () => local.world.tokenFor('mira');
  const services = { url: local.url, token, current: () => true, request };
  return { ...services, catalog: () => catalog, log, ...change };
}

beforeEach(async () => {
  local = await startWorld();
  vi.clearAllMocks();
  request.mockImplementation(fetch);
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  saved.length = 0;
  for (const key of Object.keys(publications)) delete publications[key];
  uploads = fightAutoUpload(history, access());
});
afterEach(async () => {
  vi.useRealTimers();
  uploads.dispose();
  // What is under way must not end in the next test.
  await uploads.flush();
  await local.stop();
});

/** A fight that the history keeps, some minutes after the first; the boss decides the dungeon. */
function keep(scope: 'own' | 'party', minutes: number, boss?: number): StoredCombat {
  const reading = scope === 'own' ? sample.own() : sample.party();
  const firstHitAt = START + minutes * MINUTE;
  const detail = structuredClone(reading.detail!);
  if (boss) detail.targets[0]!.templateCode = boss;
  const fight = {
    version: 1,
    scope,
    sourceKey: String(saved.length + 1).padStart(64, '0'),
    adapterVersion: '1.2.3',
    snapshot: { ...reading, detail, firstHitAt, lastHitAt: firstHitAt + reading.elapsedMs },
  } as StoredCombat;
  saved.push(fight);
  uploads.enqueue(fight);
  return fight;
}

const sentFights = () =>
  request.mock.calls
    .filter(([, init]) => String(init?.body).includes('uploadFights'))
    .map(([, init]) => String(init?.body).match(/"sourceKey":"0*(\d+)"/g)!.length);

test('the fights of a run go together, five minutes after the last', async () => {
  for (const minutes of [0, 5, 10]) {
    keep('party', minutes);
    await vi.advanceTimersByTimeAsync(4 * MINUTE);
  }
  expect(request).not.toHaveBeenCalled();
  expect(uploads.pending()).toBe(true);
  await vi.advanceTimersByTimeAsync(MINUTE);
  expect(uploads.pending()).toBe(true);
  await uploads.flush();
  expect(uploads.pending()).toBe(false);
  expect(sentFights()).toEqual([3]);
  expect(log).toHaveBeenCalledWith('fight-auto-upload', { fights: 3, published: 3, refused: 0 });
  const [publication] = Object.values(publications);
  expect(publication?.published).toBe(true);
  expect(local.world.table(fightBackups).get(publication!.uploadId)?.listing).not.toBeNull();
});

test('a boss of another dungeon sends the run before it', async () => {
  const first = keep('party', 0);
  const other = keep('party', 5, 2300104);
  expect([fightDungeon(first), fightDungeon(other)]).toEqual([600082, 600001]);
  await vi.waitFor(() => expect(sentFights()).toEqual([1]));
  expect(uploads.pending()).toBe(true);
});

test('an account that does not want it uploads nothing', async () => {
  local.world.table(preferences).update('mira', { publishBossFights: false });
  keep('party', 0);
  await uploads.flush();
  expect(log.mock.calls).toEqual([['fight-auto-upload-off', { fights: 1 }]]);
  expect(publications).toEqual({});
});

test('a second attempt sends neither what arrived nor what that covers', async () => {
  for (let i = 0; i < 5; i++) keep('party', i * 2);
  keep('own', 0);
  keep('party', 12);
  let uploadsSeen = 0;
  request.mockImplementation(async (address, init) => {
    const second = String(init?.body).includes('uploadFights') && ++uploadsSeen === 2;
    if (second) keep('party', 14);
    return second ? new Response('', { status: 503 }) : fetch(address, init);
  });
  await uploads.flush();
  expect(log.mock.lastCall).toMatchObject(['fight-auto-upload-failed', { fights: 7, attempt: 1 }]);
  await vi.advanceTimersByTimeAsync(MINUTE);
  await uploads.flush();
  expect(sentFights()).toEqual([5, 1, 2]);
  expect(Object.keys(publications)).toHaveLength(7);
});

test('after three more attempts the fights stay at home', async () => {
  request.mockRejectedValue(new TypeError('fetch failed'));
  keep('party', 0);
  await uploads.flush();
  for (const delay of [1, 5, 15]) {
    await vi.advanceTimersByTimeAsync(delay * MINUTE - 1);
    expect(uploads.pending()).toBe(true);
    await vi.advanceTimersByTimeAsync(1);
  }
  expect(uploads.pending()).toBe(false);
  expect(log.mock.calls.map(([, { attempt }]) => attempt)).toEqual([1, 2, 3, 4]);
  keep('party', 9);
  await uploads.flush();
  expect(log.mock.lastCall?.[1]).toMatchObject({ attempt: 1 });
});

test('fights wait while the account can not be reached', async () => {
  const tokens = [null, local.world.tokenFor('mira')];
  uploads = fightAutoUpload(history, access({ token: async () => tokens.shift() ?? null }));
  keep('party', 0);
  await uploads.flush();
  expect(log.mock.lastCall).toMatchObject(['fight-auto-upload-failed', { attempt: 1 }]);
  await vi.advanceTimersByTimeAsync(MINUTE);
  await uploads.flush();
  expect(sentFights()).toEqual([1]);
});

test('a refused detail is left out in a second call', async () => {
  const fight = keep('party', 0);
  fight.snapshot.detail!.truncated = [];
  const refuse = { sourceKey: fight.sourceKey, backup: null, published: null };
  let refused = false;
  request.mockImplementation(async (address, init) => {
    if (refused || !String(init?.body).includes('uploadFights')) return fetch(address, init);
    refused = true;
    const value = { fights: [{ ...refuse, refusal: 'invalidCombatDetail' }] };
    return Response.json({ status: 'success', value });
  });
  await uploads.flush();
  expect(log).toHaveBeenCalledWith('fight-auto-upload', { fights: 1, published: 0, refused: 0 });
  const { uploadId, published } = publications[fight.sourceKey]!;
  expect(published).toBe(false);
  expect(local.world.table(fightBackups).get(uploadId)?.fight.snapshot.detail).toBeUndefined();
});

test('nothing goes out for an account that left', async () => {
  keep('party', 0);
  uploads.dispose();
  expect(uploads.pending()).toBe(false);
  await uploads.flush();
  let signedIn = true;
  uploads = fightAutoUpload(history, access({ current: () => signedIn }));
  keep('party', 5);
  signedIn = false;
  await uploads.flush();
  expect(request).not.toHaveBeenCalled();
  expect(log).not.toHaveBeenCalled();
});

test.each([
  ['a complete boss fight', {}, true],
  ['a short one', { elapsedMs: 29_999 }, false],
  ['a partial one', { quality: 'incomplete' }, false],
  ['one on an unknown server', { ownServerId: null }, false],
  ['one without an own character', { ownKey: null }, false],
  ['one without a detail', { detail: undefined }, false],
])('%s: %s', (_what, change, publishable) => {
  const fight = keep('party', 0);
  const changed = { ...fight, snapshot: { ...fight.snapshot, ...change } } as StoredCombat;
  expect(publishableFight(changed, catalog)).toBe(publishable);
});

test('own fights of unknown times and other times are no part of a party fight', () => {
  const party = keep('party', 0);
  const covered = keep('own', -0.1);
  const later = keep('own', 5);
  const timeless = { ...covered, snapshot: { ...covered.snapshot, firstHitAt: null } };
  const fights = [covered, party, later, timeless as StoredCombat];
  expect(withoutCoveredOwnFights(fights)).toEqual([party, later, timeless]);
});

test('a batch holds five fights and four million characters', () => {
  const sized = (length: number) => ({ sourceKey: 'x'.repeat(length - 16) }) as StoredCombat;
  const lengths = [3e6, 1e6, 1, 5e6, 20, 20, 20, 20, 20, 20];
  const cut = batches(lengths.map((length) => sized(Math.max(length, 20))));
  expect(cut.map((batch) => batch.length)).toEqual([2, 1, 1, 5, 1]);
});
