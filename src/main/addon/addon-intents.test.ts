import {
  mkdirSync,
  readFileSync,
  renameSync,
  rmdirSync,
  symlinkSync,
  utimesSync,
  writeFileSync,
} from 'node:fs';
import { join } from 'node:path';
import { saveByHand } from 'stand-ins/addon/game';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { gameComputer } from '../../../tests/support/game-computer';
import { type AddonIntents, initializeAddonIntents } from './addon-intents';

const MIRA = { characterName: 'Mira', guildId: 'g1', characterId: 'c1' };
const NOW = Date.UTC(2027, 0, 10);
const AT = NOW / 1000;
const MINUTE = 60_000;
const DAY = 86_400;

let place: ReturnType<typeof gameComputer>;
let storePath: string;
let intents: AddonIntents;
let saves = 0;

beforeEach(() => {
  place = gameComputer();
  storePath = join(place.userData, 'addon-intents.json');
  restart();
});
afterEach(() => {
  vi.restoreAllMocks();
  place.dispose();
});

function restart() {
  intents = initializeAddonIntents(place.userData);
  intents.switchAddonIntentAccount('user-1');
}

/** Saves the game with these requests; each save has a time of its own. */
function save(...requests: Record<string, unknown>[]) {
  const lua = requests.map((intent) => {
    const fields = Object.entries({ kind: 'craftingClaim', requestId: 'r1', at: AT, ...intent });
    return `{ ${fields.map(([key, value]) => `["${key}"] = ${JSON.stringify(value)}`).join(', ')} }`;
  });
  const path = saveByHand(
    place.client,
    `BrevaneDB = { ["character"] = { ["name"] = "MIRA " }, ["intents"] = { ${lua.join(', ')} } }`,
  );
  saves += 1;
  utimesSync(path, saves, saves);
}

const claim = (now = NOW, followed: unknown = MIRA) =>
  intents.claimAddonIntents(place.client, followed, now);
const claimedIds = async (now?: number) => (await claim(now)).map(({ id }) => id);

test('hands out each request once, whatever is interrupted', async () => {
  save({ id: '__proto__' }, { id: 'constructor' }, { id: 'r-3' });
  const both = await Promise.all([claimedIds(), claimedIds()]);
  expect(both.flat()).toEqual(['__proto__', 'constructor', 'r-3']);

  // The app ends before it knows how two of them went.
  intents.recordAddonIntentResults([{ id: 'constructor', ok: true, message: 'Done' }]);
  restart();
  save({ id: '__proto__' }, { id: 'constructor' }, { id: 'r-3' }, { id: 'r-4' });
  expect(await claimedIds(NOW + MINUTE)).toEqual(['r-4']);
  expect(await claimedIds(NOW + 5 * MINUTE)).toEqual([]);
  expect(intents.addonIntentResults()).toEqual([
    { id: 'constructor', ok: true, message: 'Done' },
    ...['__proto__', 'r-3'].map((id) => ({
      id,
      ok: false,
      message: 'The app stopped before this finished. Check Brevane before trying again.',
    })),
  ]);
});

test('a claim and results that overlap lose nothing', async () => {
  save({ id: 'r-1' });
  await claim();
  save({ id: 'r-1' }, { id: 'r-2' });
  const [one, other] = await Promise.all([
    claimedIds(),
    claimedIds(),
    intents.recordAddonIntentResults([{ id: 'r-1', ok: false, message: 'No' }]),
  ]);
  // Whichever claim reads the save first gets it.
  expect([...one, ...other]).toEqual(['r-2']);
  restart();
  expect(await claimedIds()).toEqual([]);
  expect(JSON.parse(readFileSync(storePath, 'utf8'))).toMatchObject({
    applied: { 'r-1': NOW, 'r-2': NOW },
    pending: { 'r-2': NOW },
    results: [{ id: 'r-1' }],
  });
});

test('takes only what the followed character asked for lately', async () => {
  save(
    { id: 'too-old', at: AT - 15 * DAY },
    { id: 'too-new', at: AT + 2 * DAY },
    { id: 'twice', at: AT + 2 * DAY },
    { id: 'twice', at: AT + 0.9 * DAY },
    { id: 'other', character: 'Aron' },
    { id: 'own', character: ' mira' },
    { id: 'not an id' },
    {
      id: 'elsewhere',
      kind: 'calendarImport',
      guildId: 'g2',
      characterId: 'c1',
    },
  );
  expect(await claimedIds()).toEqual(['own', 'twice']);
  expect(intents.addonIntentResults()).toEqual([]);
  save({ id: 'accent', character: 'E\u0301lise' });
  expect(await claim(NOW, { ...MIRA, characterName: 'Élise' })).toHaveLength(1);
  for (const days of [12, 13]) {
    save({ id: 'own' });
    expect(await claimedIds(NOW + days * DAY * 1000)).toEqual([]);
  }
});

test.each<[string, Record<string, unknown>, object | null]>([
  ['a sale without a price', { offer: 'sale' }, null],
  ['a trade with a price', { offer: 'trade', price: 100 }, null],
  ['a trade with a senseless price', { offer: 'trade', price: -5 }, { price: null, note: '' }],
  ['a sale', { offer: 'sale', price: 7, note: ' fast ' }, { price: 7, note: 'fast' }],
  ['a code of something else', { offer: 'gift', code: 'BVM1:xyz' }, null],
])('%s', async (_case, fields, claimed) => {
  save({ id: 'r1', kind: 'marketOffer', code: 'BVM1:0a:F', ...fields });
  expect(await claim()).toMatchObject(claimed ? [claimed] : []);
  expect(intents.addonIntentResults()).toHaveLength(claimed ? 0 : 1);
});

test('reads events of the realm as its clock shows them', async () => {
  const event = {
    kind: 'calendarImport',
    guildId: 'g1',
    characterId: 'c1',
    calendarEventId: '18446744073709551615',
    title: 'Raid',
    year: 2028,
    month: 2,
    day: 29,
    hour: 20,
    minute: 30,
    realmOffset: -12_600,
    observedAt: AT,
  };
  save({ id: 'leap', ...event }, { id: 'no-day', ...event, day: 30 });
  expect(await claim()).toEqual([
    {
      id: 'leap',
      at: AT,
      kind: 'calendarImport',
      guildId: 'g1',
      characterId: 'c1',
      calendarEventId: '18446744073709551615',
      title: 'Raid',
      realmClock: { year: 2028, month: 2, day: 29, hour: 20, minute: 30 },
      realmOffset: -12_600,
      observedAt: AT,
    },
  ]);
});

test('of many requests the oldest wait for the next save', async () => {
  const many = Array.from({ length: 60 }, (_, index) => ({ id: `r-${index}`, at: AT - index }));
  save(...many);
  const first = await claimedIds();
  expect([first.length, first[0], first[49]]).toEqual([50, 'r-49', 'r-0']);
  save(...many);
  expect(await claimedIds()).toEqual(
    many
      .slice(50)
      .map(({ id }) => id)
      .reverse(),
  );
});

test('while the store is held by something else, nothing is handed out', async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  save({ id: 'r-1' });
  await claim();
  renameSync(storePath, `${storePath}.held`);
  symlinkSync(storePath, storePath);
  restart();
  save({ id: 'r-1' }, { id: 'r-2' });
  intents.recordAddonIntentResults([{ id: 'r-1', ok: true, message: 'Done' }]);
  expect(await claim()).toEqual([]);
  renameSync(`${storePath}.held`, storePath);
  expect(await claimedIds()).toEqual(['r-2']);
  expect(JSON.parse(readFileSync(storePath, 'utf8'))).toMatchObject({
    pending: { 'r-2': NOW },
    results: [{ id: 'r-1' }],
  });
});

test.each(['[]', '{"applied":{"r-1":'])(
  'after the store was damaged, no request is carried out twice: %s',
  async (damaged) => {
    vi.spyOn(console, 'warn').mockImplementation(() => {});
    const now = Date.now();
    const at = now / 1000;
    save({ id: 'r-1', at: at - 60 });
    await claim(now);
    writeFileSync(storePath, damaged);
    restart();
    save({ id: 'r-1', at: at - 60 }, { id: 'r-2', at: at + 60 });
    expect(await claimedIds(now)).toEqual(['r-2']);
    expect(intents.addonIntentResults()).toMatchObject([
      { id: 'r-1', ok: false, message: expect.stringContaining('Check Brevane') },
    ]);
    restart();
    save({ id: 'r-0', at: at - 30 });
    expect(await claimedIds(now)).toEqual([]);
  },
);

test('a request is claimed as it was made, not as far as the game has written it', async () => {
  const path = saveByHand(place.client, '');
  const fields = `["id"] = "r-1", ["at"] = ${AT}, ["kind"] = "craftingRequest"`;
  const request = `{ ${fields}, ["itemName"] = "Bar", ["quantity"] = 20, ["notes"] = "Soon" }`;
  const whole = `BrevaneDB = { ["character"] = { ["name"] = "Mira" }, ["intents"] = { ${request} } }`;
  for (let end = 0; end < whole.length; end += 1) {
    writeFileSync(path, whole.slice(0, end));
    expect(await claim()).toEqual([]);
  }
  writeFileSync(path, whole);
  expect(await claim()).toMatchObject([{ quantity: 20, notes: 'Soon' }]);
  expect(intents.addonIntentResults()).toEqual([]);
});

test('a claim is reported as interrupted although the clock was set back', async () => {
  save({ id: 'r-1' });
  await claim();
  expect(await claimedIds(NOW - 180 * MINUTE)).toEqual([]);
  expect(intents.addonIntentResults()).toMatchObject([{ id: 'r-1', ok: false }]);
  save({ id: 'r-1' });
  expect(await claimedIds(NOW - 180 * MINUTE)).toEqual([]);
});

test('a claim that cannot be noted down is not handed out', async () => {
  save({ id: 'r-1' });
  const temporary = `${storePath}.${process.pid}.tmp`;
  mkdirSync(temporary);
  await expect(claim()).rejects.toThrow();
  rmdirSync(temporary);
  expect(await claimedIds()).toEqual(['r-1']);
});

test('requests belong to the account that was signed in when they were asked for', async () => {
  save({ id: 'r-1' });
  const late = claim();
  intents.switchAddonIntentAccount('user-2');
  expect(await late).toEqual([]);
  intents.switchAddonIntentAccount('user-1');
  intents.recordAddonIntentResults([{ id: 'r-0', ok: true, message: 'Done' }]);
  intents.switchAddonIntentAccount('user-2');
  intents.recordAddonIntentResults([{ id: 'r-9', ok: true, message: 'Done' }]);
  expect(intents.addonIntentResults().map(({ id }) => id)).toEqual(['r-9']);
  expect(await claimedIds()).toEqual(['r-1']);
  expect(await claim(NOW, { ...MIRA, guildId: 'G 1' })).toEqual([]);
  intents.switchAddonIntentAccount(null);
  expect(await claim()).toEqual([]);
});
