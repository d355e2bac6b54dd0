import { existsSync, mkdirSync, readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { Lua } from 'wasmoon-lua5.1';

const EXECUTABLES: Partial<Record<NodeJS.Platform, string>> = {
  darwin: 'World of Warcraft.app',
};

/** Makes the folder of an installed WoW Forever client, and answers its path. */
export function installGame(
  installRoot: string,
  { folder = '_forever_', product = 'wowf', platform = 'win32' as NodeJS.Platform } = {},
): string {
  const client = join(installRoot, folder);
  const executable = EXECUTABLES[platform];
  mkdirSync(executable ? join(client, executable) : client, { recursive: true });
  if (!executable) writeFileSync(join(client, 'Wow.exe'), '');
  writeFileSync(join(client, '.flavor.info'), `Product Flavor!STRING:0\n${product}\n`);
  return client;
}

function savedVariablesPath(client: string, account = 'ACCOUNT#1'): string {
  return join(client, 'WTF', 'Account', account, 'SavedVariables', 'Brevane.lua');
}

/** Writes a saved file by hand, for what the addon would take weeks to gather. */
export function saveByHand(client: string, lua: string, account?: string): string {
  const path = savedVariablesPath(client, account);
  mkdirSync(dirname(path), { recursive: true });
  writeFileSync(path, lua);
  return path;
}

interface AddonFiles {
  name: string;
  toc: string;
  files: string[];
}

function addonsOf(client: string): AddonFiles[] {
  const folder = join(client, 'Interface', 'AddOns');
  const names = existsSync(folder) ? readdirSync(folder) : [];
  const addons = names
    .filter((name) => existsSync(join(folder, name, `${name}.toc`)))
    .map((name) => {
      const toc = readFileSync(join(folder, name, `${name}.toc`), 'utf8');
      const lines = toc.split(/\r?\n/).filter((line) => line !== '' && !line.startsWith('#'));
      return { name, toc, files: lines.map((line) => join(folder, name, line)) };
    });
  const dependsOn = (addon: AddonFiles, other: AddonFiles) =>
    addon.toc.includes(`## OptionalDeps: ${other.name}`);
  return addons.sort((a, b) => Number(dependsOn(a, b)) - Number(dependsOn(b, a)));
}

type Described = null | boolean | number | string | [Described, Described][];

function fromLua(value: Described): unknown {
  if (typeof value === 'string') return Buffer.from(value, 'hex').toString();
  if (!Array.isArray(value)) return value;
  const fields = new Map(value.map(([key, field]) => [fromLua(key), fromLua(field)]));
  const positions = Array.from(fields, (_, index) => index + 1);
  const isList = fields.size > 0 && positions.every((position) => fields.has(position));
  return isList ? positions.map((position) => fields.get(position)) : Object.fromEntries(fields);
}

/**
 * Logs a character into the game: its addons run in the game's own version of Lua, on the files as
 * they lie in the client's folder.
 */
export async function playGame(
  client: string,
  {
    name = 'Mira',
    faction = 'Alliance',
    race = 'Human',
    class: className = 'Mage',
    level = 60,
    guild = '',
    account = 'ACCOUNT#1',
  } = {},
) {
  // By itself it takes over the path of the running program, and refuses letters beyond ASCII in it.
  const lua = await Lua.create({ environmentVariables: { _: 'game' } });
  let files = 0;
  const load = (path: string, ...args: string[]) => {
    files += 1;
    lua.mountFile(`/${files}.lua`, readFileSync(path));
    lua.doStringSync(`assert(loadfile("/${files}.lua"))(${args.join(', ')})`);
  };

  load(join(import.meta.dirname, 'game.lua'));
  const player = { name, faction, race, class: className, level };
  lua.ctx.GamePlayer = { ...player, ...(guild && { guild }) };
  for (const addon of addonsOf(client)) {
    lua.doStringSync('GameNamespace = {}');
    for (const file of addon.files) load(file, `"${addon.name}"`, 'GameNamespace');
    const saved = savedVariablesPath(client, account);
    if (addon.name === 'Brevane' && existsSync(saved)) load(saved);
    lua.doStringSync(`GameEvent("ADDON_LOADED", "${addon.name}")`);
  }

  return {
    /** Does what a player or the addon does. */
    run: (script: string) => void lua.doStringSync(script),
    /** What an expression is worth to the addon, texts to the byte. */
    read: (expression: string) =>
      fromLua(JSON.parse(lua.doStringSync(`return Describe(${expression})`))),
    /** Ends the game, which only then writes the addon's table. */
    logOut() {
      const saved = Buffer.from(lua.doStringSync('return SavedVariable("BrevaneDB")'), 'hex');
      lua.global.close();
      return saveByHand(client, saved.toString(), account);
    },
  };
}
