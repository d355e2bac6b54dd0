import { existsSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { sampleCatalog } from 'stand-ins/backend/world/combat-catalog';
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import {
  type CatalogKind,
  type CombatCatalog,
  ICON_FOLDER,
} from '@/shared/fights/aion2-combat-catalog';
import { testChannels } from '../../../tests/support/channel-tester';
import { installCombatCatalog, registerCombatCatalogChannel } from './aion2-combat-catalog';

const SAMPLE_CATALOG = sampleCatalog(ICON_FOLDER);

let directory: string;
let now: number;

beforeEach(() => {
  directory = mkdtempSync(join(tmpdir(), 'catalog-'));
  now = 1_000_000;
});

afterEach(() => rmSync(directory, { recursive: true }));

function endlessly(stream: ReadableStreamDefaultController<Uint8Array>) {
  stream.enqueue(new Uint8Array(1_000_000));
}

type Answers = Partial<Record<CatalogKind, () => Response | Promise<Response>>>;

function document(kind: CatalogKind, entries: object = SAMPLE_CATALOG[kind], etag = `"${kind}"`) {
  return Response.json({ version: 1, [kind]: entries }, { headers: { etag } });
}

const everything: Answers = {
  skills: () => document('skills'),
  npcs: () => document('npcs'),
  effects: () => document('effects'),
};
const status = (code: number) => () => new Response(null, { status: code });
const unchanged: Answers = { skills: status(304), npcs: status(304), effects: status(304) };

/** A catalogue whose three documents are answered as given; a kind without an answer is offline. */
function install(answers: Answers) {
  const request = vi.fn(async (url: string, _init: RequestInit) => {
    const answer = answers[/(\w+)\.json$/.exec(url)?.[1] as CatalogKind];
    if (!answer) throw new TypeError('fetch failed');
    return answer();
  });
  const onCatalog = vi.fn<(catalog: CombatCatalog | null) => void>();
  const catalog = installCombatCatalog({ directory, request, now: () => now, onCatalog });
  return { ...catalog, request, onCatalog, answers };
}

const cacheFile = () => join(directory, 'aion2-combat-catalog.json');
const cache = () => JSON.parse(readFileSync(cacheFile(), 'utf8'));

test('a first start without network has no catalogue and tries again after a quarter of an hour', async () => {
  const { current, request, answers } = install({});
  const offline = { catalog: null, fetchedAt: null, error: 'offline' };
  expect(await current()).toEqual(offline);
  now += 899_999;
  expect(await current()).toEqual(offline);
  expect(request).toHaveBeenCalledTimes(3);
  expect(existsSync(cacheFile())).toBe(false);

  // The clock was an hour ahead, and is set right.
  now -= 3_600_000;
  await current();
  expect(request).toHaveBeenCalledTimes(6);
  now += 900_000;
  Object.assign(answers, everything);
  expect(await current()).toEqual({ catalog: SAMPLE_CATALOG, fetchedAt: now, error: null });
});

test('a later start asks with the tags of its cache, and unchanged documents count as fetched', async () => {
  await install(everything).current();
  now += 5000;
  const { current, request, onCatalog } = install(unchanged);
  expect(await current()).toEqual({ catalog: SAMPLE_CATALOG, fetchedAt: now, error: null });
  expect(cache().fetchedAt).toBe(now);
  expect(request.mock.calls[0]?.[1].headers).toMatchObject({ 'if-none-match': '"skills"' });
  expect(onCatalog.mock.calls).toEqual([[SAMPLE_CATALOG], [SAMPLE_CATALOG]]);

  now += 21_599_999;
  await current();
  expect(request).toHaveBeenCalledTimes(3);
});

test('known names are there at once when the network hangs, and new ones later', async () => {
  await install(everything).current();
  now += 5000;
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  let answer = () => {};
  const slow = new Promise<void>((resolve) => {
    answer = resolve;
  });
  const npcs = { 5: { ...SAMPLE_CATALOG.npcs[2301014]!, name: 'Kutar' } };
  const { current } = install({
    ...unchanged,
    npcs: () => slow.then(() => document('npcs', npcs)),
  });
  const asked = current();
  await vi.advanceTimersByTimeAsync(2000);
  expect((await asked).catalog).toEqual(SAMPLE_CATALOG);
  answer();
  expect((await current()).catalog?.npcs).toEqual(npcs);
});

test('documents that arrive are taken while the others keep their old names', async () => {
  await install(everything).current();
  const npcs = { 5: { ...SAMPLE_CATALOG.npcs[2301014]!, name: 'Kutar' } };
  const { current } = install({
    skills: status(404),
    npcs: () => document('npcs', npcs, ''),
    effects: () => new Response('{'),
  });
  const result = await current();
  expect(result).toEqual({
    catalog: { ...SAMPLE_CATALOG, npcs },
    fetchedAt: 1_000_000,
    error: 'invalid',
  });
  expect(cache()).toMatchObject({
    etags: { skills: '"skills"', effects: '"effects"' },
    catalog: { npcs },
  });
  expect(cache().etags).not.toHaveProperty('npcs');
});

test.each<[string, () => Response]>([
  ['says so', () => new Response('{}', { headers: { 'content-length': '8388609' } })],
  ['unpacks to no end', () => new Response(new ReadableStream({ pull: endlessly }))],
])('a document that is too large and %s is not read', async (_what, huge) => {
  expect((await install({ ...everything, npcs: huge }).current()).error).toBe('invalid');
});

test('a damaged cache counts as none', async () => {
  writeFileSync(cacheFile(), '{"version":1,"catalog":{}}');
  const { current, onCatalog } = install({});
  expect((await current()).catalog).toBeNull();
  expect(onCatalog).toHaveBeenCalledWith(null);
});

test('pages that ask at the same time share one download', async () => {
  const channels = testChannels();
  const catalog = install(everything);
  registerCombatCatalogChannel(channels, catalog);
  const ask = (window: 'main' | 'meter' | 'stranger') =>
    channels.request({ window }, 'aion2:combat-catalog');
  const [first, second] = await Promise.all([ask('main'), ask('meter')]);
  expect(first).toEqual(second);
  expect(first).toMatchObject({ catalog: SAMPLE_CATALOG });
  expect(catalog.request).toHaveBeenCalledTimes(3);
  await expect(ask('stranger')).rejects.toThrow('The combat catalog is only available in Vantor.');
});
