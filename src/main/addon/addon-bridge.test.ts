import {
  existsSync,
  mkdirSync,
  readFileSync,
  rmSync,
  statSync,
  symlinkSync,
  writeFileSync,
} from 'node:fs';
import { join } from 'node:path';
import { installGame, playGame } from 'stand-ins/addon/game';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { GuildDataPayload } from '@/shared/addon/addon-guild-data';
import type { ReservationsPayload } from '@/shared/addon/addon-reservations';
import { computerIn, gameComputer, SHIPPED_ADDON } from '../../../tests/support/game-computer';
import { guildDataLua } from './addon-guild-data-lua';
import { installAddon } from './addon-install';
import { detectAddonInstall, initializeAddonLocation } from './addon-location';
import { type Addon, openAddon } from './open-addon';

vi.mock('./addon-guild-data-lua', async (original) => {
  const { guildDataLua } = await original<typeof import('./addon-guild-data-lua')>();
  return { guildDataLua: vi.fn(guildDataLua) };
});

const NAMES = [
  'Zoë "the\\Wall"',
  'line\nbreak\r\nand\ttab',
  '\u0001\u001b[31m\u007f',
  '雪の女王 — Снежная 👩‍🚀',
  ']] --[[ end }',
  '%s\\n$&\\',
  '__proto__',
];

const CHARACTER = { characterName: 'Mira', guildId: 'g1', characterId: 'c1' };
const USER = 'user-1';

let place: ReturnType<typeof gameComputer>;
let addon: Addon;
let log: ReturnType<typeof vi.spyOn>;
beforeEach(async () => {
  log = vi.spyOn(console, 'info').mockImplementation(() => {});
  place = gameComputer();
  place.installAddon();
  addon = openAddon(place.userData);
  await addon.switchAddonAccount(USER);
});
afterEach(async () => {
  await addon.switchAddonAccount(null);
  place.dispose();
});

const dataFile = (name: string) => join(place.addonsPath, 'BrevaneData', name);

function guildData(changes: Partial<GuildDataPayload> = {}): GuildDataPayload {
  return {
    generatedAt: 1_800_000_000,
    guild: {
      id: 'guild1',
      name: NAMES[0] as string,
      battleNetLinked: true,
      lfgPostsToDiscord: false,
      lfgChannelName: null,
    },
    viewer: {
      characterId: 'character1',
      canManageMembers: true,
      canViewApplications: false,
      canCreateActivities: true,
    },
    calendarImports: ['18446744073709551615', '18446744073709551616'],
    members: NAMES.map((name) => ({
      name,
      linked: true,
      main: false,
      profile: {
        profileAt: 1_800_000_000.9,
        talents: [
          {
            name,
            points: 5,
            picks: [
              { name, rank: 0 },
              { name, rank: 2 },
            ],
          },
        ],
        gear: [{ slot: 'head', itemId: 19_019, bonusIds: [1, 0.5, 2] }],
        professions: [{ name, skill: 300, max: 300, recipes: [...NAMES, ''] }],
      },
    })),
    events: [],
    announcements: [{ text: NAMES.join('\n'), at: 1_800_000_000 }],
    offers: [],
    craftingRequests: [],
    pingRoles: [],
    taxBankCharacters: NAMES,
    taxBalance: { copper: Number.MAX_SAFE_INTEGER, weekEndsAt: 1_800_000_000 },
    lfgActivities: [],
    lfgRoles: [],
    lfgGroups: [],
    ...changes,
  };
}

test.each<[NodeJS.Platform, string]>([
  ['win32', 'C/Program Files (x86)/World of Warcraft'],
  ['darwin', 'Applications/World of Warcraft'],
  ['linux', 'home/Games/wow/drive_c/Program Files (x86)/World of Warcraft'],
])('finds the game on %s, installs the addon and talks with it', async (platform, root) => {
  const client = installGame(join(place.folder, root), { platform });
  initializeAddonLocation(join(place.folder, 'none.json'), computerIn(place.folder, platform));
  const { addonsPath } = await detectAddonInstall();
  expect(addonsPath).toBe(join(client, 'Interface', 'AddOns'));
  expect((await installAddon(SHIPPED_ADDON, addonsPath as string)).ok).toBe(true);
  expect((await addon.writeAddonGuildData(guildData())).ok).toBe(true);

  const game = await playGame(client);
  expect(game.read('Brevane.Guild().guild.name')).toBe(NAMES[0]);
  game.run('Brevane.Request("lfgLeave", { groupId = "g1" })');
  game.logOut();
  expect(await addon.claimAddonIntents(client, CHARACTER)).toMatchObject([{ groupId: 'g1' }]);
});

test('the game reads the guild exactly as the app knows it, whatever its members are called', async () => {
  expect(await addon.writeAddonGuildData(guildData())).toEqual({ ok: true, error: null });
  const game = await playGame(place.client);
  const guild = game.read('Brevane.Guild()');
  expect(guild).toMatchObject({
    version: 1,
    generatedAt: 1_800_000_000,
    guild: { id: 'guild1', name: NAMES[0], inGameName: NAMES[0], battleNetLinked: true },
    viewer: { characterId: 'character1', canManageMembers: true, canViewApplications: false },
    calendarImports: ['18446744073709551615'],
    taxBalance: { copper: Number.MAX_SAFE_INTEGER, weekEndsAt: 1_800_000_000 },
    taxBankCharacters: NAMES,
    announcements: [{ title: '', text: NAMES.join('\n') }],
    intentResults: {},
  });
  expect((guild as { members: unknown }).members).toEqual(
    NAMES.map((name) => ({
      name,
      linked: true,
      main: false,
      profileAt: 1_800_000_000,
      talents: [[name, 5, [[name, 2, 0]]]],
      gear: [['head', 19_019, 0, [1, 2]]],
      professions: [[name, 300, 300, false, NAMES]],
    })),
  );
});

test('the largest guild fits into one file', async () => {
  const members = Array.from({ length: 1001 }, (_, index) => ({
    name: `Member ${index}`,
    linked: true,
    main: true,
    player: `Player ${index}`,
    discordId: `${10n ** 17n + BigInt(index)}`,
    profile: {
      profileAt: 1_800_000_000 + index,
      talents: [],
      gear: Array.from({ length: 19 }, (_, slot) => ({
        slot: `slot ${slot}`,
        itemId: 1 + slot * 1000 + index,
        enchantId: 20_000 + index,
      })),
      professions: [
        {
          name: 'Cooking',
          skill: 1,
          max: 1,
          recipes: Array.from({ length: 400 }, (_, i) => `R${i}`),
        },
      ],
    },
  }));
  expect((await addon.writeAddonGuildData(guildData({ members }))).ok).toBe(true);
  const game = await playGame(place.client);
  expect(game.read('#Brevane.Guild().members')).toBe(1000);
  expect(game.read('Brevane.Member("Member 999").gear[19][2]')).toBe(18_000 + 1000);
});

test('guild data is written once, kept, and cleared for the next account', async () => {
  const path = dataFile('GuildData.lua');
  await addon.writeAddonGuildData(guildData());
  const { mtimeMs, ino } = statSync(path);
  await addon.writeAddonGuildData(guildData());
  vi.mocked(guildDataLua).mockClear();
  await addon.keepAddonGuildData();
  expect(guildDataLua).not.toHaveBeenCalled();
  expect(statSync(path)).toMatchObject({ mtimeMs, ino });

  const written = readFileSync(path, 'utf8');
  writeFileSync(path, 'edited');
  await addon.keepAddonGuildData();
  expect(readFileSync(path, 'utf8')).toBe(written);
  rmSync(path);
  await addon.keepAddonGuildData();
  expect(readFileSync(path, 'utf8')).toBe(written);

  expect((await addon.writeAddonGuildData({ guild: {} })).error).toBe('Unreadable guild data.');
  await addon.keepAddonGuildData();
  expect(readFileSync(path, 'utf8')).toContain('BrevaneGuildData = nil');

  await addon.writeAddonGuildData(guildData());
  await addon.switchAddonAccount('user-2');
  await addon.keepAddonGuildData();
  expect(readFileSync(path, 'utf8')).toContain('BrevaneGuildData = nil');
  rmSync(join(place.addonsPath, 'Brevane'), { recursive: true });
  expect((await addon.writeAddonGuildData(guildData())).error).toBe(
    'The Brevane addon is not installed.',
  );
});

test('the game reads who reserved what, and the lines of managed loot', async () => {
  const raidId = 'a'.repeat(32);
  const uuid = (digit: string) => `${digit.repeat(8)}-0000-4000-8000-${digit.repeat(12)}`;
  const line = (copy: string, end: string) =>
    `BVLC1;${uuid('1')};${raidId};${uuid(copy)};3;1;2;19019;${end}`;
  const contexts = [
    line('2', 'main_spec;1;restricted'),
    line('2', 'off_spec;1'),
    line('3', 'no_spec;1'),
    line('4', 'off_spec;01'),
    line('5', 'off_spec;1').replace(';3;', ';4;'),
    line('8', 'off_spec;1').replace(raidId, 'b'.repeat(32)),
    line('6', 'off_spec;1;other'),
    line('7', 'off_spec;1'),
  ];
  const [restricted, open] = [contexts[0] as string, contexts[7] as string];
  const payload: ReservationsPayload = {
    raids: [
      {
        raidId,
        title: '',
        activityName: NAMES[1],
        scheduledAt: 1_800_000_000_999,
        revision: 3.5,
        reserves: [
          ...NAMES.map((characterName) => ({ characterName, itemIds: [19_019, -1, 1.5] })),
          { name: 'Aron-Everlook', itemIds: [17_182, 17_182] },
          { characterName: NAMES[0], itemIds: [19_019] },
          { name: '-Everlook', itemIds: [1] },
        ],
        hardReserves: [{ itemId: 5, recipient: NAMES[3] }, { itemId: 6 }],
        managedLoot: {
          controller: NAMES[0],
          contexts,
          eligiblePlayers: { [restricted]: [NAMES[0], 'a;b', 'c|d'], [open]: ['Aron'] },
          restrictedItems: [7, 7, 0, 8],
        },
      },
    ],
  };
  expect(await addon.writeAddonReservations(payload)).toEqual({
    ok: true,
    raids: [{ raidId, title: NAMES[1]?.trim(), revision: 3, managedContexts: [restricted, open] }],
  });
  const game = await playGame(place.client);
  expect(game.read('Brevane.ReservedBy(19019)')).toEqual(NAMES);
  expect(game.read('BrevaneReservations.raids[1]')).toEqual({
    raidId,
    title: '',
    activityName: NAMES[1],
    scheduledAt: 1_800_000_000,
    revision: 3,
    managedLoot: {
      controller: NAMES[0],
      contexts: [restricted, open],
      eligiblePlayers: { [restricted]: [NAMES[0]] },
      restrictedItems: { 7: true, 8: true },
      reserveRolls: { 19019: { [NAMES[0] as string]: 2 }, 17182: { Aron: 2 } },
    },
    reserves: { 19019: NAMES, 17182: ['Aron'] },
    hardReserves: { 5: NAMES[3], 6: '' },
  });

  log.mockClear();
  await addon.writeAddonReservations(payload);
  expect(log).not.toHaveBeenCalled();
  await addon.writeAddonReservations({ raids: [] });
  expect((await playGame(place.client)).read('BrevaneReservations')).toBeNull();
});

test('settings survive a lost saved file, and the later choice of location sharing holds', async () => {
  await addon.keepAddonSettings();
  expect(existsSync(dataFile('Settings.lua'))).toBe(false);

  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() - 60_000 });
  expect(await addon.chooseLocationSharing(false)).toBe(false);
  vi.useRealTimers();
  let game = await playGame(place.client);
  expect(game.read('BrevaneDB.settings.shareLocation')).toBe(false);
  game.run('Brevane.Set("shareLocation", true); Brevane.Set("minimapAngle", -90)');
  game.run('Brevane.Set("tradeClick", "sometimes")');
  game.run(`Brevane.Set("welcomeMessage", "Hi \\"${'é'.repeat(10)}\\"\\n\\\\o/")`);
  const saved = game.logOut();
  await addon.keepAddonSettings();
  expect(addon.sharesLocation()).toBe(true);

  rmSync(saved);
  game = await playGame(place.client);
  const settings = { minimapAngle: 270, welcomeMessage: `Hi "${'é'.repeat(10)}"\n\\o/` };
  expect(game.read('BrevaneDB.settings')).toMatchObject({ ...settings, shareLocation: true });
  expect(game.read('BrevaneDB.settings.tradeClick')).toBeNull();

  // The game saves its older choice once more, and when it was told to stop the time before.
  expect(await addon.chooseLocationSharing(false)).toBe(false);
  game.run('BrevaneDB.settings.shareLocationAt = time() - 60');
  game.run('BrevaneDB.settings.shareLocationOffAt = time() - 3600');
  game.logOut();
  await addon.keepAddonSettings();
  expect(addon.sharesLocation()).toBe(false);
  game = await playGame(place.client);
  expect(game.read('time() - BrevaneSettings.shareLocationOffAt')).toBeLessThan(60);
});

test('location sharing ends although the game can only be told of it later', async () => {
  await addon.chooseLocationSharing(true);
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  mkdirSync(`${dataFile('Settings.lua')}.tmp`);
  expect(await addon.chooseLocationSharing(false)).toBe(false);
  rmSync(`${dataFile('Settings.lua')}.tmp`, { recursive: true });
  await addon.keepAddonSettings();
  expect((await playGame(place.client)).read('BrevaneDB.settings.shareLocation')).toBe(false);
});

test('an older choice of another game account undoes none of location sharing', async () => {
  async function choose(account: string, on: boolean, secondsAgo: number) {
    const game = await playGame(place.client, { account });
    game.run(`Brevane.Set("shareLocation", ${on})`);
    game.run(`BrevaneDB.settings.shareLocationAt = time() - ${secondsAgo}`);
    game.logOut();
    await addon.keepAddonSettings();
  }
  await choose('RAIDER', false, 10);
  await choose('BANK', true, 600);
  expect(addon.sharesLocation()).toBe(false);
  await choose('BANK', true, 5);
  expect(addon.sharesLocation()).toBe(true);
});

test('a choice of location sharing that was made while the clock was ahead gives way', async () => {
  const ahead = Date.now() + 3 * 3_600_000;
  async function chooseAhead(on: boolean) {
    vi.useFakeTimers({ toFake: ['Date'], now: ahead });
    await addon.chooseLocationSharing(on);
    vi.useRealTimers();
  }
  await chooseAhead(true);
  const game = await playGame(place.client);
  game.run('Brevane.Set("shareLocation", false)');
  game.logOut();
  await addon.keepAddonSettings();
  expect(addon.sharesLocation()).toBe(false);

  const other = await playGame(place.client, { account: 'OTHER' });
  other.run('Brevane.Set("shareLocation", false)');
  other.run(`BrevaneDB.settings.shareLocationAt = ${Math.floor(ahead / 1000)}`);
  await addon.chooseLocationSharing(true);
  other.logOut();
  await addon.keepAddonSettings();
  expect(addon.sharesLocation()).toBe(true);

  // Who has stopped isn't seen again for an older choice.
  const former = await playGame(place.client);
  former.run('Brevane.Set("shareLocation", true)');
  former.run('BrevaneDB.settings.shareLocationAt = time() - 60');
  await chooseAhead(false);
  former.logOut();
  await addon.keepAddonSettings();
  expect(addon.sharesLocation()).toBe(false);

  // A game in which nobody has chosen repeats what the app said before.
  const untouched = await playGame(place.client, { account: 'NEW' });
  await chooseAhead(true);
  untouched.logOut();
  await addon.keepAddonSettings();
  expect(addon.sharesLocation()).toBe(true);
});

test('a request made in the game comes back to it with its result', async () => {
  await addon.writeAddonGuildData(guildData());
  let game = await playGame(place.client);
  game.run('Brevane.Request("craftingClaim", { requestId = "r1" })');
  game.run('Brevane.Request("craftingRequest", { itemName = "Ä \\"x\\"", quantity = 2 })');
  game.run('Brevane.Request("craftingRequest", { itemName = "Ä", quantity = 0 })');
  game.logOut();

  const claimed = await addon.claimAddonIntents(place.client, CHARACTER);
  expect(claimed).toMatchObject([
    { kind: 'craftingClaim', requestId: 'r1' },
    { kind: 'craftingRequest', itemName: 'Ä "x"', quantity: 2, itemId: null, notes: null },
  ]);
  addon.recordAddonIntentResults(
    claimed.map(({ id }) => ({ id, ok: true, message: ` Done "${id}" ` })),
  );
  await addon.keepAddonGuildData();

  game = await playGame(place.client);
  expect(game.read('Brevane.Guild().intentResults')).toMatchObject([
    { ok: false, message: "The app couldn't read this request." },
    ...claimed.map(({ id }) => ({ id, ok: true, message: `Done "${id}"` })),
  ]);
  expect(game.read('#BrevaneDB.intents')).toBe(0);
  expect(game.read('Chat')).toHaveLength(3);
});

test('a write that fails leaves the game what it had, and is made up for', async () => {
  const raid = { raidId: 'r', scheduledAt: 1, revision: 1, reserves: [], hardReserves: [] };
  await addon.writeAddonReservations({ raids: [raid] });
  const path = dataFile('ReservationData.lua');
  mkdirSync(`${path}.tmp`);
  expect((await addon.writeAddonReservations({ raids: [] })).ok).toBe(false);
  expect((await playGame(place.client)).read('BrevaneReservations.raids[1].raidId')).toBe('r');
  rmSync(`${path}.tmp`, { recursive: true });
  await addon.keepAddonReservations();
  expect((await playGame(place.client)).read('BrevaneReservations == nil')).toBe(true);

  // Nor is anything written through a link that lies where the new file is made.
  const foreign = join(place.userData, 'foreign');
  writeFileSync(foreign, 'mine');
  symlinkSync(foreign, `${path}.tmp`);
  expect((await addon.writeAddonReservations({ raids: [raid] })).ok).toBe(true);
  expect(readFileSync(foreign, 'utf8')).toBe('mine');
});

test('writers that prepare the data folder at the same time lose nothing', async () => {
  const raid = { raidId: 'r', scheduledAt: 1, revision: 1, reserves: [], hardReserves: [] };
  await Promise.all([
    addon.writeAddonReservations({ raids: [raid] }),
    addon.writeAddonGuildData(guildData()),
    addon.chooseLocationSharing(true),
  ]);
  const game = await playGame(place.client);
  expect(game.read('BrevaneReservations.version + BrevaneGuildData.version')).toBe(2);
  expect(game.read('BrevaneSettings')).toEqual({ shareLocation: true });
  expect(readFileSync(dataFile('BrevaneData.toc'), 'utf8')).toMatch(
    /^## Interface: 11508\n## Title/,
  );
});
