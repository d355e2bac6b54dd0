import {
  linkSync,
  mkdirSync,
  readdirSync,
  renameSync,
  rmSync,
  symlinkSync,
  writeFileSync,
} from 'node:fs';
import { join } from 'node:path';
import { installGame } from 'stand-ins/addon/game';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { MISSING_INSTALL } from '@/shared/addon/addon-location';
import { computerIn, gameComputer } from '../../../tests/support/game-computer';
import type { Computer } from './addon-folder-search';
import {
  detectAddonInstall,
  initializeAddonLocation,
  requireAddonDirectory,
  requireAddonFile,
  requireAddonLocation,
  saveAddonLocation,
} from './addon-location';

let place: ReturnType<typeof gameComputer>;
beforeEach(() => {
  place = gameComputer();
});
afterEach(() => {
  vi.useRealTimers();
  place.dispose();
});

const emptyComputer = (platform: NodeJS.Platform, env?: NodeJS.ProcessEnv) =>
  computerIn(join(place.folder, 'computer'), platform, env);

function search(computer: Computer) {
  initializeAddonLocation(join(place.userData, 'none.json'), computer);
  return detectAddonInstall(true);
}

test.each<[NodeJS.Platform, string]>([
  ['win32', 'D/Games/World of Warcraft Forever'],
  ['win32', 'C/Program Files (x86)/World of Warcraft'],
  ['darwin', 'Applications/World of Warcraft'],
  ['darwin', 'home/Applications/World of Warcraft Forever'],
  ['linux', 'home/.wine/drive_c/Program Files (x86)/World of Warcraft'],
  ['linux', 'home/Games/battlenet/drive_c/World of Warcraft Forever'],
  [
    'linux',
    'home/.var/app/com.usebottles.bottles/data/bottles/bottles/wow/drive_c/Games/World of Warcraft',
  ],
  [
    'linux',
    'home/.steam/steam/steamapps/compatdata/3041/pfx/drive_c/Program Files/World of Warcraft',
  ],
])('finds the game on %s in %s', async (platform, root) => {
  const computer = emptyComputer(platform);
  expect(await search(computer)).toEqual(MISSING_INSTALL);
  const client = installGame(join(place.folder, 'computer', root), { platform });
  const found = { found: true, path: client, addonsPath: join(client, 'Interface', 'AddOns') };
  expect(await search(computer)).toEqual(found);
  expect(await search(emptyComputer('freebsd', { WOW_FOREVER_PATH: client }))).toEqual(found);
});

test.each([
  ['after a minute', 60_000],
  ['when the clock was set back', -3_600_000],
])('searches again only %s, or when asked to', async (_when, passed) => {
  vi.useFakeTimers({ toFake: ['Date'] });
  const computer = emptyComputer('win32');
  expect(await search(computer)).toEqual(MISSING_INSTALL);
  const root = join(computer.drive('C'), 'World of Warcraft');
  const client = installGame(root);
  expect((await detectAddonInstall()).found).toBe(false);
  vi.setSystemTime(Date.now() + passed);
  expect((await detectAddonInstall()).path).toBe(client);
  renameSync(root, `${root} Forever`);
  expect((await detectAddonInstall()).found).toBe(false);
  expect((await detectAddonInstall(true)).path).toBe(join(`${root} Forever`, '_forever_'));
});

test('any folder of a client leads to it', async () => {
  const { client, addonsPath } = place;
  mkdirSync(addonsPath, { recursive: true });
  mkdirSync(join(client, 'World of Warcraft.app'));
  symlinkSync(client, join(place.folder, 'link'), 'junction');
  for (const folder of [
    client,
    join(client, '..'),
    join(client, 'Interface'),
    addonsPath,
    join(client, 'World of Warcraft.app'),
    join(place.folder, 'link'),
  ])
    expect((await requireAddonLocation(folder)).path).toBe(client);
});

test('the folder of the addons stays the only one, whatever case its letters have', async () => {
  const addons = join(place.client, 'interface', 'Addons');
  mkdirSync(addons, { recursive: true });
  const { addonsPath } = await requireAddonLocation(addons);
  mkdirSync(addonsPath!, { recursive: true });
  expect(readdirSync(place.client)).not.toContain('Interface');
  expect(readdirSync(join(place.client, 'interface'))).toEqual(['Addons']);
  await requireAddonDirectory(addonsPath!);
});

test('says what is wrong with a folder', async () => {
  const refused = async (folder: string) =>
    expect(requireAddonLocation(folder).then(String, (error) => error.message)).resolves;
  await (await refused('games/wow')).toMatch('Choose your WoW Forever game folder, Interface');
  await (await refused(join(place.folder, 'gone'))).toMatch('This folder is unavailable.');
  await (await refused(place.folder)).toMatch("Couldn't find the game executable.");

  const root = join(place.folder, 'other');
  const retail = installGame(root, { product: 'wow' });
  await (await refused(root)).toMatch("This game client isn't WoW Forever.");
  rmSync(join(retail, '.flavor.info'));
  await (await refused(root)).toMatch("Couldn't identify this game client.");

  // A sound beta client beside it is taken, and needs no word about itself.
  const beta = installGame(root, { folder: '_classic_beta_' });
  rmSync(join(beta, '.flavor.info'));
  await (await refused(beta)).toMatch("Couldn't identify this game client.");
  writeFileSync(join(beta, 'WowClassicB.exe'), '');
  expect((await requireAddonLocation(root)).path).toBe(beta);

  symlinkSync(place.userData, join(beta, 'Interface'), 'junction');
  await (await refused(beta)).toMatch("Interface or AddOns isn't an ordinary folder");
});

test('the chosen folder holds across starts, also while it is gone', async () => {
  const computer = emptyComputer('win32');
  const elsewhere = installGame(join(computer.drive('C'), 'World of Warcraft'));
  const settings = join(place.userData, 'new', 'addon-location.json');
  initializeAddonLocation(settings, computer);
  expect((await detectAddonInstall()).path).toBe(elsewhere);
  await expect(saveAddonLocation(place.userData)).rejects.toThrow('game executable');
  expect((await detectAddonInstall()).path).toBe(elsewhere);
  await saveAddonLocation(place.client);

  initializeAddonLocation(settings, computer);
  expect((await detectAddonInstall()).path).toBe(place.client);
  rmSync(place.client, { recursive: true });
  expect(await detectAddonInstall(true)).toEqual(MISSING_INSTALL);

  // Nor does another one do while something else holds the file that names it.
  vi.spyOn(console, 'warn').mockReturnValue();
  rmSync(settings);
  symlinkSync(settings, settings);
  initializeAddonLocation(settings, computer);
  expect(await detectAddonInstall()).toEqual(MISSING_INSTALL);
  // Whoever looks for it at the start gets to know it all the same.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  const found = detectAddonInstall(true);
  rmSync(settings);
  writeFileSync(settings, JSON.stringify({ clientPath: elsewhere }));
  vi.advanceTimersByTime(5000);
  expect((await found).path).toBe(elsewhere);
});

test('nothing is written through a link', async () => {
  const { addonsPath, userData } = place;
  const data = join(addonsPath, 'BrevaneData');
  mkdirSync(data, { recursive: true });
  await requireAddonDirectory(addonsPath);
  await expect(requireAddonDirectory(userData)).rejects.toThrow('Choose your game folder again.');

  writeFileSync(join(userData, 'secret'), '');
  symlinkSync(join(userData, 'secret'), join(data, 'GuildData.lua'));
  linkSync(join(userData, 'secret'), join(data, 'Reservations.lua'));
  for (const name of ['GuildData.lua', 'Reservations.lua']) {
    await expect(requireAddonFile(join(data, name))).rejects.toThrow('uses a link');
  }
  await requireAddonFile(join(data, 'Settings.lua'));

  rmSync(data, { recursive: true });
  symlinkSync(userData, data, 'junction');
  await expect(requireAddonDirectory(addonsPath)).rejects.toThrow('uses a folder link');
});
