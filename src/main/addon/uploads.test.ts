import {
  readdirSync,
  readFileSync,
  renameSync,
  symlinkSync,
  utimesSync,
  writeFileSync,
} from 'node:fs';
import { open } from 'node:fs/promises';
import { join } from 'node:path';
import { saveByHand } from 'stand-ins/addon/game';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { saveKept } from '@/main/system/kept-file';
import { gameComputer } from '../../../tests/support/game-computer';
import { openAddon } from './open-addon';

vi.mock('node:fs/promises', async (load) => {
  const fs = await load<typeof import('node:fs/promises')>();
  return { ...fs, open: vi.fn(fs.open) };
});

const GUILD = 'guild-1';
const USER = 'user-1';
const NOW = Math.floor(Date.now() / 1000);

let place: ReturnType<typeof gameComputer>;
let saves = 0;
beforeEach(() => {
  vi.spyOn(console, 'info').mockImplementation(() => {});
  place = gameComputer();
});
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
  saveKept();
  place.dispose();
});

/** The stores as a new start of the app finds them. */
function startApp() {
  saveKept();
  return openAddon(place.userData);
}

function lua(value: unknown): string {
  if (Array.isArray(value)) return `{ ${value.map(lua).join(', ')} }`;
  if (typeof value !== 'object' || value === null) return JSON.stringify(value);
  return `{ ${Object.entries(value)
    .filter(([, field]) => field !== undefined)
    .map(([key, field]) => `["${key}"] = ${lua(field)}`)
    .join(', ')} }`;
}

function save(table: object, account?: string, savedAt = Date.now() / 1000) {
  const path = saveByHand(place.client, `BrevaneDB = ${lua(table)}`, account);
  saves += 1;
  utimesSync(path, savedAt, savedAt + saves / 1000);
  return path;
}

const segment = (changes: object = {}) => ({
  character: 'Mira',
  startedAt: NOW - 100,
  endedAt: NOW,
  instanceId: 409,
  ...changes,
});

const payment = (seq: number, changes: object = {}) => ({
  seq,
  sender: `Payer ${seq}`,
  copper: 100,
  kind: 'player',
  takenAt: NOW,
  guild: 'The Guild',
  guildId: GUILD,
  ...changes,
});

const guildTax = (records: object[], changes: object = {}) => ({
  guildTax: { clientId: 'constructor', character: 'Bank', records, ...changes },
});

test('every segment of a raid goes up, again when it went on, across restarts', async () => {
  save({ raidLogs: { ['__proto__']: segment(), 'raid-2': segment({ startedAt: NOW - 200 }) } });
  let app = startApp();
  const first = await app.raidLogUploads();
  expect(first.segments.map(({ upload, state }) => [upload.segmentId, state.status])).toEqual([
    ['raid-2', 'pending'],
    ['__proto__', 'pending'],
  ]);

  const uploaded = { status: 'uploaded', at: 1 };
  const { segmentId, endedAt } = first.segments[0]?.upload ?? {};
  await Promise.all([
    app.markRaidLogUpload(segmentId, endedAt, uploaded),
    app.collectRaidLogs(),
    app.markRaidLogUpload('__proto__', endedAt, { status: 'rejected', message: 'No', guildId: 3 }),
  ]);
  expect(await app.markRaidLogUpload(segmentId, endedAt, { status: 'uploaded' })).toEqual({
    ok: false,
  });
  app = startApp();
  const rejected = { status: 'rejected', message: 'No', guildId: null };
  const left = async () => (await app.raidLogUploads()).segments.map(({ state }) => state);
  expect(await left()).toEqual([rejected]);
  // The page asks every few seconds: what is up already costs nothing then, not even reading it.
  const parse = vi.spyOn(JSON, 'parse');
  expect(await left()).toEqual([rejected]);
  expect(parse).toHaveBeenCalledOnce();

  save({ raidLogs: { 'raid-2': segment({ startedAt: NOW - 200, endedAt: NOW + 5 }) } });
  expect((await app.raidLogUploads()).segments[0]?.state).toEqual({ status: 'pending' });
  save({ raidLogs: { 'raid-2': segment({ startedAt: NOW - 200, endedAt: NOW + 1 }) } });
  expect((await app.raidLogUploads()).segments[0]?.upload.endedAt).toBe((NOW + 5) * 1000);
  const loot = [{ itemId: 1, recipient: 'Mira', at: NOW }];
  save({ raidLogs: { 'raid-2': segment({ startedAt: NOW - 200, endedAt: NOW + 5, loot }) } });
  expect((await app.raidLogUploads()).segments[0]?.upload.log.loot).toHaveLength(1);
});

test('payments go up once and completely, in batches, across restarts and accounts', async () => {
  const payments = Array.from({ length: 250 }, (_, index) => payment(index + 1));
  save(guildTax([...payments, payment(251, { guildId: undefined }), payment(252, { copper: 0 })]));
  const seen: number[] = [];
  for (let round = 0; round < 2; round += 1) {
    const app = startApp();
    const { batches, held } = await app.guildTaxUploads(GUILD, USER);
    expect(held).toBe(1);
    const seqs = batches[0]?.records.map(({ seq }) => seq) ?? [];
    seen.push(...seqs);
    const outcome = { status: 'uploaded', capturedGuildId: GUILD, seqs, bankLogReadAts: [] };
    expect(await app.markGuildTaxUpload('constructor', outcome, USER)).toEqual({ ok: true });
    expect(await app.markGuildTaxUpload('constructor', outcome, 'user-2')).toEqual({ ok: false });
    expect(await app.guildTaxUploads(GUILD, 'user-2')).toEqual({ batches: [], held: 0 });
  }
  expect(seen).toEqual(payments.map(({ seq }) => seq));
  save(guildTax([...payments, payment(300)]));
  const { batches } = await startApp().guildTaxUploads(GUILD, USER);
  expect(batches[0]?.records.map(({ seq }) => seq)).toEqual([300]);
});

test('a refusal holds a batch back until something new comes in', async () => {
  vi.useFakeTimers({ toFake: ['Date'] });
  const read = { at: NOW, guildId: GUILD, entries: [{ kind: 'repair', copper: 1, hoursAgo: 0 }] };
  const broken = { ...read, at: NOW + 1, entries: [{ kind: 'deposit', copper: 1, hoursAgo: 0 }] };
  save(guildTax([payment(1)], { bankLogs: [read, broken] }));
  const app = startApp();
  const rejected = async () => (await app.guildTaxUploads(GUILD, USER)).batches[0]?.rejected;
  const refusal = { status: 'rejected', capturedGuildId: GUILD, message: 'Not now' };
  expect(await rejected()).toBeNull();
  // A clock that is set back ends it as well, or it would last for hours.
  for (const passed of [15 * 60_000, -60 * 60_000]) {
    await app.markGuildTaxUpload('constructor', refusal, USER);
    expect(await rejected()).toMatchObject({ message: 'Not now' });
    vi.setSystemTime(Date.now() + passed);
    expect(await rejected()).toBeNull();
  }
  await app.markGuildTaxUpload('constructor', refusal, USER);
  save(guildTax([payment(1), payment(2)]));
  expect(await rejected()).toBeNull();

  const { batches } = await app.guildTaxUploads(GUILD, USER);
  expect(batches[0]).toMatchObject({ inGameGuildName: 'The Guild', records: [{}, {}] });
  expect(batches[0]?.bankLogs).toEqual([
    { readAt: NOW * 1000, entries: [{ kind: 'repair', name: null, copper: 1, hoursAgo: 0 }] },
  ]);
});

test.each(['raid-logs.json', 'guild-tax.json'])('%s is never taken for empty', async (fileName) => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  const path = join(place.userData, fileName);
  const collect = async () => {
    const app = startApp();
    await Promise.all([app.collectRaidLogs(), app.collectGuildTax()]);
    return app;
  };
  save({ raidLogs: { a: segment() }, ...guildTax([payment(1)]) });
  await collect();
  saveKept();

  // Something else holds the file for a while: what went up already could go up again.
  renameSync(path, `${path}.held`);
  symlinkSync(path, path);
  save({ raidLogs: { b: segment() }, ...guildTax([payment(2)]) });
  const app = await collect();
  const raids = fileName === 'raid-logs.json';
  if (raids) expect((await app.raidLogUploads()).segments).toEqual([]);
  else expect((await app.guildTaxUploads(GUILD, USER)).batches).toEqual([]);
  renameSync(`${path}.held`, path);
  saveKept();
  const stored = readFileSync(path, 'utf8');
  expect(stored).toMatch(raids ? /"a":.*"b":/ : /"seq":1,.*"seq":2,/);

  // One that is damaged is kept, for whoever can make something of it.
  writeFileSync(path, stored.slice(0, -5));
  await collect();
  await collect();
  const kept = readdirSync(place.userData).filter((name) => name.includes('.corrupt-'));
  expect(kept.map((name) => readFileSync(join(place.userData, name), 'utf8'))).toEqual([
    stored.slice(0, -5),
  ]);
});

test('a save that the game is still writing is taken once it is whole', async () => {
  const path = save({});
  const table = {
    raidLogs: { a: segment({ members: { Aron: { class: 'MAGE' }, Bea: { class: 'MAGE' } } }) },
    raidLootProposals: ['BVLP1;a'],
    ...guildTax([payment(1, { copper: 5_000_000 })]),
  };
  const whole = `BrevaneDB = ${lua(table)}\n`;
  const app = startApp();
  const known = async () => [
    (await app.raidLogUploads()).segments.map(({ upload }) => upload.log.members.length),
    (await app.guildTaxUploads(GUILD, USER)).batches.map(({ records }) => records[0]?.copper),
    (await app.savedRaidSnapshot(place.client)).db,
  ];
  const nothing = [[], [], {}];
  expect(await known()).toEqual(nothing);
  // The file's time says nothing: parts of it may be written at the same moment.
  for (let end = 0; end < whole.length - 1; end += 7) {
    writeFileSync(path, whole.slice(0, end));
    utimesSync(path, NOW, NOW);
    expect(await known()).toEqual(nothing);
  }
  writeFileSync(path, whole);
  utimesSync(path, NOW, NOW);
  const { raidLogs: _, ...besides } = table;
  expect(await known()).toEqual([[2], [5_000_000], besides]);
});

test('a save that something else holds is taken with a later look, and holds up no other', async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  // Long enough for a worker, which fails here as it would there.
  save({ raidLogs: { a: segment() }, notes: '-'.repeat(500_000) });
  save({ raidLogs: { b: segment() } }, 'ACCOUNT#2');
  const app = startApp();
  vi.mocked(open).mockRejectedValueOnce(new Error('EBUSY'));
  expect((await app.raidLogUploads()).segments).toHaveLength(1);
  expect((await app.raidLogUploads()).segments).toHaveLength(2);
});

test('a bank character that is seen but earns nothing is not forgotten', async () => {
  vi.useFakeTimers({ toFake: ['Date'] });
  save(guildTax([payment(1)]));
  await startApp().collectGuildTax();
  for (let week = 0; week < 6; week += 1) {
    vi.advanceTimersByTime(7 * 86_400_000);
    await startApp().collectGuildTax();
  }
  const app = startApp();
  save({ guildTax: { clientId: 'b', character: 'Other', records: [payment(1)] } }, 'ACCOUNT#2');
  await app.collectGuildTax();
  expect((await app.guildTaxUploads(GUILD, USER)).batches).toHaveLength(2);
});

test('reads a raid as the backend takes it', async () => {
  const at = NOW;
  const rolls = Array.from({ length: 401 }, () => ({
    player: 'A',
    roll: 1,
    low: 1,
    high: 100,
    at,
  }));
  save({
    raidLogs: {
      s: segment({
        endedAt: undefined,
        updatedAt: NOW - 1,
        lootMethod: 2,
        members: { Aron: { class: 'MAGE', seconds: -1 } },
        encounters: [{ id: 663, present: ['Aron', 5] }, 'broken'],
        loot: [{ itemId: 1, recipient: 'Aron', at, quantity: 0, reservedBy: 'Aron, ,Mira' }],
        rolls,
        lootRolls: [
          {
            itemId: 1,
            startedAt: at,
            choices: { Aron: { kind: 'need', roll: 5 }, Mira: { kind: 'steal' } },
          },
        ],
        rollCalls: [{ itemId: 1, caller: 'Mira', at }, { itemId: 1 }],
      }),
      broken: { startedAt: NOW },
    },
  });
  const { segments } = await startApp().raidLogUploads();
  expect(segments).toHaveLength(1);
  expect(segments[0]?.upload).toMatchObject({
    endedAt: (NOW - 1) * 1000,
    log: {
      recorderName: 'Mira',
      lootMethod: '2',
      members: [{ name: 'Aron', classFile: 'MAGE', seconds: 0, instanceSeconds: null }],
      encounters: [{ id: 663, name: 'Encounter 663', success: false, present: ['Aron'] }],
      loot: [{ quantity: 1, at: at * 1000, reservedBy: ['Aron', 'Mira'] }],
      rawRollsTruncated: true,
      lootRolls: [{ at: at * 1000, choices: [{ player: 'Aron', kind: 'need', roll: 5 }] }],
      rollCalls: [{ itemId: 1, name: null, caller: 'Mira', at: at * 1000 }],
    },
  });
  expect(segments[0]?.upload.log.rolls).toHaveLength(400);
});

test('loot proposals stay in sight for three days after the addon dropped them', async () => {
  vi.useFakeTimers({ toFake: ['Date'] });
  const app = startApp();
  const shown = async () => (await app.savedRaidSnapshot(place.client)).raidLootProposals;
  save({ raidLootProposals: ['BVLP1;a', 'other', 'BVLP1;ü\u200b', `BVLP1;${'ü'.repeat(254)}`] });
  expect(await shown()).toEqual(['BVLP1;a']);
  save({ raidLootProposals: ['BVLP1;b', 'BVLP1;a'] });
  expect(await shown()).toEqual(['BVLP1;a', 'BVLP1;b']);
  save({ raidLootProposals: [] });
  expect(await shown()).toEqual(['BVLP1;a', 'BVLP1;b']);
  vi.advanceTimersByTime(3 * 86_400_000 + 60_000);
  expect(await shown()).toBeUndefined();
});
